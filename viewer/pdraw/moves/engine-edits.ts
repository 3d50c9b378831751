// The edits that a document keeps for the engine that is not in use: they are offsets from another layout.
import type { Engine, MovesDocument } from './document.ts';
import { completeCopy } from './loading.ts';
import { recordOf } from './stored-values.ts';

/** The fields of a moves document that are offsets from one engine's layout. */
const ENG_KEYS = ['items', 'added', 'removed', 'shapes', 'placed'] as const;

function editsOf(moves: MovesDocument) {
  return Object.fromEntries(ENG_KEYS.filter((key) => moves[key] != null).map((key) => [key, moves[key]]));
}

/** Puts the edits of one engine aside and takes out those kept for the other. */
export function switchEdits(moves: MovesDocument, from: Engine, to: Engine): void {
  const { [to]: kept, ...others } = recordOf(moves.alt);
  const alt = { ...others, [from]: editsOf(moves) };
  const taken = editsOf(completeCopy(kept));
  if (!taken.placed) delete moves.placed;
  Object.assign(moves, taken, { alt, engine: to });
}
