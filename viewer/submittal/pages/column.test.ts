/*
 * Checks the geometry of the page column with plain numbers, without a browser page or a PDF.
 * Papers go through `column` at a given width, zoom and turn, and the boxes it returns feed the
 * lookups and conversions under test. The expected pixels therefore depend on the margin, gap and
 * rounding used there, and a change to any of these moves most numbers here.
 */
import { expect, test } from 'vitest';
import {
  column,
  contentOfEl,
  elOfContent,
  mostSeen,
  type PageBox,
  pageAt,
  partIn,
  placeAt,
  pointOf,
  unitsAt,
} from './column.ts';

const upright = { w1: 595, h1: 842 };
const across = { w1: 1190, h1: 842 };
const phone = 390;

// Each row holds the papers, zoom, turn, content size and boxes as width, height, left and top. On
// a 390 px screen 374 px remain between the margins, so an upright page is 842 * 374 / 595 = 529
// px high.
test.each([
  ['one page: margins above and below', [upright], 1, 0, { cw: 390, ch: 8 + 529 + 8 }, [[374, 529, 8, 8]]],
  [
    'every paper is equally wide',
    [upright, across],
    1,
    0,
    { cw: 390, ch: 820 },
    [
      [374, 529, 8, 8],
      [374, 265, 8, 547],
    ],
  ],
  ['zoomed past the screen', [across], 3, 0, { cw: 1138, ch: 810 }, [[1122, 794, 8, 8]]],
  ['smaller than the screen: in the middle', [across], 0.5, 0, { cw: 390, ch: 148 }, [[187, 132, 102, 8]]],
  ['turned: the height lies across', [upright], 1, 90, { cw: 390, ch: 280 }, [[374, 264, 8, 8]]],
  ['no pages', [], 1, 0, { cw: 390, ch: 0 }, []],
] as const)('%s', (_name, papers, zoom, rot, size, boxes) => {
  const found = column(papers, phone, zoom, rot);
  expect({ cw: found.cw, ch: found.ch }).toEqual(size);
  expect(found.boxes.map(({ bw, bh, left, top }) => [bw, bh, left, top])).toEqual(boxes);
});

/**
 * The tops are 8, 547, 822 and 1097: each is the one before plus that page's height and the gap of
 * 10.
 */
const { boxes } = column([upright, across, across, upright], phone, 1, 0);

// Page 0 ends at 537, but the gap below still counts as its own, so 546 gives 0.
test.each([
  [-5, 0],
  [546, 0],
  [547, 1],
  [99999, 3],
])('at height %i begins page %i', (y, idx) => expect(pageAt(boxes, y)).toBe(idx));

test('the page that shows most is the current one, the upper one of two that show the same', () => {
  const view = (top: number, height: number) => mostSeen(boxes, { left: 0, top, width: phone, height });
  expect(view(0, 800)).toBe(0);
  // The view runs from 547 to 1087 and shows all 265 px of both pages 1 and 2. Two px further
  // down, page 1 has only 263 left.
  expect(view(boxes[1].top, 10 + 265 * 2)).toBe(1);
  expect(view(boxes[1].top + 2, 10 + 265 * 2)).toBe(2);
});

test('a place outlives a new zoom and turn', () => {
  const place = placeAt(boxes, { x: 100, y: 600 });
  const later = column([upright, across, across, upright], phone, 4, 180).boxes;
  // The fractions belong to the box as it lies on the screen, so the half turn does not mirror
  // them: 53 of 265 px stays 0.2 down.
  const { x, y } = pointOf(later, place);
  expect(place.idx).toBe(1);
  expect((x - later[1].left) / later[1].bw).toBeCloseTo((100 - 8) / 374);
  expect((y - later[1].top) / later[1].bh).toBeCloseTo((600 - boxes[1].top) / 265);
});

test.each([
  [0, { x: 8, y: 8 }],
  [90, { x: 382, y: 8 }],
  [180, { x: 382, y: 537 }],
  [270, { x: 8, y: 272 }],
] as const)('turned by %i the top-left corner of the page goes along, and back', (rot, corner) => {
  const [page] = column([upright], phone, 1, rot).boxes;
  expect(contentOfEl(page, rot, { x: 0, y: 0 })).toEqual(corner);
  expect(elOfContent(page, rot, corner)).toEqual({ x: 0, y: 0 });
});

test('the part of a page in view, and in the view grown by a margin', () => {
  const page: PageBox = column([upright], phone, 4, 0).boxes[0];
  const view = { left: 108, top: 208, width: 300, height: 400 };
  expect(partIn(page, 0, view, 0)).toEqual([100, 200, 400, 600]);
  // Half the view adds 150 px at the sides and 200 above and below; the left edge would be -50 and
  // is cut to 0.
  expect(partIn(page, 0, view, 0.5)).toEqual([0, 0, 550, 800]);
  expect(partIn(page, 0, { ...view, top: 5000 }, 0)).toBeNull();
});

test('a pointer gives page units through the view’s turn and a running pinch', () => {
  const page = { ...upright, ...column([upright], phone, 1, 90).boxes[0] };
  // Twice as large on the screen, its top-left corner at 50, 60: the page's own origin is its top right corner.
  const onScreen = { left: 50, top: 60, width: page.bw * 2, height: page.bh * 2 };
  const at = (x: number, y: number) => unitsAt(page, 90, onScreen, { x, y })!;
  expect(at(50 + page.bw * 2, 60).x).toBeCloseTo(0);
  expect(at(50 + page.bw * 2, 60).y).toBeCloseTo(0);
  expect(at(50, 60 + page.bh * 2).x).toBeCloseTo(595);
  // Half a page width beyond the left edge: the result is not clamped to the paper.
  expect(at(50 - page.bw, 60).y).toBeCloseTo(842 * 1.5);
  expect(unitsAt(page, 90, { ...onScreen, width: 0 }, { x: 1, y: 1 })).toBeNull();
});
