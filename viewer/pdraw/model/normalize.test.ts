/*
 * Tests how a priced record becomes a panel model, and how sizes are then found for its parts. The
 * helpers build a record from sample lines and run it through `normalize`, so tags, loads,
 * metering and enclosures are checked on the finished model. The size tests take parts from the
 * same models and measure them against the default rules.
 */
import { describe, expect, it } from 'vitest';
import * as line from '../../../devapp/sample/offer/lines.ts';
import type { PanelRecord, PricedLine } from '../base/record.ts';
import { mkPl } from '../layout/placement.ts';
import { rulesWith } from '../rules/overrides.ts';
import { normalize } from './normalize.ts';
import { deviceBox, plateFace, sizeInfo, sizesKey, weakestSource } from './sizes.ts';

const { feeder, incomer, item, wallBox } = line;
const modelOf = (lines: PricedLine[], fields?: PanelRecord) =>
  normalize(line.panelRecord('X', lines, fields));
/**
 * Tags come out in the order of the model's parts, so the expected strings follow the lines as
 * given, not the count.
 */
const tagsOf = (...lines: PricedLine[]) =>
  modelOf(lines)
    .parts.map(({ tag }) => tag)
    .join(' ');

it('makes a part of each unit, with its own load and the accessories of its definition and section', () => {
  // The quantity is text on purpose. It makes three units but only two loads are named, so the
  // third unit's load is empty.
  const feeders = feeder('MCCB', 63, 3, { ...line.feeding('4x16', 'Lift', 'Pump'), qty: '3', dpoles: 0 });
  const { def_id } = feeders;
  // AUX names the same definition but another section, so no unit takes it.
  const { parts } = modelOf([
    feeders,
    item('SHUNT TRIP', { parent: def_id }),
    item('AUX', { parent: def_id, section: 2 }),
  ]);
  expect(parts.map(({ key, load, rating, acc }) => [key, load, rating, acc.map(({ text }) => text)])).toEqual(
    [
      ['feeder:1:1', 'Lift', '63A 3P 25kA', ['SHUNT TRIP']],
      ['feeder:1:2', 'Pump', '63A 3P 25kA', ['SHUNT TRIP']],
      ['feeder:1:3', '', '63A 3P 25kA', ['SHUNT TRIP']],
    ],
  );
});

it('tags incomers, couplers and feeders by one count, feeders by falling current', () => {
  const feeders = [250, 63, 250].map((amperes) => feeder('MCCB', amperes));
  const main = incomer('MCCB', 400);
  // The two feeders of 250 A keep their line order and take Q1 and Q2 before the one of 63 A.
  expect(tagsOf(main, ...feeders)).toBe('Q0 Q1 Q3 Q2');
  // Q0 is kept for an incomer, so without one the feeders begin at Q1. Starters have a count of
  // their own.
  expect(tagsOf(...feeders, line.starter('DOL', 4))).toBe('Q1 Q3 Q2 S1');
  // Both incomers are numbered first, then the coupler, then the feeders, wherever they stand in
  // the list.
  expect(tagsOf(...feeders, main, line.busCoupler('MCCB', 400), main)).toBe('Q3 Q5 Q4 Q0 Q2 Q1');
  // A designation is trimmed and uses up no number, so the next incomer is still Q0.
  expect(tagsOf({ ...main, designation: ' MAIN ' }, main)).toBe('MAIN Q0');
  // The largest incomer becomes the panel's, and the first among equals.
  expect(modelOf([main, incomer('MCCB', 630), incomer('MCCB', 630)]).incomer?.key).toBe('incomer:2:1');
});

// The word LAMP makes an accessory part of the metering without giving the panel any metering.
// KWHr on a digital meter does not make it the utility's, whereas the definition 2180 does. Twenty
// push buttons are held to 12 on the door.
it.each<[PricedLine, object]>([
  [
    line.metering('digital'),
    { meter_tag: 'M1', metering: { digital: true, analog: false, lamps: true, ct: true } },
  ],
  [line.metering('ammeter'), { metering: { analog: true, single: true, lamps: false } }],
  [
    item('LIGHTING CONTROL WITH ON LAMP', { parent: 5 }),
    { metering: { any: false }, acc: [{ role: 'metering' }] },
  ],
  [item('INDICATION LAMPS L1, L2, L3', { parent: 5 }), { metering: { any: true, lamps: true }, door: [] }],
  [item('DIGITAL METER V, A, KWHr'), { kwh: false }],
  [item('PROVISION', { def_id: 2180 }), { kwh: true, kwh_line: 1 }],
  [
    item('PUSH BUTTON RED', { qty: 20 }),
    { door: [{ kind: 'pb', colour: 'R', qty: 12 }], misc: [{ role: 'misc' }] },
  ],
])('reads metering and the door from %j', (priced, model) => expect(modelOf([priced])).toMatchObject(model));

it('lets the drawing’s choice of a dead front win over the project’s', () => {
  const spec = { dead_front: 'yes' };
  // The second record matters most: its own false has to beat the project's yes, so the fallback
  // may not go by truthiness.
  const records = [{ dead_front: true }, { dead_front: false, spec }, { spec }, {}];
  expect(records.map((record) => normalize(record).dead_front)).toEqual([true, false, true, false]);
});

