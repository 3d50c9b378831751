/*
 * Checks the engine from the choice of a family to the finished drawing, on panels built from
 * sample price lines. Dev helpers turn the lines and a data file into a model with its rules, or
 * straight into a drawing. The data file in force is state that the engine shares, so a test that
 * looks up sizes itself first builds its inputs with the file it wants.
 */
import { describe, expect, test } from 'vitest';
import {
  cubicle,
  feeder,
  incomer,
  item,
  kwhProvision,
  panelRecord,
  starter,
  wallBox,
} from '../../../devapp/sample/offer/lines.ts';
import { samplePanel } from '../../../devapp/sample/offer/panels.ts';
import { sampleV3dData } from '../../../devapp/sample/offer/v3d-data.ts';
import { drawPanel, layoutInputs, placed } from '../../../devapp/testing/drawing.ts';
import { dataFile, drawV3d, noteCodes } from '../../../devapp/testing/v3d.ts';
import type { LayoutNote } from '../base/layout.ts';
import type { PanelFacts, PricedLine } from '../base/record.ts';
import { isObj } from '../base/values.ts';
import { mkPl, viewBounds } from '../layout/placement.ts';
import { measOf, rowFor } from './data/lookup.ts';
import { v3d } from './engine.ts';
import { faceOf } from './pieces/boxes.ts';
import { fitInside } from './pieces/line-up.ts';

const mccb = (amperes: number, qty = 1) => feeder('MCCB', amperes, 3, { qty });
const MOTOR = starter('DOL', 5.5, 'MPCB', { def_id: 12, dcurrent: 6 });
/**
 * The 250 A incomer is the one breaker that reaches the 250 A threshold, which makes pattern B;
 * another of 250 A makes two, and pattern A.
 */
const BOARD = [wallBox(800, 1200, 300), incomer('MCCB', 250), mccb(100)];
const MAIN_BOARD = [cubicle(800, 2000, 600), incomer('ACB', 1600), mccb(100)];
const [MCC, MDB, SMDB] = [{ type: 'MCC' }, { type: 'MDB' }, { type: 'SMDB' }];

// Neighbouring cases differ in one thing to pin a rule: "plc" counts in either case but must be a
// whole word, so PLCS does not; a form is trimmed but compared whole, so "Form 2b" fails; an MCB
// feeder decides for C before big breakers are counted.
test.each<[string, PanelFacts, PricedLine[], string | null]>([
  ['an MCC of one box', MCC, [wallBox(800, 1200, 300), MOTOR], 'mcc1box'],
  ['an MCC of two', MCC, [cubicle(800, 2000, 600, { qty: 2 }), MOTOR], null],
  ['an MCC with a PLC', MCC, [{ ...MOTOR, function: 'DOL STARTER for plc' }], null],
  ['an MCC with PLCS in a text', MCC, [{ ...MOTOR, function: 'DOL STARTER PLCS' }], 'mcc1box'],
  ['an MDB of form 2', { ...MDB, form: ' form 2 ' }, MAIN_BOARD, 'mdbF2'],
  ['an MDB of form 2b', { ...MDB, form: 'Form 2b' }, MAIN_BOARD, null],
  ['an MDB without a form', { ...MDB, form: '' }, MAIN_BOARD, null],
  ["an MDB with the utility's meter", MDB, [...MAIN_BOARD, item('PROVISION', { def_id: 2174 })], 'mpanel'],
  ['an SMDB with one big breaker', SMDB, BOARD, 'smdbB'],
  ['an SMDB with two', SMDB, [...BOARD, mccb(250)], 'smdbA'],
  ['an SMDB with an MCB', SMDB, [...BOARD, mccb(250, 2), feeder('MCB', 16)], 'smdbC'],
  [
    'an SMDB with a big fuse',
    SMDB,
    [...BOARD, { ...mccb(250), function: 'HRC FUSE 250A', description: '' }],
    'smdbB',
  ],
  ['an SMDB fed by an MCB', SMDB, [incomer('MCB', 63), mccb(32)], null],
  [
    'an SMDB of two wall boxes',
    SMDB,
    [wallBox(800, 1200, 300, { qty: 2 }), kwhProvision(), incomer('MCCB', 250)],
    null,
  ],
  ['a DB', { type: 'DB' }, BOARD, null],
])('the family of %s', (_, panel, lines, family) => {
  const { model, rules } = layoutInputs(panelRecord(panel, lines));
  expect(v3d.familyFor(model, rules)).toBe(family);
});

