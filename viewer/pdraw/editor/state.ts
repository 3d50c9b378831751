// The record of one mounted editor. Everything else in this folder is a function of it. The working state `x` is flat,
// and declared in slices that each have one owner.
import { createEmitter, type Emitter } from '../../kit/events.ts';
import { canRemember } from '../../kit/storage.ts';
import type { Frame } from '../base/frames.ts';
import type { DocWindow, Host, ToastKind } from '../base/host.ts';
import type { Bounds, Placement } from '../base/layout.ts';
import type { Point, Size } from '../base/primitive.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import type { Translate } from '../base/texts.ts';
import type { Basis } from '../drawing/basis.ts';
import type { PartKeys } from '../moves/changed-panel.ts';
import type { DimensionType, DrawnView, MovesDocument, ResolvedShape } from '../moves/document.ts';
import type { Excerpt } from '../moves/excerpt.ts';
import type { PlacementIndex } from '../moves/key-index.ts';
import { mkT } from './arabic.ts';
import type { EditedDrawing, EditorOptions } from './contract.ts';
import type { EditorEvents } from './events.ts';
import { freshHistory, type History } from './history.ts';
import type { LongPress, OpenMenu } from './menu-rows.ts';
import { loadPreferences, type Preferences } from './preferences.ts';
import type { Camera } from './stage/camera.ts';
import type { SnapMark, SnapResult, SnapTargets } from './stage/snap-targets.ts';

export type ShapeTool = 'line' | 'arrow' | 'rect' | 'ellipse';
export type Tool = 'select' | ShapeTool | 'text' | 'dim' | 'measure';

/** An automatic fit also knows the page size and the stage size that it was made for. */
export interface StageCamera extends Camera {
  auto?: true;
  pw?: number;
  ph?: number;
  cw?: number;
  ch?: number;
}

/** The page on the stage, without its primitives. A point of the page is the model's point + (`tx`, `ty`). */
export interface StagePage extends Size {
  lwScale: number;
  tx: number;
  ty: number;
  stacked?: boolean;
}

export interface ShownView {
  view: DrawnView;
  lib: SymbolLibrary;
  /** By pid or shape id: the groups of the SVG. */
  groups: Map<string, Element[]>;
}

/** Owned by `stage/`. */
export interface StageState {
  /** By tab. */
  cams: Partial<Record<string, StageCamera>>;
  /** The tab that was rendered last. */
  camTab: string | null;
  /** The camera that drawing and overlay are written for. During a pan or a pinch it lags behind the tab's. */
  appliedCam: Camera | null;
  /** The timer that applies the camera when a pan or a pinch rests. */
  restTimer: number;
  page: StagePage | null;
  svg: SVGSVGElement | null;
  /** What that SVG shows, when it is the view of a Front or Inside tab. */
  shown: ShownView | null;
  /** The lift that the two layers of a drag show. */
  lifted: Lift | null;
  /** The stage's size in pixels. */
  cw: number;
  ch: number;
  ro: ResizeObserver | null;
  /** The pending animation frame of a drag or a pinch; 0 for none. */
  raf: number;
  /** The snap targets of the drawn view, once they were needed. */
  tg: SnapTargets | null;
  /** Elements that are pointed out until this time. */
  flash: { ids: string[]; until: number } | null;
}

/** Owned by `editing.ts` and `autosave.ts`. */
export interface HistoryState {
  /** The open drawing's key in `stacks`. */
  pk: string;
  stacks: Map<string, History>;
  /** The automatic placements, which edits of generated parts are measured against. */
  idx: PlacementIndex;
  /** There are changes that the autosave has not written. */
  dirtyDraft: boolean;
  /** The storage key under which the autosave last wrote the open drawing. */
  writtenDraft: string | null;
  /** The device took the last draft. Before the first one: it can store anything. */
  keepsDrafts: boolean;
  /** The autosave's interval. */
  timer: number;
}

interface DragBase {
  pointerId: number;
  /** The press, in stage pixels. */
  q0: Point;
}

export interface PanDrag extends DragBase {
  kind: 'pan';
  cam: Camera;
}

export interface BandDrag extends DragBase {
  kind: 'band';
  q1: Point;
}

/** What a drag has taken out of the drawing, to draw it above. */
export interface Lift {
  /** What only shifts, as it stood at the press, and how far it has shifted. */
  rigid: DrawnView;
  offset: Point;
  /** What changes its shape, and how it stands now. */
  excerpt: Excerpt;
  redrawn: DrawnView;
}

