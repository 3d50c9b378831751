/*
 * Checks which devices a starter gets on its door, and then where the front of a motor control
 * centre puts them. The first group feeds `starterDoor` with material rows or free text and
 * compares device names. The second builds a panel from priced lines, runs `mccFront` and looks up
 * single items by the end of their pid. It also covers the shifts against older drawings in
 * `st_was` and what is refused for lack of room.
 */
import { describe, expect, test } from 'vitest';
import { metering, panelRecord, starter } from '../../../../devapp/sample/offer/lines.ts';
import { type DrawOptions, layoutInputs } from '../../../../devapp/testing/drawing.ts';
import type { PricedLine } from '../../base/record.ts';
import { type MccDoorProfile, mccFront } from './mcc-front.ts';
import { starterDoor } from './starter-door.ts';

const listing = (...descriptions: string[]) => ({ rows: descriptions.map((desc) => ({ desc })) });

/**
 * The names follow the order of the properties that `starterDoor` returns, so the expected strings
 * rely on that order too. A starter without devices gives an empty string.
 */
const devicesOf = (part: Parameters<typeof starterDoor>[0]) =>
  Object.entries(starterDoor(part))
    .flatMap(([device, has]) => (has ? [device] : []))
    .join(' ');

describe('the door devices of a starter', () => {
  // A contact type outweighs the colour, so a green button with 1NC is a stop. Voltmeter
  // selectors, seven-position switches and emergency buttons belong to no starter, and the letters
  // "led" inside "Sealed" are not a lamp.
  test.each([
    [['Selector switch', 'Push-button green', 'P.B red', 'LED green'], 'sel start stop run'],
    [['H-O-A switch', 'PB 1 NO', 'pilot light red'], 'sel start ol'],
    [['Push button green 1NC'], 'stop'],
    [['Voltmeter selector red LED', 'S.SW 7-pos', 'Emergency push button red'], ''],
    [['Sealed lamp holder, wired', 'Contactor'], ''],
  ])('from the rows %j', (rows, devices) => {
    // The text alone would give `sel ol`; the expected strings show that the rows go before it.
    expect(devicesOf({ mto: listing(...rows), text: 'SELECTOR, RED LAMP' })).toBe(devices);
  });

  // Whole words count here: TRIPLE is not TRIP, and NEON is not ON.
  test.each([
    ['DOL STARTER', 'sel start stop run ol'],
    ['Hand / Off / Auto, red lamp', 'sel ol'],
    ['S.SW, GREEN / RED P. B, ON LAMP', 'sel start stop run'],
    ['SELECTOR, START-STOP PUSH BUTTONS, TRIP', 'sel start stop ol'],
    ['SELECTOR, GREEN PB, TRIPLE POLE, NEON LAMP', 'sel start'],
  ])('from the text %s', (text, devices) => {
    expect(devicesOf({ text })).toBe(devices);
  });

  // With no rows of its own, or with 24, the starter is read from its text and gives `sel`. With
  // 23 the rows are used, and the accessory's red LED gives `ol`.
  test('the rows of accessories count beside its own, unless its own are missing or cut short', () => {
    const acc = [
      { role: 'misc' as const, text: '', desc: '', line_id: 2, def_id: 2, mto: listing('LED RED') },
    ];
    const withRows = (count: number) => ({
      acc,
      text: 'SELECTOR',
      mto: listing(...Array(count).fill('NUT')),
    });
    expect([0, 23, 24].map((count) => devicesOf(withRows(count)))).toEqual(['sel', 'ol', 'sel']);
  });
});

