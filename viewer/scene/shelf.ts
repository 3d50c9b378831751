import type { Mesh, Object3D } from 'three';
import type { SceneLibrary } from './contract.ts';

/**
 * Spares the 3D library its walks over a loaded model, which is drawn by other means: the nodes go onto hidden shelves that
 * are passed over in every frame. They keep their places and parents' ids, and can still be measured and touched. The
 * model's first node stays in sight, so that others can hang things under it.
 */
export function shelve(L: SceneLibrary, model: Object3D): void {
  const [root] = model.children;
  if (!root) return;
  if ((root as Mesh).isMesh) holdMesh(L, model, root);
  putAway(L, model.children[0], 0);
  putAway(L, model, 1);
}

/** Puts a group in the place of the mesh, which would otherwise draw itself. */
function holdMesh(L: SceneLibrary, model: Object3D, mesh: Object3D): void {
  const holder = new L.Group();
  holder.applyMatrix4(mesh.matrix);
  mesh.matrix.identity();
  mesh.matrix.decompose(mesh.position, mesh.quaternion, mesh.scale);
  model.children[0] = holder;
  holder.parent = model;
  holder.children = [mesh];
  mesh.parent = holder;
}

function putAway(L: SceneLibrary, parent: Object3D, from: number): void {
  const shelf = new L.Group();
  shelf.children = parent.children.splice(from);
  for (const child of shelf.children) child.parent = shelf;
  parent.add(shelf);
  shelf.updateWorldMatrix(true, false);
  shelf.visible = false;
  shelf.updateMatrixWorld = () => {};
}
