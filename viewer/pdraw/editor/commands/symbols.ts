// Adding a symbol of the library, where the user pressed for it or else in the middle of the view.
import type { Point } from '../../base/primitive.ts';
import { isObj } from '../../base/values.ts';
import type { AddedSymbol } from '../../moves/document.ts';
import { nextAddedPid } from '../../moves/numbering.ts';
import { mm } from '../../moves/stored-values.ts';
import type { ModelPoint } from '../contract.ts';
import { curView, editable, select } from '../selection.ts';
import type { Editor } from '../state.ts';
import { editView } from './elements.ts';
import { cornerFor } from './transform.ts';

/** How long the user may take in the symbol picker. */
const ADD_POINT_MS = 120_000;

/** Keeps a point for the symbol that is about to be picked. Null forgets it. */
export function rememberAddPoint({ S, x }: Editor, at: ModelPoint | null): void {
  x.addAt = at && { x: at.x, y: at.y, tab: S.tab, t: Date.now() };
}

function takeAddPoint({ S, x }: Editor): ModelPoint | null {
  const { addAt } = x;
  x.addAt = null;
  return addAt?.tab === S.tab && Date.now() - addAt.t < ADD_POINT_MS ? addAt : null;
}

export function addSymbol(editor: Editor, key: string, at?: ModelPoint | null): boolean {
  const { S } = editor;
  const [symbol, view] = [S.lib?.get(key), curView(editor)];
  if (!symbol || !view || !editable(editor)) return false;
  const remembered = takeAddPoint(editor);
  const point = isObj(at) ? at : remembered;
  const centre: Point = point ? [mm(point.x), mm(point.y)] : [view.w / 2, view.h / 2];
  const entry: AddedSymbol = {
    pid: nextAddedPid(S.moves, S.tab),
    sym: symbol.key,
    ...cornerFor(symbol, centre),
    w: symbol.w,
    h: symbol.h,
    rot: 0,
    mx: 0,
    my: 0,
    attrs: { TAG: '', NAME: '' },
    layer: symbol.kind === 'infra' ? 'infra' : 'dev',
    role: 'added',
  };
  const added = editView(editor, 'add', (moves) => (moves.added[S.tab] ??= []).push(entry));
  if (added) select(editor, [entry.pid]);
  return added;
}
