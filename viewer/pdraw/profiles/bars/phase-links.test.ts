/*
 * Tests which phases the links of a breaker carry, how wide they are and where they stand. Empty
 * settings are passed for the sizes, so the defaults apply: a bar of 40, a link of at least 8 and
 * a share of 0.8 of the pole pitch.
 */
import { expect, it } from 'vitest';
import { library } from '../../rules/library.ts';
import { phBusW, phIref, phLinks, phLinkW, phOn, phPhases } from './phase-links.ts';

it('needs the symbol, and can be switched off', () => {
  const lib = library([{ key: 'F4_BUS_LINE', geom: { prims: [] } }]);
  expect([phOn({}, lib), phOn({ phase_links: false }, lib), phOn({}, library([]))]).toEqual([
    true,
    false,
    false,
  ]);
});

// The cap is 0.8 · width / poles: 56 in the first row, so the 40 holds. No poles count as 3 and
// five as 4. The last cap, 1.6, gives way to the minimum of 4.
it.each([
  [280, 4, 40],
  [105, 0, 28],
  [100, 5, 20],
  [8, 4, 4],
])('fits the main bar between the lugs of an incomer %d wide with %d poles', (w, poles, width) => {
  expect(phBusW({}, { w }, { poles })).toBe(width);
});

// 40 · 250 / 630 = 15.87. For 16 the share is about 1, so the minimum of 8 applies, unless the
// pitch allows less: 0.8 · 27 / 3 = 7.2.
it.each([
  ['by its current', 630, 250, 3, 105, false, 15.87],
  ['to the minimum', 630, 16, 1, 18, false, 8],
  ['to its pitch, below the minimum', 630, 16, 3, 27, false, 7.2],
  ['as the bar for the incomer', 630, 100, 4, 280, true, 40],
  ['as the bar without a reference', 0, 0, 3, 210, false, 40],
])('sizes a link %s', (_, reference, current, poles, w, isIncomer, width) => {
  expect(phLinkW({}, 40, reference, { current, poles }, { w }, isIncomer)).toBe(width);
});

it('takes the highest current as the reference when the incomer has none', () => {
  const breakers = [{ current: 63 }, { current: 250 }];
  // The incomer's 100 counts even though a breaker carries 250.
  expect([phIref({ current: 100 }, breakers), phIref({ current: 0 }, breakers), phIref(null, [])]).toEqual([
    100, 250, 0,
  ]);
});

it('spreads the small breakers of a pass over the phases', () => {
  // Breakers of three or four poles leave the counter alone. The one with two poles starts at k =
  // 2 and wraps round to B, R.
  const counter = { k: 0 };
  const phases = [3, 1, 1, 2, 1, 4].map((poles) => phPhases({ poles }, counter).join());
  expect(phases).toEqual(['R,Y,B', 'R', 'Y', 'B,R', 'Y', 'R,Y,B,']);
});

it('centres links on the poles that carry a phase, when there is a gap to bridge', () => {
  const links = (y1: number) =>
    phLinks('in:link:a', { tag: 'Q1' }, { x: 100, w: 140 }, ['R', 'Y', 'B', ''], 15, 50, y1, 'up', 2);
  // The pitch is 140 / 4 = 35, so the first link starts at 100 + 17.5 - 7.5 = 110. The pole
  // without a phase still takes up its place.
  expect(links(200).map(({ pid, x, y, w, h, ph }) => [pid, x, y, w, h, ph])).toEqual([
    ['in:link:a:r', 110, 50, 15, 150, 'R'],
    ['in:link:a:y', 145, 50, 15, 150, 'Y'],
    ['in:link:a:b', 180, 50, 15, 150, 'B'],
  ]);
  expect(links(200)[0]).toMatchObject({
    role: 'busline',
    layer: 'infra',
    link: 'up',
    sec: 2,
    attrs: { TAG: 'Q1' },
  });
  // A gap of 1 is too small for a link.
  expect(links(51)).toEqual([]);
});
