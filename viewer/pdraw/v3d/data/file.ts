// The V3D data file: the sizes that Varo 3D publishes, in millimetres and amperes, and the copy that is in force.
// These types say what the server sends. Any member may be missing or of another kind, so every reader is lenient.
import { isObj, str } from '../../base/values.ts';

export const SCHEMA = 'varo-v3d2d/1';

/** A table's row. Null leaves a limit open, or a value to its default. */
export type Cells = readonly (number | null)[];
export type Pair = readonly [w: number, h: number];

/** What one line puts on the rails of one class. */
export type ClassTuple = readonly [
  band: number,
  gapBelow: number | null,
  gapAbove: number | null,
  h: number,
  overloadH: number,
  items: readonly Pair[],
  w: number,
];

/** What one line needs in a one-box MCC. */
export interface MccRow {
  /** By rail class: "breaker", "contactor", "softstarter", "vfd", "relay" or another. */
  c?: Record<string, ClassTuple>;
  /** Devices that sit straight on the plate. */
  pf?: readonly Pair[];
  /** The line's terminals. */
  t?: readonly [count: number, totalW: number, h?: number, band?: number];
  /** The line as an incomer; the clearance is for glanding, down to the plate's bottom. */
  inc?: readonly [w: number, h: number, clearance: number];
  /** The incomer's PE and N bars. */
  pe?: readonly Pair[];
}

/** A device upright, with the clear space that it needs to its left, right, top and bottom. */
export type SpacedSize = [w: number, h: number, d: number, sL: number, sR: number, sT: number, sB: number];

/** The kinds that are read: "plateBreaker", "railDevice" and "peN", an incomer's PE and N bar. */
export type SmdbEntry = readonly [unknown, unknown, kind: string, unknown, ...SpacedSize];

/** What one line needs in an SMDB. */
export interface SmdbRow {
  d?: readonly SmdbEntry[];
  /** The breaker's frame, type, poles and rating. */
  fr?: string;
  bt?: string;
  p?: number;
  r?: number;
  /** Varo 3D has no parts record of the breaker. */
  nr?: number | boolean;
  /** The size that the pricing system holds. */
  orvel?: readonly [w: number, h: number, d: number];
}

/** The set is "a" for an ACB, "v" for a breaker upright in a row, "c" for one lying in a feeder column. */
export type MdbPartRow = readonly [
  set: string,
  A: number,
  w: number,
  h: number,
  sL: number,
  sR: number,
  sA: number,
  sB: number,
];

/** A family's published constants and tables, by name. */
export interface Published {
  /** Parameters by dotted id. */
  p?: Record<string, number | null>;
  /** Named values, under `p`. */
  nv?: Record<string, number | null>;
  [name: string]: unknown;
}

export interface V3dData {
  schema: string;
  /** The version of Varo 3D's rules that the tables were cut from. */
  build?: string;
  /** Rows are keyed by definition, brand and rating: "12|ABB|5.5kw". */
  mcc?: { rows?: Record<string, MccRow>; c?: Published };
  smdb?: { rows?: Record<string, SmdbRow>; c?: Published };
  mpanel?: { c?: Published };
  /** `parts` is keyed by item code. */
  mdb?: { c?: Published; parts?: Record<string, MdbPartRow> };
  /** Measured boxes as W, H, D and the plate's width and height, in the order in which one is looked for. */
  enclosures?: readonly Cells[];
  /** Measured devices by item code. */
  meas?: Record<string, SpacedSize>;
}

/** The engine's state. It is the very object that is published as `PD.v3d`, so a caller's change of a switch holds. */
export const V3 = {
  data: null as V3dData | null,
  /** An MDB's incomers get phase bars rather than grey links. */
  PH_INC: true,
  /** An MDB's busbar is led through its bus coupler. */
  BC_U: true,
};

let accepted = 0;

/** Puts a data file in force. Anything of another schema leaves the engine without one. */
export function setData(file: unknown): void {
  V3.data = isObj(file) && file.schema === SCHEMA ? (file as unknown as V3dData) : null;
  accepted++;
}

export function build(): string {
  return str(V3.data?.build);
}

/** Something worked out from the data file: made on first use, and again once a file has been set. */
export function derived<Value>(make: (data: V3dData | null) => Value): () => Value {
  let kept: { data: V3dData | null; accepted: number; value: Value } | undefined;
  return () => {
    if (kept?.data !== V3.data || kept.accepted !== accepted)
      kept = { data: V3.data, accepted, value: make(V3.data) };
    return kept.value;
  };
}
