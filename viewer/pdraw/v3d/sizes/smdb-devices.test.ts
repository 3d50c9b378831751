/*
 * Draws whole SMDB panels from made-up size rows and checks where each breaker's size comes from
 * when its own row gives none: a near rating, Orvel's size, another brand or the rules. Each test
 * passes priced lines and rows to `sized`, then checks the drawn sizes by tag and the notes by
 * code, since the same choice decides both. The last test covers the clamp, which runs once all
 * devices are sized.
 */
import { expect, test } from 'vitest';
import { feeder, incomer, wallBox } from '../../../../devapp/sample/offer/lines.ts';
import { dataFile, drawV3d, rowKey, sizedRow } from '../../../../devapp/testing/v3d.ts';
import type { PricedLine } from '../../base/record.ts';
import type { SmdbRow } from '../data/file.ts';

const MAIN = incomer('MCCB', 200, 3, { designation: 'MAIN' });
const breaker = (amperes: number, designation: string) => feeder('MCCB', amperes, 3, { designation });
const F1 = breaker(100, 'F1');

/** The size drawn by tag, and the English notes by code. */
function sized(lines: PricedLine[], rows: Record<string, SmdbRow>, manufacturer = 'ABB') {
  const panel = { type: 'SMDB', manufacturer };
  const { auto } = drawV3d(panel, [wallBox(800, 1200, 300), ...lines], dataFile({ smdb: { rows } }));
  const parts = auto.views.inside.items.filter(({ pk }) => pk);
  // The first note is dropped, so the expected notes start from the second.
  return {
    sizes: Object.fromEntries(parts.map(({ attrs, size }) => [attrs.TAG, [size?.w, size?.h]])),
    notes: Object.fromEntries(auto.notes.slice(1).map(({ code, en }) => [code, en])),
  };
}

const ALIKE = { fr: '160', bt: 'MCCB', p: 3 };
/**
 * The width is half the rating, so F1's drawn width tells which row lent it: 45 means the 90 A
 * row.
 */
const lender = (r: number, changes?: SmdbRow) => ({ ...ALIKE, r, ...sizedRow(r / 2, 120), ...changes });

// Rows rank by twice their gap to F1's 100 A, plus 1 unless they are lower: 90 A scores 20 and
// beats 110 A at 21, which beats 80 A at 40.
test.each<[string, SmdbRow[], number]>([
  ['the lower of two as near', [lender(110), lender(90)], 45],
  ['the same rating', [lender(90), lender(100)], 50],
  ['a higher one that is nearer', [lender(80), lender(110)], 55],
  [
    'only from its frame, type and poles',
    [lender(98, { fr: '250' }), lender(96, { bt: 'X' }), lender(94, { p: 4 }), lender(40)],
    20,
  ],
])('a row without a device borrows %s', (_, lenders, w) => {
  const rows = Object.fromEntries(lenders.map((row, i) => [`${i + 1}|abb|`, row]));
  // F1's own row has no devices, so it gives no size, but its frame, type and poles decide which
  // rows may lend.
  const { sizes, notes } = sized([F1], {
    ...rows,
    '9|GE|': lender(100),
    [rowKey(F1)]: { ...ALIKE, r: 100, d: [] },
  });
  expect(sizes.F1).toEqual([w, 120]);
  expect(notes).toEqual({ v3d_borrow: expect.stringMatching(/no size for F1 — .* poles \(ABB\)\.$/) });
});

// Orvel's size counts only when the row has `nr` and both width and height are above zero.
test.each<[string, SmdbRow, number[], string]>([
  [
    "Orvel's size for a breaker without a record",
    { nr: 1, orvel: [80, 140, 60] },
    [80, 140],
    'v3d_orvel_size',
  ],
  ["the rules' size when Orvel's has no height", { nr: 1, orvel: [80, 0, 60] }, [75, 130], 'v3d_est'],
  ["the rules' size when the breaker has a record", { orvel: [80, 140, 60] }, [75, 130], 'v3d_est'],
])('with nothing to borrow it takes %s, never that of another brand', (_, row, size, code) => {
  const { sizes, notes } = sized([F1], { [rowKey(F1)]: row, [rowKey(F1, 'GE')]: sizedRow(99, 99) });
  expect(sizes.F1).toEqual(size);
  expect(Object.keys(notes)).toEqual([code]);
});

test('a panel without a brand is sized in that of its incomer, then in the others in their order', () => {
  const [F2, F3] = [breaker(80, 'F2'), breaker(63, 'F3')];
  // F2's Schneider row stands first here, yet ABB sizes it: the brand order decides, not the order
  // of the rows.
  const rows = {
    [rowKey(MAIN, 'Siemens')]: sizedRow(105, 165),
    [rowKey(F1)]: sizedRow(99, 99),
    [rowKey(F1, 'Siemens')]: sizedRow(90, 140),
    [rowKey(F2, 'Schneider')]: sizedRow(88, 88),
    [rowKey(F2)]: sizedRow(80, 135),
  };
  const { sizes, notes } = sized([MAIN, F1, F2, F3], rows, '');
  expect(sizes).toEqual({ MAIN: [105, 165], F1: [90, 140], F2: [80, 135], F3: [75, 130] });
  expect(notes).toEqual({
    v3d_brand: expect.stringContaining('sizes of Siemens (the first'),
    v3d_other_brand: 'Sized from another brand (this panel has no brand): F2 (ABB).',
    v3d_est: 'Varo 3D has no size for F3 in any brand — drawn with the current sizes.',
  });
});

test('a breaker is never drawn bigger than a higher rating of its type', () => {
  const twin = { ...breaker(200, 'TWIN'), def_id: 77 };
  const other = breaker(63, 'OTHER');
  // MAIN and TWIN share 200 A, so neither caps the other; together they cap lower ratings at 105 x
  // 160, which cuts F1's height from 170. OTHER has its own type and keeps its size.
  const { sizes, notes } = sized([MAIN, twin, F1, other], {
    [rowKey(MAIN)]: sizedRow(105, 165),
    [rowKey(twin)]: sizedRow(140, 160),
    [rowKey(F1)]: sizedRow(90, 170),
    [rowKey(other)]: { ...sizedRow(120, 180), bt: 'LIMITER' },
  });
  expect(sizes).toEqual({ MAIN: [105, 165], TWIN: [140, 160], F1: [90, 160], OTHER: [120, 180] });
  expect(notes).toEqual({ v3d_clamp: 'Drawn no bigger than a higher rating of the same breaker type: F1.' });
});
