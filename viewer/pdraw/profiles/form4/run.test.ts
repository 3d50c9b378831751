/*
 * Checks the Form 4 arrangement as plain numbers, without drawing anything. The cases either go
 * through `arrange`, which builds a model from sample lines, runs `f4Run` and condenses the result
 * into short strings, or call a single step through `f4`. With the usual constants the
 * compartments share a height of 1600, from y 300 down to y 1900, and groups stand 100 apart; the
 * expected figures follow from that.
 */
import { describe, expect, it } from 'vitest';
import {
  busCoupler,
  feeder,
  form4Section,
  incomer,
  item,
  panelRecord,
  starter,
} from '../../../../devapp/sample/offer/lines.ts';
import { layoutInputs } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';
import { f4P } from './constants.ts';
import { f4Run } from './run.ts';
import { f4 } from './steps.ts';

/**
 * `constants` goes through `f4P`, so a case can change one rule, such as the functional height,
 * and leave the others as they are.
 */
function arrange(lines: PricedLine[], cable_entry = 'Bottom', constants = {}) {
  const { model } = layoutInputs(panelRecord({ type: 'MDB', form: 'Form 4', cable_entry }, lines));
  const run = f4Run(model, f4P(constants));
  return {
    ...run,
    codes: run.notes.map(({ code }) => code),
    /** Each section as its kind, unit and cable side, or as the tag of its ACB. */
    row: run.sections
      .map(({ kind, unit, side, acb, parts }) => (acb && parts[0]?.tag) || kind + unit + side)
      .join(' '),
    /** Each section's compartments from the top. */
    stacks: run.sections.map(({ comps }) => comps.map(({ part, y, h }) => `${part.tag} ${y}+${h}`)),
  };
}

const comp = (qty = 1, section = 1) => form4Section('compartments', { qty, section });
const cc = (qty = 1, section = 1) => form4Section('cables', { qty, section });
const acbSections = (qty = 1, section = 1) => form4Section('acb', { qty, section });
/**
 * 1600 is the whole functional height, so one ACB fills its section.
 */
const acb = (designation: string, section = 1) => ({ designation, section, height: 1600 });
/**
 * The current stays at 100 A, so these parts differ in height alone unless `fields` says
 * otherwise.
 */
const mccb = (designation: string, height: number, fields: PricedLine = {}) =>
  feeder('MCCB', 100, 3, { designation, height, ...fields });
const spaceDoor = (def_id: number) => item('SPACE DOOR', { def_id });
const mains = incomer('ACB', 2500, 4, acb('IN'));
const acbFeeder = (amperes: number, section = 1) => feeder('ACB', amperes, 3, acb(`F${amperes}`, section));
const capacitors = { name: 'APFC', function: 'CAPACITOR STEP 50KVAR', designation: 'PF', height: 400 };

