/*
 * Builds marks in plain page units, turns them into hit areas and checks which one a finger means,
 * which one it visibly touches, which ones an eraser crosses and which handle it takes. Marks are
 * listed in painting order. What is painted is checked apart from the wider room around it, so a
 * place can mean a mark without touching it.
 */
import { expect, test } from 'vitest';
import type { PageView } from './geometry.ts';
import { handleAreas, handleAt } from './handles.ts';
import { hitArea } from './hit-areas.ts';
import { crossedBy, meantAt, paintedAt } from './hit-test.ts';
import type { TeamMark } from './record.ts';

/** An A4 page at half its size, as a phone shows it. Places are in page units, two to a screen px. */
const view: PageView = {
  width: 595,
  height: 842,
  convertToViewportPoint: (x, y) => [x, y],
  convertToPdfPoint: (x, y) => [x, y],
};
/**
 * The 22 px finger radius becomes 44 page units here, the 12 px nearness within a box 24, and the
 * least half line width 3. The places below are chosen around these limits.
 */
const SCALE = 0.5;

const mark = (id: string, tool: TeamMark['tool'], rect: TeamMark['rect'], more: Partial<TeamMark> = {}) =>
  ({ id, tool, rect, points: [], width: 2, text: '', ...more }) as unknown as TeamMark;
/** A comment whose tip is at this place; its head is 19 above it. */
const pin = (id: string, x: number, y: number) => mark(id, 'pin', [x - 6, y - 6, x + 6, y + 6]);
/**
 * The rectangle plays no part as long as there is a point: the number stands at the first one.
 */
const line = (id: string, ...points: [number, number][]) => mark(id, 'ink', [0, 0, 0, 0], { points });
const areasOf = (marks: TeamMark[]) => marks.map((one, i) => hitArea(one, i + 1, view, SCALE));

const box = mark('box', 'box', [100, 100, 300, 200]);
const change = { what: 'contact', from: '13', to: '15', tag: '' } as const;
/**
 * The tool stays a pin, but `kind` and `rn` are looked at first, so the rectangle is what gets
 * hit.
 */
const number = (id: string, x: number, y: number) =>
  mark(id, 'pin', [x, y, x + 12, y + 12], { kind: 'renumber', rn: change });

// Within the box the comment's head at (200, 141) reaches about 9.1: from (220, 141) the gap is
// 10.9 and the comment wins, from (240, 141) it is 30.9 and the box does. The smaller box beside
// is only 17 away, but its middle lies outside the larger one, so it is passed over.
test.each<[what: string, marks: TeamMark[], at: [number, number], meant: string, seen: string]>([
  [
    'a head under the circle of a later comment',
    [pin('a', 100, 100), pin('b', 118, 100)],
    [100, 81],
    'a',
    'a',
  ],
  ['between two comments, the nearer one', [pin('a', 100, 100), pin('b', 140, 100)], [117, 90], 'a', ''],
  ['far from both', [pin('a', 100, 100), pin('b', 200, 100)], [150, 90], '', ''],
  ['comments over each other, the upper one', [pin('a', 100, 100), pin('b', 104, 100)], [102, 81], 'b', 'b'],
  [
    'a comment below a text',
    [pin('a', 150, 130), mark('t', 'text', [100, 100, 280, 140])],
    [150, 112],
    'a',
    'a',
  ],
  ['a text', [mark('t', 'text', [100, 100, 280, 140])], [200, 120], 't', 't'],
  ['a line', [line('l', [100, 100], [300, 200])], [200, 151], 'l', 'l'],
  ['beside a line', [line('l', [100, 100], [300, 200])], [200, 165], 'l', ''],
  ["a box's pale inside", [box], [200, 150], 'box', ''],
  ["a box's edge", [box], [200, 199], 'box', 'box'],
  ['within a box, beside a comment', [pin('a', 200, 160), box], [220, 141], 'a', ''],
  ['within a box, not so near to a comment', [pin('a', 200, 160), box], [240, 141], 'box', ''],
  ['a line through a box', [line('l', [50, 150], [500, 150]), box], [200, 150], 'l', 'l'],
  ['a box within a box', [mark('in', 'box', [180, 120, 280, 190]), box], [230, 160], 'in', ''],
  ['a box beside a smaller one', [mark('next', 'box', [310, 100, 350, 200]), box], [290, 150], 'box', ''],
  ['a renumbered contact', [number('13', 100, 100), number('14', 130, 100)], [106, 106], '13', '13'],
  ['the contact beside it', [number('13', 100, 100)], [136, 106], '13', ''],
])('a finger on %s', (_what, marks, [x, y], meant, seen) => {
  const areas = areasOf(marks);
  expect(meantAt(areas, { x, y }, 1 / SCALE)?.id ?? '').toBe(meant);
  expect(paintedAt(areas, { x, y })?.id ?? '').toBe(seen);
});

// Pale insides do not count as painted, so a way within the box crosses nothing. The heads end
// near y = 72: a way along 81 meets both, one along 70 neither.
test.each<[what: string, from: [number, number], to: [number, number], crossed: string[]]>([
  ['over two heads at once', [80, 81], [130, 81], ['a', 'b']],
  ['just above them', [80, 70], [130, 70], []],
  ['within the box', [120, 150], [280, 180], []],
  ['out of the box', [280, 150], [330, 150], ['box']],
])('an eraser that goes %s', (_what, [ax, ay], [bx, by], crossed) => {
  const areas = areasOf([pin('a', 100, 100), pin('b', 120, 100), pin('c', 160, 60), box]);
  expect(crossedBy(areas, { x: ax, y: ay }, { x: bx, y: by }).map(({ id }) => id)).toEqual(crossed);
});

// A handle is seen up to 12 units from its middle each way and held up to 36. At (122, 122) the
// squares of e, s and se overlap, and the nearest wins.
test.each<
  [
    what: string,
    box: [number, number, number, number],
    at: [number, number],
    seen: string | null,
    held?: string,
  ]
>([
  ['the right one', [100, 100, 300, 200], [306, 150], 'e', 'e'],
  ['beside the right one', [100, 100, 300, 200], [330, 150], null, 'e'],
  ['too far from it', [100, 100, 300, 200], [340, 150], null, undefined],
  ['the inner half of one', [100, 100, 300, 200], [292, 150], 'e', 'e'],
  ['the inside of a small box', [100, 100, 120, 120], [112, 110], null, 'e'],
  ['the corner of a small box', [100, 100, 120, 120], [122, 122], 'se', 'se'],
])('a finger on a handle: %s', (_what, rect, [x, y], seen, held) => {
  expect(handleAt(rect, { x, y }, SCALE)).toBe(seen);
  expect(meantAt(handleAreas('box', rect, SCALE), { x, y }, 1 / SCALE)?.handle).toBe(held);
});
