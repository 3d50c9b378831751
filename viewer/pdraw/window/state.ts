// The record of one drawing window, in slices with one owner each. A function takes the narrowest slice that serves it.
import { createEmitter, type Emitter } from '../../kit/events.ts';
import { type Latest, latest } from '../../kit/latest.ts';
import { recallSwitch } from '../../kit/storage.ts';
import type { QueueEntry } from '../actions.ts';
import type { ApiResult, DocWindow, Host } from '../base/host.ts';
import type { Layout, LayoutNote } from '../base/layout.ts';
import type { ModelLine } from '../base/model.ts';
import type { DatasheetAnswer, OrvelCheckAnswer } from '../base/orvel.ts';
import type { Dimensions } from '../base/record.ts';
import { mkT, type Translate } from '../base/texts.ts';
import { int, isObj, type Numeric, str } from '../base/values.ts';
import { basisOf } from '../drawing/basis.ts';
import type { Discrepancy } from '../drawing/discrepancies.ts';
import type { SentSave } from '../drawing/lost-answers.ts';
import type { DrawingRecord, PanelStatus } from '../drawing/record.ts';
import type { Computed, Edited, Followed, Loaded, Origin } from '../drawing/state.ts';
import type { EditorHandle, PressPoint } from '../editor/contract.ts';
import { vkParse } from '../model/variants.ts';
import type { PartKeys } from '../moves/changed-panel.ts';
import { emptyMoves } from '../moves/loading.ts';
import type { WindowEvents } from './events.ts';

export interface OpenOptions {
  /** The panel to open first, and its name. */
  orvel_id?: Numeric;
  name?: string;
  /** The queue, and what to call its panels. */
  orvel_ids?: Numeric[];
  queue?: QueueEntry[];
  /** The variant that every panel opens with, unless `variants` names another for its id. */
  variant?: string;
  variants?: Record<string, string>;
  /** The first panel's saved drawing. */
  drawing_id?: Numeric;
  web_project_id?: Numeric;
  web_offer_item_id?: Numeric;
  /** "offer" adds "Save and return to the offer". */
  return_to?: string;
  /** "sizing" opens that tab after the first load. */
  tab?: string;
  /** A choice made before drawing; it holds for every panel. */
  dead_front?: boolean;
  /** After each save and publish. */
  onSaved?(
    drawing: DrawingRecord,
    about: { orvel_id: number; variant: string; web_project_id: number },
  ): void;
}

/** The window's parts. While a panel loads, and after a failure, there is only the foot. */
export interface Elements
  extends Partial<
    Record<
      'bar' | 'chips' | 'infobtn' | 'alert' | 'info' | 'busy' | 'canvas' | 'sizing' | 'side' | 'vpop',
      HTMLElement
    >
  > {
  foot: HTMLElement;
}

/** The window itself. */
export interface Frame {
  host: Host;
  T: Translate;
  options: OpenOptions;
  events: Emitter<WindowEvents>;
  /** Makes `current`. */
  loads: Latest;
  /** View only. */
  phone: boolean;
  returnTo: string;
  /** The app was told that leaving would lose work. */
  atRisk: boolean;
  win: DocWindow;
  /** The small windows that are open over it. */
  panelWindows: Set<DocWindow>;
  root: HTMLElement;
  els: Elements;
  ed: EditorHandle | null;
  /** An editor is mounted, and the window is not view only. */
  canEdit: boolean;
  /** The work under way, oldest first, and the text of the newest; empty when idle. Written by busy.ts. */
  tasks: { text: string }[];
  busy: string;
  /** Of the canvas without an editor; 1 fits. */
  zoom: number;
  /** The tab to switch to after the first load. */
  wantTab?: string;
}

export interface QueueStatus extends PanelStatus {
  /** Orvel shows another picture by now. */
  not_current?: boolean;
}

export interface Queue {
  /** Panel ids, and the place of the open one. */
  ids: number[];
  idx: number;
  /** Both by panel id. */
  qnames: Record<number, QueueEntry>;
  qstat: Record<number, QueueStatus>;
}

export interface StateItem {
  k: string;
  sev: 'ok' | 'info' | 'warn' | 'err';
  /** The chip's text, and the sentence of the details and the alert line. */
  chip: string;
  full: string;
  /** `pd` is a window command; a ghost looks plain. */
  btns: { pd: string; label: string; ghost?: boolean }[];
  /** May take the alert line. */
  alert: boolean;
  /** The lines are a bulleted list. */
  list: boolean;
  lines: { text: string; sev?: string }[];
  tags: string[];
  /** The chip's tip, where it is not the sentence. */
  title: string;
}

/** What "Check with Orvel" found: an error, or the box (if any) and where it comes from. */
export interface BoxCheck {
  error?: string;
  /** The website estimated it. */
  website?: boolean;
  encl?: (Dimensions & { source: string; trf_name: string; trf_id: number }) | null;
  raw?: object;
}

/** Written by status/. */
export interface Status {
  /** Between the saved drawing and the panel now. */
  disc: Discrepancy[];
  explain: BoxCheck | null;
  /** The notice that the panel changed was answered. */
  keepStale: boolean;
  infoOpen: boolean;
  /** Keys of the alerts that the user closed. */
  alertHidden: Record<string, 1>;
  /** What the chips show. */
  items: StateItem[];
}

/** Written by variants/. */
export interface Variants {
  /** The open form for another material and transformations. */
  vform: { material: number; ids: string } | null;
  /** Names of transformations by id; null until they are asked for. */
  trNames: Record<number, string> | null;
}

/** The panel as it was drawn before a write. */
export interface PanelSnapshot {
  auto: Layout;
  keys: PartKeys;
  lines: ModelLine[];
  encl: Dimensions;
}