export interface EditDragBase extends DragBase {
  /** The document's JSON text at the press. Every step starts from it. */
  before: string;
  changed: boolean;
  /** The dragged elements with all that moves along: none of them is a snap target. */
  excl: ReadonlySet<string>;
  /** From the first step on. `S.view` stays that of the press until the drag ends. */
  lift?: Lift;
}

export interface MoveDrag extends EditDragBase {
  kind: 'move';
  p0: Point;
  ids: string[];
  /** The bounds of the pressed element. */
  ref: Bounds;
  dx: number;
  dy: number;
  /** How many selected elements are locked, and stay behind. */
  nl: number;
}

export interface HandleDragBase extends EditDragBase {
  id: string;
  /** The handle's name. */
  h: string;
  /** From the pointer to the point that the handle holds, in pixels, unless the press fell on that point. */
  grab: Point | null;
}

export interface ResizeDrag extends HandleDragBase {
  kind: 'resize';
  fr0: Frame;
  it0?: Placement;
}

export interface RotateDrag extends HandleDragBase {
  kind: 'rotate';
  /** The centre, the pointer's angle about it at the press, and the element's rotation then. */
  c: Point;
  a0: number;
  rot0: number;
  it0?: Placement;
}

export interface PointDrag extends HandleDragBase {
  kind: 'pt';
  sh0: ResolvedShape;
}

export type EditDrag = MoveDrag | ResizeDrag | RotateDrag | PointDrag;
export type Drag = PanDrag | BandDrag | EditDrag;

/** A line, an arrow, a box or an ellipse that is being drawn. */
export interface ShapeDraft {
  tool: ShapeTool;
  p0: Point;
  p1: Point;
  q0: Point;
  /** It waits for a second click. */
  click: boolean;
}

export interface DimensionDraft {
  /** 1: the first point is chosen. 2: both are, and the dimension line follows the pointer. */
  st: 1 | 2;
  a: SnapResult;
  b?: SnapResult;
  cur: Point;
  dt?: DimensionType;
  /** The type was chosen with Tab, and no longer follows the pointer. */
  lock?: boolean;
}

export interface Measurement {
  p1: Point;
  p2: Point;
  done: boolean;
}

/** A finger that is down with a drawing tool. It may yet turn out to be the first of a pinch. */
export interface ToolPress {
  pointerId: number;
  q0: Point;
  /** The tool's state before the press. */
  was: Pick<GestureState, 'draft' | 'dim' | 'measure'>;
  /** The press adds a shape, and does so when the finger lifts. */
  deferred: boolean;
}

/** Owned by `gestures/` and `tools.ts`. Points named `p` are model millimetres, those named `q` stage pixels. */
export interface GestureState {
  tool: Tool;
  drag: Drag | null;
  draft: ShapeDraft | null;
  dim: DimensionDraft | null;
  measure: Measurement | null;
  press: ToolPress | null;
  mark: SnapMark | null;
  /** Where the pointer is over the stage. */
  hover: Point | null;
  /** The pointer tip's text, empty for none, and the stage point that it stands beside. */
  tipTxt: string;
  tipAt: Point;
  /** By pointer id. */
  touches: Map<number, Point>;
  /** The selection before the first finger came down. */
  selBeforeTouch: string[];
  pinch: { d0: number; m0: Point; cam0: Camera } | null;
}

/** Owned by the keys. */
export interface KeyState {
  /** Space is held: the primary button pans. */
  space: boolean;
  /** The last press fell inside the window. */
  hot: boolean;
  /** The tool before M took the measure tool, and when M went down (0 for not noted). */
  prevTool: Tool | null;
  mDown: number;
}

/** Owned by the context menu. */
export interface MenuState {
  /** Read it through `currentMenu`: Back may have taken it off the page. */
  ctx: OpenMenu | null;
  lp: LongPress | null;
  /** The pid that a menu in a read-only view is about. */
  ctxId: string | null;
  /** The time of a touch that opened or closed the menu, until its click has come; else 0. */
  noClick: number;
  /** The press point remembered for "Add symbol…". */
  addAt: { x: number; y: number; tab: string; t: number } | null;
}

export interface PropertiesWindow {
  win: DocWindow;
  root: HTMLElement;
  /** The part that it shows, read-only. Null when it shows the selection, with its fields enabled. */
  pid: string | null;
  /** The tab and the selection that it was opened for, as one text. It closes when they change. */
  openedFor: string;
}

/** The unsaved changes of an earlier visit. */
export interface DraftOffer {
  moves: MovesDocument;
  /** What the keys in the moves named, when the panel's lines have changed since. */
  keys: PartKeys | null;
  at: string;
  /** The drawing was saved since the draft was begun. */
  older: boolean;
  /** The stored drawing that it was made on. */
  basis: Basis;
}

