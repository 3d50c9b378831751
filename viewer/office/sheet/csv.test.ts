/*
 * Follows CSV text from bytes to cells and back. Small helpers make the bytes of an encoding;
 * parsing and decoding are checked alone, then `readCsv` and `oedCsv` together, with the dialect
 * that reading returned handed on to writing. Cells built by hand cover formats, formulas and
 * styled text.
 */
import { expect, it } from 'vitest';
import type { GridCell } from '../../codoc/grid.ts';
import { decodeCsv, oedCsv, parseCsv, readCsv } from './csv.ts';

const utf8 = (text: string) => new TextEncoder().encode(text);
/**
 * The mark goes in here because `decodeCsv` knows UTF-16 by its first two bytes.
 */
const utf16 = (text: string) => new Uint8Array(Buffer.from(`\ufeff${text}`, 'utf16le'));
const bigEndian = (text: string) => new Uint8Array(Buffer.from(utf16(text)).swap16());

// The first line chooses the separator, with quoted parts left out: `a;b;c,d` has two semicolons
// against one comma, and the tie in `a,b;c` goes to the comma. A lone \r does not end that first
// line, so in `a\rb;c` the second row's semicolon counts.
it.each<[string, unknown[][]]>([
  ['a;b;c,d', [['a', 'b', 'c,d']]],
  ['a,b;c', [['a', 'b;c']]],
  ['a;b\tc', [['a', 'b\tc']]],
  ['a\tb\n1,2,3', [['a', 'b'], ['1,2,3']]],
  ['"x,y,z,";z', [['x,y,z,', 'z']]],
  ['"say ""1,5""\n","12",ab"c,d"e,""', [['say "1,5"\n', 12, 'abc,de', null]]],
  ['a\r\nb\n\nc\rd\n', [['a'], ['b'], [null], ['c'], ['d']]],
  ['a\rb;c', [['a'], ['b', 'c']]],
  [
    '-0.5,.5,1e3,0,007,-01,5.,+5, 5,1234567890123456,1e999',
    [[-0.5, 0.5, 1000, 0, '007', '-01', '5.', '+5', ' 5', '1234567890123456', '1e999']],
  ],
  ['"never closed,\n', [['never closed,\n']]],
  ['', []],
])('parses %j', (text, rows) => {
  expect(parseCsv(text)).toEqual(rows);
});

// Bytes that are not valid UTF-8 are told apart by their neighbours. In the Arabic case four high
// bytes touch and one stands alone, 4 - 1 = 3, so Windows-1256. In the Western one only "öß"
// touch, 2 - 3 = -1, so Windows-1252.
it.each([
  ['UTF-8 with a mark', utf8('\ufeffلوحة'), 'لوحة'],
  ['UTF-16', utf16('لوحة'), 'لوحة'],
  ['UTF-16 with the high byte first', bigEndian('لوحة'), 'لوحة'],
  ['Windows-1256', Uint8Array.of(0xe1, 0xe6, 0xcd, 0xc9, 0x20, 0xe6), 'لوحة و'],
  ['Windows-1252', Uint8Array.from(Buffer.from('Müller 25°, Größe, é', 'latin1')), 'Müller 25°, Größe, é'],
])('decodes %s', (_, bytes, text) => {
  expect(decodeCsv(bytes)).toBe(text);
});

it('names the sheet after the file, and keeps codes as text', () => {
  const { sheet } = readCsv(utf8('007,+5,"1,234",a,12'), 'Q1/Q2 sales');
  expect(sheet.name).toBe('Q1 Q2 sales');
  expect(sheet.celldata!.map(({ v }) => v.ct!.fa)).toEqual(['@', '@', '@', 'General', 'General']);
  expect(readCsv(utf8('a'), '').sheet.name).toBe('Sheet1');
});

// Equal bytes need input already in the form that `oedCsv` writes: a mark, \r\n after every row,
// rows of equal length, and quotes only where needed. 1.50 and 12E3 survive through the cell's
// `m`.
it.each([
  utf8('\ufeffالصنف;"a,b,c";c\r\n;;\r\n1.50;12E3;1,5\r\n007;"x;""y""\nz";12345678901234567890\r\n'),
  utf16('لوحة\t0.10\r\n'),
  bigEndian('لوحة\t0.10\r\n'),
])('saves a file again as it came (%#)', (bytes) => {
  const { sheet, dialect } = readCsv(bytes, 'Parts');
  expect(oedCsv(sheet, dialect)).toEqual(bytes);
});

it.each<[GridCell, string]>([
  [{ v: 1234.5678, ct: { fa: '#,##0.00 "SAR"' } }, '1234.5678'],
  [{ v: 0.1 + 0.2, f: '=A1+A2' }, '0.3'],
  [{ v: 2, m: '1.50' }, '2'],
  [{ v: 0.075, ct: { fa: '0%' } }, '7.5%'],
  [{ v: 42, ct: { fa: '00000' } }, '00042'],
  [{ v: 46085, ct: { fa: 'd/m/yy' } }, '2026-03-04'],
  [{ v: 46085.75, ct: { fa: 'd/m/yy' } }, '2026-03-04 18:00:00'],
  [{ v: 1.5, ct: { fa: '[h]:mm' } }, '36:00:00'],
  [{ v: false }, 'FALSE'],
  [{ ct: { t: 'inlineStr', s: [{ v: 'a' }, { v: 'b', bl: 1 }] } }, 'ab'],
])('writes %j', (cell, text) => {
  // The empty first column gives the leading comma; the third cell has only a colour, so it adds
  // no column.
  expect(oedCsv({ data: [[null, cell, { bg: '#ffff00' }]] })).toEqual(utf8(`\ufeff,${text}\r\n`));
});

// With no semicolon in the first line a reader would assume commas and split 1,5, so the file is
// written with commas and that field is quoted.
it('keeps a single column whole, whatever separator the file had', () => {
  const bytes = oedCsv({ data: [[{ v: 'Size' }], [{ v: '1,5' }]] }, { separator: ';', utf16: false });
  expect(parseCsv(decodeCsv(bytes))).toEqual([['Size'], ['1,5']]);
});

it('writes no file in which a formula that could not be computed would be a blank', () => {
  expect(() => oedCsv({ data: [[{ f: '=1+1' }]] })).toThrow();
  expect(decodeCsv(oedCsv({ data: [[{ f: '=""', v: '' }, { v: 1 }]] }))).toBe(',1\r\n');
});

it('writes an empty sheet', () => {
  expect(decodeCsv(oedCsv({}))).toBe('');
});
