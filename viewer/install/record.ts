// A panel's items, surfaces and notes, as the server sends them. Lengths are millimetres.
import type { DoneRow } from '../workshop/record.ts';

/** A rectangle on a surface: u runs to the right as seen from the front, v upwards. */
export interface SurfaceBox {
  u0: number;
  u1: number;
  v0: number;
  v1: number;
}

/** Distances to a surface's left, right, top and bottom edge as seen from the front. Any may be unknown. */
export interface EdgeDistances {
  l?: number | null;
  r?: number | null;
  t?: number | null;
  b?: number | null;
}

/** The hole of a door device. */
export interface Punch {
  shape: 'circle' | 'square';
  w: number;
  h: number;
  /** The diameter of a round hole; `w` stands in for it. */
  d?: number;
  /** The hole's centre on the surface, and its distances to the edges. */
  cx: number;
  cy: number;
  c: EdgeDistances;
  /** "size": chosen from the device's 3D size, not from its data. */
  src?: string;
}

/** One thing to install. */
export interface InstallRow extends DoneRow {
  /** The suggested order, else the item's own. */
  i?: number;
  ord?: number;
  /** The surface's id. */
  sf?: string;
  /** rail, duct, cu_bar, cu_sup, wall, dev_door, dev_rail, dev_plate or acc. */
  cat?: string;
  /** Absent: the position is not known. */
  box?: SurfaceBox;
  dist?: EdgeDistances;
  /** The key of the item that carries it, and how far from that one's left end it sits. */
  on?: string;
  along?: number;
  /** Width, height and more. */
  size?: number[];
  /** Standoff. */
  so?: number;
  punch?: Punch;
  /** Placed without a part number. */
  nopn?: 0 | 1;
  tag?: string;
  pn?: string[];
  /** The full designation. */
  dt?: string;
  desc?: string;
  /** Who installed it, as first and last name. */
  bn?: string;
  /** Moved or changed in the 3D since it was installed; new in this 3D run. */
  chg?: 0 | 1;
  nw?: 0 | 1;
  /** It has an open problem; how many notes it has. */
  issue?: 0 | 1;
  notes?: number;
  /** A mechanical item, on no wiring diagram. */
  mech?: 0 | 1;
  /** The submittal's pages that show it, the main one first. */
  pp?: number[];
  /** "building" while the server still looks its pages up. */
  pg_state?: string;
  /** Its nodes in the panel's 3D model. */
  nodes?: string[];
}

/** A plate, door or wall that items sit on. */
export interface InstallSurface extends SurfaceBox {
  id: string;
  /** plate, door, gland, side_l, side_r, roof, back or inside. */
  type: string;
  /** Its number among the surfaces of its type. */
  n?: number;
  /** Height and width on the drawing. */
  h: number;
  w: number;
  /** Its node in the 3D model. */
  obj?: string;
}

/** The measured size of a mounting plate. */
export interface PlateSize {
  h: number;
  w: number;
}

/** Measured sizes by surface id. */
export type Plates = Record<string, PlateSize>;

export interface NoteFile {
  id?: number | string;
  /** "pdf", else a picture. */
  kind?: string;
  /** The address of a small picture of it. */
  thumb?: string;
  name?: string;
  deleted?: 0 | 1;
}

/** A note that a technician left on an item. */
export interface WorkshopNote {
  id: number | string;
  /** The author: name as recorded, display name, employee id. */
  by?: string;
  bn?: string;
  be?: number;
  at?: string;
  edited_at?: string;
  /** The page it was written on; 0 = none. */
  pp?: number;
  /** 1 when it reports a problem. */
  issue?: 0 | 1;
  resolved_at?: string;
  resolved_by?: string;
  text?: string;
  files?: NoteFile[];
}

/** What is read about one item when it stays on the screen. */
export interface ItemDetail {
  row?: InstallRow;
  pages?: { pp: number; name?: string }[];
  notes?: WorkshopNote[];
}
