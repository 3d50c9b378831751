/*
 * These tests draw whole panels from priced lines and check the DIN plate that results, from the
 * choice of profile to exact positions in millimetres. Most go through `draw`, which takes the
 * lines and any stored DIN rules and returns the automatic layout; small helpers then pick out
 * notes, missing devices or placements by role. A few call the size, control item or normalizing
 * functions directly. Pids carry the position of a line in the list and the unit within it, so
 * adding or moving a line in a test changes the pids it expects.
 */
import { describe, expect, test } from 'vitest';
import {
  busCoupler,
  cubicle,
  feeder,
  incomer,
  item,
  panelRecord,
  starter,
  wallBox,
} from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { Layout } from '../../base/layout.ts';
import type { PricedLine } from '../../base/record.ts';
import { normalize } from '../../model/normalize.ts';
import { dinControls } from './controls.ts';
import { DIN_DEFAULTS } from './defaults.ts';
import { dinSize, termW } from './sizes.ts';

const BOX = wallBox(600, 800, 250);
const MAIN = incomer('MCB', 63, 2);
const LIGHTING = 77;

const mcbs = (qty: number, fields?: PricedLine) => feeder('MCB', 16, 1, { qty, ...fields });

/**
 * A lighting starter: 20 A, one pole, and a fixed definition id, so that child lines can name it
 * as their parent.
 */
const lighting = (fields?: PricedLine): PricedLine => ({
  name: 'STARTERS',
  def_id: LIGHTING,
  function: 'LIGHTING CONTACTOR WITH MCB',
  dcurrent: 20,
  dpoles: 1,
  ...fields,
});

/**
 * Two ways to give a line its material list: `listing` fills in descriptions, `coded` only codes.
 */
const listing = (...descriptions: string[]) => ({ rows: descriptions.map((desc) => ({ desc })) });
const coded = (...codes: string[]) => ({ mto: { rows: codes.map((code) => ({ code })) } });

const draw = (lines: PricedLine[], DIN = {}) =>
  drawPanel(panelRecord('MCC', lines), { rules: { profiles: { DIN } } }).auto;

/**
 * Notes that don't belong to the DIN profile are left out, so that they can't upset these
 * expectations.
 */
const codes = ({ notes }: Layout) => notes.map(({ code }) => code).filter((code) => code.startsWith('din'));

/**
 * Devices left out because they belong to the door are expected on any panel and would only hide
 * the real losses.
 */
const missing = ({ notDrawn }: Layout) =>
  notDrawn.filter(({ why }) => why !== 'door').map(({ pid, tag, why }) => `${pid} ${tag} ${why}`);

const withRole = ({ views }: Layout, role: string) => views.inside.items.filter((pl) => pl.role === role);

