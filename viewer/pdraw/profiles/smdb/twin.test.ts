/*
 * Pins down, in millimetres, how an SMDB in two 600 mm wall boxes is drawn: both feeder
 * arrangements, the doors, the steel base, the notes and the feeders left out. The cases build a
 * record, pass it to drawPanel with a few rules overridden, and look the parts up by pid. The
 * numbers come from the rules in force as much as from the layout, so a changed default moves them
 * too.
 */
import { describe, expect, it } from 'vitest';
import {
  feeder,
  incomer,
  item,
  kwhProvision,
  metering,
  panelRecord,
  wallBox,
} from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';

const record = (lines: PricedLine[], cable_entry = 'Bottom') =>
  panelRecord({ type: 'SMDB', cable_entry }, [
    wallBox(600, 800, 250, { qty: 2 }),
    incomer('MCCB', 250),
    ...lines,
    kwhProvision(),
  ]);

const draw = (lines: PricedLine[], SMDB2 = {}) =>
  drawPanel(record(lines), { rules: { profiles: { SMDB2 } } }).auto;

const lines = [feeder('MCCB', 100, 3, { qty: 3 }), metering('digital'), item('STEEL BASE')];

describe('feeders at risers', () => {
  const auto = draw(lines);

  it.each([
    ['in:incomer:2:1', [247.5, 430, 105, 165]],
    ['in:kwh', [45, 250, 162.5, 400]],
    ['in:ct1', [249.25, 368.5, 31.5, 31.5]],
    ['in:bus', [247.5, 136, 698.5, 28]],
    ['in:link:incomer:2:1:y', [286, 150, 28, 280]],
    ['in:riser:b', [918, 150, 28, 287.1]],
    ['in:feeder:3:1', [694, 264, 130, 75]],
    ['in:feeder:3:2', [976, 264, 130, 75]],
    ['in:feeder:3:3', [694, 359, 130, 75]],
    ['in:link:feeder:3:1:r', [824, 270.9, 58, 11.2]],
    ['in:link:feeder:3:2:y', [886, 295.9, 90, 11.2]],
    ['in:nbar', [660, 704, 480, 16]],
    ['in:pebar', [660, 744, 480, 16]],
    ['fr:handle2', [1154, 340, 24, 120]],
    ['fr:hinge2_1', [600, 380, 8, 40]],
    ['fr:logo', [46, 28, 110, 36]],
    ['fr:kwh', [200, 86, 200, 150]],
    ['fr:name', [1040, 28, 114, 32]],
    ['fr:meter', [852, 175, 96, 96]],
  ])('places %s', (pid, box) => expect(boxOf(auto, pid)).toEqual(box));

  it('stands on its base, and says so', () => {
    expect(auto).toMatchObject({ size: { w: 1200, h: 1100, d: 250 }, twin: { base: 300, rows: 0 } });
    const texts = auto.views.front.extra.flatMap((prim) => (prim.t === 'text' ? prim.v : []));
    expect(texts).toEqual(['1200', '800', '600', '600', '300', '1100']);
    expect(auto.notes[0].en).toMatch(/on the right, on a 300 mm black steel base\.$/);
  });

  it('lists feeders that are too long or too low, and counts phases over the others', () => {
    const full = draw([feeder('MCCB', 400), feeder('MCB', 16, 1, { qty: 21 })]);
    expect(full.notDrawn.map(({ pid, why }) => [pid, why])).toEqual([
      ['in:feeder:3:1', 'width'],
      ['in:feeder:4:21', 'height'],
    ]);
    // The refused 400 A feeder uses up no phase, so the first single-pole feeder starts at R.
    const phases = full.views.inside.items.flatMap(({ link, ph }) => (link === 'side' ? ph : []));
    expect(phases.slice(0, 4)).toEqual(['R', 'Y', 'B', 'R']);
  });
});

it('stands feeders in centred rows, with the links of later ones behind', () => {
  const auto = draw([feeder('MCCB', 100, 3, { qty: 13 })], { twin_riser: false });
  const pids = ['in:incomer:2:1', 'in:feeder:3:2', 'in:feeder:3:7', 'in:bus'];
  // Six feeders 87 mm apart fill x 645 to 1155, centred on 900, the middle of the right box. The
  // seventh opens the second row at y 454.
  expect(pids.map((pid) => boxOf(auto, pid))).toEqual([
    [410, 430, 105, 165],
    [732, 264, 75, 130],
    [645, 454, 75, 130],
    [410, 136, 745, 28],
  ]);
  expect(auto.notDrawn).toMatchObject([{ pid: 'in:feeder:3:13', why: 'height' }]);
  // Two enclosures, two plates, the bus and the incomer's three links take places 0 to 7. Place 8
  // is thus the first feeder link, and it belongs to the last feeder drawn.
  expect(auto.views.inside.items[8].pid).toBe('in:link:feeder:3:12:r');
  expect([auto.twin?.rows, placed(auto, 'in:feeder:3:7').row, placed(auto, 'in:kwh').attrs.NAME]).toEqual([
    3,
    2,
    'METER',
  ]);
});

it('draws no copper without its symbol, and top entry as bottom entry', () => {
  const { auto } = drawPanel(record(lines, 'Top'), { symbols: [] });
  expect(auto.views.inside.items.some(({ role }) => role === 'busline')).toBe(false);
  expect(placed(auto, 'in:incomer:2:1').y).toBe(430);
  expect(auto.notes.map(({ code }) => code)).toEqual(['smdb_twin', 'smdb_twin_top']);
});

it('gives each door its own danger plate, or treats both as the leaves of one door', () => {
  const apart = draw(lines, { door: { show_danger: true } });
  // Both plates have the same place on their own leaf, so they are one box width of 600 apart.
  expect([placed(apart, 'fr:danger').x, placed(apart, 'fr:danger2').x]).toEqual([266, 866]);
  expect(placed(draw(lines, { twin_meter_right: false }), 'fr:meter').x).toBe(252);
});
