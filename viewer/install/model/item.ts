// Shows the current item and the installed ones in the loaded model.
import { log } from '../base/app.ts';
import { d3Visible } from '../base/elements.ts';
import { toast } from '../base/notices.ts';
import { t } from '../base/texts.ts';
import { cur, surfOf } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { d3Bar } from './bar.ts';
import { D3 } from './state.ts';
import type { ItemView } from './view.ts';

export const wordsOf = (failure: unknown): string =>
  failure instanceof Error ? failure.message : String(failure);

/** Runs work on the view when it holds this panel's model. The pane never stops the screen: a failure is only logged. */
export function withView(what: string, work: (view: ItemView) => void): void {
  if (!D3.V || !D3.ready || D3.exportId !== F.exportId) return;
  try {
    work(D3.V);
  } catch (failure) {
    log(`3D ${what}: ${wordsOf(failure)}`);
  }
}

function nodesOf(wanted: (row: InstallRow) => unknown): Set<string> {
  const ids = new Set<string>();
  for (const row of F.rows) if (row.nodes && wanted(row)) for (const id of row.nodes) ids.add(id);
  return ids;
}

/** The node ids of the installed items. The current item stays orange when it is one of them. */
function doneIds(current: ReadonlySet<string>): Set<string> {
  const ids = nodesOf((row) => row.d);
  for (const id of current) ids.delete(id);
  return ids;
}

/** Answers whether the installed nodes have changed. */
function takeDone(): boolean {
  const before = D3.doneSig;
  D3.done = doneIds(D3.cur);
  D3.doneSig = [...D3.done].join();
  return D3.doneSig !== before;
}

/** Paints the current item. The camera stays where the user turned it until the surface, or its side, is another one. */
export function d3Item(): void {
  const row = cur();
  if (!row) return;
  withView('item', (view) => {
    const surface = surfOf(row);
    const key = (row.sf ?? '') + (surface?.type === 'door' && F.inside ? 'i' : '');
    const otherItem = row.k !== D3.lastK;
    D3.lastK = row.k;
    if (key !== D3.frameSf) {
      D3.frameSf = null;
      D3.doors = surface?.type !== 'plate';
    }
    // Out of sight a step costs nothing; the pane catches up when it is shown, and then knows its size.
    if (!d3Visible()) return;

    D3.cur = new Set(row.nodes?.filter((id) => view.objs.has(id)));
    D3.same = nodesOf((other) => other !== row && other.sf === row.sf);
    if (surface?.obj) D3.same.add(surface.obj);
    takeDone();
    view.paint();
    if (D3.frameSf === null) {
      D3.frameSf = key;
      view.frame(surfaceBox(view, surface?.obj), surface?.type ?? 'inside', F.inside);
    }
    if (otherItem && D3.cur.size === 0) toast(t('This item is not in the 3D.'), 'warn');
    d3Bar();
  });
}

/** The box of the surface's own node, else of the items on it, else of the whole model. */
function surfaceBox(view: ItemView, node = '') {
  for (const ids of [[node], [...D3.same, ...D3.cur]]) {
    const box = view.boxOfParts(ids);
    if (!box.isEmpty()) return box;
  }
  return view.boxOfParts();
}

/** Recolours the installed items; the camera and the current item stay. */
export function d3Done(): void {
  withView('done', (view) => {
    if (d3Visible() && takeDone()) view.paint();
  });
}
