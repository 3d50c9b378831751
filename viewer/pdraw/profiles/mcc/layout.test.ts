/*
 * Draws whole motor control centres from priced lines and checks the result of the MCC2 profile:
 * exact boxes, the racks and their lanes, the terminals, the refused parts and the notes. Most
 * expected numbers follow from the default constants and a plate 25 inside a cubicle of 1000 by
 * 2000, so changing either moves many of them together. Later tests each press on one limit, such
 * as the room above the terminal rails or the width of a rack.
 */
import { describe, expect, test } from 'vitest';
import {
  busCoupler,
  cubicle,
  feeder,
  incomer,
  panelRecord,
  type StarterKind,
  starter,
  wallBox,
} from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, type DrawOptions, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';

/**
 * Gives a starter a measured size, so that the rack arithmetic below does not depend on a
 * catalogue size.
 */
const sized = (kind: StarterKind, w: number, h: number, qty = 1) =>
  starter(kind, 11, 'MCCB', { qty, size: { w, h, source: 'dim' } });

const draw = (lines: PricedLine[], options?: DrawOptions) =>
  drawPanel(panelRecord('MCC', lines), options).auto;

const FLOOR = cubicle(1000, 2000, 600);

describe('a floor-standing centre', () => {
  const lines = [
    FLOOR,
    incomer('MCCB', 250),
    sized('DOL', 90, 200, 2),
    sized('SOFT', 150, 300),
    feeder('MCB', 125, 1),
    feeder('MCCB', 100, 3, { qty: 2 }),
  ];
  const auto = draw(lines);

  // The plate ends at 1975, so the 250 A incomer, with its own height of 165 free below it, starts
  // at 1975 - 165 - 165 = 1645. A rack's first part stands at 25 + 30 + 25 + 5 = 85, and a starter
  // lies 30 + 25 + 40 = 95 below the rack's top. The second rack is 395 high because it holds a
  // part of 300 under those 95.
  test.each([
    ['in:plate', 25, 25, 950, 1950],
    ['in:incomer:2:1', 77.5, 1645, 105, 165],
    ['in:trail1', 346, 1790, 602, 35],
    ['in:term1', 937.6, 1785, 5.2, 45],
    ['in:term22', 828.4, 1785, 5.2, 45],
    ['in:starter:3:2', 175, 120, 90, 200],
    ['in:starter:4:1', 85, 480, 150, 300],
    ['in:feeder:6:1', 85, 845, 130, 75],
    ['in:feeder:6:2', 85, 1025, 130, 75],
    ['in:feeder:5:1', 215, 875, 18, 90],
    ['in:rk1:top', 50, 50, 900, 30],
    ['in:rk1:mid', 50, 230, 31, 30],
    ['in:rk1:mid2', 269, 230, 681, 30],
    ['in:rk2:v2', 920, 410, 30, 395],
    ['in:rk3:mid', 50, 985, 900, 30],
    ['in:rk3:bot', 50, 1165, 900, 30],
    ['in:nbar', 346, 1879, 602, 16],
    ['in:pebar', 346, 1919, 602, 16],
    ['fr:st:starter:4:1:sel', 724.7, 126, 46.6, 46.6],
  ])('places %s', (pid, ...box) => {
    expect(boxOf(auto, pid)).toEqual(box);
  });

  test('tells its racks, and frames each with channels', () => {
    expect(auto).toMatchObject({
      profile: 'MCC2',
      mode: 'drovik',
      palette: 'drovik',
      notes: [],
      notDrawn: [],
    });
    // Three starters with 7 terminals each and one single-pole MCB feeder with 1 make 22. A rail
    // of 602 has room for 115 terminals of 5.2, less the 2 that are kept free.
    expect(auto.mcc).toEqual({
      racks: [
        { top: 25, h: 360, combined: false, lane1: ['S1', 'S2'], lane2: [] },
        { top: 385, h: 395, combined: true, lane1: ['S3'], lane2: [] },
        { top: 780, h: 360, combined: false, lane1: ['Q2', 'Q1'], lane2: ['Q3'] },
      ],
      terminals: 22,
      rails: 1,
      rail_cap: 113,
    });
    // Rack 2 is combined and has no middle channel, and only the last rack has one at its bottom.
    // The slice cuts off the leading `in:rk`.
    const channels = auto.views.inside.items.filter(({ role }) => role === 'channel');
    expect(channels.map(({ pid }) => pid.slice(5)).join(' ')).toBe(
      '1:top 1:mid 1:mid2 1:v1 1:v2 2:top 2:v1 2:v2 3:top 3:mid 3:bot 3:v1 3:v2',
    );
    expect(placed(auto, 'in:feeder:6:2')).toMatchObject({ rot: 270, rack: 3, lane: 2 });
  });

  test('has the power connection, and a plinth under both views', () => {
    const { inside, front } = auto.views;
    // Each pole gets a third of the incomer's width of 105, so the lines stand 35 apart. They are
    // half its height long: 1645 - 82.5 = 1562.5.
    expect(inside.extra.slice(0, 5)).toMatchObject([
      { x1: 95, y1: 1645, x2: 95, y2: 1562.5, pr: 'ph_r' },
      { x1: 130, pr: 'ph_y' },
      { x1: 165, pr: 'ph_b' },
      { g: 'in:plinth', y: 2000, h: 100 },
      { g: 'dim', y1: 2145 },
    ]);
    expect(front.extra[0]).toMatchObject({ g: 'fr:plinth', w: 1000 });
    for (const view of [inside, front])
      expect(view).toMatchObject({ h: 2100, bounds: { x1: 1050, y1: 2180 } });
  });

  test('top entry and further cubicles change only the notes', () => {
    const other = drawPanel(panelRecord({ type: 'MCC', cable_entry: 'Top' }, [...lines, FLOOR])).auto;
    expect(other.views).toEqual(auto.views);
    expect(other.notes.map(({ code }) => code)).toEqual(['mcc_top_entry', 'mcc_sections']);
  });

  // Rack 2 now begins at 25 + 400, and its top channel lies 25 lower, at 450. With an empty
  // library the channels and terminals fall back to other symbols.
  test('follows stored constants and the library', () => {
    const other = draw(lines, { symbols: [], rules: { profiles: { MCC2: { rack_h: 400 } } } });
    expect(placed(other, 'in:rk2:top')).toMatchObject({ sym: 'DUCT', y: 450 });
    expect(placed(other, 'in:term1').sym).toBe('GENERIC_BOX');
  });
});

