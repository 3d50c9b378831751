import { expect, it } from 'vitest';
import { layoutOf } from './modes.ts';

it.each([
  [390, 844, null, 'narrow', true],
  [844, 390, null, 'wide', true],
  [600, 690, null, 'narrow', true],
  [768, 1024, null, 'mid', true],
  [800, 600, null, 'wide', true],
  [1024, 768, null, 'wide', false],
  [1100, 1400, null, 'wide', false],
  [390, 844, 'both', 'mid', true],
  [600, 360, 'both', 'wide', true],
  [1280, 800, 'tabs', 'narrow', true],
])('%i × %i with the choice %s is %s, compact: %s', (w, h, choice, mode, cmp) => {
  expect(layoutOf(w, h, choice)).toEqual({ mode, cmp });
});
