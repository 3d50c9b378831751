/*
 * Checks door geometry as plain numbers: how a front splits into leaves, where plates, meters and
 * buttons land, and what ends up in the list of undrawn things. The door cases build a model from
 * priced lines, mount it on the leaves and compare boxes by pid. Their expected heights hang
 * together, because an item starts where those above it left the cursor, so one changed gap shifts
 * the numbers below it. The last case runs a whole wall front with outline, handle and hinges.
 */
import { describe, expect, it } from 'vitest';
import { item, kwhProvision, metering, panelRecord } from '../../../../devapp/sample/offer/lines.ts';
import { layoutInputs } from '../../../../devapp/testing/drawing.ts';
import type { Placement } from '../../base/layout.ts';
import type { PricedLine } from '../../base/record.ts';
import type { StoredSymbol } from '../../base/symbol.ts';
import type { SomeDoorConstants } from './defaults.ts';
import { doorLeaves } from './furniture.ts';
import { doorDevicesNotDrawn, doorItems } from './items.ts';
import { wallFront } from './wall-front.ts';

/**
 * The geometry is empty because these cases read only a symbol's key and size.
 */
const symbol = (key: string, w: number, h: number): StoredSymbol => ({ key, w, h, geom: { prims: [] } });

/** A metering line whose material list holds no phase lamps. */
const meter = (kind: 'digital' | 'analog' | 'ammeter') =>
  metering(kind, { mto: { rows: [{ desc: 'METER' }] } });

const inputs = (lines: PricedLine[], symbols: StoredSymbol[] = []) =>
  layoutInputs(panelRecord({ type: 'SMDB', name: 'SMDB-7' }, lines), { symbols });

const boxes = (items: Placement[]) =>
  Object.fromEntries(items.map(({ pid, x, y, w, h }) => [pid, [x, y, w, h]]));

/**
 * By default this gives one leaf of 588 by 788 at (6, 6), so the centre line is x = 300 and the
 * lower edge y = 794. `doorLeaves` gets no constants here, so the width alone decides between one
 * leaf and two, whatever `D` holds.
 */
function door(
  lines: PricedLine[],
  { w = 600, h = 800, D = {} as SomeDoorConstants, symbols = [] as StoredSymbol[] } = {},
) {
  const { model, rules, lib } = inputs(lines, symbols);
  const mounted = doorItems(model, rules, lib, { D, leaves: doorLeaves(w, h) });
  return { ...mounted, at: boxes(mounted.items) };
}

// The limit itself already gives two leaves: 1000 makes two of 1000 / 2 - 8 = 492, with 4 between
// them (6 + 492 = 498, the next at 502). The door's own limit goes before the profile's, so 800
// splits although the profile says 1200, while an empty object falls through to the profile.
it.each([
  [999, undefined, undefined, [[6, 987]]],
  [
    1000,
    undefined,
    undefined,
    [
      [6, 492],
      [502, 492],
    ],
  ],
  [1100, {}, { ddoor_from_w: 1200 }, [[6, 1088]]],
  [
    800,
    { two_leaf_from_w: 800 },
    { ddoor_from_w: 1200 },
    [
      [6, 392],
      [402, 392],
    ],
  ],
])('splits a front %d wide into its leaves', (width, constants, profile, spans) => {
  expect(doorLeaves(width, 800, constants, profile)).toEqual(spans.map(([x, w]) => ({ x, y: 6, w, h: 788 })));
});

describe('the plates', () => {
  // The columns are width, constants, logo box, name box and the bottom that the plates leave. At
  // 325 the name would start at 165, less than 10 clear of the logo's edge at 156, so it drops 8
  // below the logo and is centred. A logo given by size alone sits in the leaf's corner and pushes
  // the column to 106 + 10 = 116.
  it.each([
    ['one leaf', 600, {}, [46, 28, 110, 36], [440, 28, 114, 32], 86],
    ['a leaf too narrow for both', 325, {}, [46, 28, 110, 36], [105.5, 72, 114, 32], 114],
    ['two leaves', 1000, {}, [46, 28, 110, 36], [840, 28, 114, 32], 86],
    ['swapped leaves', 1000, { leaf_of_meter: 'right' }, [542, 28, 110, 36], [344, 28, 114, 32], 86],
    ['a logo without offsets', 600, { logo: { w: 90, h: 100 } }, [6, 6, 90, 100], [440, 28, 114, 32], 116],
  ])('on %s', (_, w, D, logo, name, bottom) => {
    const drawn = door([], { w, D });
    expect(drawn.at).toEqual({ 'fr:logo': logo, 'fr:name': name });
    expect(drawn.items[1].attrs).toEqual({ NAME: 'SMDB-7' });
    expect(drawn.bottom).toBe(bottom);
  });
});

