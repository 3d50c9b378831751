// The choices that a drawing is laid out with and keeps in its moves document: dead front, engine and layout mode.
import { storeChoices, storedChoices } from '../../drawing/compute.ts';
import { isEngine } from '../../moves/document.ts';
import { switchEdits } from '../../moves/engine-edits.ts';
import { edCall } from '../editor-calls.ts';
import { redraw } from '../redraw.ts';
import type { ShellState } from '../state.ts';

export function setDeadFront(S: ShellState, on: boolean): void {
  S.deadFront = on;
  storeChoices(S.moves, { dead_front: on });
  if (!on && S.tab === 'inside_cov') S.tab = 'inside';
  redraw(S);
}

export function setLayoutMode(S: ShellState, mode: string): void {
  S.layoutMode = mode;
  storeChoices(S.moves, { layout_mode: mode });
  redraw(S);
}

export function setEngine(S: ShellState, name: string): void {
  const engine = name === 'current' ? 'current' : 'new';
  if (engine === S.engine) return;
  switchEdits(S.moves, S.engine, engine);
  S.engine = engine;
  // Its steps hold the other engine's edits. The switch is undone by switching back.
  edCall(S, 'clearHistory');
  redraw(S);
}

/** A restored document may name other choices than the window has. The drawing must look now as it will reopen. */
export function adoptChoices(S: ShellState): void {
  const { layoutMode = S.layoutMode, deadFront = S.deadFront } = storedChoices(S.moves);
  const engine = isEngine(S.moves.engine) ? S.moves.engine : S.engine;
  if (engine === S.engine && layoutMode === S.layoutMode && deadFront === S.deadFront) return;
  Object.assign(S, { engine, layoutMode, deadFront });
  redraw(S);
}
