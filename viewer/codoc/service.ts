// The server's side of live editing: its paths with what they take and answer. The screen asks them through the app's
// action `codoc`; the stand-in answers the same list.
import type { Leases, PresenceEntry, Sequenced, SheetOp, SheetState, WordOp, WordState } from './records.ts';

export type LiveKind = 'word' | 'sheet';
export type LiveRole = 'edit' | 'view';

export interface Person {
  eid: number;
  name: string;
}

export interface SavedStamp {
  size: number;
  modified: string;
}

/** Where a live document's file lies in its project. */
export interface FolderLiveSource {
  pid: number;
  plabel: string;
  dir: string;
  rel: string;
  name: string;
  route: 'folder';
  stamp: SavedStamp | null;
}

export interface LetterLiveSource {
  type: 'letter';
  letter_id: number;
  ref: string;
  file_name: string;
  date_text: string;
  signer_name: string;
  initials: string;
}

export type LiveSource = FolderLiveSource | LetterLiveSource;

/** One save of a live document, as everybody sees it. */
export interface LiveSaveRecord extends Person {
  /** Seconds. */
  at: number;
  /** Of the file; a letter has none. */
  stamp?: SavedStamp;
  /** The revision that the file holds. */
  rev: number;
}

/** The server's word on the document. */
export interface LiveInfo {
  role?: LiveRole;
  /** "ended" once the sharing has ended. */
  status?: string;
  saved?: LiveSaveRecord | null;
}

export interface SyncRequest {
  id: number;
  client: string;
  rev: number;
  /** JSON text of `Pushed` ops. */
  ops: string;
  /** JSON text of a `CaretRecord`, or empty. */
  caret: string;
}

/** `by` is the person who was in the way; may be missing. */
export interface OpRefusal {
  c: string;
  code: string;
  by?: string;
}

/** Every member may be missing. */
export interface SyncAnswer<Op = WordOp | SheetOp, State = WordState | SheetState> {
  rev?: number;
  /** All since the request's `rev`, the client's own too. */
  ops?: Sequenced<Op>[];
  rejected?: OpRefusal[];
  /** In place of ops. */
  reset?: { state: State; rev: number; why?: string; by?: string };
  presence?: PresenceEntry[];
  leases?: Leases;
  info?: LiveInfo;
}

export interface MemberChange {
  eid: number;
  role: LiveRole | 'remove';
}

export interface ChangeLogEntry {
  eid: number;
  name: string;
  /** Seconds. */
  at: number;
  /** The kind of change: a key of `CO_WHAT`. */
  what: string;
  /** How many changes it stands for. */
  count: number;
  /** The block. */
  target?: string;
  /** The sheet's id, and the cells changed on it. */
  sheet?: string;
  keys?: string[];
  rc?: { n: number; at: number };
  /** A letter detail's key. */
  field?: string;
  before: string | null;
  after: string | null;
  event?: { file?: string; label?: string; people?: string[] };
}

export interface VersionEntry {
  id: number;
  /** Why it was kept: a key of `CO_WHY`. */
  why: string;
  /** Seconds. */
  at: number;
  name: string;
  label: string;
}

/** The paths below "codoc/" that are read by GET; `ask` is the query. */
export interface CodocQueries {
  open: {
    ask: { id: number };
    answer: {
      doc: {
        id: number;
        kind: LiveKind;
        name: string;
        src: LiveSource | null;
        saved?: LiveSaveRecord | null;
      };
      rev: number;
      state: WordState | SheetState;
      role: LiveRole;
      owner: boolean;
      me: Person;
      info: LiveInfo;
    };
  };
  /** Without an id: who may be given a new live document. */
  people: {
    ask: { id?: number };
    answer: { people: Person[]; members: { eid: number; role: LiveRole }[] };
  };
  log: { ask: { id: number; limit: number }; answer: { entries: ChangeLogEntry[] } };
  versions: { ask: { id: number }; answer: { versions: VersionEntry[] } };
  version: { ask: { id: number; vid: number }; answer: { state: WordState | SheetState } };
}

/** Those that are sent by POST; `ask` is the body. Lists and records travel as JSON text. */
export interface CodocPosts {
  sync: { ask: SyncRequest; answer: SyncAnswer };
  /** Refusals: "live_exists" with `copies`, for a letter "exists" or "live_exists" with `by`. */
  create: {
    ask: {
      kind: LiveKind;
      name: string;
      state: string;
      /** JSON text of a `LiveSource`, or empty. */
      src: string;
      members: string;
      note: string;
      link_only: 0;
    };
    answer: {
      doc: { id: number; name: string };
      rev: number;
      members: { eid: number; name: string; role: LiveRole }[];
      copies?: number;
      by?: string;
    };
  };
  members: { ask: { id: number; members: string; note: string }; answer: object };
  end: { ask: { id: number }; answer: object };
  leave: { ask: { id: number }; answer: object };
  /** Refused with "busy" and `by` while somebody else saves. */
  'save-begin': { ask: { id: number; client: string }; answer: { by?: string } };
  /** `ok` 0 only gives the save back. */
  saved: {
    ask: { id: number; client: string; rev: number; ok: 0 | 1; stamp: string; src: string };
    answer: { saved?: LiveSaveRecord };
  };
  'version-save': { ask: { id: number; label: string }; answer: object };
  restore: { ask: { id: number; vid: number }; answer: object };
}
