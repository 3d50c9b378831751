/*
 * Pins, as exact strings, how results are written and how typed numbers are read.
 */
import { expect, test } from 'vitest';
import { fixed, plainNumber } from './numbers.ts';

// 196.25 and 196.75 are exact in binary, so these ties go to the even digit: 2 and 8.
test.each([
  [196.25, 1, '196.2'],
  [196.75, 1, '196.8'],
  [196.35, 1, '196.3'], // below the half in binary
  [0.5, 0, '0'],
  [-1.5, 0, '-2'],
  [-0.001, 2, '0.00'],
  [Number.POSITIVE_INFINITY, 2, '∞'],
  [Number.NaN, 2, '—'],
])('%d with %d decimals is %s', (value, decimals, text) => {
  expect(fixed(value, decimals)).toBe(text);
});

// In 1.234,5 the later comma makes the dot a thousands separator; alone, 1.234 keeps it as
// decimal.
test.each([
  ['12,5', '12.5'],
  ['0,125', '0.125'],
  ['3,1415', '3.1415'],
  ['10,000', '10000'],
  ['-1,000,000,000', '-1000000000'],
  ['1,234,5', '1234.5'],
  ['1,234.5', '1234.5'],
  ['1.234,5', '1234.5'],
  ['1.234', '1.234'],
  ['١٢٫٥', '12.5'],
  ['١٢،٥', '12.5'],
  ['١٠٬٠٠٠', '10000'],
  ['۱۲', '12'],
])('%s means %s', (text, number) => {
  expect(plainNumber(text)).toBe(number);
});
