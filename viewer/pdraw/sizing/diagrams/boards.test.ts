/*
 * Runs sample panels through the sizing model, draws the resulting boards and checks the SVG as
 * text. Small helpers compute the boards and pull the text elements out of the picture with
 * regular expressions, so the expectations depend on the order in which attributes and elements
 * are written. The first tests pin exact figures and lines for one panel type at a time. The later
 * ones run several views in Arabic, then replace the fields of an answer one by one with odd
 * values and look for leaks in the output.
 */
import { describe, expect, it } from 'vitest';
import { samplePanel } from '../../../../devapp/sample/offer/panels.ts';
import { dictionaryFaults } from '../../../../devapp/testing/dictionary.ts';
import { drawPanel } from '../../../../devapp/testing/drawing.ts';
import {
  feederLine,
  incomerLine,
  RAISED_SMDB,
  sizingInputs,
  wallStock,
} from '../../../../devapp/testing/sizing.ts';
import { EN_T, fill, type Translate } from '../../base/texts.ts';
import { SZ_AR } from '../arabic.ts';
import { fromOrvel, view } from '../model/explanation.ts';
import { NOTES } from '../model/notes.ts';
import { compute } from '../model/recomputation.ts';
import { mccRuleHtml } from '../screen/mcc-block.ts';
import { boards } from './boards.ts';
import { RED, type SizingBoard } from './sketch.ts';

/**
 * No options are passed, so the stack uses the default rules and the board of the panel as drawn
 * is missing from the list.
 */
const drawn = (...inputs: Parameters<typeof sizingInputs>) => boards(compute(sizingInputs(...inputs)), EN_T);

/**
 * Needs `y` to be written before `fill`, as textElement does. The text stays escaped, so a "<" in
 * a label has to be expected as "&lt;".
 */
const textsOf = ({ out }: SizingBoard) =>
  [...out.svg.matchAll(/<text [^>]*?y="(.*?)".*?fill="(.*?)".*?>(.*?)<\/text>/g)].map(
    ([, y, colour, text]) => ({ y: Number(y), colour, text }),
  );

const linesOf = (board: SizingBoard, pattern: RegExp) =>
  textsOf(board)
    .map(({ text }) => text)
    .filter((text) => pattern.test(text));

/**
 * A missing entry yields a marked text instead of an error, so one search for "untranslated"
 * covers every board at once.
 */
const AR_T: Translate = (english, ...values) => fill(SZ_AR[english] ?? `untranslated ${english}`, values);

/**
 * The items' area of 900,000 mm² exceeds the face of 600 × 800 = 480,000 mm², which puts the share
 * above 1. The twin's name is a tag, to show that it comes out escaped.
 */
const NEW_MCC = {
  branch: 'MCC',
  terms: {
    MCC: {
      total_area: 900_000,
      boxes: [{ w: 600, h: 800, d: 250 }],
      sizer: 'NEW',
      new_rule_box: '600X800x250',
      new_rule_twin: '<b>',
      new_rule_height_needed: 700.25,
      new_rule_face_height: 775,
      new_rule_rails: { vfd: 2 },
      new_rule_flags: ['estimated: 12', 'failed:', 'no_footprint:'],
    },
  },
};

