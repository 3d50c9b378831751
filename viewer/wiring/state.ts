// Everything that Wire one by one knows: the configuration `C`, the screen's state `F` and the route update `RR`.
import type { WirePathEntry, WireRow } from '../wires/record.ts';
import type { PagePicture, PanelEntry } from '../workshop/record.ts';
import type { HiddenCounts, PanelRoutes, RouteTaskStatus, WiringConfig } from './actions.ts';

export const C: WiringConfig = {};

/** A wire's FROM or TO end. */
export type End = 'f' | 't';

/** The chosen colours, cross-sections and classes. An empty list lets every wire through. */
export interface WireFilter {
  c: string[];
  s: string[];
  k: string[];
}

/** The search for the page of an end that the wire's own page does not show. */
export type EndLookup = { st: 'busy' | 'none' | 'err' } | { st: 'ok'; pp: number; pg: string };

/** Where the wires run on one page. */
export interface PagePaths {
  /** Null until the first answer. */
  list: WirePathEntry[] | null;
  /** A request is on its way; another was wanted meanwhile. */
  busy: boolean;
  again: boolean;
}

/** What a Done or an Undo changes in a row. */
export type DoneState = Pick<WireRow, 'd' | 'by' | 'be' | 'at' | 'pend'>;

/** Why a message about the list covers the drawing. */
export type Notice = 'failed' | 'empty' | 'gone' | 'unmatched' | 'finished';

export function freshState() {
  return {
    /** The panel; it never changes within the screen. */
    loc: '',
    panels: [] as PanelEntry[],
    /** Groups of identical panels. */
    copies: [] as string[][],
    /** The revisions of the last read of the panels and of the wires. */
    rev: 0,
    wrev: 0,
    /** That of the panels when the wires of those wired together were read. */
    twinRev: 0,
    /** The submittal whose pages are shown; 0 = not known. */
    aid: 0,
    /** When the wire list in use was made; null = not known. */
    run: null as string | null,
    /** The panel's 3D export; 0 = none. */
    exp: 0,
    /** The whole list has come once. */
    loaded: false,
    /** The whole list has to be read again: a read has failed, or the rows are of another source. */
    stale: '' as '' | 'list' | 'source',
    notice: '' as Notice | '',
    /** Why the list could not be read, in the user's language. */
    failure: '',
    /** The wire that was open, when a new list does not have it. Until the user has read so, no wire is marked. */
    gone: null as WireRow | null,
    /** The wires by number, and the index of the current one (−1 = none). */
    rows: [] as WireRow[],
    i: -1,
    /** By wire key: its index in `rows`, and the sequence number of the last tap, verdict or refresh that changed it. */
    index: new Map<string, number>(),
    changedAt: new Map<string, number>(),
    hid: null as HiddenCounts | null,
    routes: null as PanelRoutes | null,
    /** Wires that others have done since the screen opened. */
    others: 0,

    /** The server's wire path; `seq` is the "In sequence" tick, which goes by number instead. */
    path: null as string[] | null,
    seq: false,
    /** The order in force as indices of `rows`, and each row's place in it. */
    ord: [] as number[],
    pos: [] as number[],
    flt: { c: [], s: [], k: [] } as WireFilter,

    /** By wire key: how many taps are on their way, and the state that the last of them will leave. */
    busy: new Map<string, number>(),
    chain: new Map<string, Promise<DoneState>>(),
    /** Wires with a refused tap: those that wait behind it are not sent. */
    dead: new Set<string>(),
    /** Dones less Undos on their way. */
    flyD: 0,
    /** The revisions that this screen's own taps made. */
    myRev: new Set<number>(),
    /** Taps that wait in the app's offline queue. */
    pending: 0,
    /** The app's last count of them, and the sequence number at which it was asked. */
    counted: { n: 0, at: 0 },
    /** Wires whose tap waits there, though the list in use has them no more. */
    unlisted: [] as WireRow[],
    /** Wires with more than one tap in that queue. */
    queuedTwice: new Set<string>(),
    /** The panels wired together with this one, and their wires by signature. */
    grp: [] as string[],
    twin: new Map<string, Map<string, WireRow>>(),

    /** The picture of the current wire's own page; null until it has come. */
    pg: null as PagePicture | null,
    /** The page in the view, and how many the submittal has (0 = not known). */
    shown: 0,
    pgTot: 0,
    /** The end whose page is in the view in place of the wire's own, and that page's picture. */
    alt: '' as End | '',
    altPg: null as PagePicture | null,
    /** What the wire's page does not show: its label ("n") or an end; and ends found without their terminal. */
    missing: [] as (End | 'n')[],
    loose: [] as End[],
    /** By page number. */
    paths: new Map<number, PagePaths>(),
    /** By wire key, "|" and end. */
    endPages: new Map<string, EndLookup>(),
    /** Done wires are drawn green; with who did them and when. */
    dn: true,
    dnlab: false,

    /** The compact head and bar. */
    cmp: false,
    /** Details, the 3D buttons and all tools are shown. */
    detOpen: false,
    d3Open: false,
    toolsOpen: false,
    /** Full screen; there a tap has hidden the controls. */
    focus: false,
    uiOff: false,
    /** The head is folded away. */
    topOff: false,
    /** The source strip shows a warning. */
    srcWarn: false,
    /** What the page pill says for a while. */
    pgNote: '',

    /** The 3D page is open on a route. */
    routing: false,
    /** Open notes by wire key; null until they were read. */
    wsnC: null as Map<string, number> | null,
  };
}

export type WiringState = ReturnType<typeof freshState>;

export const F: WiringState = freshState();

/** The route update. */
export const RR = {
  /** The last status, and whether any answer has come. */
  st: null as RouteTaskStatus | null,
  read: false,
  /** A request for an update is on its way. */
  busy: false,
  /** The task that this screen asked for; 0 = none. */
  mine: 0,
  /** The last finished task seen; −1 before the first answer. */
  last: -1,
  /** The status is being polled. */
  started: false,
};
