/*
 * Checks that `guard` accepts a route document only where its boxes lie on those of the model, and
 * that `outside` measures how far wire points leave it. `onStage` loads a sample model through the
 * real loader and hangs a group below its root; the offset passed in decides where the document's
 * boxes land. Tests shift that offset or alter the document, then compare the finding with the
 * known change. `data` is shared by all tests, so variants are spread copies and never edits.
 */
import * as THREE from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { describe, expect, it } from 'vitest';
import { panelModel, project, routeDocument } from '../../../devapp/sample/index.ts';
import type { PanelView } from '../../scene/contract.ts';
import { nearestAbove, readParts } from '../../scene/parts.ts';
import type { RouteDocument } from '../../scene/route-record.ts';
import { guard, outside, within } from './fit.ts';

const [, , stale] = project.panels;
const panel = { ...stale, routesOff: 0 };

/** A view of the sample panel's model, as far as fitting needs one, and the overlay's group on it. */
async function onStage(quantised: boolean, [x, y, z]: readonly number[]) {
  const { scene } = await new GLTFLoader().parseAsync(panelModel(panel, { quantised }).buffer, '');
  scene.updateMatrixWorld(true);
  const { list, meshes } = readParts(scene, nearestAbove);
  const V = {
    L: THREE,
    list,
    // Null stands for the whole model, which `outside` asks for.
    box(part: { meshes: THREE.Mesh[] } | null) {
      const box = new THREE.Box3();
      for (const mesh of part?.meshes ?? meshes) box.expandByObject(mesh);
      return box;
    },
  } as unknown as PanelView;
  const G = new THREE.Group();
  G.scale.setScalar(0.001);
  // A group's scale does not act on its own position, so the offset needs its own step from
  // millimetres to metres.
  G.position.set(x, y, z).multiplyScalar(0.001);
  // `guard` reads the turn of the group's parent, so the group must hang on the model's root node
  // and not on the scene.
  scene.children[0].add(G);
  return { V, G };
}

const data = routeDocument(panel);
const [x, y, z] = data.frame!.glbFrame!.offsetMm!;

describe.each([
  ['whole steps', true],
  ['32-bit numbers', false],
])('a model with places in %s', (_, quantised) => {
  // The limit with its small allowance lies between 1.2 and 1.3 mm, and the direction of the shift
  // makes no difference.
  it.each([
    [0, true],
    [1.2, true],
    [-1.2, true],
    [1.3, false],
    [5, false],
  ])('that stands %d mm beside the routes', async (off, ok) => {
    const { V, G } = await onStage(quantised, [x + off, y, z]);
    const fit = guard(V, G, data);
    expect(fit).toMatchObject({ ok, by: 'ducts', n: data.ductsSummary!.length, code: ok ? '' : 'off' });
    expect(fit.maxMm).toBeCloseTo(Math.abs(off), 1);
  });
});

it('compares what there is to compare', async () => {
  const { V, G } = await onStage(true, [x, y, z]);
  const ducts = data.ductsSummary!;
  const frame = data.frame!;
  const turned = (turn: number[]): RouteDocument => ({
    ...data,
    frame: { ...frame, glbFrame: { ...frame.glbFrame, rootRotationQuaternion: turn as never } },
  });
  // A quaternion with all signs changed is the same turn, so it must pass; another turn ends the
  // check before any box is compared, hence `n` is 0.
  const opposite = frame.glbFrame!.rootRotationQuaternion!.map((part) => -part);
  expect(guard(V, G, turned(opposite)).ok).toBe(true);
  expect(guard(V, G, turned([0, 0, 0, 1]))).toMatchObject({ ok: false, code: 'quat', n: 0 });

  const named = (name: string) => ({ ...data, ductsSummary: [{ ...ducts[0], name }] });
  expect(guard(V, G, named(ducts[0].name.toLowerCase()))).toMatchObject({ ok: true, by: 'ducts', n: 1 });
  // No part has this tag, so the comparison falls back to the enclosure.
  expect(guard(V, G, named('-U999'))).toMatchObject({ ok: true, by: 'enclosure', n: 1, worst: 'enclosure' });
  // The box without a height is skipped and not failed, which leaves one duct counted.
  for (const sizeY of [undefined, null]) {
    const incomplete = { ...ducts[0], box: { ...ducts[0].box, sizeY: sizeY as never } };
    expect(guard(V, G, { ...data, ductsSummary: [incomplete, ducts[1]] })).toMatchObject({ ok: true, n: 1 });
  }
  expect(guard(V, G, { ductsSummary: [] })).toMatchObject({ ok: false, by: '', code: 'none' });
});

it('tells how far a route leaves the model, along one axis', async () => {
  const { V, G } = await onStage(false, [x, y, z]);
  expect(outside(V, G, data.wires!)).toBe(0);
  const { min, max } = V.box(null, true);
  // The point lies 3 mm past the box in x and 4 mm below it in y. The inverse matrix takes it from
  // world metres into the document's own coordinates.
  const corner = new THREE.Vector3(max.x + 0.003, min.y - 0.004, 0).applyMatrix4(
    G.matrixWorld.clone().invert(),
  );
  const away = outside(V, G, [{ ...data.wires![0], points: [corner.toArray()] }]);
  // The larger single axis counts, so 4 and not the diagonal 5.
  expect(away).toBeCloseTo(4, 3);
  expect([6, 6.1].map((mm) => within(mm, 6))).toEqual([true, false]);
});
