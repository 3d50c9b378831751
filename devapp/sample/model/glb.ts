/*
 * Turns a tree of nodes in millimetres into the bytes of a binary glTF. `writeGlb` walks the tree
 * once, and on the way each new solid adds its positions, indices and materials to shared lists
 * and growing buffers. Only after that walk are the buffers' lengths known, so the views, the JSON
 * and finally the container come last. All of this state belongs to one call, and entries refer to
 * each other by their index in those lists.
 */
import type { PartNodeData } from '../../../viewer/scene/record.ts';
import type { Point } from '../description.ts';
import { type Colour, material } from './colours.ts';
import type { Solid, Surface } from './solid.ts';

/** A node of a model, in millimetres. */
export interface ModelNode {
  name?: string;
  /** Makes the node a part that can be touched. */
  extras?: PartNodeData;
  /**
   * Relative to the parent node, and rounded to a micrometre when written.
   */
  at?: Point;
  /** Rotation as a quaternion x, y, z, w. */
  turn?: readonly [number, number, number, number];
  /**
   * Plain factors, written as they are without conversion to metres.
   */
  scale?: Point;
  /** Its shape. Nodes that share one solid share its bytes. */
  solid?: Solid;
  children?: ModelNode[];
}

/**
 * glTF's codes for component types. The two for integers also serve as keys of the index buffers.
 */
const UNSIGNED_SHORT = 5123;
const UNSIGNED_INT = 5125;
const FLOAT = 5126;

/** Bytes that grow. */
class Bytes {
  private all = new Uint8Array(1 << 16);
  /**
   * Bytes in use, not the room reserved; a multiple of four after every push.
   */
  length = 0;

  /**
   * Copies the raw bytes of a typed array to the end and returns the offset where they start.
   */
  push(part: ArrayBufferView): number {
    const start = this.length;
    const bytes = new Uint8Array(part.buffer, part.byteOffset, part.byteLength);
    // Rounds the end up so that the next part starts aligned, as glTF accessors need. Six bytes at
    // offset 8 end at 14, and the length becomes 16.
    this.length = Math.ceil((start + bytes.length) / 4) * 4;
    if (this.length > this.all.length) {
      // Reserves twice what is needed now, so that many small pushes rarely copy everything.
      const larger = new Uint8Array(this.length * 2);
      larger.set(this.all);
      this.all = larger;
    }
    this.all.set(bytes, start);
    return start;
  }

  /**
   * Gives a view and not a copy, so take it after the last push.
   */
  done = () => this.all.subarray(0, this.length);
}

/**
 * Rounds to whole micrometres: 12.3456 mm becomes 0.012346 m.
 */
const metres = (mm: number) => Math.round(mm * 1000) / 1e6;

/**
 * Writes a tree of nodes as a binary glTF in metres, without normals. Meshes hang in child nodes of their own, since
 * loaders merge a node with its only mesh. Quantised positions take half the room (KHR_mesh_quantization).
 */
