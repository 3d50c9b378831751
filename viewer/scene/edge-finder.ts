// Finds the sharp edges of a geometry.
import type { BufferAttribute, BufferGeometry, InterleavedBufferAttribute } from 'three';

/** Points are the same when their coordinates are, rounded to this part of a unit. */
const PER_UNIT = 1e4;

const FREE = -1;
/** A side whose second face was found. */
const MET = -2;

/** Room for at least so many numbers; what was there before is not kept. */
const grown = <T extends Float64Array | Int32Array>(
  kind: new (length: number) => T,
  old: T,
  length: number,
): T => (old.length >= length ? old : new kind(2 * length));

/** The size of a hash table that stays at least half empty: a power of two. */
const roomFor = (entries: number) => 2 ** Math.ceil(Math.log2(2 * entries + 2));

const mix = (a: number, b: number, c: number) =>
  Math.imul(a, 73856093) ^ Math.imul(b, 19349663) ^ Math.imul(c, 83492791);

/**
 * Finds where faces meet at a sharp angle or end. The 3D library finds the same edges with tables keyed by text; here points
 * and sides are numbers in open hash tables that are cleared and used again, which is many times faster.
 */
export class EdgeFinder {
  private readonly sharp: number;
  /** Rounded coordinates, and for each point the first one at the same place. */
  private places = new Float64Array(0);
  private first = new Int32Array(0);
  private points = new Int32Array(0);
  /** Three numbers for each side: from, to, and the corner it begins at. */
  private sides = new Int32Array(0);
  private normals = new Float64Array(0);

  /** Faces that meet at a larger angle than this have an edge between them, in degrees. */
  constructor(angle: number) {
    this.sharp = Math.cos((angle * Math.PI) / 180);
  }

  /** The edges of a geometry as pairs of its point numbers. */
  find({ attributes, index }: BufferGeometry): Uint32Array {
    const position = attributes.position as BufferAttribute | InterleavedBufferAttribute;
    const count = index ? index.count - (index.count % 3) : position.count - (position.count % 3);
    const corner = (i: number) => (index ? index.getX(i) : i);
    this.numberPoints(position);
    const room = roomFor(count);
    this.sides = grown(Int32Array, this.sides, 3 * room);
    this.sides.fill(FREE, 0, 3 * room);
    this.normals = grown(Float64Array, this.normals, count);
    const { sides, first, normals } = this;
    const edges: number[] = [];
    const face = [0, 0, 0];
    for (let i = 0; i < count; i += 3) {
      for (let k = 0; k < 3; k++) face[k] = corner(i + k);
      const a = first[face[0]];
      const b = first[face[1]];
      const c = first[face[2]];
      if (a === b || b === c || c === a) continue;
      this.writeNormal(i, position, face);
      for (let k = 0; k < 3; k++) {
        const next = face[(k + 1) % 3];
        const back = this.sideSlot(first[next], first[face[k]], room);
        if (sides[back + 2] >= 0) {
          const other = sides[back + 2] - (sides[back + 2] % 3);
          const cosine =
            normals[i] * normals[other] +
            normals[i + 1] * normals[other + 1] +
            normals[i + 2] * normals[other + 2];
          if (cosine <= this.sharp) edges.push(face[k], next);
          sides[back + 2] = MET;
          continue;
        }
        const slot = this.sideSlot(first[face[k]], first[next], room);
        if (sides[slot] !== FREE) continue;
        sides[slot] = first[face[k]];
        sides[slot + 1] = first[next];
        sides[slot + 2] = i + k;
      }
    }
    // A side with one face only is an edge too.
    for (let slot = 2; slot < 3 * room; slot += 3) {
      const side = sides[slot];
      if (side >= 0) edges.push(corner(side), corner(side % 3 === 2 ? side - 2 : side + 1));
    }
    return Uint32Array.from(edges);
  }

  private numberPoints(position: BufferAttribute | InterleavedBufferAttribute): void {
    const { count } = position;
    const room = roomFor(count);
    this.places = grown(Float64Array, this.places, 3 * count);
    this.first = grown(Int32Array, this.first, count);
    this.points = grown(Int32Array, this.points, room);
    this.points.fill(FREE, 0, room);
    const { places, first, points } = this;
    for (let i = 0; i < count; i++) {
      const x = (places[3 * i] = Math.round(position.getX(i) * PER_UNIT));
      const y = (places[3 * i + 1] = Math.round(position.getY(i) * PER_UNIT));
      const z = (places[3 * i + 2] = Math.round(position.getZ(i) * PER_UNIT));
      let slot = mix(x, y, z) & (room - 1);
      for (; points[slot] !== FREE; slot = (slot + 1) & (room - 1)) {
        const other = 3 * points[slot];
        if (places[other] === x && places[other + 1] === y && places[other + 2] === z) break;
      }
      if (points[slot] === FREE) points[slot] = i;
      first[i] = points[slot];
    }
  }

  /** Where a side is in the table, or the free place where it belongs. */
  private sideSlot(from: number, to: number, room: number): number {
    const { sides } = this;
    let slot = mix(from, to, 0) & (room - 1);
    while (sides[3 * slot] !== FREE && (sides[3 * slot] !== from || sides[3 * slot + 1] !== to))
      slot = (slot + 1) & (room - 1);
    return 3 * slot;
  }

  private writeNormal(
    at: number,
    position: BufferAttribute | InterleavedBufferAttribute,
    face: number[],
  ): void {
    const bx = position.getX(face[1]);
    const by = position.getY(face[1]);
    const bz = position.getZ(face[1]);
    const ux = position.getX(face[2]) - bx;
    const uy = position.getY(face[2]) - by;
    const uz = position.getZ(face[2]) - bz;
    const vx = position.getX(face[0]) - bx;
    const vy = position.getY(face[0]) - by;
    const vz = position.getZ(face[0]) - bz;
    const x = uy * vz - uz * vy;
    const y = uz * vx - ux * vz;
    const z = ux * vy - uy * vx;
    const length = Math.sqrt(x * x + y * y + z * z) || 1;
    this.normals[at] = x / length;
    this.normals[at + 1] = y / length;
    this.normals[at + 2] = z / length;
  }
}
