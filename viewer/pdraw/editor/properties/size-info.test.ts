/*
 * Checks which record a part's size is taken from and how that source is put into words. The tests
 * call the functions directly with one real feeder from a test editor, and vary copies of its
 * placement and small made-up price lines around it. The editor is shared by all the tests, so
 * they spread the feeder into new objects and leave the original alone.
 */
import { expect, test } from 'vitest';
import { editorOn } from '../../../../devapp/testing/drawing-editor.ts';
import type { Placement } from '../../base/layout.ts';
import { EN_T } from '../../base/texts.ts';
import { isDrawnToSize, lineOf, partOf, sizeInfo, sizeUsed, sourceText } from './size-info.ts';

const { editor, S } = editorOn();
const feeder = S.auto.views.inside.items.find(({ role }) => role === 'feeder')!;
/**
 * Without a size of its own, the placement lets the later sources come into play.
 */
const bare: Placement = { ...feeder, size: undefined };

// Names win over ids where a record has both. `toString` comes back unchanged because only a
// table's own keys count, not those that every object inherits.
test.each([
  ['dim', { brand_slot: 3, transform_names: ['A'] }, 'Schneider size (DIM slot 3)'],
  ['dim', { brand_slot: 9 }, '? size (DIM slot 9)'],
  ['dim+transform', { transform_ids_applied: [4, 7] }, '? size (DIM slot ?) · transformed by #4, #7'],
  [
    'orvel_explain',
    { transform_names: ['A', 'B'], transform_ids_applied: [4] },
    'Orvel sizing · transformed by A, B',
  ],
  ['orvel_explain', {}, 'Orvel sizing'],
  ['transform_part', { trf_id: 34, trf_code: 'X1' }, 'the replacement part in transformation #34 (X1)'],
  ['table', {}, 'size table (no definition size)'],
  ['toString', {}, 'toString'],
  ['', {}, 'not known'],
])('the source %s with %j', (source, sz, text) => {
  // The isolating marks around inserted names are invisible, so they are taken out before
  // comparing.
  expect(sourceText(EN_T, { source, sz }).replace(/[\u2068\u2069]/g, '')).toBe(text);
});

test("the size is the placement's, else the line's, else the definition's, else the table's", () => {
  const part = partOf(S.model, feeder);
  const line = { width: '70', height: '120', size: { w: '80', h: '130', base: { w: 1, h: 2, d: 3 } } };
  const sized = { ...bare, size: { w: 90, h: 140, d: 60, source: 'dim', base: null } };
  expect(sizeInfo(sized, part, line, S.rules)).toMatchObject({ w: 90, d: 60, source: 'dim' });
  // The line's sizes are strings and come out as numbers; a size without a source counts as
  // `base`.
  expect(sizeInfo(bare, part, line, S.rules)).toMatchObject({ w: 80, source: 'base', base: { w: 1 } });
  // A width of 0 gives no area, so this size is passed over for the line's own 70 × 120.
  expect(sizeInfo(bare, part, { ...line, size: { w: 0 } }, S.rules)).toEqual({
    w: 70,
    h: 120,
    d: 0,
    source: 'base',
  });
  expect(sizeInfo(bare, part, {}, S.rules)?.source).toBe('table');
  expect(sizeInfo(bare, null, {}, S.rules)).toBeNull();
});

test('a part is found by its key or by its pid, a line only by a real id', () => {
  expect(partOf(S.model, { ...feeder, pid: `${feeder.pid}:brk` })?.key).toBe(feeder.pk);
  expect(partOf(S.model, { ...feeder, pid: `fr:${feeder.pk}`, pk: undefined })?.key).toBe(feeder.pk);
  expect(lineOf([{}, { line_id: '7' }], { ...feeder, line_id: 7 })).toEqual({ line_id: '7' });
  // A line without an id also reads as 0 and would match, so an id of 0 is refused before the
  // search.
  expect(lineOf([{}], { ...feeder, line_id: 0 })).toBeNull();
});

// Both sizes have the source `dim`, so the line's slot 5 is added to the placement's copy.
test("a size that the layout took from the line keeps the line's brand", () => {
  const size = { w: 90, h: 140, d: 60, source: 'dim', base: null };
  const info = sizeInfo({ ...feeder, size }, null, { size: { ...size, brand_slot: 5 } })!;
  expect(sourceText(EN_T, info)).toBe('ABB size (DIM slot 5)');
});

test("a part's size is not held against its push button, its door or one of its devices", () => {
  // It carries the feeder's line but belongs to no part, so that line's size is not used.
  expect(sizeUsed(editor, { ...bare, pid: 'fr:pb:1', pk: undefined })).toBeNull();
  const size = { w: 75, h: 130, d: 0, source: 'table' };
  const pids = [`in:${feeder.pk}`, `fr:${feeder.pk}`, `in:${feeder.pk}:ol`];
  // Only the whole part inside counts. A source of `catalogue` or `compartment` would make all
  // three true.
  expect(pids.map((pid) => isDrawnToSize({ ...feeder, pid }, size))).toEqual([true, false, false]);
});
