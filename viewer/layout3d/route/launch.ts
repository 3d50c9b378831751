// Starts route mode when another screen opened the page to show the routes of wires.

import { el } from '../base/elements.ts';
import { texts } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { S } from '../state.ts';

/** The page is done with a new model after this long, ms. */
const SETTLE = 60;

/** Starts route mode when the panel of the wires stands on the stage and none is alive. */
function routeOn(): void {
  const { view, cur, routeCfg } = S;
  if (S.routeC?.alive()) return;
  // One whose view was lost hears of no new model: its card would stay over any other panel.
  S.routeC?.stop();
  if (!window.VaroRoute3d || !routeCfg || !view?.model || cur?.exportId !== Number(routeCfg.exportId)) return;
  S.routeC = window.VaroRoute3d.open({
    S,
    cfg: routeCfg,
    bridge: window.VaroBridge,
    toast,
    stage: el('stage'),
    aside: toolStrip,
    lang: texts.language,
    leave: () => window.VaroBridge.close(),
  });
}

/** The strip of the stage that the tool column takes, with the room between. */
function toolStrip(): number {
  const tools = el('tools').getBoundingClientRect();
  const stage = el('stage').getBoundingClientRect();
  if (!tools.width) return 0;
  return texts.language === 'ar' ? stage.left - tools.right - 8 : stage.right - tools.left + 8;
}

/** Shows the routes on a new model, once the page has settled around it. */
export function routeSoon(): void {
  if (S.routeCfg) setTimeout(routeOn, SETTLE);
}

/** For taps on the model: true when route mode lists a duct's wires. */
export const routeTap = (x: number, y: number): boolean => S.routeC?.tap(x, y) ?? false;

/** For Back: closes the list of a duct's wires. False when none is open. */
export const routeBack = (): boolean => S.routeC?.back() ?? false;