describe('the column', () => {
  // Alone, the meter hangs at 108, below the cursor at 86. Under lamps it follows them at 86 + 30
  // + 60 = 176, and the window comes at 176 + 96 + 24 = 296.
  it('hangs a digital meter at its own height, or under the lamps', () => {
    expect(door([meter('digital')]).at['fr:meter']).toEqual([252, 108, 96, 96]);
    expect(door([meter('digital'), metering('lamps'), kwhProvision()]).at).toMatchObject({
      'fr:lamp1': [245, 86, 30, 30],
      'fr:lamp3': [325, 86, 30, 30],
      'fr:meter': [252, 176, 96, 96],
      'fr:kwh': [200, 296, 200, 150],
    });
  });

  // The four single meters are 84 apart, so the last has its centre at 300 + 126 = 426, and the
  // selector of 48 below it starts at 402. The group symbol for analog meters does not serve a
  // lone ammeter, which stays separate in the last door.
  it('takes the group symbols at their own size, and single meters without them', () => {
    const symbols = [symbol('LAMP_GROUP_3', 100, 20), symbol('METER_GROUP_ANALOG', 200, 120)];
    expect(door([meter('analog'), metering('lamps')], { symbols }).at).toMatchObject({
      'fr:lamps': [250, 86, 100, 20],
      'fr:meter': [200, 166, 200, 120],
    });
    expect(door([meter('analog')])).toMatchObject({
      at: { 'fr:amm1': [138, 86, 72, 72], 'fr:volt': [390, 86, 72, 72], 'fr:sel': [402, 170, 48, 48] },
      bottom: 242,
    });
    expect(door([meter('ammeter')], { symbols }).at).toMatchObject({
      'fr:amm1': [264, 86, 72, 72],
      'fr:asel': [276, 170, 48, 48],
    });
  });

  it('centres twenty buttons in rows of 9, 9 and 2', () => {
    const { at, bottom } = door([12, 8].map((qty) => item('PUSH BUTTON GREEN', { def_id: 5, qty })));
    expect([at['fr:dd:5:1:1'], at['fr:dd:5:1:10'], at['fr:dd:5:2:8']]).toEqual([
      [61, 86, 30, 30],
      [61, 128, 30, 30],
      [313, 170, 30, 30],
    ]);
    expect(bottom).toBe(224);
  });

  it('chooses the symbols of devices by colour and kind, and shrinks one that is too wide', () => {
    const lines = ['PUSH BUTTON RED', 'PUSH BUTTON GREEN', 'SELECTOR SWITCH HAND-OFF-AUTO', 'EMERGENCY STOP'];
    const symbols = [
      symbol('PB_RED', 22, 22),
      symbol('PUSHBUTTON', 24, 24),
      symbol('SELECTOR_HOA', 40, 44),
      symbol('EMERGENCY_STOP', 80, 64),
    ];
    // The first two items are the plates, which are placed before the column.
    const devices = door(
      lines.map((text) => item(text)),
      { symbols },
    ).items.slice(2);
    expect(devices.map(({ sym, role, w, h, attrs }) => [sym, role, w, h, attrs.TAG])).toEqual([
      ['PB_RED', 'pb', 22, 22, ''],
      ['PUSHBUTTON', 'pb', 24, 24, ''],
      ['SELECTOR_HOA', 'selector', 40, 44, ''],
      ['EMERGENCY_STOP', 'estop', 50, 40, 'E-STOP'],
    ]);
  });

  // On a leaf 318 wide the outer meters reach 126 + 36 = 162 from the centre line, beyond 159, so
  // only A1 and V are refused from that row. The refused window still moves the cursor down, which
  // leaves no room for the button and the danger plate.
  it('lists what is too low or too wide, with one note', () => {
    const lines = [meter('analog'), kwhProvision(), item('PUSH BUTTON RED', { def_id: 5 })];
    const { notDrawn, notes } = door(lines, { w: 330, h: 400, D: { show_danger: true } });
    expect(notDrawn.map(({ pid, tag, text, why }) => [pid, tag, text, why])).toEqual([
      ['fr:amm1', 'A1', 'ammeter', 'door'],
      ['fr:volt', 'V', 'voltmeter', 'door'],
      ['fr:kwh', 'kWh', 'kWh window', 'door'],
      ['fr:dd:5:3:1', 'PUSH BUTTON RED', 'PUSH BUTTON RED', 'door'],
      ['fr:danger', 'DANGER', 'danger plate', 'door'],
    ]);
    expect(notes.map(({ code }) => code)).toEqual(['door_full']);
  });

  it('lists the devices of a front without a place for them as a full door does', () => {
    const lines = [item('EMERGENCY STOP'), item('INDICATION LAMP GREEN', { qty: 2 })];
    const { model, rules, lib } = inputs(lines);
    const entries = doorDevicesNotDrawn(model, rules, lib);
    expect(entries).toHaveLength(3);
    expect(entries).toEqual(door(lines, { h: 100 }).notDrawn);
  });
});

// The danger plate keeps its distance from the bottom: 794 - 200 - 68 = 526. With two leaves the
// handle stands beside the middle, at 500 + 14 = 514.
it('draws the front of a wall box', () => {
  const { model, rules, lib } = inputs([item('CUSTOMER LOGO')]);
  const { view } = wallFront(model, rules, lib, 600, 800, { door: { show_danger: true } });
  expect(Object.entries(boxes(view.items))).toEqual([
    ['fr:encl', [0, 0, 600, 800]],
    ['fr:door1', [6, 6, 588, 788]],
    ['fr:handle', [554, 340, 24, 120]],
    ['fr:hinge0', [0, 100, 8, 40]],
    ['fr:hinge1', [0, 380, 8, 40]],
    ['fr:hinge2', [0, 660, 8, 40]],
    ['fr:logo', [46, 28, 110, 36]],
    ['fr:name', [440, 28, 114, 32]],
    ['fr:danger', [266, 526, 68, 68]],
    ['fr:clogo', [36, 729, 80, 35]],
  ]);
  const wide = wallFront(model, rules, lib, 1000, 800.5).view;
  expect(boxes(wide.items)['fr:handle'][0]).toBe(514);
  expect(wide.extra.flatMap((prim) => (prim.t === 'text' ? prim.v : []))).toEqual(['1000', '800.5']);
});
