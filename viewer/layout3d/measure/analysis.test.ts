/*
 * Checks `analyze` first on boxes written by hand, then on sample panels that are built as model
 * files, loaded and read into pieces. The hand-made cases each vary one thing around the same
 * cabinet, to pin down where a slab becomes a plinth or canopy and where the body is divided.
 * Boxes are written and compared in millimetres, while `analyze` works in metres; `piece` and
 * `size` convert between the two.
 */
import * as THREE from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, it } from 'vitest';
import {
  type Panel,
  panelModel,
  project,
  withoutDoors,
  withoutPlinth,
} from '../../../devapp/sample/index.ts';
import type { SceneLibrary } from '../../scene/contract.ts';
import { nearestAbove, readParts } from '../../scene/parts.ts';
import { analyze } from './analysis.ts';
import type { SizeBox } from './boxes.ts';
import { type MeasurePiece, piecesOf } from './pieces.ts';

/** A piece by its corner and its size, both in mm. */
const piece = (kind: string, [x, y, z]: number[], [w, h, d]: number[], text = ''): MeasurePiece => ({
  kind,
  text,
  min: [x / 1000, y / 1000, z / 1000],
  max: [(x + w) / 1000, (y + h) / 1000, (z + d) / 1000],
});

/**
 * Rounding to whole millimetres hides the small errors of subtracting fractions of a metre. Null
 * stays null, so a missing plinth or canopy can be compared too.
 */
const size = (box: SizeBox | null) => box && [box.w, box.h, box.d].map((metres) => Math.round(metres * 1000));

/** A cabinet of 1200 × 2000 × 600 that stands 300 above the floor. */
const body = piece('enclosure', [0, 300, 0], [1200, 2000, 600]);
/**
 * A slab over the cabinet's full depth from the left side, with its bottom at `y`. To touch the
 * body from below, `y + h` must come to 300.
 */
const base = (y: number, h: number, w = 1200, kind = 'enclosure', text = '') =>
  piece(kind, [0, y, 0], [w, h, 600], text);

// In the second case the slabs reach from 0 to 310, 10 into the body. The body is cut to begin at
// 310, so the total stays 2300 and is not 2310. A name lets a slab be narrow and 50 higher than an
// unnamed one may be: 400 still passes, 420 does not. The door is no plinth but does belong to the
// enclosure, so the body grows down to 200 and measures 2100.
it.each<[string, MeasurePiece[], { plinth?: number; canopy?: number; total: number }]>([
  ['a body alone', [body], { total: 2000 }],
  ['two slabs on each other', [base(0, 100), base(100, 210), body], { plinth: 310, total: 2300 }],
  [
    'a narrow base with a name',
    [base(-80, 380, 200, 'other', '+A1 BASE2'), body],
    { plinth: 380, total: 2380 },
  ],
  ['the same without the name', [base(-80, 380, 200, 'other'), body], { total: 2000 }],
  ['a word that only ends so', [base(-80, 380, 200, 'other', 'DATABASE'), body], { total: 2000 }],
  [
    'a base of just the greatest height',
    [base(-100, 400, 1200, 'plate', 'sockel'), body],
    { plinth: 400, total: 2400 },
  ],
  ['a higher one', [base(-120, 420, 1200, 'plate', 'sockel'), body], { total: 2000 }],
  [
    'a door and a device are none',
    [base(200, 100, 1200, 'device'), base(200, 100, 1200, 'door'), body],
    { total: 2100 },
  ],
  ['a slab on top', [body, base(2300, 60)], { canopy: 60, total: 2060 }],
  ['lifting eyes', [body, piece('enclosure', [50, 2300, 50], [40, 60, 20])], { total: 2000 }],
])('tells plinth and canopy from the body: %s', (_, pieces, expected) => {
  const { plinth, canopy, total } = analyze(pieces);
  // A case that leaves out `plinth` or `canopy` demands that there is none, as the undefined
  // defaults stay in place.
  expect({ plinth: size(plinth)?.[1], canopy: size(canopy)?.[1], total: size(total)?.[1] }).toEqual({
    plinth: undefined,
    canopy: undefined,
    ...expected,
  });
});

/** A frame post, 40 × 40, at the front (500) or the back (0) of the body. */
const post = (x: number, z: number) => piece('enclosure', [x, 300, z], [40, 2000, 40]);
/**
 * Two posts for each place, one at either end of the depth: 560 + 40 reaches the body's front at
 * 600.
 */
const posts = (...places: number[]) => places.flatMap((x) => [post(x, 0), post(x, 560)]);
const shell = (x: number, w: number) => piece('enclosure', [x, 0, 0], [w, 2000, 600]);

