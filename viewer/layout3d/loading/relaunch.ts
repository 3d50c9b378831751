import { loadList } from '../exports/load.ts';
import { panelById } from '../exports/lookup.ts';
import { S } from '../state.ts';
import { build, showPanel } from './panel.ts';
import { freshCanvas } from './view.ts';

/** Makes the view anew after its graphics context was lost, from the model's bytes where they are still at hand. */
export async function relaunch(): Promise<void> {
  const { cur, panelId } = S;
  const panel = panelById(panelId);
  S.view?.dispose();
  S.view = null;
  S.cur = null;
  freshCanvas();
  if (cur && panel && cur.exportId === panelId) await build(++S.loadSeq, cur.ab, panel, cur.sha);
  else if (panel) await showPanel(panelId);
  else await loadList(false);
}