describe('the data file', () => {
  // Building the inputs also puts `v3dData` in force, so this has to run before `rowFor` or
  // `measOf` reads the file.
  const partWith = (line: PricedLine, v3dData: unknown) =>
    layoutInputs(panelRecord('MCC', [line]), { v3dData }).model.parts[0];

  test('a row is looked for by power, by current and for any rating, brand after brand', () => {
    // In the order in which they must win. Brand goes before closeness of the record, so ABB's row
    // by current beats Siemens' row by power. The mixed case shows that keys are compared in lower
    // case.
    const keys = [
      '12|Schneider|5.5kW',
      '12|SCHNEIDER|6A',
      '12|schneider|',
      '12|ABB|6A',
      '12|Siemens|5.5kw',
      '12|Hager|',
    ];
    // Round `i` drops the earlier winners and enters the rest backwards, so the winner cannot come
    // from the order of the rows. At i = 3, ABB, Siemens and Hager are left, and ABB must win.
    keys.forEach((key, i) => {
      const rows = Object.fromEntries(
        keys
          .slice(i)
          .reverse()
          .map((left) => [left, { pf: [] }]),
      );
      expect(rowFor('mcc', partWith(MOTOR, dataFile({ mcc: { rows } })), 'Schneider')).toBe(rows[key]);
    });
  });

  test('a measured size is that of the first item code which has one', () => {
    // "NA" is no code although `meas` has a row for it, and "constructor" is a name that plain
    // objects inherit, so neither may yield a size. B then wins as the part's earlier code; its
    // four cells leave sR, sT and sB at 0.
    const rows = ['NA', 'constructor', 'B', 'A'].map((code) => ({ code }));
    const meas = { NA: [1, 1], A: [2, 2], B: [54, 90, 70, 3] };
    const part = partWith({ ...MOTOR, mto: { rows } }, { ...dataFile(), meas });
    expect(measOf(part)).toEqual({ w: 54, h: 90, d: 70, sL: 3, sR: 0, sT: 0, sB: 0, code: 'B' });
  });

  test('one of another schema is none, and the drawing says so', () => {
    const { auto } = drawV3d(SMDB, BOARD, { ...sampleV3dData, schema: 'varo-v3d2d/2' });
    expect([v3d.data, v3d.build()]).toEqual([null, '']);
    expect(noteCodes(auto)).toEqual(['v3d_approx', 'v3d_nodata', 'v3d_est']);
    expect(auto.notes[0].en).toContain('published sizes — not');
  });

  /** The value with everything at `depth` replaced. */
  function spoiled(value: unknown, depth: number, by: unknown): unknown {
    // Depth 1 replaces the file's own members, depth 2 the members of those. A leaf reached sooner
    // stays as it is.
    if (!depth) return by;
    if (Array.isArray(value)) return value.map((cell) => spoiled(cell, depth - 1, by));
    if (!isObj(value)) return value;
    return Object.fromEntries(
      Object.entries(value).map(([key, member]) => [key, spoiled(member, depth - 1, by)]),
    );
  }

  test.each([[null], ['text'], [-7], [0], [1e9], [[]], [{}]])(
    'members that are %j still give a drawing',
    (by) => {
      for (let depth = 1; depth <= 8; depth++) {
        // `dataFile()` comes last to restore the schema, which depth 1 replaces; otherwise the
        // file would be refused and the defaults tested instead.
        const v3dData = { ...(spoiled(sampleV3dData, depth, by) as object), ...dataFile() };
        for (const name of ['SMDB-1', 'SMDB-2', 'SMDB-3', 'MCC-3', 'MDB-3', 'MDB-4']) {
          const { auto } = drawPanel(samplePanel(name).record, { engine: 'new', v3dData });
          const numbers = auto.views.inside.items.flatMap(({ x, y, w, h }) => [x, y, w, h]);
          expect(numbers.every(Number.isFinite), `${name} at depth ${depth}`).toBe(true);
        }
      }
    },
  );
});

