// The same model as the 3D library draws it by itself: one draw for each mesh, edge lines from its own tables.
import type { LineBasicMaterial, Mesh, Object3D } from 'three';
import type { PanelView, SceneLibrary } from '../viewer/scene/contract.ts';

export interface PlainModel {
  root: Object3D;
  meshes: Mesh[];
}

export async function plainModel(L: SceneLibrary, bytes: Uint8Array<ArrayBuffer>): Promise<PlainModel> {
  const { scene: root } = await new L.GLTFLoader().parseAsync(bytes.buffer, '');
  const meshes: Mesh[] = [];
  root.traverse((node) => {
    if ((node as Mesh).isMesh) meshes.push(node as Mesh);
  });
  return { root, meshes };
}

export function addEdges(L: SceneLibrary, mesh: Mesh, look: LineBasicMaterial): void {
  mesh.add(new L.LineSegments(new L.EdgesGeometry(mesh.geometry, 28), look));
}

/** The pixels of the view's canvas when it is drawn now. */
export function picture({ renderer, scene, cam }: PanelView): Uint8ClampedArray {
  renderer.render(scene, cam);
  const { width, height } = renderer.domElement;
  const surface = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  surface.drawImage(renderer.domElement, 0, 0);
  return surface.getImageData(0, 0, width, height).data;
}

/** The share of the model's pixels that clearly differ when the plain model, dressed alike, takes the view's place. */
export function difference(view: PanelView, { root, meshes }: PlainModel): number {
  const { scene } = view;
  const ours = picture(view);
  const drawn = scene.children.filter((node) => !('isLight' in node) && node !== view.cam);
  const { onBeforeRender } = scene;
  for (const [i, mesh] of meshes.entries()) {
    const { material, visible, renderOrder } = view.meshes[i];
    Object.assign(mesh, { material, visible, renderOrder });
  }
  scene.remove(...drawn);
  scene.onBeforeRender = () => {};
  const empty = picture(view);
  scene.add(root);
  const plain = picture(view);
  scene.remove(root);
  scene.add(...drawn);
  scene.onBeforeRender = onBeforeRender;
  let [model, clear] = [0, 0];
  for (let i = 0; i < plain.length; i += 4) {
    const apart = (a: Uint8ClampedArray, b: Uint8ClampedArray) =>
      Math.max(Math.abs(a[i] - b[i]), Math.abs(a[i + 1] - b[i + 1]), Math.abs(a[i + 2] - b[i + 2]));
    if (apart(plain, empty) > 0) model++;
    if (apart(plain, ours) > 32) clear++;
  }
  return clear / model;
}
