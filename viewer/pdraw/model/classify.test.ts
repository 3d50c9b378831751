/*
 * Pins down how the words of priced lines are read: role, device, ratings, enclosure, door
 * devices, phase lamps and variant keys. Most tables hold texts that fit several patterns, so they
 * guard the order of the rules as much as the patterns themselves.
 */
import { expect, it } from 'vitest';
import { deviceOf, doorKindOf, phaseLampsOf, roleOf } from './classify.ts';
import { parseEnclosure } from './enclosures.ts';
import { parseRatings } from './ratings.ts';
import { materialName, normIds, vk, vkLabel, vkParse } from './variants.ts';

// INCOMER counts only at the start of a name. The accessories' name is checked before the
// enclosure flag, and the flag has to be true or the number 1, so the text '1' leaves a box as
// misc.
it.each([
  [{ name: 'MAIN INCOMER' }, 'misc'],
  [{ name: 'Outgoing feeders' }, 'feeder'],
  [{ name: 'BUS  COUPLER' }, 'buscoupler'],
  [{ name: 'FREE STANDING PANEL ACCESSORIES', enclosure: 1 }, 'misc'],
  [{ name: 'BOX', enclosure: 1 }, 'enclosure'],
  [{ name: 'BOX', enclosure: '1' }, 'misc'],
])('%j has the role %s', (line, role) => expect(roleOf(line)).toBe(role));

// The function text is searched through all devices before the description is looked at, so MCCB
// beats an RCBO in the description. Two-speed comes before star delta, and a starter without a
// match is DOL. The water heater is a heater only outside the power roles.
it.each([
  ['starter', 'DOL STARTER', '', 'dol'],
  ['starter', 'STAR DELTA STARTER', '', 'yd'],
  ['starter', '2-SPEED STAR DELTA STARTER', '', '2spd'],
  ['starter', 'STARTER', 'y / d', 'yd'],
  ['feeder', 'WATER HEATER MCB 20A', '', 'mcb'],
  ['misc', 'WATER HEATER MCB 20A', '', 'heater'],
  ['feeder', 'MCCB', 'RCBO 10KA', 'mccb'],
  ['feeder', 'SPARE', 'Motor protection circuit breaker MCB', 'mpcb'],
  ['feeder', 'MCCB 3P 250A with earth leakage relay', '', 'mccb'],
  ['feeder', 'ACB 1600A, residual current relay', '', 'acb'],
  ['feeder', 'MCB WITH EARTH LEAKAGE', '', 'rccb'],
  ['misc', 'PHASE MONITORING RELAY', '', 'pfr'],
  ['misc', 'METER WITH 3XCT', '', 'ct'],
  ['misc', 'DUCT', '', 'other'],
])('a %s "%s" (%s) is %s', (role, text, description, device) => {
  expect(deviceOf({ function: text, description }, role)).toBe(device);
});

// An energy unit such as 10KWH must not be read as 10 kW.
it.each([
  ['MCCB 3P 250A 36KA C-CURVE', { poles: 3, current: 250, ka: 36, curve: 'C' }],
  ['3P+N 63AMP', { poles: 4 }],
  ['7.5 kW 50KVAR 400/5A CT', { kw: 7.5, kvar: 50, current: 5 }],
  ['10KWH', {}],
])('reads the ratings of %s', (text, ratings) => expect(parseRatings(text)).toEqual(ratings));

it.each([
  ['WALL MOUNTED ENCLOSURE 600X800X250 IP 54', { w: 600, h: 800, d: 250, ip: 'IP54', kind: 'wall' }],
  ['FREE STANDING CUBICLE 800 × 2000 * 600', { w: 800, h: 2000, d: 600, kind: 'floor' }],
  ['24 WAY TP DB, FLUSH', { w: 400, h: 500, kind: 'db', ways: 24, way_kind: '', mount: 'flush' }],
  ['12 tp-ways 3 ROWS 3 PHASE', { ways: 12, way_kind: 'TP', rows: 3, phases: 3 }],
])('reads the enclosure %s', (text, enclosure) => {
  // The fields 400 and 500 serve only where the text has no size, as in the third row; one of them
  // is a string on purpose.
  expect(parseEnclosure({ function: text, width: '400', height: 500 })).toMatchObject(enclosure);
});

// An emergency stop is red whatever colour the text names. A white lamp keeps its colour W but
// borrows the green symbol, as only R, Y and B have their own.
it.each([
  ['EMERGENCY STOP PUSH BUTTON GREEN', { kind: 'estop', sym: 'PUSHBUTTON', colour: 'R' }],
  ['P.B. START', { kind: 'pb', sym: 'PUSHBUTTON', colour: 'G' }],
  ['SELECTOR SWITCH H-O-A', { kind: 'selector', sym: 'SELECTOR', colour: '', hoa: true }],
  ['AMMETER SELECTOR SWITCH', null],
  ['INDICATION LAMP AMBER', { kind: 'lamp', sym: 'LAMP_Y', colour: 'Y' }],
  ['LAMP, WHITE, INDICATING', { kind: 'lamp', sym: 'LAMP_G', colour: 'W' }],
])('on the door: %s', (text, kind) => expect(doorKindOf(text)).toEqual(kind));

// Three lamps are needed. Without rows the text decides; one row with quantity 3 is enough, while
// two rows without a quantity count as one each and fall short.
it('takes phase lamps from the material list where there is one', () => {
  const lamps = (...rows: object[]) => phaseLampsOf({ mto: { rows } }, 'PHASE LAMPS');
  expect([
    lamps(),
    lamps({ desc: 'LED RED', qty: 3 }),
    lamps({ desc: 'LED RED' }, { desc: 'LED BLUE' }),
  ]).toEqual([true, true, false]);
});

// Materials 10 and 12 are reduced to 9 and 11. Duplicate, zero and negative transformations drop
// out, none at all is written as 0, and material 0 gives an empty key.
it('names a variant by its base material and sorted transformations', () => {
  expect([vk(10, '41,34'), vk(12, [70, 70, 0, -3]), vk(9), vk(0, [1])]).toEqual([
    '9|34,41',
    '11|70',
    '9|0',
    '',
  ]);
  expect(vkParse(' 10 | 41, 34')).toEqual({ key: '9|34,41', material: 9, ids: [34, 41] });
  // A lone comma after the bar reads as no transformations, but nothing after the bar makes the
  // key invalid.
  expect(['9|,', '9|', 'x'].map((key) => vkParse(key).key)).toEqual(['9|0', '', '']);
  // 34.9 is cut to 34 and then merges with the text '34'.
  expect(normIds([41, '34', 34.9])).toEqual([34, 41]);
  expect([vkLabel('9|34,41', false, { 34: 'No handles' }), vkLabel('', true), materialName(13)]).toEqual([
    'ABB · No handles, 41',
    'افتراضي اللوحة',
    '#13',
  ]);
});
