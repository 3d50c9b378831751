import { expect, test } from 'vitest';
import type { BorderEntry, GridCell } from '../../../codoc/grid.ts';
import { blankSheet } from './blank.ts';
import { borderLookup, oedLsBorders } from './borders.ts';
import { parseTsv, toHtml, toTsv } from './clipboard-formats.ts';
import { fittedText, shownColour, shownText } from './display-text.ts';
import { placeOfKey, rangeOf } from './ranges.ts';
import { oedColorOut, oedFontName } from './style.ts';
import { editText, withTyped } from './values.ts';

test.each([
  // typed, the cell's format, value, shown
  ['١٢٫٥', 'General', 12.5, '12.5'],
  ['1,234.5', 'General', 1234.5, '1,234.50'],
  ['7.5%', 'General', 0.075, '7.50%'],
  ['15', '0%', 0.15, '15%'],
  ['-3', '0.00', -3, '-3.00'],
  ['0.0000001', 'General', 1e-7, '0.0000001'],
  ['true', 'General', true, 'TRUE'],
  ['2026-12-31', 'General', 46387, '2026-12-31'],
  ['3/4/2026', 'General', 46115, '03/04/2026'],
  ['3/4/2026', 'm/d/yy', 46085, '3/4/26'],
  ['12/31/2026 18:00', 'General', 46387.75, '12/31/2026 18:00'],
  ['5 Jan 2026', '0.00', 46027, '5-Jan-2026'],
  ['6:00 pm', 'General', 0.75, '6:00 PM'],
  ['36:00', 'General', 1.5, '36:00'],
  ["'007", 'General', '007', '007'],
  ["'=A1", 'General', '=A1', '=A1'],
  ['007', '@', '007', '007'],
  ...[
    '10 A',
    '3 P',
    '1/2',
    '1-2-3',
    '31/2/2026',
    'DB-12',
    'MAR-01',
    '4x16',
    '1234567890123456',
    '+966 50 123',
  ].map((text) => [text, 'General', text, text]),
] as [string, string, unknown, string][])('%s typed under %s', (typed, fa, value, shown) => {
  const cell = withTyped({ ct: { fa } }, typed)!;
  expect([cell.v, shownText(cell)]).toEqual([value, shown]);
  expect(withTyped(cell, editText(cell))).toEqual(cell);
});

test('a cell is shown in its format, whatever the format is', () => {
  const cell = (v: GridCell['v'], fa: string): GridCell => ({ v, ct: { fa } });
  expect([shownText(cell(-5, '0.0;[Red](0.0)')), shownColour(cell(-5, '0.0;[Red](0.0)'))]).toEqual([
    '(5.0)',
    'red',
  ]);
  expect(shownText(cell('DB', '"No. "@'))).toBe('No. DB');
  expect(shownText({ ct: { t: 'inlineStr', s: [{ v: 'a' }, { v: 'b' }] } })).toBe('ab');
  for (const broken of ['[[x', '0;0;0;0;0', '"', 'yyyy0.0#'])
    expect(() => [
      shownText(cell(1, broken)),
      shownColour(cell(1, broken)),
      editText(cell(1, broken)),
    ]).not.toThrow();
});

test.each([
  ['[$ر.س.\u200f-401] #,##0.00', 1234.5, 'ر.س.\u200f 1,234.50'],
  ['#,##0.00 [$€-407];[Red]-#,##0.00 [$€-407]', -1.234, '-1.23 €'],
  ['[$kr-sv-SE]#,##0.00;[$-401]General', 1234.5, 'kr1,234.50'],
  ['[$-407]d. mmmm yyyy', 46387, '31. Dezember 2026'],
])('%s leaves a number its marks, and a date its language', (fa, v, shown) => {
  expect(shownText({ v, ct: { fa } })).toBe(shown);
});

test.each([
  [1234.5678, 'General', 6, '1234.6'],
  [123456789, 'General', 7, '1.2E+08'],
  [0.00001234, 'General', 2, '0'],
  [123456, 'General', 3, '###'],
  [1234.5, '0.00', 5, '#####'],
])('%d under %s in %i characters', (v, fa, room, expected) => {
  expect(fittedText({ v, ct: { fa } }, (text) => text.length <= room)).toBe(expected);
});

test('colours and fonts are read in all their spellings', () => {
  expect(
    [' #a1c ', 'RGBA(1, 2,255,0.5)', '#0563c1', 'red', 'rgb(300,0,0)', undefined].map(oedColorOut),
  ).toEqual(['FFAA11CC', 'FF0102FF', 'FF0563C1', '', '', '']);
  expect(['1', 0, '99', '"Segoe UI"', undefined].map(oedFontName)).toEqual([
    'Arial',
    'Calibri',
    '',
    'Segoe UI',
    '',
  ]);
});

test.each([
  [['border-outside'], '1_1:lt 1_2:rt 2_1:bl 2_2:br'],
  [['border-inside'], '1_1:br 1_2:b 2_1:r'],
  [['border-left', 'border-horizontal', 'constructor'], '1_1:bl 1_2:b 2_1:l'],
  [['border-all', 'border-none'], ''],
])('borders %s by cell', (types, expected) => {
  const cells = oedLsBorders(
    types.map((borderType) => ({ rangeType: 'range', borderType, range: [rangeOf(1, 1, 2, 2)] })),
  );
  const sides = Object.entries(cells).map(([key, one]) => `${key}:${Object.keys(one).sort().join('')}`);
  expect(sides.sort().join(' ')).toBe(expected);
});

test('borders looked up by row are those of the whole list, in its order', () => {
  const own = (col_index: number, style: number): BorderEntry => ({
    rangeType: 'cell',
    value: { row_index: 1, col_index, l: { style }, b: null },
  });
  const drawn = (borderType: string): BorderEntry => ({
    rangeType: 'range',
    borderType,
    style: 8,
    range: [rangeOf(0, 0, 2, 1)],
  });
  const borderInfo = [own(0, 2), drawn('border-outside'), drawn('border-inside'), own(1, 3)];
  const at = borderLookup({ ...blankSheet(), config: { borderInfo } });
  expect([at(1, 0)?.l?.style, at(1, 1)?.l?.style, at(1, 1)?.b, at(3, 0)]).toEqual([
    8,
    3,
    undefined,
    undefined,
  ]);
  for (const [key, sides] of Object.entries(oedLsBorders(borderInfo)))
    expect(at(...placeOfKey(key))).toEqual(sides);
});

test('text for and from other programs', () => {
  const texts = [
    ['a\tb', '3/4"', ''],
    ['"q"', 'two\nlines', '<b>'],
  ];
  const cells = texts.map((row) => row.map((v) => ({ v })));
  expect(parseTsv(`${toTsv(cells)}\r\n`)).toEqual(texts);
  expect(parseTsv('"A" type\t"open\n\nx')).toEqual([['"A" type', '"open'], [''], ['x']]);
  expect(toHtml([[{ v: '<b>', bl: 1, ff: 'x"><i' }]], true, 'mine')).toContain(
    `<table data-cells="mine"><tr><td style="font-family:'xi';font-weight:bold" data-kind="g">&#60;b&#62;</td>`,
  );
});