/** Owned by the tool strip, the draft banner and the Properties. */
export interface PanelState {
  popFor: 'dims' | 'style' | 'hidden' | null;
  /** The draft that the banner offers. */
  draftData: DraftOffer | null;
  /** The document's JSON text before the typing in a text field. */
  textBefore: string | null;
  /** The field for a custom text size shows. */
  tsCustom: boolean;
  /** The pending animation frame that draws the typed text; 0 for none. */
  textFrame: number;
  /** The Properties in a window of their own. */
  propsWin: PropertiesWindow | null;
}

export type WorkingState = StageState &
  HistoryState &
  GestureState &
  KeyState &
  MenuState &
  PanelState &
  Preferences;

/** What `attach` builds, and the side panel. */
export interface EditorElements {
  host: HTMLElement;
  tools: HTMLElement;
  banner: HTMLElement;
  stage: HTMLElement;
  /** Holds the drawing and the grid, and is one stage larger on each side. */
  svgw: HTMLElement;
  grid: SVGSVGElement;
  /** The two layers of a drag: what shifts, and what is drawn again. */
  shifted: HTMLElement;
  redrawn: HTMLElement;
  ov: SVGSVGElement;
  tip: HTMLElement;
  status: HTMLElement;
  xy: HTMLElement;
  sc: HTMLElement;
  hint: HTMLElement;
  pop: HTMLElement;
  /** It may be hidden: ask `sidePanel`. */
  side: HTMLElement | null;
}

export interface Editor {
  S: EditedDrawing;
  host: Partial<Host>;
  opts: EditorOptions;
  x: WorkingState;
  events: Emitter<EditorEvents>;
  T: Translate;
  /** "pde" and a number, unique in the page. */
  id: string;
  /** View only. */
  phone: boolean;
  /** Null until it is attached. */
  els: EditorElements | null;
  /** Its signal is for listeners on the document and the window, which `destroy` removes with it. */
  life: AbortController;
}

export function freshGestures(): GestureState {
  return {
    tool: 'select',
    drag: null,
    draft: null,
    dim: null,
    measure: null,
    press: null,
    mark: null,
    hover: null,
    tipTxt: '',
    tipAt: [0, 0],
    touches: new Map(),
    selBeforeTouch: [],
    pinch: null,
  };
}

function freshWorkingState(): WorkingState {
  const stage: StageState = {
    cams: {},
    camTab: null,
    appliedCam: null,
    restTimer: 0,
    page: null,
    svg: null,
    shown: null,
    lifted: null,
    cw: 50,
    ch: 50,
    ro: null,
    raf: 0,
    tg: null,
    flash: null,
  };
  const stacks = new Map([['', freshHistory()]]);
  const history: HistoryState = {
    pk: '',
    stacks,
    idx: {},
    dirtyDraft: false,
    writtenDraft: null,
    keepsDrafts: canRemember(),
    timer: 0,
  };
  const keys: KeyState = { space: false, hot: false, prevTool: null, mDown: 0 };
  const menu: MenuState = { ctx: null, lp: null, ctxId: null, noClick: 0, addAt: null };
  const panels: PanelState = {
    popFor: null,
    draftData: null,
    textBefore: null,
    tsCustom: false,
    textFrame: 0,
    propsWin: null,
  };
  return { ...stage, ...history, ...freshGestures(), ...keys, ...menu, ...panels, ...loadPreferences() };
}

let mounts = 0;

/** An editor without elements or listeners. Its commands work as it is, also in Node.js. */
export function createEditor(S: EditedDrawing, host: Partial<Host> = {}, opts: EditorOptions = {}): Editor {
  if (!Array.isArray(S.sel)) S.sel = [];
  return {
    S,
    host,
    opts: { ...opts },
    x: freshWorkingState(),
    events: createEmitter(),
    T: mkT(host),
    id: `pde${++mounts}`,
    phone: !!(host.phone || S.phone),
    els: null,
    life: new AbortController(),
  };
}

export const isAlive = (editor: Editor) => !editor.life.signal.aborted;

/** The side panel, when there is one and it is shown. */
export function sidePanel({ els }: Editor): HTMLElement | null {
  return els?.side?.getClientRects().length ? els.side : null;
}

/** Shows a text that is translated already. */
export function toast({ host }: Editor, text: string, kind: ToastKind = 'err'): void {
  host.toast?.(text, kind);
}

/** Calls a hook of the window. Its failure is logged, and what the editor did stands. */
export function guarded(hook: () => void): void {
  try {
    hook();
  } catch (error) {
    console.error(error);
  }
}
