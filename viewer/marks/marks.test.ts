/*
 * Checks the marks as data and as markup: their order and numbers, which stored records are
 * accepted, how rectangles pass between PDF and page, and what the drawn SVG holds. A complete
 * default mark is the base, and each case overrides just the fields it is about.
 */
import { expect, test } from 'vitest';
import { markUnit, type PageView, rectToPdf, rectToVp } from './geometry.ts';
import { inOrder, numbersOf, pagesOf } from './numbers.ts';
import type { TeamMark } from './record.ts';
import { markSvg } from './svg.ts';
import { readMarks } from './validation.ts';

const mark = (id: string, page: number, more: Partial<TeamMark> = {}): TeamMark => ({
  id,
  page,
  page_label: String(page),
  tool: 'pin',
  kind: 'comment',
  color: '#1e88e5',
  width: 2,
  text: '',
  rect: [10, 20, 30, 40],
  points: [],
  created: '2027-01-02T03:04:05',
  author: 'Layla Haddad',
  ...more,
});

/** A page of 595 × 842 points shown turned by 90°, as the PDF renderer turns it. */
const turnedPage: PageView = {
  width: 842,
  height: 595,
  // Swapping x and y is its own inverse, so both directions can use the same formula.
  convertToViewportPoint: (x, y) => [y, x],
  convertToPdfPoint: (x, y) => [y, x],
};

test('marks are numbered by page, and on a page as they were drawn', () => {
  // c and d share page and time, so they keep the order of the list: the sort is stable.
  const marks = [mark('c', 3), mark('d', 3), mark('a', 1)];
  expect(inOrder(marks).map(({ id }) => id)).toEqual(['a', 'c', 'd']);
  expect(numbersOf(marks).get('c')).toBe(2);
  expect(pagesOf(marks)).toEqual([1, 3]);
});

test.each([
  ['a page beyond the document', { page: 7 }],
  ['half a page', { page: 1.5 }],
  ['a rectangle of three numbers', { rect: [1, 2, 3] }],
  ['a rectangle that is none', { rect: [1, 2, 3, Number.NaN] }],
  ['an unknown tool', { tool: 'laser' }],
  ['no id', { id: undefined }],
])('a mark with %s is left out', (_what, more) => {
  // Page 6 is also the limit passed below, so the last page itself has to be accepted.
  const good = mark('good', 6, { tool: 'renum' });
  expect(readMarks([good, { ...mark('bad', 1), ...more }, null], 6)).toEqual([good]);
});

test('rectangles go to the page and back, also on a turned one', () => {
  expect(rectToVp(turnedPage, [10, 20, 30, 50])).toEqual([20, 10, 50, 30]);
  // The corners come in reverse order and slightly off: the result has to be sorted, with 20.004
  // rounded to 20.
  expect(rectToPdf(turnedPage, 50, 30, 20.004, 10)).toEqual([10, 20, 30, 50]);
  expect([markUnit(595), markUnit(1190), markUnit(0)]).toEqual([1, 1.4, 1]);
});

const paper = { view: turnedPage, scale: 1, names: true, label: () => '' };
/**
 * `on` is spread last, so a case can replace any of the defaults in `paper`.
 */
const svg = (more: Partial<TeamMark>, on = {}) =>
  String(markSvg(mark('m1', 1, more), 4, { ...paper, ...on }));

test('nothing that others wrote gets into the markup', () => {
  // The leading quote and bracket would end an attribute if they were written unescaped.
  const evil = '"><script>alert(1)</script>';
  const change = { what: 'terminal', from: evil, to: evil, tag: evil } as const;
  for (const more of [
    {},
    { tool: 'text' },
    { tool: 'ink' },
    { kind: 'renumber', rn: change },
  ] as Partial<TeamMark>[])
    expect(svg({ id: evil, text: evil, author: evil, color: evil, ...more })).not.toContain('<script');
});

test('handles are for the selected box, names for the staff', () => {
  const on = { selected: 'm1', resizable: true };
  // Five, since the top-left corner has no handle.
  expect(svg({ tool: 'box' }, on).match(/data-hdl="(\w+)"/g)).toHaveLength(5);
  expect(svg({ tool: 'pin' }, on)).not.toContain('data-hdl');
  expect(svg({}, { names: false })).not.toContain('Layla');
  expect(svg({ tool: 'text', text: '' })).toContain('>…<');
});
