// The screen's state: its configuration `cfg`, the document with its view and marks `S`, the pages and the bars.
import type {
  PageViewport,
  PDFDocumentLoadingTask,
  PDFDocumentProxy,
  PDFPageProxy,
  RenderTask,
} from 'pdfjs-dist';
import type { Box } from '../kit/geometry.ts';
import type { TeamMark } from '../marks/record.ts';
import type { AttachedFile } from './actions.ts';

/** What the user may do here; each flag hides or shows controls. */
export interface Rights {
  markup: boolean;
  approve: boolean;
  decline: boolean;
  attach: boolean;
  save: boolean;
  rework: boolean;
  reject: boolean;
  share: boolean;
  whatsapp: boolean;
  open: boolean;
  info: boolean;
}

/** The configuration the app hands the screen. Only `can` is rebuilt; the rest is used as it comes. */
export interface SubmittalConfig {
  lang?: string;
  theme?: string;
  /** "guest" is the customer; anything else is staff. */
  mode?: string;
  kind?: string;
  /** Address of the PDF on the app's local origin. */
  docUrl?: string;
  /**
   * Key of the local mark draft. It names the person, the submittal and its revision: else one person's unsent marks go out
   * in another's name, or come up on the next revision.
   */
  docKey?: string;
  docId?: number;
  name?: string;
  title?: string;
  author?: string;
  status?: string;
  can: Rights;
  /** The Wired layer is offered. */
  wired?: { project_id: number | string; archiver_id: number | string; canOpen?: boolean } | null;
  /** Group marks are on: the user's employee id and whether they lead. */
  shared?: { eid: number | string; lead?: boolean } | null;
  /** 1-based; 0 = the first page. */
  startPage?: number | string;
  /** Terms to find and frame at opening, one per line. */
  find?: string;
  /** Boxes drawn read-only over pages, on a scale of 0 to 1000 of the page. */
  evMarks?: { page: number; boxes: number[][] }[];
}

/** A canvas over the visible part of a page, drawn past the page canvas's pixel limit. */
export interface Tile {
  canvas: HTMLCanvasElement;
  /** The full sharpness it was drawn for. */
  want: number;
  /** The part it covers, as fractions of the page element. */
  fx0: number;
  fy0: number;
  fx1: number;
  fy1: number;
}

/** A small picture of a page, which stands for it until it is drawn. */
export interface Preview {
  /** Compressed, as a data address; '' while it is only a canvas. */
  url: string;
  /** What shows it; null while the page is far from the view. */
  el: HTMLCanvasElement | HTMLImageElement | null;
}

/** One page of the open submittal: its box on the screen and the layers that stand on it. */
export interface ViewerPage {
  /** Page number from 1, and from 0. */
  n: number;
  idx: number;
  el: HTMLElement;
  /** The marks layer, in page units. */
  svg: SVGSVGElement;
  pdf: PDFPageProxy | null;
  /** The page's geometry at scale 1; none until the page was read. */
  vp: PageViewport | null;
  /** Size in page units: the page as displayed after its own /Rotate, 1 unit = 1 point. */
  w1: number;
  h1: number;
  /** The page's own size differed from the assumed one; the next layout takes it up. */
  dimsChanged: boolean;
  /** Size of the page element in px before the view's rotation. */
  w: number;
  h: number;
  /** Px per page unit at the current zoom. */
  scale: number;
  /** The page's box on screen after the view's rotation, in content px. */
  bw: number;
  bh: number;
  left: number;
  top: number;

  /** The page canvas with its resolution in device px per page unit (0 = none). */
  cv: HTMLCanvasElement | null;
  rs: number;
  /** The page canvas is only a coarse first drawing. */
  quick: boolean;
  /** Resolutions at which the last sharp and the last coarse drawing failed (0 = none). */
  failRs: number;
  failQuickRs: number;
  lo: Preview | null;
  thumbFail: boolean;
  tile: Tile | null;
  tileFail: number;
  /** A drawing of this page runs; one at a time. */
  busy: boolean;
  jobKind: 'preview' | 'page' | null;
  task: RenderTask | null;
  /** The running drawing waits for the view to rest. */
  paused: boolean;
  /** The renderer holds the page's content, which can be far larger than its picture. */
  held: boolean;

  /** What the marks layer showed at its last paint; null forces a repaint. */
  html: string | null;

  /** The page's links, read once; null until they are asked for. */
  links: Promise<PageLink[]> | null;
}

