import { expect, test } from 'vitest';
import { fixed } from './numbers.ts';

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
