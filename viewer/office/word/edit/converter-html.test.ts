/*
 * Checks fontStyle alone: size 3 becomes 12pt, the element's own style wins, stray semicolons go,
 * and the unknown size 9 adds nothing.
 */
import { expect, test } from 'vitest';
import { fontStyle } from './converter-html.ts';

test.each([
  [
    { face: 'Arial, serif', color: '#f00', size: '3' },
    'font-family: Arial, serif; color: #f00; font-size: 12pt',
  ],
  [{ style: 'font-size: 11pt', size: '4' }, 'font-size: 11pt'],
  [{ style: '; background-color: red;', color: 'blue' }, 'background-color: red; color: blue'],
  [{ size: '9' }, ''],
])('the style of the font element %j', (font, style) => {
  expect(fontStyle(font)).toBe(style);
});