describe('every drawing of the engine', () => {
  test('is labelled as approximate, with the build', () => {
    const { auto } = drawV3d(SMDB, BOARD, dataFile({ build: '7.1' }));
    expect(auto).toMatchObject({ engine: 'new', mode: '', v3d: { family: 'smdbB', build: '7.1' } });
    expect(auto.notes[0].en).toContain('published sizes (7.1) — not');
    for (const { extra } of Object.values(auto.views))
      expect(extra.at(-1)).toMatchObject({
        g: 'v3d:label',
        s: 18,
        v: "Approximate — not Varo 3D's placement · rules 7.1 | تقريبي — ليس توزيع Varo 3D",
      });
  });

  test('has a smaller label over a narrow box', () => {
    const { auto } = drawV3d(MCC, [wallBox(350, 500, 200), MOTOR], null);
    // Below a width of 600 the label shrinks in proportion: 18 × 350 / 700 = 9.
    expect(auto.views.front.extra.at(-1)).toMatchObject({ g: 'v3d:label', s: 9 });
  });

  test('has slotted ducts, whose symbols stay out of the palette', () => {
    const { auto, lib } = drawV3d(MCC, [wallBox(600, 1000, 250), MOTOR], null);
    expect(['in:duct_l', 'in:duct_r', 'in:hduct1'].map((pid) => placed(auto, pid).sym)).toEqual([
      'V3D_DUCT_V@234X20',
      'V3D_DUCT_V@234X20',
      'V3D_DUCT_H@505X20',
    ]);
    const { prims } = lib.get('V3D_DUCT_V@234X20')!.geom;
    // Three shapes come first, then the slots in pairs, mirrored across the duct's width of 20: 3
    // to 6.8 and 13.2 to 17.
    expect(prims).toHaveLength(3 + 2 * 17);
    expect(prims.slice(3, 5)).toMatchObject([
      { x1: 3, x2: 6.8, y1: 13, y2: 13 },
      { x1: 13.2, x2: 17, y1: 13, y2: 13 },
    ]);
    expect(lib.all.filter(({ key }) => key.startsWith('V3D'))).toEqual([]);
  });
});

describe('boxes', () => {
  const enclosures = [
    [400, 500, 200, 350, 470],
    [600, 800, 250, 600, 770],
    [600, 800.48, 250, 541, 771],
    [600, 800, 400, 542, 772],
    [600, 800, 300, 543, 773],
  ];

  // Each row has its own plate, so the result tells which one was taken. A depth of 250 gets the
  // plate of the 300 deep box, not of the 400 deep one listed before it; an unknown depth gets the
  // first of these two. No row is 603 wide, so that plate is worked out.
  test.each([
    [600, 800, 250, { w: 543, h: 773, measured: true }],
    [600, 800, 0, { w: 542, h: 772, measured: true }],
    [603, 800, 250, { w: 548, h: 775, measured: false }],
  ])('the plate of %d × %d × %d', (W, H, D, face) => {
    const { rules } = layoutInputs(panelRecord('SMDB', []), { v3dData: dataFile({ enclosures }) });
    expect(faceOf(W, H, D, rules)).toEqual(face);
  });

  test.each([
    [2, { w: 600, h: 800, d: 250 }],
    [20, { w: 800, h: 1000, d: 300 }],
  ])('a panel of %d feeders without a box gets the first that fits, else a usual one', (count, size) => {
    const { auto } = drawV3d(SMDB, [incomer('MCCB', 250), mccb(100, count)], dataFile({ enclosures }));
    expect(auto).toMatchObject({ size, v3d: { box_estimated: true } });
  });

  // An overrun of 0.4 is tolerated without a note. A width of 2400 in 1200 gives a scale of 0.5,
  // which also halves the height from 100 to 50, while the top stays at 100.
  test.each([
    [{ x: 0, w: 1200.4 }, { x: 0, y: 100, w: 1200.4 }, []],
    [{ x: -20, w: 1200 }, { x: 0, y: 100, w: 1200 }, ['the parts are moved']],
    [{ x: 100, w: 2400 }, { x: 0, y: 100, w: 1200, h: 50 }, ['the parts are scaled to 50 % and moved']],
  ])('content at %j is kept inside a line-up', ({ x, w }, fitted, says) => {
    // The plinth starts where the usable height of 2000 ends, and must stay put while the content
    // is moved or scaled.
    const items = [
      mkPl('in:a', 'CT', x, 100, w, 100),
      mkPl('in:base', 'PLINTH', 0, 2000, 1200, 100, { role: 'base' }),
    ];
    const notes: LayoutNote[] = [];
    fitInside(
      { name: 'inside', w: 1200, h: 2100, bounds: viewBounds(1200, 2100), items, extra: [] },
      1200,
      2000,
      notes,
    );
    expect(items).toMatchObject([fitted, { y: 2000, w: 1200 }]);
    expect(notes.map(({ en }) => en)).toEqual(says.map((text) => expect.stringContaining(text)));
  });
});