describe('which panels are DIN plates', () => {
  const FLOOR = cubicle(600, 1800, 400);
  const motor = (kw: number, breaker = 'MPCB') => starter('DOL', kw, breaker);

  // Several rows stand in pairs on either side of a limit: an incomer of 250 A passes in a floor
  // cubicle and 251 A doesn't, while a wall box still takes 400 A. Motors pass at 7.5 kW and fail
  // at 11, and the same small motor fails in a wall box 1800 high or a cubicle of 1400.
  test.each<[string, PricedLine[], boolean]>([
    ['DIN feeders', [FLOOR, incomer('MCCB', 250), feeder('RCBO', 20, 1), feeder('ISOLATOR', 125)], true],
    ['a larger incomer', [FLOOR, incomer('MCCB', 251), mcbs(1)], false],
    ['that incomer on a wall', [BOX, incomer('MCCB', 400), mcbs(1)], true],
    ['an ACB', [BOX, incomer('ACB', 100), mcbs(1)], false],
    ['a bus coupler', [BOX, busCoupler('MCB', 63), mcbs(1)], false],
    ['an incomer alone', [BOX, MAIN], false],
    ['a power contactor', [BOX, MAIN, item('CONTACTOR 3P 95A')], true],
    ['a control circuit', [BOX, MAIN, item('CONTACTOR CONTROL CIRCUIT')], false],
    ['a lighting starter', [FLOOR, lighting({ function: 'CONTACTOR STARTER' })], true],
    ['one that names an overload', [FLOOR, lighting({ description: 'WITH O/L' })], false],
    ['one that lists an overload', [FLOOR, lighting({ mto: listing('Thermal relay') })], false],
    ['a small motor', [BOX, motor(7.5)], true],
    ['a larger motor', [BOX, motor(11)], false],
    ['a motor without power', [BOX, motor(0)], false],
    ['a motor on an MCCB', [BOX, motor(4, 'MCCB')], false],
    ['a small motor in a box 1800 high', [wallBox(600, 1800, 400), motor(4)], false],
    ['a small motor in a low cubicle', [cubicle(600, 1400, 400), motor(4)], false],
    ['an MCCB feeder of 315 A', [BOX, feeder('MCCB', 315)], false],
  ])('%s', (_, lines, taken) => {
    expect(draw(lines).profile).toBe(taken ? 'DIN' : 'MCC2');
  });

  // The type and the form of separation are enough to rule the profile out, so the record is only
  // normalized here and not drawn.
  test.each([{ type: 'SMDB' }, { type: 'MCC', form: 'Form 2 / 4' }, { type: 'MCC', form: 'Form4b' }])(
    'not %j',
    (facts) => expect(normalize(panelRecord(facts, [BOX, mcbs(1)])).profile).not.toBe('DIN'),
  );

  // The feeder of 200 A fits by default, so each row shows the effect of one stored rule. Lower
  // case `mcc` still matches the panel's type, and a feeder limit of 160 shuts the feeder out.
  // Only switching the profile off, or giving it no types, leaves a note.
  test.each([
    [{ enabled: false }, 'drovik', ['din_off']],
    [{ types: [] }, 'drovik', ['din_off']],
    [{ types: ['mcc'] }, 'din', []],
    [{ wall: false }, 'drovik', []],
    [{ wall_feeder_a: 160 }, 'drovik', []],
  ])('the stored rules %j narrow it', (stored, mode, notes) => {
    const auto = draw([BOX, feeder('MCCB', 200)], stored);
    expect([auto.mode, codes(auto)]).toEqual([mode, notes]);
  });
});

describe('sizes and terminals', () => {
  // Widths don't simply follow the poles: an MCB of three takes 3 × 17.5 = 52.5, but a one-pole
  // isolator or RCCB already takes 35, and a three-pole RCCB takes 70.
  test.each([
    ['mcb', 3, 52.5, 88],
    ['isolator', 1, 35, 88],
    ['rccb', 1, 35, 88],
    ['rccb', 3, 70, 88],
    ['rcbo', 1, 17.5, 115],
    ['contactor', 3, 44, 74],
  ])('%s of %i poles', (key, poles, w, h) => {
    expect(dinSize(DIN_DEFAULTS.sizes, key, poles)).toEqual({ w, h });
  });

  // A section between two sizes goes up to the next one, so 5 mm² gets the terminal of 8.2 and not
  // the one of 6.2.
  test('a terminal is the smallest that takes the cross-section', () => {
    expect([1.5, 4, 5, 185].map((mm2) => termW(DIN_DEFAULTS.sizes, mm2))).toEqual([5.2, 6.2, 8.2, 27.2]);
  });

  // The catalogue size is unusable here, so the box comes from the general table, and `source`
  // must say so.
  test('a stored size without an area gives way to the usual box', () => {
    const pl = placed(draw([BOX, mcbs(1)], { sizes: { mcb: [0, 0] } }), 'in:feeder:2:1');
    expect(pl).toMatchObject({ w: 18, h: 90, size: { source: 'table' } });
  });

  // The feeder and its accessories are joined by the id 5, which `child` uses as its default
  // parent.
  const way = (fields?: PricedLine) => feeder('MCB', 32, 3, { def_id: 5, ...fields });
  const child = (text: string, qty = 1, parent = 5) => item(text, { parent, qty });
  const rows = [
    { desc: 'Terminal 2.5mm', qty: 2 },
    { desc: 'Terminal 6 mm' },
    { desc: 'End plate', code: 'TERMINAL-E' },
  ];

  // Each row gives the lines, the number of terminals and their common width. Child lines count
  // once however many units the parent has, so 7 stay 7 for three feeders. The material list goes
  // before child lines and gives 2 + 1 + 1 = 4, the last row counting by its code; all four take
  // the width for 6 mm, 8.2.
  test.each<[string, PricedLine[], number, number]>([
    ['one a pole', [way()], 3, 6.2],
    [
      'an accessory before child lines',
      [way(), child('2 x Terminals 2.5mm'), child('Terminal 10 mm')],
      2,
      5.2,
    ],
    ['twelve at most', [way(), child('20 x Terminal 16mm')], 12, 12.2],
    ['child lines once for all units', [way({ qty: 3 }), child('Power Terminal 10 mm', 7)], 7, 10.2],
    ['none for a space', [way({ function: 'SPACE FOR MCB' })], 0, 0],
    ['a starter by its poles', [lighting(), lighting({ dpoles: 3 })], 8, 6.2],
    [
      'a starter by its child lines',
      [lighting({ qty: 2 }), child('Power Terminal 6 mm', 4, LIGHTING)],
      4,
      8.2,
    ],
    [
      'a starter by its material list',
      [lighting({ mto: { rows } }), child('Terminal 10mm', 9, LIGHTING)],
      4,
      8.2,
    ],
  ])('%s', (_, lines, count, width) => {
    // Comparing the full list of widths checks the count as well; for a space both sides are
    // empty.
    expect(withRole(draw([BOX, ...lines]), 'terminal').map(({ w }) => w)).toEqual(Array(count).fill(width));
  });

  test('terminals continue on further rails, until one is wider than a rail', () => {
    // Beside the incomer 35 mm are left: a rail holds three terminals of 6.2, and none of 27.2.
    const large = feeder('MCB', 10, 1, { def_id: 5 });
    const auto = draw([wallBox(130, 1600, 200), MAIN, mcbs(4), large, child('2 x Terminal 95mm')]);
    // Three terminals need 3 × 6.2 + 2 × 5.15 = 28.9 of the 35; a fourth would need 35.1 and opens
    // the second rail. The two of 27.2 need 37.5 with their clamps, so they fit on no rail and
    // only 4 of 6 are drawn.
    expect(auto.din?.terminals).toEqual({ n: 6, drawn: 4, sum: 28.9, rails: 2, rail_w: 35 });
    // The fourth terminal starts the second rail, so its x is that of a first terminal again.
    expect(boxOf(auto, 'in:term4')).toEqual([90.15, 682, 6.2, 45]);
    expect(auto.notes[0].en).toBe('2 terminals have no room beside the incomer.');
  });
});

