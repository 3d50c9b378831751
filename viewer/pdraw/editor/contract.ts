// Where the editor and the drawing window meet. The window imports only these types: the editor's script may be missing.
import type { DocWindow, Host } from '../base/host.ts';
import type { Placement } from '../base/layout.ts';
import type { Computed, Edited, Loaded } from '../drawing/state.ts';
import type { PartKeys } from '../moves/changed-panel.ts';
import type { MovesDocument } from '../moves/document.ts';
import type { SheetPage } from '../pages/page.ts';
import type { TitleInfo } from '../pages/title-block.ts';

/** What the editor needs of the window's state. It writes only the `Edited` slice, `basis` and `_edit`. */
export interface EditedDrawing
  extends Edited,
    Computed,
    Pick<Loaded, 'data' | 'variant' | 'slot' | 'logo'>,
    Partial<Pick<Loaded, 'basis'>> {
  /** View only. */
  phone?: boolean;
  win?: DocWindow | null;
  _edit?: EditorHandle | null;
}

/** In millimetres of a view. */
export interface ModelPoint {
  x: number;
  y: number;
}

/** Where the user pressed. */
export interface PressPoint extends ModelPoint {
  view: string;
}

/** Changes of the panel's items in Orvel, from the context menu. */
export interface OrvelHooks {
  /** Whether this part may be removed; without one, whether an item may be added. `reason` is in the user's language. */
  can(item?: Placement | null): { ok: boolean; reason?: string };
  remove(items: Placement[], at?: PressPoint | null): void;
  add(at?: PressPoint | null): void;
  state?(): unknown;
}

export interface EditorOptions {
  /** The element that becomes the editor. */
  canvas?: HTMLElement | null;
  /** Takes the Properties. One that is not shown counts as none. */
  side?: HTMLElement | null;
  /** After every recorded change and change of the selection. */
  onChange?(kind: string): void;
  /** The draft was stored, or the device has refused it. */
  onDraft?(): void;
  /** The user's choices of engine, layout mode or dead front came back with a restored document: lay out again. */
  onChoices?(): void;
  /**
   * The document is now a draft that was made on other lines of the panel, which is laid out as the draft asks: its edits
   * are to follow from the parts that their keys named then.
   */
  onFollow?(keys: PartKeys): void;
  onSave?(): void;
  /** Markup for the side panel, above the Properties. */
  sideTop?(): string;
  /** The page of a tab that the editor does not build itself. */
  pageOf?(tab: string): SheetPage | SheetPage[] | null;
  info?(): TitleInfo;
  orvel?: OrvelHooks;
  /** Fills the datasheet slot of a part's Properties. */
  datasheets?(item: Placement, slot: HTMLElement): void;
  datasheetsWin?(item: Placement): void;
  onInfoKey?(): void;
  propsFocus?(item: Placement): void;
  /** Opens the symbol picker; the editor remembers the point. */
  addPicker?(at?: PressPoint | null): void;
  maximize?(): void;
}

/** What the window calls of a mounted editor. */
export interface EditorHandle {
  /** False after `destroy`. */
  alive: boolean;
  attach(canvas?: HTMLElement | null, side?: HTMLElement | null): void;
  /** Takes up the panel that is in the state now. */
  load(): void;
  show(tab?: string): void;
  /** Applies the moves again, after the window changed the automatic layout. No undo step. */
  refresh(): void;
  /** The window changed the document without an undo step: the draft has to keep that. */
  markDirty(): void;
  /** One undoable edit; `change` may refuse with false. */
  edit(kind: string, change: (moves: MovesDocument) => unknown): boolean;
  /** Records a change that the window made itself; `before` is the document's JSON text. False when nothing changed. */
  pushStep(before: string, kind?: string, note?: string): boolean;
  clearHistory(): boolean;
  /** The panel's lines have changed: each document of the history is replaced by what `follow` makes of it. No undo step. */
  followHistory(follow: (moves: MovesDocument) => MovesDocument): void;
  resetMoves(options?: { shapes?: boolean }): boolean;
  swap(): boolean;
  deleteSel(): boolean;
  addSymbol(key: string, at?: ModelPoint | null): boolean;
  select(ids: string[]): void;
  /** Selects the parts and flashes them. */
  reveal(pids: string[], ms: number): void;
  /** An open context menu asks its hooks again. */
  ctxRefresh(): void;
  sceneExtras(): { scene_ver: 2; shapes: MovesDocument['shapes'] };
  /**
   * After a save, when the state has the slot that the drawing was saved under: its history moves there. With
   * `changedSince` the user has edited on meanwhile, and the unsaved mark and the draft stay.
   */
  saved(changedSince?: boolean): void;
  /** False where the device refuses drafts: closing the window then loses what is not saved. */
  keepsDrafts: boolean;
  /** Stores the draft now, and answers `keepsDrafts`. */
  keepDraft(): boolean;
  destroy(): void;
  setOpts(options?: EditorOptions | null): void;
}

export type MountEditor = (
  state: EditedDrawing,
  host?: Partial<Host>,
  options?: EditorOptions,
) => EditorHandle;
