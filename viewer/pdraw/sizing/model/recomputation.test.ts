/*
 * Feeds fixture lines to compute and reads the branch, the notes, the tried boxes and the chosen
 * one from the view that it returns. The spaces of an SMDB are tested directly, as a table of
 * smdbConstants. Panels that get no box come first, then the reading of single lines, then the
 * SMDB, the compact MDB and the MCC. Expected numbers follow from the sizes in the fixtures, so
 * changing a fixture shifts them.
 */
import { describe, expect, it } from 'vitest';
import {
  digitalMeter,
  feederLine,
  incomerLine,
  RAISED_SMDB,
  sizingInputs,
  wallStock,
} from '../../../../devapp/testing/sizing.ts';
import type { SizingLine } from '../../base/explanation.ts';
import { smdbConstants } from './formulas.ts';
import { compute } from './recomputation.ts';
import type { FormulaTerm, SizingView } from './view-model.ts';

const sized = (...inputs: Parameters<typeof sizingInputs>) => compute(sizingInputs(...inputs));
const codes = ({ notes }: SizingView) => notes.map(({ code }) => code);
const sum = (terms: FormulaTerm[]) => terms.map(({ k, v }) => `${k} ${v}`).join(', ');

/**
 * It has no enclosure flag, so the name has to identify it as a box, in spite of the leading blank
 * and the small letters.
 */
const byHand = { name: ' wall mounted enclosure IP54', width: 600, height: 800 };
const kwhr = { def_id: 2180, qty: 1 };

describe('the branch', () => {
  // Manual mode suppresses the "hand" note, and so does DB, whose branch stays NONE. The ACB row
  // has a quantity of 0 and still becomes a line-up, because that test reads type and width alone.
  it.each([
    [{ type: 'SMDB', manual_mode: 1 }, [byHand], 'MANUAL', ['manual']],
    [{ type: ' smdb ' }, [...RAISED_SMDB, byHand], 'SMDB', ['hand']],
    [{ type: 'SMDB' }, [feederLine(63), incomerLine(250, 105, 165, { qty: 0 })], 'SMDB', ['no_incomer']],
    [{ type: 'SMDB' }, [incomerLine(250)], 'SMDB', ['no_feeder']],
    [{ type: 'MDB' }, [...RAISED_SMDB, byHand], 'MDB_COMPACT', ['hand']],
    [{ type: 'MDB' }, [incomerLine(250)], 'MDB_FULL', []],
    [
      { type: 'MDB' },
      [...RAISED_SMDB, feederLine(800, 800, 1600, { btype: 'acb', qty: 0 })],
      'MDB_FULL',
      ['acb_full'],
    ],
    [{ type: 'ATS' }, [byHand], 'ATS', ['hand', 'not_sized']],
    [{ type: 'DB' }, [byHand], 'NONE', ['db_ways']],
    [{ type: 'MDB', form: 'Form 4' }, [], 'FORM4', ['website_cannot']],
    [{ type: 'SMDB', form: 'Form 1' }, [], 'SMDB', ['website_cannot']],
  ])('of %j, case %#, chooses no box and says why', (panel, lines, branch, notes) => {
    // The row's panel is spread last, so Form 2 holds unless the row names another form.
    const vm = compute({ ...sizingInputs('', lines), panel: { form: 'Form 2', ...panel } });
    expect([vm.branch, codes(vm), vm.chosen, vm.candidates, vm.selfcheck]).toEqual([
      branch,
      notes,
      null,
      [],
      null,
    ]);
  });
});

describe('the lines', () => {
  it('take each length from the size, else its base, else the line', () => {
    // Width comes from the size (104.5, rounded to 105), height from its base (140), and depth
    // from the line (70.5, rounded to 71), since neither of the others has one.
    const line = {
      width: '75 mm',
      height: 130,
      depth: 70.5,
      qty: -2,
      dcurrent: '',
      size: { w: 104.5, h: null, base: { h: 140 }, source: 'dim' },
    };
    // The match also fixes the length of the list: null, the string and the bare auto line must
    // yield no item.
    expect(compute({ lines: [null, 'x', line, { auto: 1 }] }).items).toMatchObject([
      { w: 105, h: 140, d: 71, base: { w: 75, h: 140, d: 71 }, src: 'dim', qty: 0, a: null },
    ]);
  });

  it.each([
    [{ name: 'Free Standing Panel Accessories', enclosure: 1 }, false],
    [{ name: 'Zantor Fixed 2' }, true],
    [{ name: 'Box', enclosure: 1 }, true],
    [{ name: 'Box', enclosure: 1, parent: 5 }, false],
  ])('%j counts as a box chosen by hand: %s', (line, handAdded) => {
    expect(compute({ lines: [line] }).hand_added).toBe(handAdded);
  });

  it('compares the chosen box with the automatic one on the panel, but for its depth', () => {
    // Marked auto, the line is not a box chosen by hand; otherwise selfcheck would be null. The
    // chosen box is 800×1200×300, so a depth of 400 passes and a width of 1000 does not.
    const onPanel = (width: number) =>
      sized('SMDB', [...RAISED_SMDB, { ...byHand, auto: 1, width, height: 1200, depth: 400 }]);
    expect([onPanel(800).selfcheck?.ok, onPanel(1000).selfcheck?.ok]).toEqual([true, false]);
  });
});

