// Every action that the 3D page sends to the app.
import type { RouteDocument } from '../scene/route-record.ts';
import type { WireRow } from '../wires/record.ts';

type Nothing = Record<string, never>;

/** One panel of an export, as the server lists it. */
export interface ListedPanel {
  export_id: number;
  panel?: string;
  layout_space?: string;
  orvel_id?: number;
  /** "ready" (or absent), "pending", "working", "failed", "nofiles". */
  state?: string;
  nodes?: number;
  size?: number;
  gz_size?: number;
  sha?: string;
  converted_at?: string;
  error?: string;
}

/** One run of the CAD program's 3D export for the project. */
export interface ListedExport {
  task_id: number;
  at?: string;
  revision?: string;
  saved_utc?: string;
  by?: string;
  panels?: ListedPanel[];
}

export interface OpenRequest {
  task_id: number;
  status?: number | string;
  status_word?: string;
  created_at?: string;
  by?: string;
}

export interface FailedRequest {
  task_id: number;
  error?: string;
  at?: string;
}

export interface RemovedEntry {
  rid: string | number;
  kind?: string;
  tag?: string;
  desc?: string;
  by?: string;
  at?: string;
  note?: string;
  /** '' when the part is not in this export's model. */
  here?: unknown;
}

/** How a part is measured and sold; section in mm, density in g/cm³. */
export interface PartMeasure {
  kind?: string;
  unit?: string;
  density?: number;
  w_mm?: number;
  t_mm?: number;
  rod_m?: number;
}

/** What the server knows of one part number. Staff and customers get different fields, never a price. */
export interface PartInfo {
  i?: number;
  item_code?: string;
  part_no?: string;
  found?: boolean;
  description?: string;
  supplier?: string;
  measure?: PartMeasure;
  length_mm?: number;
  datasheet?: boolean | string;
  url?: string;
}

/** A wire of a part, with what only this screen's rows carry. */
export interface PartWireRow extends WireRow {
  /** Wire type from the CAD export. */
  ty?: string;
  /** 1 = new. */
  nw?: 0 | 1;
  /** The asking user made the done mark. */
  mine?: boolean | 0 | 1;
}

export interface CapturePicture {
  id: number | string;
  label?: string;
  export_id?: number;
}

/** Every action the 3D page sends to the app, with its request and the answer fields it reads. */
export interface Layout3dActions {
  l3d_list: {
    ask: Nothing;
    answer: {
      exports?: ListedExport[];
      latest?: ListedExport | null;
      open?: OpenRequest | null;
      last_failed?: FailedRequest | null;
    };
  };
  l3d_glb: {
    ask: { export_id: number };
    answer: {
      url?: string;
      sha?: string;
      size?: number;
      nodes?: number;
      panel?: string;
      export_id?: number;
      detail?: string;
    };
  };
  l3d_request: { ask: { note: string }; answer: { task_id?: number; created?: boolean; status?: string } };
  l3d_removed: {
    ask: { export_id: number };
    answer: { ids?: (string | number)[]; items?: RemovedEntry[]; can_remove?: boolean };
  };
  l3d_remove: {
    ask: { export_id: number; node: string; tag: string; desc: string };
    answer: { entry?: RemovedEntry; ids?: (string | number)[] };
  };
  l3d_restore: { ask: { export_id: number; rid: string }; answer: { ids?: (string | number)[] } };
  l3d_part: {
    ask: { export_id: number; node: string };
    answer: { parts?: PartInfo[]; measure?: PartMeasure; length_mm?: number };
  };
  l3d_datasheet: {
    ask: { export_id: number; node: string; pi?: string };
    answer: { busy?: boolean; none?: boolean };
  };
  l3d_amps: {
    ask: { export_id: number };
    answer: { items?: Record<string, { t?: string; a?: number }>; partial?: boolean };
  };
  l3d_gshare: { ask: { export_id: number; task_id: number }; answer: Nothing };
  l3d_routes: { ask: { loc: string }; answer: RouteDocument };
  route_k: { ask: { k: string }; answer: Nothing };
  screenshot: { ask: { name: string }; answer: Nothing; bytes: 'png' };
  rfq_shots: { ask: Nothing; answer: { count?: number; shots?: CapturePicture[] } };
  rfq_shot: {
    ask: { label: string; export_id: number };
    answer: { shot?: CapturePicture; count?: number; duplicate?: boolean };
    bytes: 'jpg';
  };
  busbar_bend: { ask: { export_id: number; node: string }; answer: Nothing };
  wiring_device: { ask: { export_id: number; node: string }; answer: { rows?: PartWireRow[] } };
  wiring_done: {
    ask: { k: string; done: 0 | 1; expect: 0 | 1 };
    answer: { row?: Partial<PartWireRow>; me?: string; queued?: boolean };
  };
  wiring_pdf: { ask: { page: number; find: string }; answer: Nothing };
}
