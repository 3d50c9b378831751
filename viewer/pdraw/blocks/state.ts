// The records of one block editor window.
import type { SymbolSave } from '../actions.ts';
import type { DocWindow, Host } from '../base/host.ts';
import type { SymbolPrimitive } from '../base/symbol.ts';
import type { Translate } from '../base/texts.ts';
import { clone } from '../base/values.ts';
import type { EditedSymbol } from './records.ts';

/** The canvas's tools with their labels. */
export const TOOLS = {
  select: 'Select',
  line: 'Line',
  rect: 'Rectangle',
  circle: 'Circle',
  arc: 'Arc',
  poly: 'Polyline',
  text: 'Text',
  attr: 'Attribute',
  port: 'Port',
};

export type Tool = keyof typeof TOOLS;

export interface BlockEditorState {
  /** The server's symbols in its order, deleted ones included. */
  list: EditedSymbol[];
  /** The working copy of the open symbol. It shares nothing with the list. */
  cur: EditedSymbol | null;
  /** The index of its selected primitive, or −1. */
  sel: number;
  tool: Tool;
  /** Millimetres. */
  snap: number;
  /** At 1 the symbol fits the pane. */
  zoom: number;
  /** The working copy has changes that are not saved. */
  dirty: boolean;
  tab: 'symbols' | 'rules';
  /** The list's search text, and its kind filter: empty for all kinds. */
  q: string;
  kind: string;
  canEdit: boolean;
  /** The shape that is being drawn. */
  draft: SymbolPrimitive | null;
  /** The stored overrides of the rules. */
  rules: unknown;
}

/** What one pointer does between its press and its release. */
export interface Drag {
  pointerId: number;
  move(event: PointerEvent): void;
  end(event: PointerEvent): void;
  /** A second finger came: the first did not mean to draw or move anything. */
  takeBack(): void;
}

/** The rules tab from its building until it is left. */
export interface RulesTab {
  text: string;
  /** The stored overrides that the text was made from. */
  from: unknown;
  message: { text: string; ok: boolean } | null;
}

/** A write of which nobody knows whether the server has made it. */
export interface LostWrite {
  /** The working copy that was open. */
  symbol: EditedSymbol;
  /** It is still as it was then. */
  unchanged(): boolean;
  /** What a save sent; missing for any other write. */
  sent?: SymbolSave;
}

export interface BlockEditor {
  host: Host;
  T: Translate;
  win: DocWindow;
  state: BlockEditorState;
  /** The library or the rules have changed on the server. */
  onSaved?(): void;
  drag: Drag | null;
  /** A write, or the reload after it, is on its way. No second one starts meanwhile. */
  writing: boolean;
  /** The last write, while it has no answer and the library does not show it. */
  lost: LostWrite | null;
  /** The texts of the test view's two fields. */
  testSize: { w: string; h: string };
  rulesTab: RulesTab | null;
  /** The overrides last sent, while nobody knows whether they are stored. */
  rulesSent: unknown;
}

export function freshState(): BlockEditorState {
  return {
    list: [],
    cur: null,
    sel: -1,
    tool: 'select',
    snap: 1,
    zoom: 1,
    dirty: false,
    tab: 'symbols',
    q: '',
    kind: '',
    canEdit: false,
    draft: null,
    rules: {},
  };
}

/** Makes a copy of the symbol the working copy. */
export function openSym(editor: BlockEditor, symbol: EditedSymbol | undefined): void {
  editor.drag = null;
  Object.assign(editor.state, { cur: clone(symbol ?? null), sel: -1, draft: null, dirty: false, zoom: 1 });
}

export const selectedPrim = ({ cur, sel }: BlockEditorState): SymbolPrimitive | undefined =>
  cur?.geom.prims[sel];
