// The records of the Word / Excel screen: the app's configuration and the one open document.
import type { Editor } from 'hugerte';
import type { Engine, Session, SessionNotice, SheetAdapter, WordAdapter } from '../codoc/engine.ts';
import type { GridSheet, SheetGrid, WorkbookNames } from '../codoc/grid.ts';
import type { SheetState, WordState } from '../codoc/records.ts';
import type { LiveInfo, LiveRole, Person } from '../codoc/service.ts';
import type {
  FileStamp,
  LetterField,
  LetterIdentity,
  LetterTemplate,
  OfficeConfig,
  PageSetup,
} from './actions.ts';

export interface FolderSource {
  kind: 'folder';
  pid: number;
  /** The project's label; may be empty. */
  plabel: string;
  dir: string;
  name: string;
  rel: string;
  /** The document is live: it is everybody's file. */
  live?: true;
}

/** Where the open document comes from. */
export type DocSource =
  | FolderSource
  /** An attachment; `pid` is the mail's project, 0 for none. */
  | { kind: 'mail'; pid: number; plabel: string }
  | { kind: 'letter'; ref: string; live?: true }
  | { kind: 'new'; live?: true }
  /** A file on the phone, and a live document until it has opened. */
  | { kind: 'local'; live?: true };

/** What the server's converter can do. Not `ok`: it could not be asked. */
export interface Capability {
  ok: boolean;
  convert: boolean;
  error?: string;
}

export type Mode = 'view' | 'edit';

interface General {
  /** Empty for a file that cannot be opened here. */
  kind: '' | 'word' | 'sheet';
  ext: string;
  name: string;
  mode: Mode;
  src: DocSource;
  /** The file's bytes as opened or last saved. */
  orig: Uint8Array | null;
  caps: Capability | null;
  /** The one request for it, shared by all callers. */
  capsP: Promise<Capability> | null;
  /** The document is shown and can be used. */
  ready: boolean;
  /** An action runs behind the busy layer. */
  busy: boolean;
  dirty: boolean;
  /** Counts the person's changes: a save leaves the document clean only when none came while it ran. */
  edits: number;
  warn: string[];
  /** The person closed the warning strip. */
  warnOff: boolean;
  /** "HH:MM" of the last save on this screen; empty since the next change. */
  savedAt: string;
  /** The folder file that this screen has saved: the next Save of it asks nothing. */
  okKey: string;
  /** The folder's file as this screen last knew it. */
  stamp: FileStamp | null;
  /** The size of a file that was sent since, and may be what lies there now; null for none. */
  sent: number | null;
}

interface WordView {
  wv: 'pages' | 'read';
  /** The zoom, and the one that fits the page's width. */
  z: number;
  fitZ: number;
  /** The DOCX that is drawn: the file's own bytes, or the server's conversion. */
  docxBytes: Uint8Array | null;
  /** The scrolling view, its zoomed host and the root of the drawn pages. */
  dv: HTMLElement | null;
  dhost: HTMLElement | null;
  droot: ShadowRoot | null;
  /** The matches of Find, and which is the current one (−1 for none). */
  fx: HTMLElement[];
  fi: number;
  findOn: boolean;
  /** The text last searched, as typed. */
  fq: string;
}

interface WordEditor {
  ed: Editor | null;
  /** The editor's frame and its window. */
  tframe: HTMLIFrameElement | null;
  tfw: Window | null;
  /** The editor holds the document, so that saving takes its content. Never cleared. */
  edChanged: boolean;
  /** The editor is filling itself: its change events are not the person's. */
  loadingEd: boolean;
  /** The editor's HTML as it was last taken to be saved or sent; null since the next change. */
  edTaken: string | null;
  /** A letter's own content style, given that of a document on its paper. */
  edCss: ((paper: string) => string) | null;
  page: PageSetup;
  /** The document's own style text. */
  css: string;
  dir: 'ltr' | 'rtl';
  lang: string;
}

export interface CsvDialect {
  separator: string;
  /** The byte order of a UTF-16 file, whose low or high byte comes first. */
  utf16: 'le' | 'be' | false;
}

interface Workbook {
  /** The sheets as they were read, and what their formulas need beside them. */
  sheets: GridSheet[] | null;
  names: WorkbookNames | null;
  /** The XLSX that a save writes onto; none for a CSV file. */
  baseBytes: Uint8Array | null;
  /** The separator and encoding of an opened CSV file, which a save keeps. */
  csv: CsvDialect | null;
  grid: SheetGrid | null;
  lsReady: boolean;
  lsZoom: number;
  /** The gridlines are hidden. */
  lsNoGrid: boolean;
}

/** What a live session starts from. */
export interface LiveStart {
  id: number;
  /** The revision that `state` holds. */
  rev: number;
  state: WordState | SheetState;
  role: LiveRole;
  owner: boolean;
  name: string;
  me: Person;
  info: LiveInfo;
}

