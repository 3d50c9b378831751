// Copy, Paste and Duplicate. The clipboard is the page's own, in memory: a copy can be pasted into another panel.
import { boundsAround, plCorners, rectOf } from '../../base/frames.ts';
import type { Bounds, Placement } from '../../base/layout.ts';
import type { Point } from '../../base/primitive.ts';
import { clone, num, r2, str } from '../../base/values.ts';
import type { AddedSymbol, MovesDocument, ResolvedShape, Shape } from '../../moves/document.ts';
import { namesFrom, nextAddedPid } from '../../moves/numbering.ts';
import { translateShape } from '../../moves/operations.ts';
import { shapeBounds } from '../../moves/shapes.ts';
import { bit, entriesOf, mm } from '../../moves/stored-values.ts';
import type { ModelPoint } from '../contract.ts';
import { appendShapes, hasRoomForShapes } from '../new-shapes.ts';
import { editable, K, select, selectedItems, selectedShapes, shapeIn } from '../selection.ts';
import { type Editor, toast } from '../state.ts';
import { editView, isBusbarLine, unionOf } from './elements.ts';

/** Records as the document stores them. Nothing in it is locked or holds to a part. */
export interface Clipboard {
  shapes: Shape[];
  added: AddedSymbol[];
}

/** How far right and down a paste without a point lands, in millimetres. */
const PASTE_STEP = 10;

let CLIP: Clipboard = { shapes: [], added: [] };

const countOf = ({ shapes, added }: Clipboard) => shapes.length + added.length;
export const clipCount = () => countOf(CLIP);

/** An entry that names a stable key of its own must not share it with its copy. */
function unlockedCopy<T extends object>(record: T): T {
  const isKept = (field: string) => field !== 'lock' && field !== 'skey' && !field.startsWith('_');
  return Object.fromEntries(Object.entries(clone(record)).filter(([field]) => isKept(field))) as T;
}

function copyOfShape(editor: Editor, drawn: ResolvedShape): Shape {
  const copy = unlockedCopy(shapeIn(editor, editor.S.moves, drawn.id) ?? drawn);
  const freeEnd = ([x, y]: Point) => ({ x: r2(x), y: r2(y) });
  return drawn.t === 'dim' ? Object.assign(copy, { a: freeEnd(drawn._p1), b: freeEnd(drawn._p2) }) : copy;
}

function barAsSymbol(bar: Placement): AddedSymbol {
  const { pid, sym, layer, ph } = bar;
  const geometry = { ...rectOf(bar), rot: num(bar.rot), mx: bit(bar.mx), my: bit(bar.my) };
  return { pid, sym, ...geometry, attrs: {}, layer: layer || 'annot', role: 'added', ...(ph && { ph }) };
}

/** Takes shapes, added symbols and busbar lines. False, with the clipboard as it was, when none is selected. */
export function copySel(editor: Editor): boolean {
  const { moves, tab } = editor.S;
  const parts = selectedItems(editor);
  const entries = new Map(entriesOf(moves.added, tab).map((entry) => [str(entry.pid), entry]));
  const symbols = parts.flatMap((pl) => (pl.added && entries.get(pl.pid)) || []);
  const copied = {
    shapes: selectedShapes(editor).map((shape) => copyOfShape(editor, shape)),
    added: [...symbols.map(unlockedCopy), ...parts.filter(isBusbarLine).map(barAsSymbol)],
  };
  if (!countOf(copied)) return false;
  CLIP = copied;
  toast(editor, editor.T('Copied %1 shape(s).', clipCount()), 'ok');
  return true;
}

function clipBounds(editor: Editor, { shapes, added }: Clipboard): Bounds | null {
  return unionOf([
    ...shapes.map((shape) => shapeBounds(shape, K(editor))),
    ...added.map((entry) => boundsAround(plCorners(entry))),
  ]);
}

function appendSymbols(moves: MovesDocument, viewName: string, symbols: AddedSymbol[]): void {
  const pids = namesFrom(nextAddedPid(moves, viewName), symbols.length);
  for (const [i, symbol] of symbols.entries()) symbol.pid = pids[i];
  moves.added[viewName] = (moves.added[viewName] ?? []).concat(symbols);
}

/** With a point, the top-left corner of the copies lands on it. Without one, each paste lands a step further. */
export function paste(editor: Editor, at?: ModelPoint | null): boolean {
  const bounds = clipBounds(editor, CLIP);
  if (!bounds || !editable(editor) || !hasRoomForShapes(editor, CLIP.shapes.length)) return false;
  const [dx, dy] = at ? [r2(mm(at.x) - bounds.x0), r2(mm(at.y) - bounds.y0)] : [PASTE_STEP, PASTE_STEP];
  const shapes = clone(CLIP.shapes).map((shape) => translateShape(shape, dx, dy));
  const added = clone(CLIP.added).map((entry) => ({
    ...entry,
    x: r2(mm(entry.x) + dx),
    y: r2(mm(entry.y) + dy),
  }));
  const pasted = editView(editor, 'paste', (moves) => {
    appendShapes(editor, moves, shapes);
    appendSymbols(moves, editor.S.tab, added);
  });
  if (!pasted) return false;
  if (!at) CLIP = clone({ shapes, added });
  select(editor, [...shapes.map(({ id }) => id), ...added.map(({ pid }) => pid)]);
  return true;
}

export const duplicate = (editor: Editor) => copySel(editor) && paste(editor);
