// What changes the drawing of the working copy, and how the canvas shows it: tools, shape commands, import and zoom.
import type { Point } from '../base/primitive.ts';
import type { SymbolPrimitive } from '../base/symbol.ts';
import { clamp, clone } from '../base/values.ts';
import {
  buildTab,
  elementOf,
  paintCanvas,
  paintFields,
  paintTools,
  revealShapeFields,
  scrollToRegion,
  showChange,
} from './painting.ts';
import { hasSize, newPolyline, newPort, newText, primMove } from './shapes.ts';
import { type BlockEditor, selectedPrim, type Tool } from './state.ts';
import { importSvg } from './svg-import.ts';

const LEAST_ZOOM = 0.2;
const MOST_ZOOM = 10;

/** Millimetres by which a duplicate lies to the right of its original, and below it. */
const DUPLICATE_OFFSET = 2;

function addPrim(editor: BlockEditor, prim: SymbolPrimitive): void {
  const { state } = editor;
  if (!state.cur) return;
  state.sel = state.cur.geom.prims.push(prim) - 1;
  state.dirty = true;
  buildTab(editor);
  revealShapeFields(editor);
}

export function dropDraft(editor: BlockEditor): void {
  editor.state.draft = null;
  editor.drag = null;
  paintCanvas(editor);
}

/** The draft joins the symbol, if it has a size. */
export function finishDraft(editor: BlockEditor): void {
  const { draft } = editor.state;
  editor.state.draft = null;
  if (draft && hasSize(draft)) addPrim(editor, draft);
  else buildTab(editor);
}

export function finishPoly(editor: BlockEditor): void {
  if (editor.state.draft?.t === 'poly') finishDraft(editor);
}

export function chooseTool(editor: BlockEditor, tool: Tool): void {
  editor.state.tool = tool;
  dropDraft(editor);
  paintTools(editor);
}

/** What the tools that need no drag do at a point. */
export function placePoint(editor: BlockEditor, at: Point): void {
  const { state } = editor;
  const { cur, tool, draft } = state;
  if (!cur) return;
  if (tool === 'port') {
    cur.geom.ports.push(newPort(cur.geom.ports, at));
    showChange(editor);
  } else if (tool === 'poly') {
    if (draft?.t === 'poly') draft.pts.push(at);
    else state.draft = newPolyline(at);
    paintCanvas(editor);
  } else if (tool === 'text' || tool === 'attr') {
    state.tool = 'select';
    addPrim(editor, newText(tool, at, cur.h));
  }
}

export function select(editor: BlockEditor, index: number): void {
  editor.state.sel = index;
  paintCanvas(editor);
  paintFields(editor);
  revealShapeFields(editor);
}

export function nudgeShape(editor: BlockEditor, dx: number, dy: number): void {
  const prim = selectedPrim(editor.state);
  if (!prim) return;
  primMove(prim, dx, dy);
  showChange(editor);
  paintFields(editor);
}

/** Swaps the selected primitive with the next one (1), which lies over it, or the one before (−1). */
export function reorderShape(editor: BlockEditor, step: 1 | -1): void {
  const { cur, sel } = editor.state;
  const prims = cur?.geom.prims;
  if (!prims?.[sel] || !prims[sel + step]) return;
  [prims[sel], prims[sel + step]] = [prims[sel + step], prims[sel]];
  editor.state.sel += step;
  showChange(editor);
}

export function duplicateShape(editor: BlockEditor): void {
  const copy = clone(selectedPrim(editor.state));
  if (!copy) return;
  primMove(copy, DUPLICATE_OFFSET, DUPLICATE_OFFSET);
  addPrim(editor, copy);
}

export function deleteShape(editor: BlockEditor): void {
  const { state } = editor;
  if (!selectedPrim(state)) return;
  state.cur?.geom.prims.splice(state.sel, 1);
  Object.assign(state, { sel: -1, dirty: true });
  buildTab(editor);
}

/** Adds the file's shapes to the symbol for which it was chosen, unless another has been opened while it was read. */
export async function importFile(editor: BlockEditor, file: File): Promise<void> {
  const { host, T, state } = editor;
  const chosenFor = state.cur?.id;
  const text = await file.text().catch(() => '');
  const { cur } = state;
  if (!cur || cur.id !== chosenFor || editor.rulesTab || !editor.win.el.isConnected) return;
  const prims = readable(() => importSvg(text, cur.w, cur.h));
  if (!prims) return host.toast(T('The SVG could not be read.'), 'err');
  cur.geom.prims = cur.geom.prims.concat(prims);
  Object.assign(state, { sel: -1, dirty: true });
  buildTab(editor);
  scrollToRegion(editor, '.pdb-centre');
  host.toast(T('Imported %1 shapes.', prims.length), 'ok');
}

function readable(read: () => SymbolPrimitive[] | null): SymbolPrimitive[] | null {
  try {
    return read();
  } catch {
    return null;
  }
}

/** What was in the middle of the pane stays there. */
export function setZoom(editor: BlockEditor, zoom: number): void {
  const pane = elementOf(editor, '.pdb-canvas');
  if (!pane) return;
  const across = (pane.scrollLeft + pane.clientWidth / 2) / pane.scrollWidth;
  const down = (pane.scrollTop + pane.clientHeight / 2) / pane.scrollHeight;
  editor.state.zoom = clamp(zoom, LEAST_ZOOM, MOST_ZOOM);
  paintCanvas(editor);
  pane.scrollTo(
    across * pane.scrollWidth - pane.clientWidth / 2,
    down * pane.scrollHeight - pane.clientHeight / 2,
  );
}