/** The open live document. It is never replaced. */
export interface LiveDoc {
  /** Its session, its adapter and the engine that made them. */
  S: Session;
  A: WordAdapter | SheetAdapter;
  C: Engine;
  id: number;
  /** This person shared it, may change its people and end the sharing. */
  owner: boolean;
  name: string;
  /** The last information or notice of the session. */
  info: LiveInfo & SessionNotice;
  /** Who wrote what is on. */
  authors: boolean;
  /** `at` of the last save seen; 0 for none. */
  seenSave: number;
  /** The revision that the file held after it; 0 before the first save. */
  savedRev: number;
  /** A colleague made it. */
  savedByOther: boolean;
  /** That save's file may be another one, but nobody answered where it lies. */
  unplaced?: boolean;
  /** Something came into Not kept since that list was last opened. */
  unread: boolean;
  /** The sharing has ended: it is read only. */
  ended: boolean;
  /** This person is no longer in it. */
  gone: boolean;
}

interface Live {
  co: LiveDoc | null;
  /** The live document that this screen joined. */
  coInit: LiveStart | null;
  /** "c" and 12 signs, once needed. */
  coClient: string;
  coA: WordAdapter | SheetAdapter | null;
  /** The engine while it loads, shared by all callers. */
  coLibP: Promise<Engine> | null;
  /** Whether the head last showed unsent changes. */
  coPend: boolean;
  /** It may be shared, since that answer was lost. In no folder, it cannot be found on the server. */
  coPerhaps: boolean;
  /** The app is in the background. */
  bg: boolean;
}

/** A numbered letter. An id of 0 is none. */
export interface LetterState {
  letter: LetterIdentity;
  /** The editor holds the body alone, or the whole document of an older letter. */
  mode: 'letter' | 'document';
  /** The register's fields, as typed. */
  f: Record<LetterField, string>;
  /** The letter's own language, whatever the screen's. */
  lang: 'ar' | 'en';
  contact_id: number;
  contactName: string;
  project_id: number;
  projLabel: string;
  tplId: number;
  /** Null until the server has listed the templates. */
  tplRows: LetterTemplate[] | null;
  /** The question for them; null like `signChecked`. */
  tplAsked: Promise<void> | null;
  /** The chosen template's page. */
  page: PageSetup;
  /** Put my signature on it; whether I may, and in the screen's language why not. */
  sign: boolean;
  signOk: boolean;
  signWhy: string;
  /** Settles when the server has said whether I may. Null until it is asked, and again when nobody answered. */
  signChecked: Promise<void> | null;
  /** The person has read that the next save from here removes the signature. */
  signWarned: boolean;
  /** The signature title was typed by hand. */
  signTouched: boolean;
  /** Its text and details as the register last answered them, to compare; '' when it had none, null when nobody knows. */
  stored: string | null;
  /** It has a file, so its number stays. */
  saved: boolean;
  isNew: boolean;
  /** Its number was released. */
  cancelled: boolean;
  /** What it may be as well: the answer to its first save, or to its release, was lost. */
  doubt: 'saved' | 'released' | null;
}

export interface OfficeState extends General, WordView, WordEditor, Workbook, Live {
  /** Absent for every other document. */
  L?: LetterState;
}

export function freshState(): OfficeState {
  return {
    kind: '',
    ext: '',
    name: '',
    mode: 'view',
    src: { kind: 'local' },
    orig: null,
    caps: null,
    capsP: null,
    ready: false,
    busy: false,
    dirty: false,
    edits: 0,
    warn: [],
    warnOff: false,
    savedAt: '',
    okKey: '',
    stamp: null,
    sent: null,

    wv: 'pages',
    z: 1,
    fitZ: 1,
    docxBytes: null,
    dv: null,
    dhost: null,
    droot: null,
    fx: [],
    fi: -1,
    findOn: false,
    fq: '',

    ed: null,
    tframe: null,
    tfw: null,
    edChanged: false,
    loadingEd: false,
    edTaken: null,
    edCss: null,
    page: { w: 11906, h: 16838, top: 1418, right: 1418, bottom: 1418, left: 1418, header: 709, footer: 709 },
    css: 'p{margin:0 0 0.08in;line-height:115%}',
    dir: 'ltr',
    lang: 'en-US',

    sheets: null,
    names: null,
    baseBytes: null,
    csv: null,
    grid: null,
    lsReady: false,
    lsZoom: 1,
    lsNoGrid: false,

    co: null,
    coInit: null,
    coClient: '',
    coA: null,
    coLibP: null,
    coPend: false,
    coPerhaps: false,
    bg: false,
  };
}

/** The open document. */
export const S: OfficeState = freshState();

/** The app's configuration; empty until it has come. */
export const C: OfficeConfig = {};
