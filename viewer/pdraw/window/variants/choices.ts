// The choices that a drawing is laid out with and keeps in its moves document: dead front, engine and layout mode.
import { storeChoices, storedChoices } from '../../drawing/compute.ts';
import { type Engine, isEngine, type MovesDocument } from '../../moves/document.ts';
import { completeCopy } from '../../moves/loading.ts';
import { recordOf } from '../../moves/stored-values.ts';
import { edCall } from '../editor-calls.ts';
import { redraw } from '../redraw.ts';
import type { ShellState } from '../state.ts';

/** The fields of a moves document that are offsets from one engine's layout. */
const ENG_KEYS = ['items', 'added', 'removed', 'shapes', 'placed'] as const;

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

function editsOf(moves: MovesDocument) {
  return Object.fromEntries(ENG_KEYS.filter((key) => moves[key] != null).map((key) => [key, moves[key]]));
}

/** Puts the edits of one engine aside and takes out those kept for the other. */
function switchEdits(moves: MovesDocument, from: Engine, to: Engine): void {
  const { [to]: kept, ...others } = recordOf(moves.alt);
  const alt = { ...others, [from]: editsOf(moves) };
  const taken = editsOf(completeCopy(kept));
  if (!taken.placed) delete moves.placed;
  Object.assign(moves, taken, { alt, engine: to });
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
