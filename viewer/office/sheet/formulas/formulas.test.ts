/*
 * Checks the helpers that read and rewrite formulas, on texts alone and without a workbook.
 * Addresses are checked first, then the rewrites for moved lines, copies, renamed or removed
 * sheets and cut cells, and last the listing of references and the tidying of typed input. Line
 * numbers passed as arguments count from 0, those inside addresses from 1.
 */
import { expect, test } from 'vitest';
import { columnIndex, columnName, parseRange, rangeName } from './addresses.ts';
import { referencesOf } from './references.ts';
import {
  dropSheet,
  followCells,
  renameSheet,
  renameSheets,
  shiftFormula,
  translateFormula,
} from './rewrite.ts';
import { tidyFormula } from './typed-formula.ts';

test('addresses are read and written', () => {
  const columns = [0, 25, 26, 701, 702, 16383];
  expect(columns.map(columnName)).toEqual(['A', 'Z', 'AA', 'ZZ', 'AAA', 'XFD']);
  expect(columns.map(columnName).map(columnIndex)).toEqual(columns);
  // Spaces and "$" go, and the corners are put in order.
  expect(rangeName(parseRange(' $c$9:a2 ')!)).toBe('A2:C9');
  expect(['', 'A', '7', 'A0', 'XFE1', 'A1048577', 'A1:B', ':'].filter(parseRange)).toEqual([]);
});

// `at` is the first line affected and `n` the lines put in, or taken out when negative. Taking out
// 2 at 1 removes rows 2 and 3: A2:A3 is lost, while A3:A9 keeps rows 4 to 9, now A2:A7. A range
// that ends on the sheet's last row keeps that end.
test.each([
  ['=A1+A3+$A$3', 'r', 2, 2, '=A1+A5+$A$5'],
  ['=SUM(A1:A3,A1:A2,A:A,2:4)', 'r', 2, 1, '=SUM(A1:A4,A1:A2,A:A,2:5)'],
  ['=A2+SUM(A2:A3)+SUM(A1:A2)+SUM(A3:A9)', 'r', 1, -2, '=#REF!+SUM(#REF!)+SUM(A1:A1)+SUM(A2:A7)'],
  ['=SUM(B:C,1:1,Z9)', 'c', 0, 1, '=SUM(C:D,1:1,AA9)'],
  ['=LOG10(A5)&"A5"&T[A5]&rate5', 'r', 0, 1, '=LOG10(A6)&"A5"&T[A5]&rate5'],
  [
    "=data!A5+'Data'!A5+Other!A5+[1]Data!A5+Data:Other!A5",
    'r',
    0,
    1,
    "=data!A6+'Data'!A6+Other!A5+[1]Data!A5+Data:Other!A5",
  ],
  ['=SUM(A2:A1048576)+A1048576', 'r', 0, 1, '=SUM(A3:A1048576)+#REF!'],
  ['=SUM(A2:A1048576)', 'r', 4, -1, '=SUM(A2:A1048576)'],
  ['Data!$A$2', 'r', 1, -1, 'Data!#REF!'],
] as const)('%s follows lines (%s at %i by %i)', (formula, d, at, n, expected) => {
  expect(shiftFormula(formula, 'Data', 'Data', { d, at, n })).toBe(expected);
});

// The formula stands on Sheet3 and the row goes into Sheet1, so a bare A7 stays. A result reused
// between formulas of the same shape would fail here.
test('formulas that differ only in digits keep their own sheets and rows', () => {
  const shift = (formula: string) => shiftFormula(formula, 'Sheet3', 'Sheet1', { d: 'r', at: 5, n: 1 });
  expect(['=Sheet1!A7+A7', '=Sheet2!A7+A7', '=Sheet1!A2+A7'].map(shift)).toEqual([
    '=Sheet1!A8+A7',
    '=Sheet2!A7+A7',
    '=Sheet1!A2+A7',
  ]);
});

