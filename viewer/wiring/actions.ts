// What Wire one by one gets from the app at its start, and every action that it sends.
import type { InitConfig } from '../bridge/contract.ts';
import type { WirePathEntry, WireRow } from '../wires/record.ts';
import type { WorkshopActions } from '../workshop/actions.ts';
import type { DoneAnswer, DoneTap } from '../workshop/record.ts';

export interface WiringConfig extends InitConfig {
  /** When set, the device pixel ratio counts as at least 1. */
  dpr?: unknown;
  /** The panel, the submittal and the wire to open. */
  loc?: string;
  archiverId?: number | string;
  k?: string;
  /** View only: one wire is shown, nothing is marked done and nothing is stored. */
  view?: boolean;
  /** The user's employee id and name. */
  eid?: number;
  me?: string;
  /** May mark wires Done; may take back anybody's Done. */
  mark?: boolean;
  undoAll?: boolean;
  /** Team marks and workshop notes are offered. */
  markup?: boolean;
  wsn?: boolean;
  /** Update routes is offered; the user may ask for it. */
  reroute?: boolean;
  eplan?: boolean;
  /** For the source strip. */
  client?: boolean;
  projectId?: number | string;
}

/** Whether a panel's wires have routes in 3D. */
export interface PanelRoutes {
  /** "skipped" and "refused" mean that it has none, for `reason`. */
  state?: string;
  reason?: string;
  /** The last route update: when and by which version, or why it was refused. */
  refreshed?: { ok?: boolean; at?: string; core?: string; refused?: string };
}

/** How many connections the server left out of the list, by reason. */
export interface HiddenCounts {
  open_ends?: number;
  no_def?: number;
}

export interface WiresAnswer {
  rev?: number;
  /** All rows, or those changed since the revision asked. */
  rows?: WireRow[];
  /** Absent: the panel has no route page. */
  routes?: PanelRoutes;
  /** Whole lists only: the keys in the order in which the wires are best made. */
  path_order?: string[];
  export_id?: number;
  panel?: { hidden?: HiddenCounts };
}

/** The wires whose routes the 3D page steps through, starting at `k`. */
export interface RouteRequest {
  exportId: number;
  loc: string;
  k: string;
  rows: (Required<Pick<WireRow, 'k' | 'n' | 'f' | 't'>> & Pick<WireRow, 'cm' | 'rt' | 'rx'>)[];
}

/** The project's latest task at the 3D service. */
export interface RouteTaskStatus {
  /** "asking", "working" and "waiting" are open; "failed" for `why`. */
  phase?: string;
  /** The task updates the routes. */
  reroute?: boolean;
  task_id?: number;
  elapsed_s?: number;
  why?: string;
  /** The last task that has finished. */
  done_task_id?: number;
}

export interface WiringActions extends WorkshopActions {
  wires: { ask: { loc: string; since?: number; bg: 0 | 1 }; answer: WiresAnswer };
  done: { ask: DoneTap; answer: DoneAnswer<WireRow> };
  done_many: { ask: DoneTap; answer: DoneAnswer<WireRow> };
  paths: { ask: { pp: number }; answer: { paths?: WirePathEntry[] } };
  /** On which page a wire's end is drawn. `partial`: the server has not searched every page yet. */
  end_page: {
    ask: { k: string; end: 'f' | 't' };
    answer: { found?: boolean; partial?: boolean; pp?: number; pg?: string };
  };
  /** Open notes by wire key. */
  wsn_counts: { ask: { loc: string }; answer: { counts?: Record<string, number> } };
  /** Opens the 3D page with these nodes, joined by commas, highlighted. */
  show3d: { ask: { exportId: number; nodes: string }; answer: object };
  /** Answers when the 3D page closes, with the last wire that it showed. */
  route3d: { ask: RouteRequest; answer: { k?: string } };
  rr_status: { ask: object; answer: RouteTaskStatus };
  /** `created`: a task was made; `reroute`: one that updates the routes was running already. */
  rr_refresh: { ask: { loc: string }; answer: { created?: boolean; reroute?: boolean; task_id?: number } };
}
