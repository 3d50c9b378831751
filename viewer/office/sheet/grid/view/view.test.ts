import { describe, expect, it } from 'vitest';
import { type Content, workbookOf } from '../../../../../devapp/testing/workbook.ts';
import type { GridCell } from '../../../../codoc/grid.ts';
import { cellAt } from '../../model/cells.ts';
import { rangeOf } from '../../model/ranges.ts';
import { Axis } from './axis.ts';
import { phrasesOf } from './bidi.ts';
import { placeText } from './cell-text.ts';
import { Fonts } from './fonts.ts';
import { hitIn } from './hits.ts';
import { Lines } from './lines.ts';
import type { Scene } from './scene.ts';
import { Sizes } from './sizes.ts';
import { Typesetter } from './text.ts';

/** Every character is 10 pixels wide. */
const typesetter = () => new Typesetter((_font, text) => text.replaceAll('\u200d', '').length * 10);
/**
 * Bars mark where one piece of a line ends and the next begins, in the order in which the layout
 * lists them.
 */
const linesOf = (cell: GridCell, width: number) =>
  typesetter()
    .layout(cell, width)
    .lines.map((line) => line.pieces.map((piece) => piece.text).join('|'));
const rich = (...texts: string[]): GridCell => ({ ct: { t: 'inlineStr', s: texts.map((v) => ({ v })) } });
/**
 * A header of 30 in a length of 330 leaves 300 pixels for lines, which the numbers in the tests
 * below rest on.
 */
const axisOf = (lines: Lines, more: Partial<Axis> = {}) =>
  Object.assign(new Axis(), { lines, head: 30, length: 330 }, more);

function sceneOf(rows: Content[][]): Scene {
  const sheet = workbookOf({ A: rows }).book.active;
  // The sizes do not come from the sheet: column c starts at 30 + 60c, and row r at 30 + 20r until
  // something scrolls.
  const [x, y] = [axisOf(new Lines(26, 60)), axisOf(new Lines(100, 20))];
  return {
    sheet,
    x,
    y,
    density: 1,
    zoom: 1,
    gridlines: true,
    filters: [],
    selected: [],
    typesetter: typesetter(),
  };
}

describe('lines', () => {
  it('passes over hidden lines, also at both ends', () => {
    const lines = new Lines(6, 10, (sizes) => sizes.set([0, 10, 0, 0, 25, 0]));
    expect([-5, 0, 9.9, 10, 34, 35, 900].map((offset) => lines.at(offset))).toEqual([1, 1, 1, 4, 4, 4, 4]);
    expect(lines.shown(0, 5)).toEqual([1, 4]);
    expect(new Lines(3, 0).shown(0, 2)).toEqual([]);
  });

  it('finds the line of every device pixel at an odd scale', () => {
    // A line is about 41.4 device pixels here, so edges do not fall on whole pixels by themselves.
    // An edge and the lookup must round alike, or a pixel would belong to the wrong line.
    const axis = axisOf(new Lines(50, 19), { scale: 0.83 * 2.625 });
    for (let line = 1; line < 50; line++)
      expect([axis.lineAt(axis.edge(line) - 1), axis.lineAt(axis.edge(line))]).toEqual([line - 1, line]);
  });

  it('lets frozen lines scroll when they would fill the screen', () => {
    const frozen = (wanted: number) => axisOf(new Lines(100, 20), { wanted }).frozen;
    // Ten lines take 200 of the 300 pixels and stay frozen; eleven would take 220, and then none
    // is.
    expect([frozen(10), frozen(11)]).toEqual([10, 0]);
  });

  it.each([
    ['in sight', [25, 25], 400],
    ['under the frozen lines', [21, 21], 380],
    ['below the screen', [40, 41], 540],
    ['frozen', [1, 1], 400],
    ['longer than the screen', [50, 90], 960],
  ] as const)('scrolls the least for lines that are %s', (_name, lines, scroll) => {
    expect(axisOf(new Lines(100, 20), { wanted: 2, scroll: 400 }).scrollToShow(lines)).toBe(scroll);
  });
});

describe('the heights of rows', () => {
  const WRAPPED = { v: 'one two three', tb: '2' };

  it('grow for wrapped, large and turned text, unless they are stored, merged or filtered', () => {
    const { book } = workbookOf({
      A: [
        ['plain'],
        [WRAPPED],
        [{ v: 1, fs: 24 }],
        [{ v: 'upward', tr: '4' }],
        [WRAPPED],
        [WRAPPED],
        [],
        [WRAPPED],
      ],
    });
    // Rows 4, 5 and 7 hold the same wrapped text as row 1, but one has a stored height, one is
    // merged and one is filtered out.
    const config = { rowlen: { 4: 30 }, merge: { '5_0': { r: 5, c: 0, rs: 2, cs: 1 } } };
    book.apply([{ kind: 'settings', sheet: 'A', config }], 'person');
    const sizes = new Sizes(book.active, typesetter(), () => [7]);
    sizes.fitThrough(7);
    // "upward" is 60 pixels long, which counts as height once it is turned, hence 62.
    expect([0, 1, 2, 3, 4, 5, 6, 7].map((r) => sizes.rows.size(r))).toEqual([19, 56, 41, 62, 30, 19, 19, 0]);
  });

  it('are measured only as far as they are looked at, and again only where cells changed', () => {
    const { book } = workbookOf({
      A: Array.from({ length: 10_000 }, (_, r) => [{ v: `${r} a b c`, tb: 2 }]),
    });
    const measured = new Set<GridCell>();
    const counting = typesetter();
    // `add` returns the set, which is truthy, so each call notes its cell and answers 40.
    counting.heightFor = (cell) => measured.add(cell) && 40;
    const sizes = new Sizes(book.active, counting, () => []);
    sizes.fitThrough(40);
    expect(measured.size).toBeLessThan(200);
    sizes.fitThrough(9999);
    measured.clear();
    // The height is still 40, so nothing was resized. The view then repaints just the edited rows
    // instead of laying out everything.
    expect(sizes.refit(new Set([5000]))).toBe(false);
    expect(measured.size).toBe(1);
  });
});