// At 1200 the box is below the 1800 from which a panel counts as floor-standing, so the plate size
// comes from the rules for plates and is centred: (800 - 745) / 2 = 27.5.
test('a wall box has its measured plate and no plinth', () => {
  const auto = draw([wallBox(800, 1200, 300), incomer('MCCB', 160), sized('DOL', 90, 200)]);
  expect(boxOf(auto, 'in:plate')).toEqual([27.5, 12.5, 745, 1175]);
  expect(boxOf(auto, 'in:incomer:2:1')).toEqual([65, 992.5, 75, 130]);
  expect(auto.views.inside.h).toBe(1200);
});

// 630 A is the last step of the incomer table and is included in it. Above that the incomer has no
// plan, which yields both the refused part and the note.
test('an incomer is drawn up to 630 A', () => {
  const withIncomer = (amperes: number) => draw([FLOOR, incomer('MCCB', amperes), sized('DOL', 90, 200)]);
  expect(boxOf(withIncomer(630), 'in:incomer:2:1')).toEqual([95, 1401.25, 140, 255]);
  expect(withIncomer(800)).toMatchObject({
    notDrawn: [{ tag: 'Q0', why: 'size' }],
    notes: [{ code: 'mcc_big_incomer' }],
  });
});

test('the terminal rails stack upwards and keep the racks above them', () => {
  // Two rails end the racks at 1665: four of them, with four starters each.
  const auto = draw([FLOOR, sized('DOL', 200, 200, 20)]);
  // Number 114 is the first beyond the 113 of the lower rail, so it begins the second one at the
  // right again, 75 higher.
  expect(boxOf(auto, 'in:term114')).toEqual([937.6, 1710, 5.2, 45]);
  expect(auto.mcc?.racks).toHaveLength(4);
  expect(auto.notDrawn.map(({ tag, why }) => `${tag} ${why}`)).toEqual(
    ['S17', 'S18', 'S19', 'S20'].map((tag) => `${tag} height`),
  );
});

