// Whether route data fits the model on the stage. A wrong route is worse than none.
import type { Box3, Object3D } from 'three';
import type { PanelView, SceneLibrary } from '../../scene/contract.ts';
import type { ModelPart } from '../../scene/record.ts';
import type { RouteBox, RouteDocument, RouteWire } from '../../scene/route-record.ts';
import { CFG } from './settings.ts';

/** What the comparison of a document with the model found. */
export interface Fit {
  ok: boolean;
  /** What was compared, and how many boxes of it. */
  by: 'ducts' | 'enclosure' | '';
  n: number;
  /** The largest distance between two faces that should be one, and where. */
  maxMm: number;
  worst: string;
  /** Too far apart, nothing to compare, or the model is turned otherwise; '' when it fits. */
  code: '' | 'off' | 'none' | 'quat';
}

/** Models give places as 32-bit numbers or in whole steps: what is just on a limit may read this much further, mm. */
const STEP = 0.03;

/** A distance as people are told of it and as it is judged. */
export const within = (distance: number, limit: number): boolean => distance <= limit + STEP;

/** Compares a document with the view's model. `G` is the overlay's group, already below the model's root node. */
export function guard(V: Pick<PanelView, 'L' | 'list' | 'box'>, G: Object3D, data: RouteDocument): Fit {
  const fit: Fit = { ok: false, by: '', n: 0, maxMm: 0, worst: '', code: 'none' };
  const turn = data.frame?.glbFrame?.rootRotationQuaternion;
  if (Array.isArray(turn) && turn.length === 4 && turn.every(Number.isFinite) && G.parent) {
    const has = G.parent.quaternion.toArray();
    // A turn and its negative are the same.
    const alike = Math.abs(has.reduce((sum, part, i) => sum + part * turn[i], 0));
    if (alike < 0.99999) return { ...fit, code: 'quat' };
  }
  G.updateWorldMatrix(true, false);
  const compare = (parts: readonly ModelPart[], box: RouteBox, name: string): boolean => {
    const real = V.box({ meshes: parts.flatMap((part) => part.meshes) });
    if (real.isEmpty() || !isComplete(box)) return false;
    const off = offMm(real, worldBox(V.L, G, box));
    if (Number.isNaN(off)) return false;
    fit.n++;
    if (off > fit.maxMm || !fit.worst) [fit.maxMm, fit.worst] = [off, name];
    return true;
  };
  const tagged = dtIndex(V);
  for (const { name, box } of data.ductsSummary ?? []) {
    const parts = tagged.get(String(name).toUpperCase());
    if (box && parts && compare(parts, box, name)) fit.by = 'ducts';
  }
  const { enclosureBox } = data.frame ?? {};
  if (!fit.by && enclosureBox) {
    const enclosure = V.list.filter((part) => part.group === 'enclosure');
    if (compare(enclosure, enclosureBox, 'enclosure')) fit.by = 'enclosure';
  }
  if (!fit.by) return fit;
  const ok = within(fit.maxMm, CFG.tolMm);
  return { ...fit, ok, code: ok ? '' : 'off' };
}

/** The farthest that a point of these wires leaves the model's box along an axis, mm; 0 when all are inside. */
export function outside(V: Pick<PanelView, 'L' | 'box'>, G: Object3D, wires: readonly RouteWire[]): number {
  const { min, max } = V.box(null, true);
  G.updateWorldMatrix(true, false);
  const at = new V.L.Vector3();
  let most = 0;
  for (const point of wires.flatMap((wire) => wire.points ?? [])) {
    at.set(...point).applyMatrix4(G.matrixWorld);
    most = Math.max(most, min.x - at.x, min.y - at.y, min.z - at.z, at.x - max.x, at.y - max.y, at.z - max.z);
  }
  return most * 1000;
}

/** The model's parts by their full tag in capitals; ducts have no other. */
export function dtIndex({ list }: Pick<PanelView, 'list'>): Map<string, ModelPart[]> {
  const index = new Map<string, ModelPart[]>();
  for (const part of list) {
    if (!part.dt) continue;
    const tag = part.dt.toUpperCase();
    const same = index.get(tag);
    if (same) same.push(part);
    else index.set(tag, [part]);
  }
  return index;
}

/** A box that lacks a number proves nothing, like one that is missing. */
const isComplete = ({ x, y, z, sizeX, sizeY, sizeZ }: RouteBox): boolean =>
  [x, y, z, sizeX, sizeY, sizeZ].every(Number.isFinite);

/** A box of the document as it stands in the world, metres. */
function worldBox(L: SceneLibrary, G: Object3D, { x, y, z, sizeX, sizeY, sizeZ }: RouteBox): Box3 {
  const box = new L.Box3(new L.Vector3(x, y, z), new L.Vector3(x + sizeX, y + sizeY, z + sizeZ));
  return box.applyMatrix4(G.matrixWorld);
}

/** The largest distance between the faces of two boxes, mm. */
function offMm(a: Box3, b: Box3): number {
  const faces = ({ min, max }: Box3) => [...min.toArray(), ...max.toArray()];
  const others = faces(b);
  return 1000 * Math.max(...faces(a).map((face, i) => Math.abs(face - others[i])));
}