/** A link of the document: to a web or mail address, or to a place in the document. */
export interface PageLink {
  /** In page units. */
  r: Box;
  /** '' for a place in the document. */
  url: string;
  /** A name, or a list that begins with the page. */
  dest: string | unknown[] | null;
}

export type Tool = 'none' | 'pin' | 'box' | 'ink' | 'text' | 'renum' | 'eraser';
export type Scope = 'panel' | 'pages' | 'project';

/** The state of the whole screen; what is on the screen can be read here. */
interface SubmittalState {
  /** The document: its address, the number of its load (older answers are void), bytes and labels. */
  url: string;
  loadSeq: number;
  doc: PDFDocumentProxy | null;
  loadTask: PDFDocumentLoadingTask | null;
  /** The whole file until it has opened; from then on `fileBytes` gets it. And its length. */
  bytes: Uint8Array | null;
  size: number;
  labels: string[] | null;
  numPages: number;

  /** The view: zoom (1 = fit width), rotation in degrees clockwise, viewer width and content size in px. */
  zoom: number;
  rot: 0 | 90 | 180 | 270;
  vw: number;
  cw: number;
  ch: number;
  /** Last scroll: when (ms), where, and the direction (+1 down, −1 up, 0 before any). */
  scrollAt: number;
  lastTop: number;
  scrollDir: -1 | 0 | 1;
  /** A pinch runs. */
  gesture: boolean;

  /** Running drawings, the pages they draw, previews complete, pixels of all previews. */
  jobs: number;
  active: ViewerPage[];
  thumbsDone: boolean;
  loPx: number;

  /** The marks are being saved into the file, which takes the memory of drawings out of view. */
  saving: boolean;

  /** PDF links can be tapped. */
  links: boolean;

  marks: TeamMark[];
  /** Ids of the selected and of the blinking mark, '' for none. */
  sel: string;
  flash: string;
  /** Marking is on, with which tool and colour; the marks as they were before each step that can be taken back. */
  markup: boolean;
  tool: Tool;
  color: string;
  undo: (readonly TeamMark[])[];

  /** Texts, scope and files of a decision not yet sent; `rvOn` is the new-revision box as last touched. */
  note: string;
  reason: string;
  scope: Scope;
  files: AttachedFile[];
  rvOn: boolean | null;

  /** An action runs: nothing else may start. */
  busy: boolean;
  status: string;
  /** Approved or declined on this screen. */
  decided: boolean;
}

/** A screen that has just been opened. */
function freshState(): SubmittalState {
  return {
    url: '',
    loadSeq: 0,
    doc: null,
    loadTask: null,
    bytes: null,
    size: 0,
    labels: null,
    numPages: 0,
    zoom: 1,
    rot: 0,
    vw: 0,
    cw: 0,
    ch: 0,
    scrollAt: 0,
    lastTop: 0,
    scrollDir: 0,
    gesture: false,
    jobs: 0,
    active: [],
    thumbsDone: false,
    loPx: 0,
    saving: false,
    links: false,
    marks: [],
    sel: '',
    flash: '',
    markup: false,
    tool: 'none',
    color: '#e53935',
    undo: [],
    note: '',
    reason: '',
    scope: 'panel',
    files: [],
    rvOn: null,
    busy: false,
    status: '',
    decided: false,
  };
}

/** The one state of this page, its configuration and the pages of the open document in page order. */
export const S: SubmittalState = freshState();
export let cfg: SubmittalConfig = { can: noRights() };
export const pages: ViewerPage[] = [];

export function noRights(): Rights {
  return {
    markup: false,
    approve: false,
    decline: false,
    attach: false,
    save: false,
    rework: false,
    reject: false,
    share: false,
    whatsapp: false,
    open: false,
    info: false,
  };
}

/** Takes the app's configuration, once, at start. */
export function takeConfig(config: SubmittalConfig): void {
  cfg = config;
}

/** The looks of the action bar, each for less room than the one before; screen.css tells what gives way. */
export const ACTS_LOOKS = ['', 'compact', 'tight', 'rows'] as const;

/** What the bars show besides the state of the document and the marks. */
export interface Bars {
  /** The top bar is shown; else the pill stands for it. */
  top: boolean;
  /** The overflow menu and the colour pop-up, never both. */
  menu: boolean;
  colour: boolean;
  /** The page being read, from 1; 0 while none is laid out. */
  page: number;
  acts: (typeof ACTS_LOOKS)[number];
}

export const bars: Bars = { top: false, menu: false, colour: false, page: 0, acts: '' };