test('a refused part leaves the racks as they were', () => {
  // One millimetre decides: 840 is accepted and 841 is not. S3 comes after the refused part and
  // still gets a rack.
  const auto = draw([FLOOR, sized('DOL', 840, 200), sized('DOL', 841, 200), sized('DOL', 90, 200)]);
  expect(auto.mcc?.racks.map(({ lane1 }) => lane1)).toEqual([['S1'], ['S3']]);
  expect(auto.notDrawn).toMatchObject([{ tag: 'S2', why: 'width' }]);

  // With one terminal rail the racks must end at 1740, which a part of 1700 placed 95 below a
  // rack's top cannot meet. S3 then stands directly beside S1, at 85 + 90 = 175.
  const high = draw([FLOOR, sized('DOL', 90, 300), sized('DOL', 90, 1700), sized('DOL', 90, 200)]);
  expect(high.mcc?.racks).toMatchObject([{ h: 420, lane1: ['S1', 'S3'] }]);
  expect(placed(high, 'in:starter:4:1').x).toBe(175);
  expect(high.notDrawn).toMatchObject([{ tag: 'S2', why: 'height' }]);
});

test('a rack with a free second lane is combined for a tall part, and then takes only such parts', () => {
  const auto = draw([
    FLOOR,
    sized('VFD', 90, 130),
    sized('SOFT', 150, 140),
    sized('DOL', 90, 200),
    busCoupler('MCCB', 250),
  ]);
  // The combined rack is as high as its tallest part needs, 95 + 140 = 235, so the next one starts
  // at 260. S3 goes there although rack 1 has width left.
  expect(auto.mcc?.racks).toMatchObject([
    { h: 235, combined: true, lane1: ['S1', 'S2'] },
    { top: 260, combined: false, lane1: ['S3'] },
    { top: 620, h: 260, combined: true, lane1: ['Q1'] },
  ]);
});

test('small parts start beside the space kept under a starter, and use the lane that still has room', () => {
  const narrow = feeder('MCB', 16, 1, { qty: 3 });
  const wide = feeder('RCCB', 63, 4, { size: { w: 130, h: 90 } });
  const auto = draw([FLOOR, sized('DOL', 700, 200), wide, narrow]);
  expect(auto.mcc?.racks).toMatchObject([{ lane1: ['S1', 'Q1'], lane2: ['Q2', 'Q3', 'Q4'] }]);
  // The starter spans 85 to 785, and lane 2 begins beyond it too. Its parts lie half a rack lower
  // than those of lane 1: 25 + 95 + 180 = 300.
  expect(boxOf(auto, 'in:feeder:4:1')).toEqual([785, 300, 18, 90]);
});

// The count is held between 0 and 60 for each part, so two starters give at most 120 and a
// negative value cannot reduce the sum.
test.each([
  [1e9, 120],
  [-5, 0],
])('a stored count of %d terminals a starter gives two starters %d', (term_3p_starter, terminals) => {
  const auto = draw([FLOOR, sized('DOL', 90, 200, 2)], {
    rules: { profiles: { MCC2: { term_3p_starter } } },
  });
  expect(auto.mcc?.terminals).toBe(terminals);
});
