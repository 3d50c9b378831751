// Everything that Install one by one knows, in two records: the configuration `C` and the screen's state `F`.
import type { DoneTap, PagePicture, PanelEntry } from '../workshop/record.ts';
import type { InstallConfig } from './actions.ts';
import type { InstallRow, InstallSurface, ItemDetail, Plates } from './record.ts';

/** The app's configuration; `me`, `eid`, `tech` and `view` always have their type. */
export const C: InstallConfig & Required<Pick<InstallConfig, 'me' | 'eid' | 'tech' | 'view'>> = {
  me: '',
  eid: 0,
  tech: false,
  view: false,
};

export type ItemFilter = 'all' | 'open' | 'done';
/** Panes side by side, stacked, or one at a time. */
export type LayoutMode = 'wide' | 'mid' | 'narrow';
export type Tab = 'pos' | '3d' | 'draw' | 'notes';

/** An Installed or Undo that is shown already and has no verdict yet. */
export interface QueuedTap {
  k: string;
  /** The item's name at the time, for a refusal's toast. */
  tag: string;
  /** Installed, or Undo. */
  on: boolean;
  /** It goes to the panels together too. */
  many: boolean;
  body: DoneTap;
  /** The row before the tap. */
  prev: InstallRow;
  /** The twins' rows before it, by panel: null where the item is not on it, undefined where the rows were not read. */
  twins: Map<string, InstallRow | null | undefined>;
  /** The twins that it changed: panel, signature and the twin's row before. */
  tw: { l: string; sg: string; prev: InstallRow }[];
  /** The panel it was made on, and its local time. */
  loc: string;
  at: string;
  /** How often it reached the server before an earlier tap of the item that waited in the app. */
  overtakes: number;
}

/** An item's last tap, which the app keeps in its offline queue. */
export interface WaitingTap {
  loc: string;
  tag: string;
  on: boolean;
  /** The page was ended before the tap had a verdict, so the app may not have it either. */
  ended?: boolean;
}

/** A notice about work that was not saved. */
export interface Refusal {
  text: string;
  kind: 'err' | 'warn';
}

/** A note that is being written. */
export interface NoteDraft {
  text: string;
  issue: boolean;
  /** Its call is on its way. */
  sending?: boolean;
  /** The id under which it was sent last; the server may have it although the call failed. */
  cguid?: string;
  /** What was sent last, while nobody knows whether the server has it. */
  lost?: SentNote;
}

export interface SentNote {
  text: string;
  issue: boolean;
  /** The ids of the item's notes that were there before. */
  before: (number | string)[];
}

export function freshState() {
  return {
    /** The current panel's location. */
    loc: '',
    panels: [] as PanelEntry[],
    /** Groups of identical panels. */
    copies: [] as string[][],
    /** The current panel's counts. */
    panel: null as PanelEntry | null,
    /** The current panel's items in order, the same by key, and the index of the current one (−1 = none). */
    rows: [] as InstallRow[],
    byK: new Map<string, InstallRow>(),
    i: -1,
    surfs: new Map<string, InstallSurface>(),
    /** The revision of the last read of the items. Only reads move it. */
    rev: 0,
    /** The panel's 3D export (0 = none), and whether it is a simplified one. */
    exportId: 0,
    approx: false,
    /** The user's name as the server shows it. */
    meBn: '',
    /** The current panel's rows have come. */
    loaded: false,
    /** Why the head shows no item, and whether trying again can help. */
    failure: null as { text: string; retry: boolean } | null,
    /** The name of the panel or item that was open, when it is there no more. Until the user has read so, nothing is marked. */
    gone: null as { panel: string } | { item: string } | null,
    /** The page is out of sight. */
    hidden: false,
    /** How many taps wait in the app's offline queue, and those that the screen knows of, by item key. */
    pending: 0,
    waiting: new Map<string, WaitingTap>(),
    /** The refusals in sight, oldest first. */
    refusals: [] as Refusal[],
    /** Pages and notes, by item key. */
    det: new Map<string, ItemDetail>(),
    /** By item key: its details are on their way, or the last try failed. */
    detRead: new Map<string, 'loading' | 'failed'>(),
    /** The surface of the item shown last. */
    lastSf: '',
    /** The submittal whose pages are shown; 0 = not known. */
    aid: 0,

    flt: 'all' as ItemFilter,
    /** Previous and Next also stop on installed items. */
    inc: false,
    /** Show who installed. */
    who: false,
    detOpen: false,
    /** Full screen. */
    focus: false,
    /** Doors are seen from the inside. */
    inside: false,

    /** The taps without a verdict, oldest first. */
    Q: [] as QueuedTap[],
    /** The first one's call is on its way; how often it has failed in a row. */
    qBusy: false,
    qTry: 0,
    /** By item key: 1 while an Installed is in the queue, −1 while an Undo is. */
    pend: new Map<string, 1 | -1>(),
    /** The items that the user installed on this screen, oldest first. */
    myLast: [] as string[],
    /** The panels installed together with the current one, and their rows by signature. */
    grp: [] as string[],
    twin: new Map<string, Map<string, InstallRow>>(),
    /** Nothing is stored for this panel, and the user has not been asked yet. */
    grpUnasked: false,

    /** The jump list's search text and chip. */
    sheetQ: '',
    sheetChip: 'open',

    /** Empty until the window was measured; `autoMode` is what its size alone gives. */
    mode: '' as LayoutMode | '',
    autoMode: 'narrow' as LayoutMode,
    /** The compact head and bar. */
    cmp: false,
    /** The pane of the narrow mode, and the left pane of the others. */
    tab: 'pos' as Tab,
    side: 'pos' as 'pos' | '3d',

    /** The item that last got its halo in the Position drawing. */
    haloK: '',
    /** Null: the server keeps no plate sizes. */
    plates: null as Plates | null,
    /** The plates asked about already, as panel, "|" and surface. */
    plAsk: new Set<string>(),

    /** By item key: the page chosen with a chip. */
    ppSel: new Map<string, number>(),
    /** The page on the screen (0 = none) and its picture. */
    ppCur: 0,
    pg: null as PagePicture | null,
    /** What the drawing pane shows, so that showing it again costs nothing. */
    drawnKey: '',

    /** The note whose deletion is being confirmed. */
    ndelAsk: '',
    /** Those written or sent on this visit, by item key: a text never goes to another item than the one it was typed for. */
    drafts: new Map<string, NoteDraft>(),
  };
}

export type InstallState = ReturnType<typeof freshState>;

export const F: InstallState = freshState();
