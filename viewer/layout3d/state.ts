// The page's state `S` and its configuration `cfg`.
import type { PanelView } from '../scene/contract.ts';
import type {
  FailedRequest,
  OpenRequest,
  PartInfo,
  PartMeasure,
  PartWireRow,
  RemovedEntry,
} from './actions.ts';
import type { MeasureTool } from './measure/contract.ts';
import type { RouteSession } from './route/contract.ts';

export type GroupKey = 'enclosure' | 'plates' | 'rails' | 'copper' | 'devices' | 'other';

/** The parts that another screen asks to open highlighted; without nodes only the panel opens. */
export interface FocusRequest {
  exportId: number;
  nodes: string[];
  /** The list load has chosen its export. */
  placed?: boolean;
}

/** The wires whose routes another screen asks to show. */
export interface RouteRequest {
  exportId: number | string;
  loc: string;
  k: string;
  /** Key, number, ends, cut length in METRES and why a wire has no route. */
  rows: { k: string; n?: string; f?: string; t?: string; cm?: number; rt?: unknown; rx?: string }[];
  /** The route document, once one with routes was read. */
  data?: unknown;
}

/** The configuration the app hands the page; every field is optional. */
export interface Layout3dConfig {
  lang?: string;
  theme?: string;
  /** "staff" or the customer's interface. */
  mode?: string;
  /** Staff data: part numbers and the pricing system. */
  staff?: boolean;
  title?: string;
  canRequest?: boolean;
  gshare?: boolean;
  capture?: { kind?: string; rfqId?: number; count?: number } | null;
  focus?: { exportId?: number | string; nodes?: unknown } | null;
  route?: RouteRequest | null;
  wires?: { view?: boolean; mark?: boolean; undoAll?: boolean } | null;
  dev?: boolean;
}

/** A panel of the list, every field filled. */
export interface Panel {
  export_id: number;
  panel: string;
  layout_space: string;
  orvel_id: number;
  state: string;
  nodes: number;
  size: number;
  gz_size: number;
  sha: string;
  converted_at: string;
  error: string;
}

export interface Export3d {
  task_id: number;
  at: string;
  revision: string;
  saved_utc: string;
  by: string;
  panels: Panel[];
}

/** The project's 3D exports as the page keeps them. */
export interface ExportList {
  exports: Export3d[];
  latest: Export3d | null;
  open: Required<OpenRequest> | null;
  last_failed: Required<FailedRequest> | null;
}

/** The parts of one export that were removed for everyone. */
export interface RemovedParts {
  ids: Record<string, true>;
  items: RemovedEntry[];
  can: boolean;
}

/** A wire on a part's card. */
export interface CardWire extends PartWireRow {
  /** Its Done or Undo is on its way; the app keeps it until the phone is online again. */
  busy?: boolean;
  pending?: boolean;
}

/** The server's answer about a part's wires, or that it failed. */
export interface WireAnswer {
  rows: CardWire[];
  failed?: boolean;
  error?: string;
}

export interface PartAnswer {
  parts?: PartInfo[];
  measure?: PartMeasure;
  length_mm?: number;
}