describe('an SMDB', () => {
  it.each([
    [100, 15, true, [100, 150, 120, 60, '≤ 100 A']],
    [100, 16, false, [100, 200, 0, 60, '≤ 100 A']],
    [160, 1, true, [120, 150, 120, 60, '≤ 160 A']],
    [250, 16, true, [150, 200, 120, 90, '≤ 250 A']],
    [400, 16, true, [200, 250, 150, 90, '≤ 400 A']],
    [null, 16, true, [300, 200, 150, 90, '> 400 A']],
  ])('of %s A with %s feeders gets its spaces', (a, feeders, ct, spaces) => {
    // The values are compared by position, so the key order matters: min_height, min_width, ct,
    // between and the label. The sixteenth feeder raises min_width from 150 to 200 at 100 A.
    expect(Object.values(smdbConstants(a, feeders, ct))).toEqual(spaces);
  });

  it('adds up its terms, walks the wall boxes, and is raised by the plate check', () => {
    const vm = sized('SMDB', RAISED_SMDB);
    expect(sum(vm.smdb!.wseg)).toBe('incomer_w 105, feeder_h2 260, min_width 200, between 90');
    // Halves are rounded down: 165 / 2 enters as 82. The terms add up to H = 165 + 82 + 187 + 150
    // + 120 = 704.
    expect(sum(vm.smdb!.hseg)).toBe(
      'incomer_h 165, incomer_half 82, feeders_half 187, min_height 150, ct 120',
    );
    expect(vm.smdb).toMatchObject({ W: 655, H: 704, fits_compact: true });
    expect(
      vm.candidates.map(({ why, chosen, after }) => [why.map(({ k }) => k).join(), chosen, after]),
    ).toEqual([
      ['w,h', false, false],
      ['w', false, false],
      ['', true, false],
      ['', false, true],
      ['', false, true],
    ]);
    expect(vm.chosen).toMatchObject({ def_id: 4, kind: 'wall', qty: 1 });
    // The formula's first fit is only 150 deep, while the plate check wants at least 200 for this
    // incomer, so the next box is taken.
    expect(vm.notes).toEqual([{ code: 'raised', a: '800×1000×150', b: '800×1200×300' }]);
    expect(vm.stack).toMatchObject({ fits: true, part: { w: 745, h: 1175 } });
    expect(vm.items.map(({ role }) => role)).toEqual(['incomer', 'metering', 'feeder']);
  });

  it.each<[string, SizingLine[], number[]]>([
    ['199.9 A is small', [feederLine(199.9)], [75, 0, 0, 0]],
    ['200 A is big', [feederLine(200, 105)], [0, 1, 120, 0]],
    ['the third and fourth big ones widen it', [feederLine(250, 105, 165, { qty: 4 })], [0, 4, 120, 210]],
    [
      'and so does every small one after them',
      [feederLine(63), feederLine(250, 105, 165, { qty: 3 }), feederLine(63, 50, 130, { qty: 2 })],
      [175, 3, 120, 205],
    ],
    ['a mistyped quantity takes no time', [feederLine(63, 1, 130, { qty: 1e12 })], [1e12, 0, 0, 0]],
  ])('counts feeders: %s', (_, feeders, expected) => {
    // In the mixed case three big units leave one beyond the free two, which adds 105. The two
    // small ones after it add 2 × 50, making 205; the small one before them adds no width.
    const terms = sized('SMDB', [incomerLine(400), ...feeders]).smdb!;
    expect([
      terms.FeedersHeight,
      terms.AdditionalFeedersCount,
      terms.AdditionalPanelHeight,
      terms.AdditionalPanelWidth,
    ]).toEqual(expected);
  });

  // The required width is the incomer's + 550.
  it.each([
    [630, 250, 47, 'free_standing'],
    [630, 450, 1629, 'free_standing'],
    [null, 100, 47, 'free_standing'],
    [400, 650, 49, 'free_standing'],
    [630, 651, undefined, 'upgraded'],
  ])('with an incomer of %s A, %s wide, stands on the floor', (a, width, definition, note) => {
    // Above 400 A, or with no current, wall boxes are passed over. At 400 A the width of 1200
    // decides, and one millimetre more leaves no box at all. Without a wall box there is no plate
    // check either.
    const vm = sized('SMDB', [incomerLine(a, width), feederLine(63)]);
    expect([vm.chosen?.def_id, codes(vm), vm.varo3d, vm.stack]).toEqual([
      definition,
      [note],
      null,
      undefined,
    ]);
  });

  it('takes two boxes for a KWHR provision, and keeps one that nothing can replace', () => {
    // The provision makes the plate check skip the stack, so depth alone fails this box, and the
    // stock offers no other.
    const vm = sized('SMDB', [...RAISED_SMDB, kwhr], wallStock('800x1000x150'));
    expect([vm.chosen?.qty, codes(vm)]).toEqual([2, ['kwhr', 'v3_kept']]);
  });

  it('lists six boxes before the first fit and two after it, equal areas in their order; else the last six', () => {
    const narrow = Array.from({ length: 8 }, (_, i) => `${100 + i}x500x200`);
    const listed = (...more: string[]) =>
      sized('SMDB', RAISED_SMDB, wallStock(...narrow, ...more)).candidates.map(({ def_id }) => def_id);
    // Ids count up in stock order, so the narrow boxes are 1 to 8. Boxes 10 and 11 share an area
    // of 800,000 mm² and keep their order; 9 is the largest and falls off the end.
    expect(listed('1000x1400x300', '1000x800x300', '800x1000x300', '800x1200x300')).toEqual([
      3, 4, 5, 6, 7, 8, 10, 11, 12,
    ]);
    expect(listed()).toEqual([3, 4, 5, 6, 7, 8]);
  });
});

