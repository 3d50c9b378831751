/*
 * Shows by example which wire numbers are underlined and when a doubled pin name is cut to one.
 */
import { expect, it } from 'vitest';
import { u69, wireEnd } from './names.ts';

// 18 and 10 lack a 6 or 9, and 69A has a letter.
it('underlines the numbers that read differently upside down', () => {
  const underlined = ['6', '16', '86', ' 61 ', '1061', '18', '10', '123', '69A', '', undefined].filter(u69);
  expect(underlined).toEqual(['6', '16', '86', ' 61 ', '1061']);
});

// A doubled pin stays when it has no letter, as in 2:2, or when the wire has a number.
it('names a pin once that the CAD export names twice', () => {
  const ends = (f: string, n = '') => wireEnd({ k: '1', n, f }, 'f');
  expect(ends('-X1:PE:PE')).toBe('-X1:PE');
  expect(ends('-PDB2:L3.2:L3.2')).toBe('-PDB2:L3.2');
  expect(ends('-X1:2:2')).toBe('-X1:2:2');
  expect(ends('-X1:PE:PE', '14')).toBe('-X1:PE:PE');
  expect(wireEnd({ k: '1', te: '-K1:A1' }, 't')).toBe('-K1:A1');
});
