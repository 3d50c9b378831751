import { expect, test } from 'vitest';
import { isRtlText, withLtrArrows, withLtrPieces } from './direction.ts';

test.each([
  ['K1 ب', false],
  ['-13 (ب) K1', true],
  ['١٦٠ A قاطع', false],
  ['13 → 14', false],
  ['', false],
])('the first letter gives the direction: "%s"', (text, rtl) => {
  expect(isRtlText(text)).toBe(rtl);
});

/** Pieces that run from left to right stand between bars. */
test.each([
  ['استبدل -K1 بقاطع 160 A.', 'استبدل |-K1| بقاطع |160 A|.'],
  ['المقاس 800×1700×400، أو 800 × 600 مم', 'المقاس |800×1700×400|، أو |800 × 600| مم'],
  ['الطرف -X1:5 (L1/L2) و L+ مفكوك', 'الطرف |-X1:5| (|L1/L2|) و |L+| مفكوك'],
  ['كابل 4x25 mm² بـ=A+B-K1 عند -5 °C أو 50 %', 'كابل |4x25 mm²| بـ|=A+B-K1| عند |-5 °C| أو |50 %|'],
  ['من 13 → 14، 21-22', 'من |13 → 14|، |21-22|'],
  ['الأطراف 13 14 و1.5', 'الأطراف 13 14 و1.5'],
  ['الأعمال: 1- استبدل -K1 2- افحص', 'الأعمال: 1- استبدل |-K1| 2- افحص'],
  ['13 L1 الملف', '13 |L1| الملف'],
])('%s', (text, pieces) => {
  expect(withLtrPieces(text).replaceAll('\u200e', '|')).toBe(pieces);
});

test('an arrow between Arabic digits points from the first number to the second', () => {
  expect([withLtrArrows('١٣ → ١٤'), withLtrArrows('13 → 14')]).toEqual(['١٣ \u200e→\u200e ١٤', '13 → 14']);
});