describe('the text of a cell', () => {
  // In a width of 66, six characters of 10 pixels fit and a seventh does not.
  it.each<[string, GridCell, string[]]>([
    ['wraps at blanks and hyphens', { v: 'a to well-kept', tb: 2 }, ['a to', 'well-', 'kept']],
    ['cuts a word that is too long', { v: 'a transformer', tb: 2 }, ['a', 'transf', 'ormer']],
    ['keeps empty lines', { v: 'a\r\n\nb', tb: 2 }, ['a', '', 'b']],
    ['is one line without wrap', { v: 'a\nb' }, ['a b']],
    ['never cuts or wraps a number', { v: 1234567, tb: 2, ct: { fa: '0.00' } }, ['######']],
    ['stacks letters with their accents', { v: 'e\u0301😀', tr: 3 }, ['e\u0301', '😀']],
    ['lays Arabic runs from the right', rich('سعر ', 'كلي'), ['كلي|سعر ']],
    ['keeps Latin runs in order inside Arabic', rich('من ', 'AB', 'B 5'), ['AB|B 5|من ']],
    ['joins Arabic letters across runs', rich('فق', 'ط'), ['\u200dط|فق\u200d']],
  ])('%s', (_name, cell, lines) => expect(linesOf(cell, 66)).toEqual(lines));

  it('keeps an Arabic phrase whole, up to its last letter or digit before a Latin one', () => {
    const line = 'No. قاطع 3 أقطاب 250, ABB';
    const phrases = phrasesOf(line, false).map(({ from, to }) => line.slice(from, to));
    // The digits stay with the Arabic words before them, while the comma goes to the Latin text
    // that follows.
    expect(phrases).toEqual(['No. ', 'قاطع 3 أقطاب 250', ', ABB']);
  });

  it('stands by its kind and its direction, unless it is aligned', () => {
    const cells: GridCell[] = [{ v: 'a' }, { v: '12 لوحة' }, { v: 5 }, { v: true }, { v: 'لوحة', ht: '1' }];
    // 0 is left, 0.5 the middle and 1 right. Leading digits do not decide the direction: the
    // second text stands right for its Arabic letters.
    expect(cells.map((cell) => typesetter().layout(cell, 99).across)).toEqual([0, 1, 1, 0.5, 0]);
  });

  // 150 pixels in a column of 60: the rest takes two more columns on one side, or one on each side
  // when centred. A neighbour with just a background does not stop it.
  const LONG = 'x'.repeat(15);
  it.each<[string, Content[], number[]]>([
    ['to the right', [null, null, LONG], [2, 4]],
    ['up to a neighbour with a value', [null, null, LONG, { bg: '#ff0000' }, 1], [2, 3]],
    ['to the left when it is Arabic', [null, null, 'ب'.repeat(15)], [0, 2]],
    ['to both sides when it is centred', [null, null, { v: LONG, ht: 0 }], [1, 3]],
    ['nowhere when it is wrapped', [null, null, { v: LONG, tb: 2 }], [2, 2]],
  ])('runs on %s', (_name, row, columns) => {
    const scene = sceneOf([row]);
    expect(placeText(scene, cellAt(scene.sheet, 0, 2)!, rangeOf(0, 2)).columns).toEqual(columns);
  });

  it('is drawn smaller in a wider stand-in, and a font name cannot break out', () => {
    const fonts = new Fonts(() => 56);
    // 15 points are 20 CSS pixels, the size that Arial keeps below.
    expect(fonts.of({ fs: 15 }).css).toMatch(/^18\.11px "Calibri"/);
    expect(fonts.of({ ff: '1', fs: 15, bl: 1 }).css).toMatch(/^bold 20\.00px "Arial"/);
    // The quote, the backslash and the line break are dropped; a semicolon does no harm inside the
    // quotes.
    expect(fonts.of({ ff: 'a"\\\n;b' }).css).toContain('"a;b"');
  });
});

it.each([
  [10, 10, { kind: 'corner' }],
  [60, 10, { kind: 'header', d: 'c', line: 0 }],
  [93, 10, { kind: 'edge', d: 'c', line: 0 }],
  [10, 60, { kind: 'header', d: 'r', line: 11 }],
  [40, 35, { kind: 'cell', r: 0, c: 0 }],
  [85, 35, { kind: 'filter', r: 0, c: 0 }],
  [100, 55, { kind: 'cell', r: 11, c: 1 }],
])('tells what lies at %i, %i under a frozen row', (x, y, hit) => {
  const scene = sceneOf([]);
  // Row 0 stays at 30 to 50. Below it the scroll counts: y = 60 is 60 - 30 + 200 = 230 in the
  // sheet, which is row 11.
  Object.assign(scene.y, { wanted: 1, scroll: 200 });
  scene.filters = [{ range: rangeOf(0, 0, 5, 1), choices: new Map() }];
  // The slop of 10 lets x = 93 still hit the edge of column 0, which lies at 90.
  expect(hitIn(scene, { x, y }, 10)).toEqual(hit);
});
