import { Box3, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, it } from 'vitest';
import { panelModel, project } from '../../../devapp/sample/index.ts';
import { nearestAbove, readParts } from '../../scene/parts.ts';
import type { ModelPart } from '../../scene/record.ts';
import { barLen, type Known, measuredOf, type Sides } from './length-and-weight.ts';
import { volumeOf } from './solid.ts';

const part = (kind: string, ...pns: string[]) => ({ kind, pns }) as ModelPart;
/** A bar of 40 × 10 that is 900 mm long before it is bent once, and its box then. */
const length = 900;
const bent: Sides = [600, 310, 40];
const solid = [length * 400, 2 * (length * 50 + 400)] as const;
const none: Known = { entries: [] };

it('unfolds a bent bar by its section, or by volume and surface', () => {
  expect(barLen(solid, bent, [40, 10])).toBeCloseTo(length);
  // Straight, so that its thickness is the box's shortest side.
  expect(barLen(solid, [length, 40, 10], null)).toBeCloseTo(length);
});

it('takes no length that the box rules out', () => {
  expect(barLen(solid, bent, [80, 10])).toBeNull();
  expect(barLen(solid, bent, [10, 10])).toBeNull();
  expect(barLen([0, 0], bent, [40, 10])).toBeNull();
});

it('trusts the server’s length first, then the volume, then the box', () => {
  const metres = (pn: string, known = {}) =>
    measuredOf(part('copper', pn), bent, { ...none, ...known }, () => solid)[0].metres;
  expect(metres('CU-40X10', { answer: { length_mm: 905 } })).toBe(0.905);
  expect(metres('CU-40X10')).toBeCloseTo(0.9);
  expect(metres('CLAMP-40X10')).toBe(0.6);
});

it('weighs copper by its section, never by the box of a bent bar', () => {
  const copperOf = (pn: string, sides: Sides, known: Known = none) =>
    measuredOf(part('copper', pn), sides, known, () => solid)[0];
  expect(copperOf('', [length, 40, 10]).section).toMatchObject({ width: 40, thick: 10, fromBox: true });
  expect(copperOf('CU-40X10', bent).section).toMatchObject({ width: 40, thick: 10, fromBox: false });
  expect(copperOf('HOLDER', bent)).toEqual({ metres: 0.6 });
  const measure = { kind: 'copper', w_mm: 40, t_mm: 10 };
  expect(copperOf('', bent, { entries: [{ measure, length_mm: 1000 }] })?.kg).toBeCloseTo(3.584);
});

it.each([
  ['no measure', undefined, 3.2256],
  ['a density', { kind: 'copper', density: 2.7 }, 0.972],
  ['only a width', { kind: 'copper', w_mm: 40 }, 3.2256],
])('weighs a bent bar of unknown section by its volume, with %s', (_, measure, kg) => {
  const [measured] = measuredOf(part('copper', 'BAR'), bent, { entries: [{ measure }] }, () => solid);
  expect(measured.kg).toBeCloseTo(kg);
  expect(measured.section).toBeUndefined();
});

/** Two bars of 100 × 10 and 1 m beside each other, and their box. */
const pair: Sides = [1000, 100, 30];
const pairSolid = [2e6, 444_000] as const;

it.each<[name: string, number: string, known: Known, expected: object]>([
  ['by its number', 'CU-2X100X10', none, { kg: 17.92 }],
  [
    'by the server’s section',
    'CU-2X100X10',
    { entries: [{ measure: { kind: 'copper', w_mm: 100, t_mm: 10 } }] },
    { kg: 17.92 },
  ],
  // Each of two numbers is one of the bars.
  [
    'by two numbers',
    'CU-100X10',
    { entries: [1, 2].map(() => ({ measure: { kind: 'copper', w_mm: 100, t_mm: 10 } })) },
    { kg: 8.96, section: { width: 100, thick: 10, fromBox: false } },
  ],
  ['as a holder', 'HOLDER-2X100X10', none, {}],
])('weighs a pair of bars %s', (_, number, known, expected) => {
  const [measured] = measuredOf(part('copper', number), pair, known, () => pairSolid);
  expect(measured).toEqual({ metres: 1, ...expected });
});

it('takes a straight bar to be as long as its box, whatever its bolt holes do to volume and surface', () => {
  for (const number of ['CU-20X5', 'BAR'])
    expect(measuredOf(part('copper', number), [83, 20, 5], none, () => [7970, 4422])[0].metres).toBe(0.083);
});

it('unfolds a bar by the server’s section where that of its number gives no likely length', () => {
  const measure = { kind: 'copper', w_mm: 40, t_mm: 10 };
  const [measured] = measuredOf(part('copper', 'CU-1X40X10'), bent, { entries: [{ measure }] }, () => solid);
  expect(measured).toMatchObject({ metres: 0.9, section: { width: 40, thick: 10 } });
});

it('counts rods, and measures nothing that is not cut to length', () => {
  const rod = { entries: [{ measure: { kind: 'rail', unit: 'rod_2m' } }] };
  expect(measuredOf(part('rail'), [500, 35, 8], rod, () => solid)).toEqual([{ metres: 0.5, rods: 0.25 }]);
  expect(measuredOf(part('device'), [500, 35, 8], none, () => solid)).toEqual([]);
});

it.each([true, false])(
  'unfolds a bent bar of a real model, its positions whole numbers: %s',
  async (quantised) => {
    const { buffer } = panelModel(project.panels[0], { quantised });
    const { scene } = await new GLTFLoader().parseAsync(buffer, '');
    scene.updateMatrixWorld(true);
    const bar = readParts(scene, nearestAbove).objs.get('drop-L1')!;
    const size = new Box3().setFromObject(bar.node).getSize(new Vector3()).multiplyScalar(1000);
    const sides = size.toArray().sort((a, b) => b - a) as unknown as Sides;
    expect(sides[0]).toBeCloseTo(555, 0);
    const [{ metres }] = measuredOf(bar, sides, { entries: [] }, () => volumeOf(bar));
    // 105 and 550 mm with a round corner between them; bolt holes take a little of the volume.
    expect(metres).toBeGreaterThan(0.635);
    expect(metres).toBeLessThan(0.648);
  },
);
