/*
 * Checks the path from an item to its marks on a page: the tag as printed, the words that match
 * it, and the boxes drawn there. The first two steps are tested by their arguments alone, while
 * `drawItems` also reads the rows and the current index from the shared `F`, which the last test
 * sets.
 */
import { expect, it } from 'vitest';
import type { PageWord } from '../../workshop/record.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { drawItems, tagHits, tagRule } from './installed-tags.ts';

it.each([
  [{ dt: '=A1+F2-K12:13', tag: 'K9' }, '-K12'],
  [{ dt: '=A1+F2', tag: '+F2' }, '-F2'],
  [{ tag: ' -X1.2 ' }, '-X1.2'],
  [{ tag: '' }, ''],
])('%j is printed as "%s"', (item, tag) => expect(tagRule(item)).toBe(tag));

// The sixth value of a word points into the size list: word 29 has 9.5 and comes first, the others
// 7. The longer "+F2-K12" is no hit.
it('lists the biggest print first, and 24 at most', () => {
  const words = Array.from({ length: 30 }, (_, i): PageWord => ['k12', i + 0.9, 0, 1, 1, i === 29 ? 1 : 0]);
  const hits = tagHits([['+F2-K12', 99, 0, 1, 1, 1], ...words], ['a|b|7', 'a|b|9.5'], '-K12');
  expect(hits.map(([x]) => x)).toEqual([29, ...Array(23).keys()]);
});

it('a device is green when all its items are installed, dashed while one waits, and never the current one', () => {
  const item = (k: string, tag: string, more = {}): InstallRow => ({ k, tag, pp: [3], d: 1, ...more });
  F.rows = [
    item('current', '-K1', { d: 0 }),
    item('its base', '-K1'),
    item('relay', '-K2', { by: 'Ali bin Saleh Omar', at: '2026-01-02T08:30:00' }),
    item('base', '-K2', { bn: 'Sara', at: '2026-01-01T09:00:00', pend: 1 }),
    item('half', '-K3'),
    item('other half', '-K3', { d: 0 }),
    item('elsewhere', '-K4', { pp: [4] }),
  ];
  // Makes the first row current, which also keeps its installed base, with the same tag, unmarked.
  // Of -K2's two places only the first gets the label.
  F.i = 0;
  const words = ['-K1', '-K2', '-K2', '-K3', '-K4'].map((text, x): PageWord => [text, x, 0, 1, 1]);
  expect(drawItems(3, { url: '', w: 1, h: 1, words })).toMatchObject([
    { x: 1, p: true, lab: expect.stringMatching(/^✓ Ali Omar · .2026-01-02 08:30.$/) },
    { x: 2, p: true, lab: '' },
  ]);
});
