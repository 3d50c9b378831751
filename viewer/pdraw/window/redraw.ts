// What follows a new automatic layout: the moves are applied to it, and it is compared with the saved drawing.
import { unlessItThrows } from '../base/host.ts';
import { compute } from '../drawing/compute.ts';
import { discrepancies } from '../drawing/discrepancies.ts';
import { nowFacts } from '../drawing/facts.ts';
import { openedDrawing } from '../drawing/slots.ts';
import { applyAll } from '../moves/loading.ts';
import { ed, edCall } from './editor-calls.ts';
import type { ShellState } from './state.ts';

/** Lays the moves over the automatic layout: by the editor, or by the window when it has none. No undo step. */
export function apply(S: ShellState): void {
  if (ed(S)) edCall(S, 'refresh');
  else S.view = applyAll(S.auto, S.moves);
}

export function computeDisc(S: ShellState): void {
  const drawing = openedDrawing(S);
  const known = { encl: S.explain?.encl, labels: S.vkLabels };
  const found =
    drawing &&
    unlessItThrows(() => discrepancies(drawing, nowFacts(S.model, S.auto, S.data, S.rules, known)));
  // The notice that the panel changed says so already.
  S.disc = (found ?? []).filter(({ code }) => !(S.data.stale && code === 'lines_changed'));
}

/** Lays the panel in hand out again after a choice, under the user's moves. The drawing is then unsaved. */
export function redraw(S: ShellState): void {
  compute(S);
  S.dirty = true;
  edCall(S, 'markDirty');
  apply(S);
  computeDisc(S);
  S.events.emit('drawingChanged');
}