test('control items are read from lists or texts, counted once and tagged by kind', () => {
  // The nut must give nothing. The row with only a code becomes F1 and takes its 6A from the text
  // of its line.
  const rows = [
    { desc: 'Photo cell relay' },
    { desc: 'Relay', qty: 2 },
    { code: '2CDS251001' },
    { desc: 'Nut' },
  ];
  const model = normalize(
    panelRecord('MCC', [
      item('CONTROL SET 220V 6 A, TIMER', { mto: { rows } }),
      item('TIMER RELAY', { qty: 2 }),
      item('PHASE FAILURE RELAY'),
      lighting({ qty: 4 }),
      item('PHOTOCELL AND TIMER WITH ON LAMP', { parent: LIGHTING }),
    ]),
  );
  // The first line has a material list, so the word TIMER in its name adds no timer. The last line
  // hangs on a starter of four units but gives one photocell and one timer, both in the lighting
  // group. Tags run through the whole panel by kind, whatever line an item comes from.
  expect(dinControls(model).map(({ tag, key, rating, group }) => [tag, key, rating || group])).toEqual([
    ['T1', 'm2:1:0', ''],
    ['T2', 'm2:2:0', ''],
    ['T3', 'a5:1:1', 'lighting'],
    ['F1', 'm1:1:3', '6A'],
    ['K0', 'm1:1:0', ''],
    ['K0.2', 'a5:1:0', 'lighting'],
    ['KA1', 'm1:1:1', ''],
    ['KA2', 'm1:1:2', ''],
  ]);
});