describe('the sections of a line-up', () => {
  it('take their width from the table, the line or the usual size', () => {
    const { sections } = arrange([
      form4Section('narrowCables', { width: 900 }),
      form4Section('compartments', { width: 0, qty: 2 }),
      form4Section('whole', { width: 1000 }),
      form4Section('compartments', { parent: 115 }),
    ]);
    // The cable compartment is 400 wide because the size listed for its definition beats the 900
    // on the line. A width of 0 falls back to 600, the full-height section keeps its own 1000, and
    // the line with a parent makes no section.
    expect(sections.map(({ kind, x, w }) => `${kind} ${x}+${w}`)).toEqual([
      'comp 0+600',
      'cc 600+400',
      'comp 1000+600',
      'fs 1600+1000',
    ]);
  });

  it('are estimated for a number that has parts but no cabinet, and groups stand apart', () => {
    // Section 3 has a cable compartment but no cabinet. Its three parts need 3 × 600 = 1800, and
    // 1800 / 1600 rounds up to two estimated sections.
    const run = arrange([comp(), cc(1, 3), mccb('A', 600, { section: 3, qty: 3 })]);
    expect(run.sections.map(({ x, est }) => [x, est])).toEqual([
      [0, false],
      [700, true],
      [1300, false],
      [1900, true],
    ]);
    // One section of 600, the gap of 100, then three more of 600.
    expect(run.W).toBe(2500);
    expect(run.notes.map(({ en }) => en)).toEqual([
      'The panel has no Form 4 section line for section 3 — 2 compartment section(s) of 600 × 2000 are estimated.',
    ]);
  });

  it('stay few enough to draw when a quantity or a section number is mistyped', () => {
    // Dividing by a functional height of 0 gives an endless number of estimated sections, so the
    // limit on units has to hold there as well as for the quantity.
    const run = arrange([comp(1e9), mccb('A', 200, { section: 2e9 })], 'Bottom', { functional: 0 });
    expect(run.sections).toHaveLength(2000);
    expect(run.codes).toEqual(['too_many_units', 'no_enclosure']);
  });

  // In a row, "comp3L" is unit 3 with its cable compartment on the left. With six sections and two
  // cable compartments, comp5 and comp6 still get a side though no cable compartment stands
  // between them.
  it.each<[string, PricedLine[], string, string?, object?]>([
    ['pairs at both ends', [comp(3), cc(2)], 'cc2 comp3L comp1R cc1 comp2L'],
    ['an even group from the left', [comp(2, 2), cc(1, 2)], 'comp2R cc1 comp1L'],
    ['an even group fed from the top', [comp(2, 2), cc(1, 2)], 'comp1R cc1 comp2L', 'Top'],
    ['too few cable compartments', [comp(6), cc(2)], 'comp4R cc2 comp3L comp1R cc1 comp2L comp5R comp6L'],
    ['too many of them', [comp(), cc(3)], 'comp1R cc1 cc2 cc3'],
    ['an empty ACB section', [acbSections(), comp(2), cc()], 'comp2R cc1 comp1L acb1R'],
    [
      'an incomer amid four sections',
      [comp(4), cc(2), acbSections(2), mains, acbFeeder(800)],
      'comp4R cc2 comp3L IN F800 comp1R cc1 comp2L',
    ],
    ['an incomer amid three', [comp(3), cc(2), acbSections(), mains], 'cc2 comp3L IN comp1R cc1 comp2L'],
    [
      'an incomer that would stand at a cable compartment',
      [comp(6), cc(3), acbSections(), mains],
      'comp4R cc2 comp3L IN comp1R cc1 comp2L comp5R cc3 comp6L',
    ],
    [
      'ACB feeders on both sides, the smaller first',
      [comp(2), cc(), acbSections(3), mains, acbFeeder(1000), acbFeeder(800)],
      'F1000 IN F800 comp1R cc1 comp2L',
    ],
    [
      'ACB feeders without an incomer',
      [comp(), acbSections(2), acbFeeder(800), acbFeeder(1000)],
      'F1000 comp1R F800',
    ],
    [
      'two groups that meet at the coupler',
      [
        ...[comp(), cc(), acbSections(2), mains, busCoupler('ACB', 2500, 4, acb('BC'))],
        ...[
          comp(1, 2),
          cc(1, 2),
          acbSections(2, 2),
          incomer('ACB', 2500, 4, acb('IN2', 2)),
          acbFeeder(800, 2),
        ],
      ],
      'comp1R cc1 IN BC IN2 F800 cc1 comp1L',
    ],
    [
      'capacitors at an end when asked',
      [comp(2), cc(), capacitors],
      'comp2R cc1 comp1',
      'Bottom',
      { apfc_pull: true },
    ],
  ])('are ordered: %s', (_, lines, row, entry, constants) => {
    expect(arrange(lines, entry, constants).row).toBe(row);
  });
});