describe('the diagrams', () => {
  it('draw the required and the chosen box to scale, and call only the box that was taken chosen', () => {
    const [formula] = drawn('SMDB', RAISED_SMDB);
    expect(formula.out.svg).toMatch(/<rect x="0" y="0" width="655" height="704"[^>]*data-sz="required"/);
    expect(formula.out.svg).toMatch(/<rect x="0" y="0" width="800" height="1200"[^>]*data-sz="chosen"/);
    // The pattern picks the two sums and the walk's rows. 800×1000×150 is the first fit, but the
    // box taken is 800×1200×300, so the first must read "fits" and not "chosen".
    expect(linesOf(formula, /=| — /)).toEqual([
      'Width = 105 + 260 + 200 + 90 = 655',
      'Height = 165 + 82 + 187 + 150 + 120 = 704',
      '✗ 400×500×200 — too narrow (400 &lt; 655), too low (500 &lt; 704)',
      '✗ 600×800×250 — too narrow (600 &lt; 655)',
      '○ 800×1000×150 — fits',
      '✔ 800×1200×300 — chosen',
      '○ 1000×1200×300 — bigger, not needed',
    ]);
  });

  it('outline the four largest boxes that failed, and list all', () => {
    const [formula] = drawn(
      'SMDB',
      RAISED_SMDB,
      wallStock(...[1, 2, 3, 4, 5, 6].map((n) => `${n}00x500x200`)),
    );
    // A cross at the end marks an outline's label, a cross at the start a row of the walk. Hence
    // four of one and six of the other.
    expect(linesOf(formula, /✗$/)).toEqual(['600×500 ✗', '500×500 ✗', '400×500 ✗', '300×500 ✗']);
    expect(linesOf(formula, /^✗/)).toHaveLength(6);
  });

  it('show in red what a stack lacks on an estimated plate, no label upon another', () => {
    const singles = [1, 2, 3, 4].map((dpoles) => feederLine(63, 150, 130, { dpoles }));
    const [, stack] = drawn('SMDB', [incomerLine(100), ...singles], wallStock('700x700x200'));
    expect(stack.title).toBe('Varo 3D mounting stack *');
    // The bands end at 775 on a plate 675 high, which leaves -100 for the cable entry. With the
    // 119 it needs, the stack comes to 894.
    expect(
      textsOf(stack)
        .filter(({ colour }) => colour === RED)
        .map(({ text }) => text),
    ).toEqual([
      '-100  cable entry (N/PE) (≥ 119)',
      'Height: needs 894 mm / 675 — Does not fit the plate — Varo 3D has no 700x700x200 enclosure',
      'needs 894 mm',
    ]);
    // Two spaces stand only between a band's height and its name, so this finds the labels beside
    // the plate. The font size is 675 / 40 = 16.875, the least distance between two baselines,
    // hence the limit of 16.
    const labels = textsOf(stack).filter(({ text }) => text.includes('  '));
    for (const [i, { y }] of labels.slice(1).entries()) expect(y - labels[i].y).toBeGreaterThan(16);
  });

  it("fill an MCC's face no further than its edge, and describe its sizer", () => {
    const vm = fromOrvel(NEW_MCC);
    const [gauge] = boards(vm, EN_T);
    // 35 % of the area means sides scaled by √0.35 ≈ 0.592: 600 becomes 355 and 800 becomes 473.3,
    // centred in the box.
    expect(gauge.out.svg).toContain('<rect x="122.5" y="163.4" width="355" height="473.3"');
    expect(gauge.out.svg).toContain('<rect x="0" y="0" width="600" height="800" fill="#1a73e8"');
    expect(linesOf(gauge, /cm²/)).toEqual(['Items area 9000 cm² · usable (35 %) 1680 cm²']);
    expect(gauge.caption).toMatch(/^The NEW sizer/);
    expect(
      mccRuleHtml(vm, EN_T)
        .split('<li>')
        .slice(1)
        .map((line) => line.replace(/<.*?>/g, '')),
    ).toEqual([
      'Box of the NEW rule: 600×800×250 · Varo 3D twin: &lt;b&gt;',
      'Height needed 700.3 mm / plate face 775 mm',
      'Rails: VFDs × 2',
      'Flags: estimated footprint (definition 12) · the NEW rule failed:  · no_footprint:',
    ]);
  });

  it('come in their order, all in Arabic, with sizes that read from the left', () => {
    const ctx = { state: drawPanel(samplePanel('SMDB-1').record) };
    const failedMdb = [incomerLine(630), feederLine(63, 75, 130, { qty: 50 })];
    const views = [
      compute(sizingInputs('SMDB', RAISED_SMDB)),
      compute(sizingInputs('MDB', failedMdb)),
      fromOrvel(NEW_MCC),
      compute({}),
      null,
    ];
    const all = views.map((vm) => boards(vm, AR_T, { ctx }));
    expect(all.map((list) => list.map(({ key }) => key).join())).toEqual([
      'formula,stack,drawn',
      'formula,full,drawn',
      'mcc',
      '',
      '',
    ]);
    expect(JSON.stringify(all) + mccRuleHtml(views[2], AR_T)).not.toContain('untranslated');
    expect(all[0][2].out.svg).toContain('\u2066655 × 704\u2069');
    expect(Object.values(NOTES).filter((text) => !SZ_AR[text])).toEqual([]);
    expect(dictionaryFaults(SZ_AR)).toEqual([]);
  });

  // Wrapped once more because `it.each` spreads an inner array into arguments: `[]` would
  // otherwise arrive as no argument. `{ toString: 1 }` is there because turning it into a string
  // throws.
  it.each([null, -5, 1e15, '<x>', true, [], [null], {}, { toString: 1 }].map((odd) => [odd]))(
    'are drawn whichever field holds %j',
    (odd) => {
      const smdb = {
        branch: 'SMDB',
        terms: { SMDB: { incomer: { w: 1 }, SMDB_Width: 1 } },
        chosen: [{ w: 1, h: 1 }],
        items: [{ name: 'Incomer', qty: 1, used: { h: 1 } }],
        notes: ['x'],
      };
      const answers = [
        { inputs: sizingInputs('SMDB', RAISED_SMDB) },
        ...[smdb, NEW_MCC].map((explain) => ({ source: 'orvel', explain })),
      ];
      for (const answer of answers) {
        // Every field follows a comma or an opening bracket.
        const fields = JSON.stringify(answer).split(/[,[{]/).length;
        // Counting separators gives at least the number of values, the root included. Field 0 is
        // the root, which stays whole, so the loop starts at 1.
        for (let spoilt = 1; spoilt < fields; spoilt++) {
          let field = 0;
          // `JSON.stringify` visits the values in the same order each time, so the counter hits
          // the same field for the same number. Parsing gives every round a fresh copy.
          const vm = view(
            JSON.parse(JSON.stringify(answer, (_, value) => (field++ === spoilt ? odd : value))),
          );
          expect(JSON.stringify(boards(vm, EN_T)) + mccRuleHtml(vm, EN_T)).not.toMatch(
            /NaN|undefined|Infinity|<x>|\[object/,
          );
        }
      }
    },
  );
});
