/*
 * Checks the menu's contents and its placing as plain functions, without a page. Parts and shapes
 * are turned into subjects by `describe`, `menuModel` makes rows from them and a context, and
 * `outline` writes those rows as one line that a table can compare. Further tests look at the
 * words of single entries, at the questions put to Orvel, and at the numbers that the two placing
 * functions return. The sample subjects at the top are shared by nearly all of these, so a changed
 * default there shifts many expected outlines.
 */
import { expect, test, vi } from 'vitest';
import type { Placement } from '../../../base/layout.ts';
import { emptyDocument } from '../../../moves/document.ts';
import { mkT } from '../../arabic.ts';
import { isEntry, type MenuRow } from '../../menu-rows.ts';
import { describe, type MenuContext, menuModel } from './model.ts';
import { placeCalc, placeSubCalc } from './placing.ts';

/**
 * Only the key 'moved' has an edit, so a part with that skey has something to reset and the others
 * do not.
 */
const moves = { ...emptyDocument(), items: { moved: { dx: 5 } } };
/**
 * By default a part has line_id 7, which makes it an Orvel part: it can be deleted from Orvel but
 * not copied.
 */
const part = (fields: Partial<Placement> = {}) =>
  describe({ pid: 'p', sym: 'MCB', line_id: 7, ...fields } as Placement, moves);
const shape = (lock?: 1) => describe({ id: 's1', t: 'rect', x: 0, y: 0, w: 1, h: 1, lock });
const [breaker, locked] = [part(), part({ lock: 1, skey: 'moved' })];
/**
 * A line_id of 0 means no Orvel item. Such a part can be copied, and 'orveldel' is greyed or
 * passes over it.
 */
const [logo, bar] = [part({ line_id: 0 }), part({ line_id: 0, role: 'busline' })];
const [fixedBar, enclosure] = [
  part({ movable: false, role: 'busbar', line_id: 0 }),
  part({ movable: false, role: 'enclosure' }),
];

/**
 * A context in which everything is allowed, so a greyed row in an outline comes from the subject
 * itself.
 */
const all: MenuContext = { ds: true, orvel: true, orvelCan: () => ({ ok: true }), orvelPanel: { ok: true } };
const hidden = [{ skey: 'a', label: 'Q1' }];

/** A greyed entry is written -id, a sub-menu in brackets, a separator as a bar. */
const outline = (rows: MenuRow[]): string =>
  rows
    .map((row) => {
      if (!isEntry(row)) return 'sep' in row ? '|' : `<${row.label}>`;
      return `${row.enabled ? '' : '-'}${row.id}${row.sub ? `[${outline(row.sub)}]` : ''}`;
    })
    .join(' ');

const TURN = 'rot90 rotm90 mirror[mirx miry]';
/**
 * A sub-menu is greyed together with its entries, but they are still listed.
 */
const NO_TURN = '-rot90 -rotm90 -mirror[-mirx -miry]';
const EDGES = 'al:l al:c al:r al:t al:m al:b';

type Selection = Parameters<typeof menuModel>[0];
/**
 * Each case holds a name, the selection, the context and the expected outline. A selection of null
 * means that nothing is known to be selected or pressed, while [null] is the bare canvas.
 */
const MENUS: [string, Selection, MenuContext | null, string][] = [
  ['nothing', null, null, '-paste addsym | fit z100 selall -hidden'],
  [
    'the canvas',
    [null],
    { ...all, clip: 1, hidden },
    'paste addsym orveladd | fit z100 selall hidden[show:a | showall]',
  ],
  ['a part, read-only', [breaker], { ...all, mode: 'view' }, 'props ds | fit z100'],
  ['a shape, read-only', [shape()], { mode: 'view' }, '-props | fit z100'],
  ['a locked shape', [shape(1)], all, `props | copy dup delete | ${NO_TURN} front back unlock`],
  ['an added symbol', [part({ added: true })], all, `props | copy dup delete | ${TURN} front back lock`],
  ['the enclosure', [enclosure], all, 'props ds | orveladd'],
  ['a fixed bar', [fixedBar], { ds: true }, 'props hide'],
  [
    'a moved breaker',
    [part({ skey: 'moved' })],
    all,
    `props ds | ${TURN} -swap -front -back reset lock -copy -dup hide | orveldel orveladd`,
  ],
  ['a locked breaker', [locked], {}, `props | ${NO_TURN} -swap -front -back -reset unlock -copy -dup hide`],
  [
    'a bar',
    [bar],
    all,
    `props ds | ${TURN} -swap -front -back -reset lock copy dup hide delete | -orveldel orveladd`,
  ],
  [
    'two parts',
    [breaker, logo],
    all,
    `<2 selected> props -ds | ${TURN} align[${EDGES} | -al:h -al:v] swap lockall -unlockall -copy -dup hide | orveldel`,
  ],
  [
    'a locked part and a shape',
    [locked, shape()],
    {},
    `<2 selected> props | ${TURN} -align[${EDGES} | -al:h -al:v] -swap lockall unlockall copy dup hide delete`,
  ],
  [
    'three shapes',
    [shape(), shape(), shape()],
    all,
    `<3 selected> props -ds | ${TURN} align[${EDGES} | al:h al:v] -swap lockall -unlockall copy dup delete`,
  ],
  [
    'enclosures',
    [enclosure, enclosure],
    {},
    `<2 selected> props | ${NO_TURN} -align[${EDGES} | -al:h -al:v] -swap -lockall -unlockall -copy -dup`,
  ],
];