describe('a feeder that is a starter’s own MCB', () => {
  test('is drawn once when the material lists prove it', () => {
    // Each feeder but the last fails on one point: a real load, other poles, a code the starter
    // lacks, or no usable code at all. The last matches, as `B` equals `b`, `NA` is ignored, and
    // its load and cable names are mere placeholders.
    const auto = draw([
      BOX,
      lighting(coded('A', 'b')),
      mcbs(1, { ...coded('A'), loads: [{ load_name: 'Sockets' }] }),
      mcbs(1, { ...coded('A'), dpoles: 2 }),
      mcbs(1, coded('A', 'C')),
      mcbs(1, coded('NA')),
      mcbs(2, { ...coded('B', 'NA'), loads: [{ load_name: ' cb ', cable_name: 'n/a' }] }),
    ]);
    // There is one starter, so it can take only one of the two matching units: Q5 is merged and Q6
    // stays a feeder.
    expect(auto.din?.merged).toEqual(['Q5']);
    expect(withRole(auto, 'feeder').map(({ attrs }) => attrs.TAG)).toEqual(['Q1', 'Q2', 'Q3', 'Q4', 'Q6']);
    expect(auto.notes).toMatchObject([{ en: expect.stringMatching(/^1 feeder MCB drawn .*\(Q5: /) }]);
  });

  test('is only suspected without them', () => {
    const lines = [BOX, lighting({ qty: 2 }), mcbs(3)];
    // Two starters can account for two of the three feeders at most, hence the 2 in the note.
    expect(draw(lines).notes).toMatchObject([
      { code: 'din_merge_unknown', en: expect.stringMatching(/^2 /) },
    ]);
    expect(draw(lines, { merge_feeders: false }).notes).toEqual([]);
  });
});

describe('the plate', () => {
  test('of ten MCBs', () => {
    const auto = draw([BOX, MAIN, mcbs(10)]);
    // Only the first of the ten MCBs and of the ten terminals is kept; the others repeat it
    // further right.
    const named = auto.views.inside.items.filter(({ pid }) => !/(:3:|term)([2-9]|10)$/.test(pid));
    // The list also fixes the order of drawing: plate, ducts, rail, comb, devices, incomer,
    // terminals and bars. Devices start at 45.15, which is the duct of 40 and an end clamp of
    // 5.15.
    expect(named.map(({ pid, x, y, w, h }) => [pid, x, y, w, h])).toEqual([
      ['in:plate', 0, 0, 600, 800],
      ['in:duct_l', 0, 0, 40, 228],
      ['in:duct_r', 560, 0, 40, 228],
      ['in:duct_t', 40, 0, 520, 40],
      ['in:duct1', 40, 188, 520, 40],
      ['in:rail1', 40, 106.5, 520, 35],
      ['in:comb1', 45.15, 66, 175, 8],
      ['in:feeder:3:1', 45.15, 80, 17.5, 88],
      ['in:incomer:2:1', 10, 248, 35, 88],
      ['in:trail1', 85, 253, 505, 35],
      ['in:term1', 90.15, 248, 6.2, 45],
      ['in:nbar', 85, 307, 505, 16],
      ['in:pebar', 85, 331, 505, 16],
    ]);
    // Of the pieces kept, only the MCB and the incomer can be moved.
    expect(named.filter(({ movable }) => movable)).toMatchObject([
      { attrs: { RATING: '16A' }, din: 'mcb', rail: 1, size: { w: 17.5, source: 'catalogue' } },
      { size: { w: 35, source: 'catalogue' } },
    ]);
    // The span is the 520 between the ducts less two end clamps, 509.7, and the margin is 800 -
    // 366 = 434.
    expect(auto.din).toMatchObject({
      span: 509.7,
      need_h: 366,
      margin: 434,
      rails: [{ first: 'Q1', last: 'Q10' }],
    });
    const texts = auto.views.inside.extra.flatMap((prim) =>
      prim.t === 'text' ? `${prim.ds} ${prim.v}` : [],
    );
    expect(texts).toEqual(['overall 600', 'overall 800', 'zones 148', 'zones 434']);
    expect(auto.views.inside.bounds.x1).toBe(670);
  });

  test('taller RCBOs follow the MCBs, outside the comb', () => {
    const auto = draw([BOX, feeder('RCCB', 63, 2), feeder('RCBO', 20, 1, { qty: 2 }), mcbs(4)]);
    // The RCBO's 115 sets the height of the row, which is 155 here against 148 with MCBs alone.
    // The comb covers just the four MCBs, 4 × 17.5 = 70.
    expect(auto.din?.rails).toMatchObject([
      { y0: 40, cy: 117.5, bottom: 195, combs: [{ x: 0, w: 70, n: 4 }] },
    ]);
    expect(boxOf(auto, 'in:feeder:3:1')).toEqual([115.15, 60, 17.5, 115]);
    // The RCCB comes first in the list but last on the rail, after two RCBOs: 115.15 + 2 × 17.5 =
    // 150.15.
    expect(placed(auto, 'in:feeder:2:1').x).toBe(150.15);
  });

  // Behind four MCBs the contactors start right under their breakers, at 45.15 + 4 × 17.5 =
  // 115.15. Behind 27 they must move left, so that two of 44 and a timer of 17.5 end at the span's
  // limit: 404.2 + 105.5 = 509.7.
  test.each([
    [4, 115.15],
    [27, 449.35],
  ])('behind %i MCBs the contactors start as near to their breakers as one rail allows', (count, x) => {
    const auto = draw([BOX, mcbs(count), lighting({ qty: 2 }), item('TIMER')]);
    expect(placed(auto, 'in:starter:3:1:k')).toMatchObject({ x, y: 255, attrs: { TAG: 'K1', NAME: 'AX09' } });
    expect(placed(auto, 'in:starter:3:1')).toMatchObject({ sym: 'MCB_1P', attrs: { NAME: 'MCB 20A' } });
  });

  describe('of a wall centre', () => {
    const lines = [
      incomer('MCCB', 250),
      feeder('MCCB', 100),
      feeder('MCCB', 63, 3, { function: 'MCCB SPACE PROVISION' }),
      starter('DOL', 4),
      item('CONTACTOR 3P', { qty: 2, width: 70, height: 100, dcurrent: 95 }),
    ];
    const auto = draw([wallBox(800, 1000, 250), ...lines]);

    // Plate items keep 20 between them, as with the second power contactor: 45.15 + 70 + 20 =
    // 135.15. Contactor and overload form one block of 119, centred on the same line as the power
    // contactors.
    test.each([
      ['in:feeder:4:1', 'SPACE', 140.15, 60, 75, 130],
      ['in:starter:5:1', 'MPCB', 45.15, 270, 45, 90],
      ['in:pc6:2', 'CONTACTOR', 135.15, 449.5, 70, 100],
      ['in:starter:5:1:k', 'CONTACTOR', 225.15, 440, 44, 74],
      ['in:starter:5:1:ol', 'OVERLOAD', 225.15, 514, 44, 45],
      ['in:rail3', 'DIN_RAIL', 220, 482, 54.3, 35],
      ['in:incrst:y', 'F4_BUS_LINE', 50, 579, 25, 60],
    ])('%s', (pid, sym, x, y, w, h) => {
      expect(placed(auto, pid)).toMatchObject({ sym, x, y, w, h });
    });

    test('tags its pieces, and has no rail under MCCBs', () => {
      const tags = ['in:feeder:4:1', 'in:pc6:2', 'in:starter:5:1:ol'].map(
        (pid) => placed(auto, pid).attrs.TAG,
      );
      expect(tags).toEqual(['Q2 SPACE', 'KM2', 'OL1']);
      // The first row holds only MCCBs and has no rail, yet the others keep the number of their
      // row, so `in:rail1` is absent.
      expect(withRole(auto, 'rail').map(({ pid }) => pid)).toEqual(['in:rail2', 'in:rail3', 'in:trail1']);
    });

    // The incomer is of 250 A, so a threshold of 251 is just enough to drop the bars.
    test.each([{ inc_rst: false }, { inc_rst_from_a: 251 }])('has no incomer bars with %j', (stored) => {
      expect(withRole(draw([wallBox(800, 1000, 250), ...lines], stored), 'busline')).toEqual([]);
    });

    test('joins rows from the bottom up, and no more than it must', () => {
      const low = (h: number) => draw([wallBox(800, h, 250), ...lines]);
      // At 700 the lower two rows join: 45 + 70 + 70 + 44 and three gaps of 20 make 289. At 500
      // all six items share one row, 479 wide.
      expect(low(700).din).toMatchObject({ need_h: 664, rails: [{ n: 2 }, { n: 4, used: 289 }] });
      const lower = low(500);
      expect(lower.din).toMatchObject({ need_h: 465, rails: [{ kind: 'plate', n: 6, used: 479 }] });
      // On the joined row, rail lies only under the starter's breaker and its contactor, in two
      // pieces; the second gets the ending `_2`.
      expect(['in:rail1', 'in:rail1_2'].map((pid) => boxOf(lower, pid))).toEqual([
        [230, 107.5, 55.3, 35],
        [475, 107.5, 54.3, 35],
      ]);
      expect(codes(lower)).toEqual(['din_packed']);
    });
  });

  test('control items of a further row move up into the free end of a rail', () => {
    // Eleven contactors leave room for one timer on their rail.
    const auto = draw([wallBox(600, 600, 250), MAIN, lighting({ qty: 11 }), item('TIMER', { qty: 2 })]);
    // Eleven contactors take 484 of 509.7, so one timer of 17.5 fits and a second doesn't. T2 goes
    // up behind the eleven breakers, at 45.15 + 11 × 17.5 = 237.65.
    expect(placed(auto, 'in:ctl:m4:2:0')).toMatchObject({ x: 237.65, y: 80, rail: 1 });
    expect(auto.din?.rails.map(({ last }) => last)).toEqual(['T2', 'T1']);
    expect(codes(auto)).toEqual(['din_packed']);
  });
});

describe('what has no room is listed', () => {
  const lines = [MAIN, lighting(), item('TIMER')];

  test('a plate too low for any packing stays unpacked, ends with the box and suggests another', () => {
    // The first box is narrower than the present one and the second is lower than the 534 needed.
    // Of the four that remain, the last has the smallest volume and is the one expected, although
    // it is less deep than the present box.
    const trf_boxes = [
      { w: 500, h: 600, d: 250 },
      { w: 600, h: 500, d: 250 },
      { w: 800, h: 540, d: 250 },
      { w: 600, h: 800, d: 250 },
      { w: 600, h: 600, d: 400 },
      { w: 600, h: 600, d: 210, code: 'SR66' },
    ];
    const enclosure = { w: 600, h: 300, d: 250, source: 'transform_encl', trf_boxes };
    const { auto } = drawPanel(panelRecord('MCC', lines, { variant: { key: '9|0', enclosure } }));
    // The starter's breaker ends at 168 and fits, but its contactor would end at 329, so the
    // starter is still reported.
    expect(missing(auto)).toEqual([
      'in:starter:2:1 S1 height',
      'in:ctl:m3:1:0 T1 height',
      'in:incomer:1:1 Q0 height',
    ]);
    expect(codes(auto)).toEqual(['din_needs']);
    expect(auto.notes[0].en).toBe(
      'Needs 534 mm of plate height; this box gives 300 mm — suggested box W 600 × H 600 × D 210 (SR66).',
    );
    // The left-to-right marks around the size keep its numbers in order inside the Arabic
    // sentence.
    expect(auto.notes[0].ar).toContain('\u200eW 600 × H 600 × D 210 (SR66)\u200e.');
    // The rail is cut off at the plate's edge, 274.5 + 25.5 = 300, while the devices on it are
    // left out whole.
    expect(boxOf(auto, 'in:rail2')).toEqual([40, 274.5, 520, 25.5]);
    expect(auto.views.inside.items.filter(({ y, h }) => y + h > 300)).toEqual([]);
  });

  test('with packing switched off, and no boxes offered, it asks for the height', () => {
    const box = wallBox(600, 450, 250);
    expect(codes(draw([box, ...lines]))).toEqual(['din_packed']);
    // The same box of 450 is enough once rows may be joined, so it is only the switch that brings
    // the request for 534.
    expect(draw([box, ...lines], { pack: false }).notes[0].en).toMatch(
      /choose a box at least 534 mm high\.$/,
    );
  });

  test('a starter that loses its breaker and its contactor is listed once', () => {
    // Both pieces end below 150, the breaker at 168 already, but they belong to one part and must
    // give one entry.
    expect(missing(draw([wallBox(600, 150, 100), lighting()]))).toEqual(['in:starter:2:1 S1 height']);
  });

  test('power contactors and control items that are too wide or too low, and a further incomer', () => {
    const auto = draw([
      wallBox(120, 300, 200),
      MAIN,
      incomer('MCB', 40, 2),
      item('CONTACTOR 300A', { width: 200, height: 100 }),
      item('CONTACTOR 9A', { width: 25, height: 260 }),
      item('PHOTOCELL'),
    ]);
    // Between the ducts and clamps 29.7 are left, so 200 is too wide, while the contactor of 25
    // passes and fails only by its height of 260. Those too wide come first, then those too low,
    // and the second incomer last.
    expect(missing(auto)).toEqual([
      'in:pc4:1 KM1 width',
      'in:ctl:m6:1:0 K0 width',
      'in:pc5:1 KM2 height',
      'in:incomer:2:1 Q0 height',
      'in:incomer:3:1 Q1 section',
    ]);
    expect(auto.notDrawn.slice(0, 2).map(({ text }) => text)).toEqual(['CONTACTOR 300A', 'PHOTOCELL']);
  });
});
