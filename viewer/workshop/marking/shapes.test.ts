import { expect, it } from 'vitest';
import type { TeamMark } from '../../marks/record.ts';
import { rectOf } from './geometry.ts';
import { markSvg } from './shapes.ts';

const page = { w: 1200, h: 1600, ox: 0, oy: 0, pw: 600, ph: 800 };

it.each([
  ['Replace القاطع', '<text x="104" y="118" font-size="16"'],
  ['القاطع -K1', '<text x="296" y="118" direction="rtl" font-size="16"'],
])('"%s" begins at its own edge of the box', (text, start) => {
  const rect = rectOf(page, [100, 100, 300, 160]);
  const mark = { id: 'a', tool: 'text', kind: 'text_box', text, rect, points: [] } as unknown as TeamMark;
  const drawing = markSvg(page, { mark, number: 1 }, { author: '', title: '', labelled: true });
  expect(String(drawing)).toContain(start);
});