export function writeGlb(root: ModelNode, quantised = true): Uint8Array<ArrayBuffer> {
  const points = new Bytes();
  const corners = { [UNSIGNED_SHORT]: new Bytes(), [UNSIGNED_INT]: new Bytes() };
  const nodes: object[] = [];
  const meshes: object[] = [];
  const accessors: object[] = [];
  const materials = new Map<Colour, number>();
  // Keyed by the object itself: two equal solids that are separate objects are written twice.
  const written = new Map<Solid, { mesh: number; translation?: number[]; scale?: number[] }>();

  const accessor = (record: object) => accessors.push(record) - 1;
  const materialOf = (colour: Colour) => {
    // The size before insertion is the new index. It stays right because a Map keeps its order of
    // insertion, in which the materials are listed later.
    if (!materials.has(colour)) materials.set(colour, materials.size);
    return materials.get(colour)!;
  };

  /** Positions of a surface; quantised ones count steps of `step` mm from `corner`. */
  const positions = (surface: Surface, corner: readonly number[], step: number) => {
    const count = surface.points.length / 3;
    // Three shorts would take 6 bytes, but vertex data must be aligned to four. A fourth, left at
    // zero, makes it 8, against 12 for floats.
    const values = quantised ? new Uint16Array(count * 4) : new Float32Array(count * 3);
    const min = [Infinity, Infinity, Infinity];
    const max = [-Infinity, -Infinity, -Infinity];
    for (let i = 0; i < count; i++)
      for (let axis = 0; axis < 3; axis++) {
        const mm = surface.points[i * 3 + axis];
        const at = i * (quantised ? 4 : 3) + axis;
        values[at] = quantised ? Math.round((mm - corner[axis]) / step) : mm / 1000;
        // Limits are taken from the stored value, after rounding, because glTF wants them to match
        // the data in the buffer.
        min[axis] = Math.min(min[axis], values[at]);
        max[axis] = Math.max(max[axis], values[at]);
      }
    const componentType = quantised ? UNSIGNED_SHORT : FLOAT;
    const byteOffset = points.push(values);
    return accessor({ bufferView: 0, byteOffset, componentType, count, type: 'VEC3', min, max });
  };

  const indices = (surface: Surface) => {
    // With 65535 points the highest index is 65534, which still fits; 65535 itself is reserved in
    // glTF for restarting a primitive.
    const wide = surface.points.length / 3 > 65535;
    const componentType = wide ? UNSIGNED_INT : UNSIGNED_SHORT;
    const values = wide ? new Uint32Array(surface.corners) : new Uint16Array(surface.corners);
    return accessor({
      bufferView: wide ? 2 : 1,
      byteOffset: corners[componentType].push(values),
      componentType,
      count: values.length,
      type: 'SCALAR',
    });
  };

  const meshOf = (solid: Solid) => {
    const known = written.get(solid);
    if (known) return known;
    const surfaces = [...solid.surfaces];
    // Measured over all colours together, since one mesh node has a single translation and scale
    // to undo the quantisation for all its surfaces.
    const { corner, longest } = extent(surfaces.map(([, surface]) => surface));
    // The longest side gets the full range: 655.35 mm gives steps of 0.01 mm. A solid without any
    // extent would give 0 and then a division of zero by zero, so it takes 1.
    const step = longest / 65535 || 1;
    const primitives = surfaces.map(([colour, surface]) => ({
      attributes: { POSITION: positions(surface, corner, step) },
      indices: indices(surface),
      material: materialOf(colour),
    }));
    const mesh = meshes.push({ primitives }) - 1;
    // Moves and scales the whole steps back into place. The scale is not passed through `metres`,
    // as rounding such a small factor would distort the whole shape.
    const placed = quantised
      ? { mesh, translation: corner.map(metres), scale: [step / 1000, step / 1000, step / 1000] }
      : { mesh };
    written.set(solid, placed);
    return placed;
  };

  const node = ({ name, extras, at, turn, scale, solid, children = [] }: ModelNode): number => {
    // Reserves the index before the children take theirs, so the root is node 0; the record is
    // filled in below.
    const index = nodes.push({}) - 1;
    const below = children.map(node);
    // A solid without surfaces gets no mesh node.
    if (solid?.surfaces.size) below.push(nodes.push(meshOf(solid)) - 1);
    nodes[index] = {
      ...(name ? { name } : {}),
      ...(extras ? { extras } : {}),
      ...(at ? { translation: at.map(metres) } : {}),
      ...(turn ? { rotation: turn } : {}),
      ...(scale ? { scale } : {}),
      ...(below.length ? { children: below } : {}),
    };
    return index;
  };

  const scenes = [{ nodes: [node(root)] }];
  // This order is what the accessors' `bufferView` numbers 0, 1 and 2 refer to.
  const buffers = [points, corners[UNSIGNED_SHORT], corners[UNSIGNED_INT]];
  let byteOffset = 0;
  const bufferViews = buffers.map(({ length: byteLength }, i) => {
    const view = { buffer: 0, byteOffset, byteLength, ...(i ? {} : { byteStride: quantised ? 8 : 12 }) };
    byteOffset += byteLength;
    return view;
  });
  // A view without bytes is not allowed; the one for very large meshes is mostly empty.
  while (bufferViews.at(-1)?.byteLength === 0) bufferViews.pop();
  const json = {
    asset: { version: '2.0' },
    ...(quantised
      ? { extensionsUsed: ['KHR_mesh_quantization'], extensionsRequired: ['KHR_mesh_quantization'] }
      : {}),
    scene: 0,
    scenes,
    nodes,
    meshes,
    materials: [...materials.keys()].map(material),
    accessors,
    bufferViews,
    buffers: [{ byteLength: byteOffset }],
  };
  return container(
    JSON.stringify(json),
    buffers.map((buffer) => buffer.done()),
  );
}

function extent(surfaces: readonly Surface[]): { corner: number[]; longest: number } {
  const min = [Infinity, Infinity, Infinity];
  const max = [-Infinity, -Infinity, -Infinity];
  for (const { points } of surfaces)
    for (let i = 0; i < points.length; i++) {
      min[i % 3] = Math.min(min[i % 3], points[i]);
      max[i % 3] = Math.max(max[i % 3], points[i]);
    }
  // One length for all axes keeps the steps equal in each direction.
  return { corner: min, longest: Math.max(...max.map((value, i) => value - min[i])) };
}

/** The file: a header, the JSON and the binary data, each padded to four bytes. */
function container(json: string, parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  // Lengths count encoded bytes, as a character outside ASCII takes more than one.
  const text = new TextEncoder().encode(json);
  const jsonLength = Math.ceil(text.length / 4) * 4;
  const binaryLength = parts.reduce((sum, part) => sum + part.length, 0);
  const file = new Uint8Array(12 + 8 + jsonLength + 8 + binaryLength);
  const head = new DataView(file.buffer);
  const word = (at: number, ...values: number[]) => {
    for (const [i, value] of values.entries()) head.setUint32(at + i * 4, value, true);
  };
  word(0, 0x46546c67, 2, file.length);
  word(12, jsonLength, 0x4e4f534a);
  // Fills the whole chunk with spaces first and then lays the text over it, since glTF pads JSON
  // with spaces and not zeros.
  file.fill(0x20, 20, 20 + jsonLength).set(text, 20);
  word(20 + jsonLength, binaryLength, 0x004e4942);
  let at = 28 + jsonLength;
  for (const part of parts) {
    file.set(part, at);
    at += part.length;
  }
  return file;
}
