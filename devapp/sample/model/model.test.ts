import { Box3, Matrix4, type Mesh, type Object3D, Quaternion, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, test } from 'vitest';
import type { RouteBox } from '../../../viewer/scene/route-record.ts';
import type { Panel } from '../description.ts';
import { hostile } from '../hostile.ts';
import { partsOf } from '../parts.ts';
import { project } from '../project.ts';
import { routeDocument } from '../routes.ts';
import { type ModelOptions, panelModel } from './panel.ts';

async function load(panel: Panel, options?: ModelOptions): Promise<Object3D> {
  const { scene } = await new GLTFLoader().parseAsync(panelModel(panel, options).buffer, '');
  scene.updateMatrixWorld(true);
  return scene;
}

/** Parts by id, each with the box of the meshes below it. */
function boxes(scene: Object3D): Map<string, Box3> {
  const found = new Map<string, Box3>();
  scene.traverse((node) => {
    if (node.userData.id) found.set(node.userData.id, new Box3().setFromObject(node));
  });
  return found;
}

const mm = (a: Box3, b: Box3) =>
  1000 *
  Math.max(
    ...a.min.toArray().map((v, i) => Math.abs(v - b.min.toArray()[i])),
    ...a.max.toArray().map((v, i) => Math.abs(v - b.max.toArray()[i])),
  );

test.each(project.panels)('the routes of $loc lie on its model as the document says', async (panel) => {
  const scene = await load(panel);
  const { frame, ductsSummary = [] } = routeDocument(panel);
  const { rootRotationQuaternion, offsetMm } = frame!.glbFrame!;
  const root = scene.children[0];
  expect(Math.abs(root.quaternion.dot(new Quaternion(...rootRotationQuaternion!)))).toBeCloseTo(1, 6);
  const carry = root.matrixWorld
    .clone()
    .multiply(new Matrix4().makeTranslation(new Vector3(...offsetMm!).divideScalar(1000)));
  const carried = ({ x, y, z, sizeX, sizeY, sizeZ }: RouteBox) =>
    new Box3(
      new Vector3(x, y, z).divideScalar(1000),
      new Vector3(x + sizeX, y + sizeY, z + sizeZ).divideScalar(1000),
    ).applyMatrix4(carry);
  const parts = partsOf(panel);
  const found = boxes(scene);
  const off = ductsSummary.map(({ name, box }) =>
    mm(found.get(parts.find((part) => part.fullTag === name)!.id)!, carried(box)),
  );
  expect(off.length).toBeGreaterThan(5);
  expect(Math.max(...off)).toBeCloseTo(panel.routesOff ?? 0, 0);
  const steel = new Box3();
  for (const part of parts) if (part.kind === 'enclosure') steel.union(found.get(part.id)!);
  expect(mm(steel, carried(frame!.enclosureBox!))).toBeCloseTo(panel.routesOff ?? 0, 0);
});

test('every part can be touched: it has meshes below it, none of its own', async () => {
  const panel = hostile(project).panels[0];
  const scene = await load(panel, { staff: false });
  const owners = new Set<string>();
  scene.traverse((node) => {
    if (!(node as Mesh).isMesh) return;
    expect(node.userData.id).toBeUndefined();
    let above = node.parent;
    while (above && above.userData.id === undefined) above = above.parent;
    owners.add(above!.userData.id);
  });
  expect([...owners].sort()).toEqual(
    partsOf(panel)
      .map((part) => part.id)
      .sort(),
  );
});

test('the same panel gives the same bytes, and whole numbers halve the positions', () => {
  const [, panel] = project.panels;
  expect(panelModel(panel)).toEqual(panelModel(structuredClone(panel)));
  expect(panelModel(panel, { quantised: false }).length).toBeGreaterThan(panelModel(panel).length);
});