export interface Layout3dState {
  /** Staff interface; staff data (part numbers); may ask for a new 3D export. */
  staffUi: boolean;
  pns: boolean;
  canRequest: boolean;
  /** Part information by part key (export id, colon, node id); a datasheet lookup runs. */
  pinfo: Record<string, PartAnswer>;
  dsBusy: boolean;
  bendBusy: boolean;
  data: ExportList | null;
  /** Task id of the chosen export and export id of the chosen panel, 0 = none. */
  task: number;
  panelId: number;
  /** The model on screen: its bytes, checksum, export id and panel name. */
  cur: { ab: ArrayBuffer; sha: string; exportId: number; panel: string } | null;
  view: PanelView | null;
  canvas: HTMLCanvasElement | null;
  /** Load number; every older answer is dropped. */
  loadSeq: number;
  /** The message card over the stage. */
  msgKind: 'progress' | 'err' | 'empty' | 'lost' | null;
  bg: 'light' | 'dark';
  doors: boolean;
  /** Devices mounted on doors are shown. */
  doorDevs: boolean;
  /** See-through of enclosure and doors in percent, 5 to 100; 100 = solid. */
  opacity: number;
  edges: boolean;
  tags: boolean;
  groups: Record<GroupKey, boolean>;
  /** The standard view the camera stands at, '' after it moved. */
  viewName: string;
  /** The 3D request made from this page; one is being sent. */
  requested: { task_id: number; created: boolean } | null;
  reqBusy: boolean;
  /** The list's timer; it fell due while the page was hidden; when a panel was first seen being prepared. */
  poll: number;
  pollDue: boolean;
  prepSince: number;
  /** Address of a model to open outside the app. */
  devGlb: string;
  shotBusy: boolean;
  lastRetry: (() => void) | null;
  /** Price-request pictures: how many the request holds, one is on its way, thumbnails taken here. */
  cap: { count: number; busy: boolean; thumbs: string[]; shown: boolean } | null;
  /** The measuring tool, the view it stands on, and its switches for the next view. */
  meas: MeasureTool | null;
  measV: PanelView | null;
  measKeep: { auto: boolean; manual: boolean } | null;
  /** Breaker ratings: shown, by export id, export id being asked. */
  amps: boolean;
  ampsData: Record<
    number,
    { items: Record<string, { t?: string; a?: number }>; partial: boolean; at: number }
  >;
  ampsBusy: number;
  /** Parts hidden on this page by export id, and their order. */
  hid: Record<number, Record<string, true>>;
  hidOrder: Record<number, string[]>;
  /** What the sheet over the stage shows. */
  sheet: '' | 'layers' | 'hidden' | 'removed';
  rem: Record<number, RemovedParts>;
  /** Id of the part whose card is open. */
  card: string | null;
  /** Panels whose model opened here although the list still says it is being prepared. */
  opened: Record<number, 1>;
  focus: FocusRequest | null;
  /** The card's wires are shown, may be marked, anybody's mark may be undone. */
  wiresOn: boolean;
  wiresMark: boolean;
  wiresUndoAll: boolean;
  /** By part key: wires, running requests, filters; and the one search text. */
  wires: Record<string, WireAnswer>;
  wiresBusy: Record<string, boolean>;
  wf: Record<string, { s: string; c: string; ty: string }>;
  wq: string;
  /** By wire key: what the last Done or Undo on this page has changed so far. Each change is a new record. */
  wireChanges: Map<string, Partial<CardWire>>;
  routeCfg: RouteRequest | null;
  /** Route mode, once it has run. */
  routeC: RouteSession | null;
}

/** A page that has just been opened. */
export function freshState(): Layout3dState {
  return {
    staffUi: false,
    pns: false,
    canRequest: false,
    pinfo: {},
    dsBusy: false,
    bendBusy: false,
    data: null,
    task: 0,
    panelId: 0,
    cur: null,
    view: null,
    canvas: null,
    loadSeq: 0,
    msgKind: null,
    bg: 'light',
    doors: true,
    doorDevs: true,
    opacity: 25,
    edges: false,
    tags: false,
    groups: { enclosure: true, plates: true, rails: true, copper: true, devices: true, other: true },
    viewName: 'iso',
    requested: null,
    reqBusy: false,
    poll: 0,
    pollDue: false,
    prepSince: 0,
    devGlb: '',
    shotBusy: false,
    lastRetry: null,
    cap: null,
    meas: null,
    measV: null,
    measKeep: null,
    amps: false,
    ampsData: {},
    ampsBusy: 0,
    hid: {},
    hidOrder: {},
    sheet: '',
    rem: {},
    card: null,
    opened: {},
    focus: null,
    wiresOn: false,
    wiresMark: false,
    wiresUndoAll: false,
    wires: {},
    wiresBusy: {},
    wf: {},
    wq: '',
    wireChanges: new Map(),
    routeCfg: null,
    routeC: null,
  };
}

/** The one state of this page and its configuration. */
export const S: Layout3dState = freshState();
export let cfg: Layout3dConfig = {};

/** Takes the app's configuration, once, at start. */
export function takeConfig(config: Layout3dConfig): void {
  cfg = config;
}