/** What a write to Orvel asks of the step after it. */
export interface RekeyRequest {
  /** Unit 0 is the whole line. */
  removed: { line_id: number; unit: number }[];
  /** "Keep my layout". */
  keep: boolean;
  at?: PressPoint | null;
  summary: string;
  /** The lines from before the write. */
  before?: ModelLine[];
}

/** Written by orvel/. */
export interface OrvelEdits {
  /** The check of this panel; `ans` is null while it runs. */
  orvelc: {
    orvel_id: number;
    ans: OrvelCheckAnswer | null;
    busy: boolean;
    /** It could not be made. */
    failed?: boolean;
    p?: Promise<OrvelCheckAnswer | undefined>;
  } | null;
  /** A change that the drawing has not been saved with. */
  orvelChg: { summary: string } | null;
  /** A change that Orvel made and did not save. */
  orvelPartial: { step: string; error: string } | null;
  orvelNotes: LayoutNote[];
  /** A write or its after-step runs. It outlasts a load. */
  orvelWriting: boolean;
  /** The panel that it is made in, or the last one was. */
  writtenPanel: number;
  /** Of the last write. */
  orvelRk: RekeyRequest | null;
  /** Kept until the drawing shows the change. */
  pre: PanelSnapshot | null;
}

/** Written by saving.ts. */
export interface Saving {
  /**
   * The save of a new drawing that got no answer, or one without the drawing's record, until it has been found among the
   * stored ones or another has ended.
   */
  lostSave: SaveInWindow | null;
}

/** A save as it was sent, and what the window held then. */
export interface SaveInWindow extends SentSave, Pick<ShellState, 'auto' | 'described' | 'orvelChg'> {
  /** All that the user can change of a drawing, as text. */
  edits: string;
}

/** Written by datasheets/. */
export interface Datasheets {
  dsCache: Record<string, { ans: DatasheetAnswer }>;
  dsInflight: Record<string, Promise<ApiResult<DatasheetAnswer>>>;
  /** The variant chosen in the list; null follows the drawing. */
  dsVariant: string | null;
}

/** `Computed`, `data` and `symAns` are missing until the first load has come so far. */
export interface ShellState
  extends Frame,
    Origin,
    Queue,
    Loaded,
    Computed,
    Edited,
    Followed,
    Status,
    Variants,
    OrvelEdits,
    Saving,
    Datasheets {}

/** What every load starts anew. */
export function freshLoad() {
  return {
    view: null,
    sel: [],
    dirty: false,
    zoom: 1,
    tasks: [],
    busy: '',
    disc: [],
    explain: null,
    keepStale: false,
    lostEdits: [],
    hasFollowed: false,
    meantOverlaps: [],
    alertHidden: {},
    items: [],
    orvelc: null,
    orvelChg: null,
    orvelPartial: null,
    orvelNotes: [],
    orvelRk: null,
    pre: null,
    lostSave: null,
    dsCache: {},
    dsInflight: {},
    dsVariant: null,
  } satisfies Partial<ShellState>;
}

function queueOf({ orvel_id, orvel_ids, queue, name }: OpenOptions): Queue {
  const given = Array.isArray(orvel_ids) && orvel_ids.length ? orvel_ids : [orvel_id];
  const ids = given.map((id) => int(id)).filter(Boolean);
  const named = (Array.isArray(queue) ? queue : []).filter((entry) => int(entry?.orvel_id));
  const qnames = Object.fromEntries(named.map((entry) => [int(entry.orvel_id), { ...entry }]));
  if (name && ids.length === 1) qnames[ids[0]] = { ...qnames[ids[0]], name };
  return { ids, idx: Math.max(0, ids.indexOf(int(orvel_id))), qnames, qstat: {} };
}

/** The variant that a panel of the queue opens with. */
export function variantFor({ variants, variant }: OpenOptions, panelId: number): string {
  return vkParse((isObj(variants) ? variants[panelId] : null) ?? variant).key;
}

export const INFO_OPEN_KEY = 'varo_orvel_pdraw_info_open';

/** The state of a window that is about to open: `win`, `root` and `els` are still to be put in. */
export function freshState(host: Host, options: OpenOptions): ShellState {
  const queue = queueOf(options);
  const S = {
    host,
    T: mkT(host),
    options,
    events: createEmitter<WindowEvents>(),
    loads: latest(),
    current: () => true,
    phone: Boolean(host.phone),
    returnTo: str(options.return_to),
    atRisk: false,
    panelWindows: new Set(),
    ed: null,
    canEdit: false,
    wantTab: options.tab === 'sizing' ? 'sizing' : undefined,
    ...queue,
    orvelId: (): number => S.ids[S.idx] ?? 0,
    webProjectId: int(options.web_project_id),
    webOfferItemId: int(options.web_offer_item_id),
    variant: variantFor(options, queue.ids[queue.idx]),
    vkLabels: {},
    logo: null,
    drawingId: int(options.drawing_id),
    asNew: false,
    slot: 0,
    title: '',
    isDefault: true,
    described: {},
    basis: basisOf(),
    layoutMode: '',
    tab: 'front',
    moves: emptyMoves(),
    infoOpen: recallSwitch(INFO_OPEN_KEY, false),
    vform: null,
    trNames: null,
    orvelWriting: false,
    writtenPanel: 0,
    ...freshLoad(),
  } as Partial<ShellState> as ShellState;
  return S;
}

/** The open panel's name, for titles and questions. */
export function panelName(S: Pick<ShellState, 'data' | 'orvelId'>): string {
  return str(S.data?.panel?.name) || `Orvel ${S.orvelId()}`;
}