// An empty key leaves the priced lines alone. An estimate replaces the enclosure but not the two
// priced sections, and a priced source replaces both. The cubicle of width 0 is dropped.
it.each([
  ['', 'orvel_explain', 600, [600, 700]],
  ['9|0', 'website_estimate', 800, [600, 700]],
  ['9|0', 'orvel_explain', 800, [1000]],
])('variant "%s" with a box from %s', (key, source, w, sections) => {
  const variant = {
    key,
    enclosure: { w: 800, h: 1200, source },
    enclosures: [{ w: 1000, h: 2000 }, { w: 0 }],
  };
  const model = modelOf([wallBox(600, 800, 250), wallBox(700, 800, 250)], { variant });
  expect([model.enclosure?.w, model.enclosures.map((box) => box.w)]).toEqual([w, sections]);
});

// Malformed records must still give a model, with notes in place of an exception.
it('guesses a profile for any record, and says so', () => {
  const said = (record: unknown) => {
    const { profile, notes } = normalize(record as PanelRecord);
    return [profile, ...notes.map(({ code }) => code)].join(' ');
  };
  for (const record of [
    null,
    { lines: 7, panel: [], variant: 'x' },
    { lines: [null, 3, { mto: { rows: [null] } }] },
  ])
    expect(said(record)).toBe('SMDB profile_guess no_enclosure');
  expect(said(line.panelRecord('X', [feeder('MCB', 16), wallBox(600, 800, 250)]))).toBe('DB profile_guess');
  // Twenty lines of a million units each are held to 1000 parts in all, and each line gets its own
  // note.
  const mistyped = Array.from({ length: 20 }, () => feeder('MCB', 16, 1, { qty: 1e6 }));
  const { parts, notes } = normalize(line.panelRecord('X', mistyped));
  expect([parts.length, notes.filter(({ code }) => code === 'too_many_units').length]).toEqual([1000, 20]);
});

describe('sizes', () => {
  const rules = rulesWith();

  // The last column names where the size came from. A definition of 140 by 255 or a given size of
  // 100 by 150 replaces the table, but a given width of 9 is refused and the table answers with 18
  // by 90.
  it.each<[PricedLine, number, number, string]>([
    [feeder('MCB', 16, 3), 54, 90, 'table'],
    [feeder('RCBO', 16, 1), 36, 90, 'table'],
    [feeder('ISOLATOR', 200), 105, 165, 'table'],
    [incomer('ACB', 1600, 4), 360, 330, 'table'],
    [feeder('MCCB', 400, 4), 185, 255, 'table'],
    [feeder('MCCB', 400, 4, { width: 140, height: 255 }), 140, 255, 'def'],
    [feeder('MCB', 16, 1, { size: { w: '100', h: 150, source: 'dim' } }), 100, 150, 'dim'],
    [feeder('MCB', 16, 1, { size: { w: 9, h: 150 } }), 18, 90, 'table'],
    [{ name: 'APFC', width: 100, height: 100 }, 60, 60, 'table'],
  ])('of %j', (priced, w, h, src) =>
    expect(deviceBox(modelOf([priced]).parts[0], rules)).toEqual({ w, h, src }),
  );

  // Here the definition's 96 by 96 is passed over and the table decides.
  it('of a device that is no breaker', () => {
    const meter = {
      role: 'misc' as never,
      device: 'meter',
      poles: 3,
      current: 0,
      def_w: 96,
      def_h: 96,
    } as const;
    expect(deviceBox(meter, rules)).toEqual({ w: 60, h: 60, src: 'table' });
  });

  it('of plates, and of a part as drawn', () => {
    // A width of 600.4 still counts as measured, but 610 does not and gets a plate 55 narrower and
    // 25 lower than the box.
    expect(plateFace(600.4, 800, 250, rules)).toEqual({ w: 545, h: 775, measured: true });
    expect(plateFace(610, 800, 250, rules)).toEqual({ w: 555, h: 775, measured: false });
    // The placement is turned by -90, so its width is the device's height: 130 by 75 on paper is
    // reported as 75 by 130, with the angle given as 270.
    const drawn = (w: number) =>
      sizeInfo(
        modelOf([feeder('MCCB', 63)]),
        mkPl('p', 'S', 0, 0, w, 75, { pk: 'feeder:1:1', rot: -90 }),
        rules,
      );
    expect(drawn(130)).toMatchObject({ drawn: { w: 75, h: 130, rot: 270 }, resized: false, base: null });
    // One millimetre more is enough to count as resized.
    expect(drawn(131)?.resized).toBe(true);
  });

  it('as the key that the server builds too', () => {
    const lines = [
      { line_id: 12, size: { w: 75, h: 130.04 } },
      { line_id: '5', size: { w: '105', h: 165.25, d: 70 } },
      { line_id: 7, parent: 3, size: { w: 20, h: 20 } },
    ];
    // Entries are sorted by id as numbers, so 5 comes before 12, and a line with a parent is left
    // out. Sizes are rounded to one decimal, so 130.04 becomes 130, and a missing depth is written
    // as 0.
    expect(sizesKey(lines)).toBe('5:105:165.3:70|12:75:130:0');
    expect([['dim', 'base'], ['dim', 'catalogue'], []].map(weakestSource)).toEqual(['base', 'table', '']);
  });
});
