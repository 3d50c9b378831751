/*
 * Checks snapping at two levels. The first tests cast real three.js rays through pointAt at a
 * small scene that stage builds, with taps given in pixels from the door's middle and answers in
 * whole millimetres. The last one feeds markMeant bare distances, so that its order of preference
 * shows without any geometry. Nothing is rendered here, so stage has to refresh world matrices
 * itself once a part is placed.
 */
import * as THREE from 'three';
import { expect, it } from 'vitest';
import type { PanelView, SceneLibrary } from '../../scene/contract.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import { markMeant, pointAt } from './snap.ts';

/**
 * A door of 1 × 1 m seen straight from the front, a quarter of a pixel to the millimetre; a device 0.2 m behind it, and
 * before that device's upper right corner a smaller one. A bar behind the door's lower left corner ends a little within it.
 */
function stage(door: { solid: boolean }) {
  // Two metres across 500 pixels give 250 pixels a metre, so the door's corners lie 125 pixels
  // from its middle. Without perspective, depth doesn't shift a part on the screen.
  const cam = new THREE.OrthographicCamera(-1, 1, 1, -1, 0.1, 10);
  cam.position.z = 3;
  cam.updateMatrixWorld();
  const mesh = (owner: string, size: number, z: number, transparent = false) => {
    const made = new THREE.Mesh(
      new THREE.PlaneGeometry(size, size),
      new THREE.MeshBasicMaterial({ transparent }),
    );
    made.position.z = z;
    made.userData.l3dOwner = owner;
    made.updateMatrixWorld();
    return made;
  };
  // Shares the device's owner. Its lower left corner is at -0.49 m, 2.5 pixels within the door's
  // on each axis.
  const bar = mesh('device', 0.1, -0.3);
  bar.position.set(-0.44, -0.44, -0.3);
  // The helper updated the matrix before this move, so it must be done again.
  bar.updateMatrixWorld();
  const small = mesh('small', 0.1, -0.1);
  small.position.set(0.2, 0.2, -0.1);
  small.updateMatrixWorld();
  // One mesh that is drawn in two places.
  const pair = new THREE.InstancedMesh(small.geometry, small.material, 2);
  pair.setMatrixAt(0, new THREE.Matrix4().makeTranslation(0.4, -0.4, -0.1));
  pair.setMatrixAt(1, new THREE.Matrix4().makeTranslation(-0.4, 0.4, -0.1));
  pair.userData.l3dOwner = 'small';
  const V = {
    cam,
    meshes: [mesh('door', 1, 0, !door.solid), mesh('device', 0.4, -0.2), bar, small, pair],
    objs: new Map([
      ['door', { group: 'door' }],
      ['device', { group: 'devices' }],
      ['small', { group: 'devices' }],
    ]),
    renderer: {
      domElement: { getBoundingClientRect: () => ({ left: 100, top: 50, width: 500, height: 500 }) },
    },
  } as unknown as PanelView;
  // Gives pixels within the canvas, y downwards; pointAt takes the canvas's left and top off the
  // tap to match.
  const project = (point: Vec3) => {
    const { x, y, z } = new THREE.Vector3(...point).project(cam);
    return { x: 250 + 250 * x, y: 250 - 250 * y, behind: z > 1 };
  };
  /** Taps so many pixels right of and above the door's middle. */
  return (x: number, y: number, pointerType = 'touch') =>
    pointAt(THREE as unknown as SceneLibrary, V, new THREE.Raycaster(), project, {
      clientX: 350 + x,
      clientY: 300 - y,
      pointerType,
    })?.map((value) => Math.round(value * 1000));
}

it('snaps to corners and to the middles of edges, a finger from farther than a mouse', () => {
  const tap = stage({ solid: true });
  // The corner at (125, 125) is hypot(15, 12) ≈ 19 pixels away: within a finger's 24, beyond a
  // mouse's 12.
  expect(tap(110, 113)).toEqual([500, 500, 0]);
  expect(tap(110, 113, 'mouse')).toEqual([440, 452, 0]);
  expect(tap(10, 120)).toEqual([0, 500, 0]);
  expect(tap(60, 90)).toEqual([240, 360, 0]);
  expect(tap(200, 0)).toBeUndefined();
});

it('snaps to what a tap just misses, also beside the model', () => {
  const tap = stage({ solid: false });
  // The tap itself meets only the door; a ray of the 6 pixel ring lands on the device and brings
  // in its corner.
  expect(tap(-53, -53, 'mouse')).toEqual([-200, -200, -200]);
  expect(tap(-62, -62)).toEqual([-200, -200, -200]);
  expect(tap(130, 130, 'mouse')).toEqual([500, 500, 0]);
  expect(tap(139, 139)).toEqual([500, 500, 0]);
  expect(tap(139, 139, 'mouse')).toBeUndefined();
});

it('measures to the device behind a see-through door, and never to one that a solid door hides', () => {
  const through = stage({ solid: false });
  expect(through(45, -45)).toEqual([200, -200, -200]);
  // No mark is within 12 pixels, so the answer is the last counted hit, on the device and not on
  // the door.
  expect(through(20, 25, 'mouse')).toEqual([80, 100, -200]);
  // The door's own corner is nearer than the device.
  expect(through(120, 120)).toEqual([500, 500, 0]);
  // So it is where one behind it is a little nearer to the tap.
  expect(through(-122, -122)).toEqual([-500, -500, 0]);
  expect(stage({ solid: true })(45, -45, 'mouse')).toEqual([180, -180, 0]);
});

it('snaps to each place of a mesh that is drawn several times', () => {
  const tap = stage({ solid: false });
  expect(tap(-90, 85)).toEqual([-350, 350, -100]);
  expect(tap(90, -85)).toEqual([350, -350, -100]);
});

it('never measures to a corner that a part before it covers', () => {
  // The device's corner is right under the tap, but the smaller device covers it. The middle of
  // that one's diagonal, an edge of its triangles, is taken instead.
  expect(stage({ solid: false })(50, 50)).toEqual([200, 200, -100]);
});

it.each<[name: string, marks: string, meant: string | undefined]>([
  ['the nearest of several corners', 'corner 9, corner 5, corner 7', 'corner 5'],
  ['a corner before an edge’s middle that is hardly nearer', 'middle 3, corner 5', 'corner 5'],
  ['an edge’s middle that is clearly nearer', 'corner 12, middle 3', 'middle 3'],
  ['what lies in front before what is hardly nearer behind it', 'behind 3, corner 9', 'corner 9'],
  ['what lies behind when it is clearly nearer', 'behind 3, corner 13', 'behind 3'],
  ['not what is covered', 'covered 1, corner 20', 'corner 20'],
  ['nothing out of reach', 'corner 25, middle 30', undefined],
])('of the places near a tap it takes %s', (_, places, meant) => {
  // Only "middle" and "behind" set a flag; "corner" and "covered" are plain marks, told apart by
  // name in the check below.
  const marks = places.split(', ').map((name) => {
    const [kind, away] = name.split(' ');
    const [isMiddle, isBehind] = ['middle', 'behind'].map((other) => kind === other);
    return { name, point: [0, 0, 0] as Vec3, isMiddle, isBehind, away: Number(away) };
  });
  // A middle costs 4 pixels extra and a mark behind 8: "behind 3" counts as 11, so it loses to
  // "corner 9" but beats "corner 13".
  expect(markMeant(marks, 24, ({ name }) => !name.startsWith('covered'))?.name).toBe(meant);
});
