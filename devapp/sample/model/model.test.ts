/*
 * Checks the models of panels from outside and from inside. Some tests write a panel's file, read
 * it back with three's loader and compare the parts found there with the part list and the route
 * document. Others compare the written bytes, or measure the solids before they are written.
 * Scenes are in metres, while panels, documents and solids are in millimetres, so the helpers
 * convert between them.
 */
import { Box3, Matrix4, type Mesh, type Object3D, Quaternion, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, test } from 'vitest';
import type { RouteBox } from '../../../viewer/scene/route-record.ts';
import type { Panel } from '../description.ts';
import { hostile } from '../hostile.ts';
import { partsOf } from '../parts.ts';
import { project } from '../project.ts';
import { routeDocument } from '../routes.ts';
import { type ModelOptions, panelModel, panelNodes } from './panel.ts';
import type { Surface } from './solid.ts';

async function load(panel: Panel, options?: ModelOptions): Promise<Object3D> {
  // The loader gets the whole underlying buffer, so the model's bytes must fill it from its start.
  const { scene } = await new GLTFLoader().parseAsync(panelModel(panel, options).buffer, '');
  // World matrices have to be current, because the first test reads the root's directly.
  scene.updateMatrixWorld(true);
  return scene;
}

/** Parts by id, each with the box of the meshes below it. */
function boxes(scene: Object3D): Map<string, Box3> {
  const found = new Map<string, Box3>();
  scene.traverse((node) => {
    // The loader puts a node's extras into `userData`, which is where the id comes from.
    if (node.userData.id) found.set(node.userData.id, new Box3().setFromObject(node));
  });
  return found;
}

/**
 * The largest distance in millimetres between matching faces of two boxes, over all six faces.
 */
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
  // A quaternion and its negative are the same rotation, so a dot product of -1 counts as equal
  // too.
  expect(Math.abs(root.quaternion.dot(new Quaternion(...rootRotationQuaternion!)))).toBeCloseTo(1, 6);
  // Applied from right to left: a point of the document is first moved by the offset, then turned
  // with the root.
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
  // The document knows ducts by name and the scene by id; the part list links the two.
  const off = ductsSummary.map(({ name, box }) =>
    mm(found.get(parts.find((part) => part.fullTag === name)!.id)!, carried(box)),
  );
  // Without enough ducts the next check would prove little.
  expect(off.length).toBeGreaterThan(5);
  // A panel can state how many millimetres its routes are off; otherwise 0 is expected. With no
  // decimals, the match must be within half a millimetre.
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
    // Climbs to the nearest node with an id. A mesh that belongs to no part ends at null and makes
    // the test fail.
    while (above && above.userData.id === undefined) above = above.parent;
    owners.add(above!.userData.id);
  });
  // The owners are a set, so this also fails if two parts share an id.
  expect([...owners].sort()).toEqual(
    partsOf(panel)
      .map((part) => part.id)
      .sort(),
  );
});

test('the same panel gives the same bytes, and whole numbers halve the positions', () => {
  const [, panel] = project.panels;
  // The clone has the same content but other objects, so the bytes may not depend on identity.
  expect(Buffer.from(panelModel(panel)).equals(panelModel(structuredClone(panel)))).toBe(true);
  expect(panelModel(panel, { quantised: false }).length).toBeGreaterThan(panelModel(panel).length);
});

/** What a shape's faces enclose, mm³, and how far they are from closed: the sum of their directions, mm². */
function measure({ points, corners }: Surface): { volume: number; open: number } {
  const corner = (i: number) => new Vector3().fromArray(points, 3 * corners[i]);
  const faces = new Vector3();
  let volume = 0;
  for (let i = 0; i < corners.length; i += 3) {
    const [a, b, c] = [corner(i), corner(i + 1), corner(i + 2)];
    // Signed volume of the tetrahedron between this face and the origin; the sum is positive if
    // the faces wind outwards. `cross` changes its vector, hence the clone: `b` is needed again
    // below.
    volume += a.dot(b.clone().cross(c)) / 6;
    // Each product is perpendicular to its face and twice its area long. Around a closed shape
    // they cancel out to zero.
    faces.add(b.sub(a).cross(c.sub(a)));
  }
  return { volume, open: faces.length() };
}

test('shapes are closed, and bent bars hold the copper of their unfolded length', () => {
  for (const panel of project.panels.slice(0, 2)) {
    for (const { extras, solid } of panelNodes(panel).children!) {
      // Each colour is a surface that must be closed by itself: volumes add up, but the worst
      // opening counts.
      const { volume, open } = [...solid!.surfaces.values()]
        .map(measure)
        .reduce((sum, one) => ({ volume: sum.volume + one.volume, open: Math.max(sum.open, one.open) }));
      expect(volume, extras!.id as string).toBeGreaterThan(0);
      expect(open, extras!.id as string).toBeLessThan(0.01);
      const bar = panel.bars.find(({ id }) => id === extras!.id);
      if (!bar) continue;
      // `slice(1)` shifts the index, so `bar.points[i]` is the point before `point`.
      const legs = bar.points
        .slice(1)
        .map((point, i) => Math.hypot(...point.map((v, k) => v - bar.points[i][k])));
      const unfolded = legs.reduce((sum, leg) => sum + leg);
      // Bends cut the corners that the straight legs would have, so some copper is missing. For a
      // bar of 40 by 10 mm with legs of 1000 mm in all, the volume must lie between 376000 and
      // 400000 mm³.
      expect(volume / bar.width / bar.thick / unfolded, bar.id).toBeGreaterThan(0.94);
      expect(volume / bar.width / bar.thick / unfolded, bar.id).toBeLessThan(1);
    }
  }
});