// Three rows up, A4 passes the fixed A$3, so the ends change places and the "$" goes with its row.
test.each([
  ['=A1+$A1+A$1+$A$1+Other!A1', 2, 1, '=B3+$A3+B$1+$A$1+Other!B3'],
  ['=SUM(A:A,1:1)', 1, 1, '=SUM(B:B,2:2)'],
  ['=SUM(A$3:A4)', -3, 0, '=SUM(A1:A$3)'],
  ['=A1+B2', -1, 0, '=#REF!+B1'],
])('a copy of %s, %i down and %i right', (formula, rows, columns, expected) => {
  expect(translateFormula(formula, rows, columns)).toBe(expected);
});

test('references follow a renamed or removed sheet', () => {
  const formula = '=Data!A1+DATA!rate+Data!#REF!+SUM(Data:Last!A1)+"Data!A1"+[1]Data!A1';
  expect(renameSheet(formula, 'Data', "Ali's")).toBe(
    `='Ali''s'!A1+'Ali''s'!rate+'Ali''s'!#REF!+SUM('Ali''s:Last'!A1)+"Data!A1"+[1]Data!A1`,
  );
  // The name is matched whatever its case, and Q1 needs quotes because it reads as a cell address.
  expect(renameSheet("='Ali''s'!A1+ورقة1!A1", "ali's", 'Q1')).toBe("='Q1'!A1+ورقة1!A1");
  // Both names change in one pass; one after the other, they would end up the same.
  expect(renameSheets('=One!A1+Two!A1', (name) => ({ One: 'Two', Two: 'One' })[name])).toBe('=Two!A1+One!A1');
  // A span of sheets that loses its first one starts at the next in the given order, here Middle.
  expect(dropSheet(formula, 'Data', ['Data', 'Middle', 'Last'])).toBe(
    '=#REF!+#REF!+#REF!+SUM(Middle:Last!A1)+"Data!A1"+[1]Data!A1',
  );
});

test('references follow cut cells, also onto another sheet', () => {
  const move = { from: 'One', range: parseRange('A1:A2')!, to: 'Two', rows: 1, columns: 1 };
  // A1:A3 is only partly cut, so it stays, and Two!B2 is lost because the moved A1 lands on it.
  expect(followCells('=$A$1+SUM(A1:A3)+Two!B2', 'One', move)).toBe('=Two!$B$2+SUM(A1:A3)+#REF!');
  // Here the formula itself ends up on Two, so the moved A1 needs no sheet name, while C1, left
  // behind, gains one.
  expect(followCells('=A1+C1', 'One', move, 'Two')).toBe('=B2+One!C1');
});

test('what a formula reads is listed', () => {
  const found = referencesOf("=_xlfn.xlookup(A1,'Price list'!B:B,T[x])*vat+[2]S!A1");
  expect(found).toMatchObject({ names: ['vat'], tables: ['T[x]'], functions: ['XLOOKUP'], external: true });
  expect(found.ranges.map(({ sheets, range }) => [...sheets, rangeName(range)])).toEqual([
    ['A1'],
    ['Price list', 'B1:B1048576'],
  ]);
});

// Arabic digits and separators change only outside quoted text and sheet names, and the semicolon
// inside braces stays because it parts rows. Missing closing brackets are added; what still makes
// no formula gives null.
test.each([
  ['=round(sum(a1:b2', '=ROUND(SUM(A1:B2))'],
  ['=if(a1>٥،“نعم؛ ٥”؛b1×٢٫٥)', '=IF(A1>5,"نعم؛ ٥",B1*2.5)'],
  ['=ورقة١!a1+sum({1,2;3,4})', '=ورقة١!A1+SUM({1,2;3,4})'],
  ['=IF(A1,,-2%)', '=IF(A1,,-2%)'],
  ['=Data!#REF!+1', '=Data!#REF!+1'],
  ['=A1+', null],
  ['=A1)', null],
  ['="open', null],
  ['=1 2', null],
  ['=====', null],
])('typed %s', (typed, expected) => {
  expect(tidyFormula(typed)).toBe(expected);
});
