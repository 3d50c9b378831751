/*
 * Checks that a tag's hyphen stays to the left of its letters inside right-to-left text. The
 * screen is judged by the positions of the SVG characters, then the shared file by the pixels that
 * pdftoppm draws from it. Both halves use the same mark, so its box also decides which strip of
 * the page is cut out.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { fileForOthers } from '../../../devapp/testing/pdf-programs.ts';
import { drawing, marks, share, submittal } from '../../../devapp/testing/submittal-output.ts';

const BOX = [250, 622, 350, 692] as [number, number, number, number];
const PER_POINT = 3;

/** How high the leftmost letter beside the box's number is in the file, in points, as another program draws it. */
function leftmostHeight(file: string): number {
  // The file counts y from the bottom, pdftoppm from the top: 842 - 692 + 3 gives 153. The strip
  // starts at x 262, past the badge on the corner.
  const area = { x: BOX[0] + 12, y: 842 - BOX[3] + 3, W: BOX[2] - BOX[0] - 15, H: 16 };
  const cut = Object.entries(area).flatMap(([name, value]) => [`-${name}`, `${value * PER_POINT}`]);
  const words = ['-r', `${72 * PER_POINT}`, '-f', '1', '-l', '1', ...cut, file];
  const picture = execFileSync('pdftoppm', words, { maxBuffer: 2 ** 24 });
  // Read as latin1, a byte is one character, so the length of the header is also the offset of the
  // first pixel.
  const [head, width, height] = /^P6\s+(\d+)\s+(\d+)\s+255\s/.exec(picture.toString('latin1', 0, 40))!;
  const inked = (x: number, y: number) => picture[head.length + 3 * (y * Number(width) + x)] < 128;
  const rows = Array.from({ length: Number(height) }, (_, y) => y);
  for (let x = 0; x < Number(width); x++) {
    // The column behind the edge, which may be pale.
    const ink = rows.filter((y) => inked(x, y));
    if (ink.length) return rows.filter((y) => inked(x + 1, y)).length / PER_POINT;
  }
  return 0;
}

test('a tag in an Arabic text keeps its hyphen in front, on the screen and in the saved file', async (test) => {
  // Digits and signs have no strong direction, so the Arabic word makes the line right-to-left.
  // Plain bidirectional ordering would then show the tag as "K1-".
  const text = { ...marks[1], text: '5% قاطع -K1', wrap: 1 as const, rect: BOX };
  const opened = await submittal(await drawing(), [text]);
  const letters = opened.page.locator('.marks text', { hasText: 'K1' });
  const placed = await letters.evaluate((element: SVGTextElement) =>
    [...element.textContent]
      .map((char, i) => ({ char, x: element.getStartPositionOfChar(i).x }))
      .filter(({ char }) => /[-K1]/.test(char))
      .sort((a, b) => a.x - b.x),
  );
  expect(placed.map(({ char }) => char).join('')).toBe('-K1');

  await opened.page.locator('[data-do="marks"]').dispatchEvent('click');
  const listed = opened.page.locator('.sheet .two-lines');
  expect(await listed.evaluate((words) => getComputedStyle(words).direction)).toBe('rtl');
  await opened.page.locator('.sheet footer [data-x]').tap();

  const file = fileForOthers(test);
  writeFileSync(file, (await share(opened)).bytes);
  // A hyphen is a thin stroke, the K of "K1-" as high as the letters.
  expect(leftmostHeight(file)).toBeLessThan(3);
  // Zero means that no ink was found, which the upper limit alone would let pass.
  expect(leftmostHeight(file)).toBeGreaterThan(0);
});