describe('the front', () => {
  const dol = (fields?: PricedLine) => starter('DOL', 7.5, 'MPCB', fields);

  function front(lines: PricedLine[], w: number, h: number, profile?: MccDoorProfile, options?: DrawOptions) {
    const { model, rules, lib } = layoutInputs(panelRecord('MCC', lines), options);
    const result = mccFront(model, rules, lib, w, h, profile);
    // `end` is line, unit and part, as in `1:3:sel`. The result is undefined when the item is not
    // drawn.
    const at = (end: string) => result.view.items.find(({ pid }) => pid === `fr:st:starter:${end}`);
    return { ...result, at };
  }

  // Twelve columns of 50 centred on a leaf 788 wide start at 6 + (788 - 600) / 2 = 100, so the
  // first centre is 125 and the selector starts at 125 - 23.3 = 101.7. The stop button's top is
  // 166.6 + 28.5 + 25 = 220.1.
  test('a column has its devices over the name plate, and the block is centred on the leaf', () => {
    const { view } = front([dol({ qty: 12 })], 800, 1200);
    const first = view.items.filter(({ pid }) => pid.startsWith('fr:st:starter:1:1:'));
    expect(first.map(({ sym, x, y, w, h }) => [sym, x, y, w, h])).toEqual([
      ['SELECTOR_3POS', 101.7, 86, 46.6, 46.6],
      ['PB_GREEN', 110.75, 166.6, 28.5, 28.5],
      ['PB_RED', 110.75, 220.1, 28.5, 28.5],
      ['LAMP_G', 110.75, 273.6, 28.5, 28.5],
      ['LAMP_R', 110.75, 327.1, 28.5, 28.5],
      ['LABEL_PLATE', 102, 380.6, 46, 12],
    ]);
    expect(first[2]).toMatchObject({
      role: 'pb',
      line_id: 1,
      attrs: { TAG: 'S1', NAME: 'STOP', COLOUR: 'R' },
    });
    // The last column is now at 100 + 550 = 650 and was at 76 + 550 = 626.
    expect(view.st_was?.['fr:st:starter:1:12:']).toEqual({ dx: 24, dy: 0 });
  });

  test('an empty library leaves the plain symbols', () => {
    const { at } = front([dol()], 800, 1200, {}, { symbols: [] });
    const symbols = ['sel', 'start', 'ol', 'name'].map((id) => at(`1:1:${id}`)?.sym);
    expect(symbols).toEqual(['SELECTOR', 'PUSHBUTTON', 'LAMP_R', 'NAMEPLATE']);
  });

  // The second starter has no start button but keeps the gap for it, so both overload lamps are at
  // 86 + 28.5 + 25 = 139.5.
  test('rows stay aligned, and one that no starter needs is left out', () => {
    const lines = [dol({ mto: listing('PB GREEN', 'LED RED') }), dol({ mto: listing('LED RED') })];
    const { at } = front(lines, 800, 1200);
    const tops = ['1:1:start', '1:1:ol', '2:1:start', '2:1:ol', '2:1:name'].map((end) => at(end)?.y);
    expect(tops).toEqual([86, 139.5, undefined, 139.5, 193]);
  });

  // Five starters split into three and two, and this does not depend on the meter's side. Only the
  // tops swap: 228 is the end of the meter's column, and 126 is 86 + 40 on the other leaf.
  test.each([
    ['left', 228, 126],
    ['right', 126, 228],
  ])('two leaves share the starters, with the meter on the %s one', (leaf_of_meter, leftTop, rightTop) => {
    const lines = [dol({ qty: 5 }), metering('digital', { mto: listing('METER') })];
    const { at } = front(lines, 1000, 2000, { door: { leaf_of_meter } });
    expect(at('1:3:sel')).toMatchObject({ x: 278.7, y: leftTop });
    expect(at('1:4:sel')).toMatchObject({ x: 699.7, y: rightTop });
  });

  // LOAD is cut to 17 characters including the ellipsis, so a name of exactly 17 stays whole.
  test('the name plate has the load, else the tag with the power', () => {
    const loads = [{ load_name: 'Chilled water pump 1' }, { load_name: 'Seventeen letters' }];
    const { at } = front([starter('STAR DELTA', 18.5, 'MCCB', { qty: 3, loads })], 800, 1200);
    expect([1, 2, 3].map((unit) => at(`1:${unit}:name`)?.attrs)).toEqual([
      { NAME: 'Chilled water pump 1', LOAD: 'Chilled water pu…' },
      { NAME: 'Seventeen letters', LOAD: 'Seventeen letters' },
      { NAME: 'S3 Y-D 18.5KW', LOAD: 'S3 Y-D 18.5KW' },
    ]);
  });

  test('further rows of columns follow while the door has room', () => {
    // The leaf is 337 wide: five columns a row, where older drawings had four.
    const { at, view, notDrawn, notes } = front([dol({ qty: 12 })], 349, 1000);
    expect(at('1:6:sel')).toMatchObject({ x: 51.2, y: 486 });
    // The fifth column now ends the first row, at 249.5. It used to open the second row at 76,
    // hence 173.5 to the right and one step of 400 up.
    expect(view.st_was?.['fr:st:starter:1:5:']).toEqual({ dx: 173.5, dy: -400 });
    expect(Object.keys(view.st_was ?? {})).toHaveLength(10);
    expect(notDrawn.map(({ pid, tag, why }) => [pid, tag, why])).toEqual([
      ['fr:st:starter:1:11:sel', 'S11', 'door'],
      ['fr:st:starter:1:12:sel', 'S12', 'door'],
    ]);
    expect(notes.map(({ code }) => code)).toEqual(['door_full']);
  });

  // `doorItems` has already added the note for the meter, so the refused starter must not add a
  // second one.
  test('a door without room for its meter either says so once', () => {
    const { notes, notDrawn } = front([dol(), metering('digital')], 600, 300);
    expect(notDrawn.map(({ tag }) => tag)).toEqual(['M1', 'S1']);
    expect(notes).toHaveLength(1);
  });
});