test.each(MENUS)('the menu of %s', (_, selection, context, expected) => {
  expect(outline(menuModel(selection, context))).toBe(expected);
});

test('every row of every menu has its Arabic', () => {
  const T = mkT({ lang: 'ar' });
  const texts = (rows: MenuRow[]): string[] =>
    rows.flatMap((row) =>
      isEntry(row) ? [row.label, row.reason, ...texts(row.sub ?? [])] : 'sep' in row ? [] : row.label,
    );
  // Adds the Arabic texts to every context; spreading the null context of the first case is
  // harmless.
  const shown = MENUS.flatMap(([, selection, context]) => texts(menuModel(selection, { ...context, T })));
  // Two Latin letters in a row count as untranslated. 'Orvel' is taken out first because the name
  // stays as it is, and a single letter passes.
  expect(shown.filter((text) => /[a-z]{2}/i.test(text.replaceAll('Orvel', '')))).toEqual([]);
});

/**
 * Searches the top level only: an id inside a sub-menu gives undefined, and the matcher then
 * fails.
 */
const entryIn = (id: string, selection: Selection, context: MenuContext = all) =>
  menuModel(selection, context)
    .filter(isEntry)
    .find((row) => row.id === id)!;

// An empty reason does not mean enabled: reset is greyed for the unmoved breaker without a word.
// Counts leave out what the action cannot take, so duplicating a bar, a shape and a breaker says
// 2.
test.each([
  ['reset', [locked], { reason: 'Locked' }],
  ['reset', [breaker], { reason: '' }],
  ['rot90', [locked, enclosure], { reason: 'Locked' }],
  ['rot90', [fixedBar, enclosure], { reason: '' }],
  ['swap', [breaker, logo], { reason: '' }],
  ['copy', [breaker], { reason: expect.stringMatching(/^An Orvel part cannot be copied/), kbd: 'Ctrl+C' }],
  ['dup', [bar, shape(), breaker], { label: 'Duplicate (2)' }],
  ['delete', [bar, shape()], { label: 'Delete shapes', danger: true }],
  ['orveldel', [breaker, locked, logo], { label: 'Delete from Orvel (2 parts)…' }],
])('the words of %s (%#)', (id, selection, expected) => {
  expect(entryIn(id, selection)).toMatchObject(expected);
});

test('Orvel is asked only about priced parts, up to the first refusal, and any odd answer refuses', () => {
  const orvelCan = vi.fn(({ line_id }) => ({ ok: line_id === 7, reason: `line ${line_id}` }));
  const reasonFor = (selection: Selection, can: unknown) =>
    entryIn('orveldel', selection, { orvel: true, orvelCan: can as MenuContext['orvelCan'] }).reason;
  expect(reasonFor([logo], orvelCan)).toBe('No Orvel item behind this part');
  expect(reasonFor([breaker, part({ line_id: 8 }), part({ line_id: 9 })], orvelCan)).toBe('line 8');
  expect(orvelCan).toHaveBeenCalledTimes(2);
  // No function at all, a refusal without words, an answer that is no object, and a call that
  // throws: each must end in the standard reason.
  for (const odd of [undefined, () => ({ ok: false }), () => 'yes', () => JSON.parse('{')])
    expect(reasonFor([breaker], odd)).toBe('Locked in Orvel');
});

// For a menu 200 wide in 1024 by 768. At 1000, 700 it would run out on both sides, so it flips to
// 1000 - 200 = 800 and 700 - 300 = 400. At 900 high it fits neither way and starts at the margin
// of 4.
test.each([
  [300, 100.4, 100, false, 100, 100],
  [300, 1000, 700, false, 800, 400],
  [300, 500, 100, true, 300, 100],
  [300, 100, 100, true, 100, 100],
  [900, 100, 100, false, 100, 4],
])('a menu %i high at %d, %i (right to left: %s)', (h, x, y, rtl, left, top) => {
  expect(placeCalc(200, h, x, y, 1024, 768, rtl)).toEqual({ left, top });
});

// The sub-menu stands 2 px from a row 200 wide and 6 px above its top: 100 + 200 + 2 = 302, and
// 100 - 6 = 94. At 700 it goes to the other side, 700 - 200 - 2 = 498, and its top is held at 768
// - 300 - 4 = 464. In a width of 360 neither side has room, which leaves 4.
test.each([
  [100, 100, 1024, false, 302, 94],
  [700, 700, 1024, false, 498, 464],
  [700, 2, 1024, true, 498, 4],
  [100, 100, 1024, true, 302, 94],
  [100, 100, 360, false, 4, 94],
])('a sub-menu beside a row at %i, %i of %i (right to left: %s)', (x, y, vw, rtl, left, top) => {
  expect(placeSubCalc(200, 300, { left: x, right: x + 200, top: y }, vw, 768, rtl)).toEqual({ left, top });
});