// A division lies where two posts meet, at 500, or in the middle of a single one: 580 + 20 = 600.
// It needs a post at the front and at the back; one alone, or the thin edge of a sheet, divides
// nothing. Between shells the gap from 800 to 804 is split at 802, which gives 802 and 1804 − 802
// = 1002.
it.each<[string, MeasurePiece[], string, number[]]>([
  ['joint of two posts', [body, ...posts(0, 460, 500, 1160)], 'bays', [500, 700]],
  ['one post between', [body, ...posts(0, 580, 1160)], 'bays', [600, 600]],
  ['no posts at the right side', [body, ...posts(0, 580)], 'bays', [600, 600]],
  ['posts at the sides only', [body, ...posts(0, 1160)], 'single', [1200]],
  ['posts at the front only', [body, ...posts(0, 1160), post(580, 560)], 'single', [1200]],
  [
    'edges of sheets',
    [body, ...posts(0, 1160), piece('enclosure', [580, 300, 0], [2, 2000, 90])],
    'single',
    [1200],
  ],
  ['one shell a cabinet', [shell(0, 800), shell(804, 1000)], 'shells', [802, 1002]],
])('finds the sections: %s', (_, pieces, rule, widths) => {
  const { sections, ...analysis } = analyze(pieces);
  expect(analysis.rule).toBe(rule);
  expect(sections.map((section) => size(section)![0])).toEqual(widths);
});

// The small device at 650 reaches too little of the extent on every axis and is dropped, so the
// width is 600 and not 660. The depth is the device's 80 plus the plate's 3. The broken pieces,
// one without a box and one with NaN, are passed over without an error.
it('measures all big parts where there is no enclosure, and nothing where there is no box', () => {
  const devices = [piece('device', [0, 0, 0], [100, 200, 80]), piece('plate', [0, 0, -3], [600, 800, 3])];
  const analysis = analyze([...devices, piece('device', [650, 0, 0], [10, 10, 10])]);
  expect(analysis).toMatchObject({ ok: true, rule: 'all-parts', approx: true, posts: 0, plinth: null });
  expect([size(analysis.body), size(analysis.total), analysis.sections.map(size)]).toEqual([
    [600, 800, 83],
    [600, 800, 83],
    [[600, 800, 83]],
  ]);
  const broken = [{ kind: 'enclosure' }, { min: [0, 0, Number.NaN], max: [1, 1, 1] } as MeasurePiece];
  expect(analyze(broken)).toMatchObject({ ok: false, rule: 'none', total: null, sections: [] });
});

it('takes other limits, also as text', () => {
  const pieces = [base(200, 100), body];
  // The slab is 100 high, below the limit of 0.2 metres, and has no name that could make it a
  // plinth regardless.
  expect(analyze(pieces, { capMinH: '0.2' }).plinth).toBeNull();
});

const [mdb, mcc] = project.panels;
// The sizes stand in the order body, plinth, canopy, with null for what the panel lacks; the last
// number counts the sections. The door belongs to the body's depth: without it, 400 becomes 378.
it.each<[string, Panel, boolean, (number[] | null)[], number]>([
  [
    'three cabinets on a plinth, with lifting eyes',
    mdb,
    true,
    [[2400, 2000, 600], [2400, 100, 578], null],
    3,
  ],
  ['the same from a file with 32-bit positions', mdb, false, [[2400, 2000, 600], [2400, 100, 578], null], 3],
  [
    'one with a rain canopy',
    mcc,
    true,
    [
      [800, 1600, 400],
      [800, 100, 378],
      [860, 60, 460],
    ],
    1,
  ],
  ['without its plinth', withoutPlinth(mcc), true, [[800, 1600, 400], null, [860, 60, 460]], 1],
  [
    'without its door',
    withoutDoors(mcc),
    true,
    [
      [800, 1600, 378],
      [800, 100, 378],
      [860, 60, 460],
    ],
    1,
  ],
])('measures a real model: %s', async (_, panel, quantised, sizes, sections) => {
  const { scene } = await new GLTFLoader().parseAsync(panelModel(panel, { quantised }).buffer, '');
  // Nothing is rendered here, which would otherwise bring the world matrices up to date.
  scene.updateMatrixWorld(true);
  const analysis = analyze(piecesOf(THREE as unknown as SceneLibrary, readParts(scene, nearestAbove)));
  expect([size(analysis.body), size(analysis.plinth), size(analysis.canopy)]).toEqual(sizes);
  // Expects sections of equal width with the body's height and depth, such as 2400 / 3 = 800 for
  // the three cabinets.
  expect(analysis.sections.map(size)).toEqual(
    Array(sections).fill([sizes[0]![0] / sections, sizes[0]![1], sizes[0]![2]]),
  );
});