describe('a compact MDB', () => {
  it('counts big feeders like small ones, and takes its first fit unchecked', () => {
    // Three feeders of 85 stack to 255, half of which enters as 127, with no extra width for being
    // big.
    const vm = sized('MDB', [
      incomerLine(100, 105, 351),
      digitalMeter,
      kwhr,
      feederLine(250, 85, 165, { qty: 3 }),
    ]);
    expect(sum(vm.compact!.wseg)).toBe('incomer_w 105, feeder_h2 330, safety 300');
    expect(sum(vm.compact!.hseg)).toBe(
      'incomer_h 351, incomer_half 175, min_height 120, feeders_half 127, ct 120',
    );
    expect(vm).toMatchObject({ branch: 'MDB_COMPACT', chosen: { d: 150, qty: 2 }, notes: [] });
  });

  it('that fits no box becomes a line-up', () => {
    const vm = sized('MDB', [
      incomerLine(630, 140),
      feederLine(63, 75, 130, { qty: 50 }),
      { name: 'Power Connections', width: 500 },
    ]);
    // The line-up is 140 + 50 × 75 = 3890 wide: the power connections take no room. The failed
    // compact try stays in the view.
    expect(vm).toMatchObject({
      branch: 'MDB_FULL',
      compact: { H: 2370 },
      full: { total_width: 3890 },
      notes: [{ code: 'compact_failed' }],
    });
  });
});

describe('an MCC', () => {
  const starters = (qty: number) => [{ name: 'Starter', width: 100, height: 300, depth: 220, qty }];
  const cubicle = { name: 'Free Standing Enclosure', w: 800, h: 2000, d: 600 };
  const stock = [
    ...wallStock('600x700x300', '600x750x200', '600x800x250', '800x2100x600'),
    { ...cubicle, def_id: 8, cons_form: 'Form 4' },
    { ...cubicle, def_id: 9, cons_form: 'Form 2' },
  ];
  const verdicts = ({ candidates }: SizingView) =>
    candidates.map(({ def_id, why }) => `${def_id} ${why.map(({ k }) => k)}`);

  it('takes the first box that is deep enough and of which it fills 35 % at most', () => {
    const vm = sized('MCC', starters(5), stock);
    // Five starters cover 150,000 mm². Box 1 offers 35 % of 420,000, which is 147,000; box 2 has
    // the area but is 200 deep against 220. Box 8 is absent for its form.
    expect(verdicts(vm)).toEqual(['1 area', '2 d', '3 ', '9 ']);
    expect(vm).toMatchObject({
      chosen: { def_id: 3, kind: 'mcc' },
      mcc: { total_area: 150_000, boxes: [{ usable: 168_000 }] },
    });
  });

  it('is split when no box holds it', () => {
    // 19 starters need 570,000 mm². Box 9 offers 560,000; box 4 would offer 588,000 but is too
    // tall.
    const vm = sized('MCC', starters(19), stock);
    expect([verdicts(vm), vm.chosen, codes(vm)]).toEqual([
      ['2 area,d', '3 area', '9 area', '4 hmax'],
      null,
      ['mcc_multi'],
    ]);
  });
});