describe('the compartments of a section', () => {
  const mixed = [
    comp(),
    starter('DOL', 11, 'MPCB', { designation: 'M', height: 150 }),
    feeder('MCCB', 250, 3, { designation: 'BIG', height: 200 }),
    mccb('SMALL', 150),
    incomer('MCCB', 630, 3, { designation: 'IN', height: 400 }),
    capacitors,
  ];

  it('rise from a bottom entry: trim, capacitors, incomer, spaces, feeders by current, starters', () => {
    // The parts take 1300 of 1600, so doors of 200 and 100 close the rest. The 100 is the trim and
    // moves to the entry, while the 200 stays behind the incomer. Read this list from its end to
    // follow the order from the cables.
    expect(arrange(mixed).stacks).toEqual([
      [
        'M 300+150',
        'BIG 450+200',
        'SMALL 650+150',
        'SPACE 800+200',
        'IN 1000+400',
        'PF 1400+400',
        'SPACE 1800+100',
      ],
    ]);
  });

  it('hang in the same order from a top entry', () => {
    expect(arrange(mixed, 'Top').stacks).toEqual([
      [
        'SPACE 300+100',
        'PF 400+400',
        'IN 800+400',
        'SPACE 1200+200',
        'SMALL 1400+150',
        'BIG 1550+200',
        'M 1750+150',
      ],
    ]);
  });

  // Each part is refused as "height", not "section", because its number does have a cabinet that
  // takes parts. In the first case A and B use 1400, which leaves 200 for the 300 of C; in the
  // second, C still fits beside A.
  it.each<[string, PricedLine[], string[]]>([
    ['a section that is full', [comp(), mccb('A', 1000), mccb('B', 400), mccb('C', 300)], ['C']],
    ['a second tall part', [comp(), mccb('A', 1200), mccb('B', 1200), mccb('C', 400)], ['B']],
    ['a low part in a full-height section', [form4Section('whole'), mccb('A', 600)], ['A']],
    ['another width', [comp(), mccb('A', 200, { width: 800 }), mccb('B', 200, { width: 600 })], ['A']],
    ['an ACB among compartments', [comp(), mains], ['IN']],
    ['an MCCB in an ACB section', [acbSections(), mccb('A', 200)], ['A']],
  ])('refuse %s', (_, lines, tags) => {
    expect(arrange(lines).notDrawn.map(({ tag, why }) => `${tag} ${why}`)).toEqual(
      tags.map((tag) => `${tag} height`),
    );
  });

  // A defined height of 2000 is still accepted, while 80 and 2001 are replaced by a guess from the
  // current.
  it.each([
    [80, 400, 400, true],
    [2000, 400, 2000, false],
    [2001, 101, 200, true],
    [0, 0, 150, true],
  ])('are for a definition %i high and %i A: %i high', (def_h, current, h, guess) => {
    expect(f4.height({ def_h, current })).toEqual({ h, guess });
  });

  it('are exchanged when a small part is in the way of a tall one', () => {
    const { model } = layoutInputs(
      panelRecord('MDB', [comp(2), mccb('A', 1000), mccb('B', 200), mccb('C', 600), mccb('D', 1400)]),
    );
    const [first, second] = f4.sections(model);
    const [a, b, c, d] = model.parts.map((part) => f4.part(part));
    first.parts = [b, a];
    second.parts = [d];
    const leftovers = [c];
    // C needs 600 but the sections have 400 and 200 free. Moving B, 200 high, into the second
    // makes 1400 + 200 there and 1000 + 600 in the first, so both are exactly full. The arrays are
    // changed in place, leftovers included.
    expect(f4.repair([first, second], leftovers)).toEqual([{ in: c.key, out: b.key }]);
    expect([first.parts, second.parts, leftovers]).toEqual([[a, c], [d, b], []]);
  });
});

describe('space doors', () => {
  // Each size serves once at most and the sum must match exactly. All five together reach 1450, so
  // 1600 has no answer, and neither has 50, which is below the smallest door.
  it.each([
    [250, [100, 150]],
    [600, [600]],
    [700, [100, 600]],
    [1450, [100, 150, 200, 400, 600]],
    [1600, []],
    [50, []],
    [0, []],
  ])('close a free height of %i', (free, heights) => {
    expect(f4.spaces(free)).toEqual(heights);
  });

  it('follow the stored sizes, of which a long list does not stall the search', () => {
    expect(f4.spaces.all(600)).toEqual([[200, 400], [600]]);
    expect(f4.spaces(600, { spaces: null })).toEqual([]);
    expect(f4.spaces(600, { spaces: [500, -1, 100, 100] })).toEqual([100, 500]);
    // Doors of 1 to 200 could add up to 1600, but that takes at least nine of them; the search
    // gives up with an empty answer instead of trying every combination.
    expect(f4.spaces(1600, { spaces: Array.from({ length: 200 }, (_, i) => i + 1) })).toEqual([]);
  });

  it('are made tallest first, each with a key of its own', () => {
    const { sections } = arrange([comp(), mccb('A', 1000), mccb('B', 150)]);
    // The free 450 is closed by 200, 150 and 100. The last figure of the key counts them in the
    // order made, while the list runs from the cable entry.
    expect(sections[0].parts.filter(({ space }) => space).map(({ key }) => key)).toEqual([
      'f4space:auto:1:100:0:2',
      'f4space:auto:1:150:0:1',
      'f4space:auto:1:200:0:0',
    ]);
  });

  it('come only from the priced ones when there are any; those left over are noted', () => {
    const run = arrange([comp(), mccb('A', 1000), spaceDoor(830), spaceDoor(831)]);
    // The 600 door closes the gap exactly, so the 400 one is left over.
    expect(run.stacks).toEqual([['A 300+1000', 'SPACE 1300+600']]);
    expect(run.spares.map(({ key }) => key)).toEqual(['f4space:3:1']);
    expect(run.codes).toEqual(['f4_spaces_unused']);
    // The single 400 door leaves 200 open above A: once a door is priced, none is added
    // automatically.
    expect(arrange([comp(), mccb('A', 1000), spaceDoor(830)]).stacks).toEqual([
      ['A 500+1000', 'SPACE 1500+400'],
    ]);
  });
});
