// The parts of a loaded model, and their display groups.
import type { Mesh, Object3D } from 'three';
import type { ModelPart, PartNodeData } from './record.ts';

/** The ids of the parts that a mesh belongs to, the nearest first; the first one owns it. */
export type OwnerRule = (mesh: Object3D) => string[];

/** The part id that a node carries, or ''. */
export function idOf(node: Object3D): string {
  const { id } = node.userData as PartNodeData;
  return id === undefined || id === null ? '' : String(id);
}

/** A mesh belongs to the nearest part above it, never to its own node. */
export const nearestAbove: OwnerRule = (mesh) => {
  for (let node = mesh.parent; node; node = node.parent) if (idOf(node)) return [idOf(node)];
  return [];
};

export interface Parts {
  objs: Map<string, ModelPart>;
  /** In traversal order: a node before its children. */
  list: ModelPart[];
  meshes: Mesh[];
}

/** Finds the parts of a loaded model and gives them their meshes. Of several nodes with one id the first is the part. */
export function readParts(model: Object3D, ownersOf: OwnerRule): Parts {
  const objs = new Map<string, ModelPart>();
  const meshes: Mesh[] = [];
  model.traverse((node) => {
    const id = idOf(node);
    if (id && !objs.has(id)) objs.set(id, partOf(id, node));
    if (!(node as Mesh).isMesh) return;
    const mesh = node as Mesh;
    const owners = ownersOf(mesh);
    mesh.userData.l3dOwner = owners[0] ?? '';
    mesh.userData.m0 = mesh.material;
    for (const owner of owners) objs.get(owner)?.meshes.push(mesh);
    meshes.push(mesh);
  });
  return { objs, list: [...objs.values()], meshes };
}

const text = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

function partOf(id: string, node: Object3D): ModelPart {
  const data = node.userData as PartNodeData;
  const kind = text(data.kind) || 'other';
  const numbers = Array.isArray(data.part_numbers) ? data.part_numbers : [];
  return {
    id,
    node,
    kind,
    group: groupOf(kind),
    tag: text(data.tag),
    dt: text(data.dt),
    desc: text(data.desc),
    type: text(data.type),
    pns: numbers.map(text).filter(Boolean),
    meshes: [],
    c: null,
    onDoor: false,
  };
}

/** Kinds of parts by the display group that switches them together. */
const KINDS: Record<string, readonly string[]> = {
  enclosure: ['enclosure'],
  plates: ['plate'],
  rails: ['rail', 'duct'],
  copper: ['copper'],
  devices: ['device'],
};

/** The display group of a kind: doors are a group of their own, and what no group lists belongs to "other". */
export function groupOf(kind: string): string {
  if (kind === 'door') return 'door';
  return Object.keys(KINDS).find((group) => KINDS[group].includes(kind)) ?? 'other';
}

/** Enclosure and doors can be made see-through; taps then reach what is behind them. */
export const isShell = ({ group }: Pick<ModelPart, 'group'>): boolean =>
  group === 'enclosure' || group === 'door';
