// Opening a saved drawing: its working document, its drawn layout, and the engine that it is laid out with.
import type { Rules } from '../base/rules.ts';
import { int, isObj, r2 } from '../base/values.ts';
import { AUTO_DIMS, applyAutoDims } from '../layout/dimensions.ts';
import { applyMovesV2, migrateMoves } from './apply-moves.ts';
import { type DrawnLayout, type Engine, emptyDocument, isEngine, type MovesDocument } from './document.ts';
import { changesPart } from './item-edits.ts';
import type { HasViews } from './key-index.ts';
import { entryOf, mm, objectsIn, recordOf, storedCopy } from './stored-values.ts';

/** The key of a starter's door device; the group is its block. */
const STARTER_DEVICE = /^(fr:st:.+:)[a-z]+$/;

/** From this revision on, offsets of starter door devices count from blocks that are centred on their door leaf. */
const CENTRED_BLOCKS = 2;

/** The document of a new drawing. */
export function emptyMoves(): MovesDocument {
  return { ...emptyDocument(), auto_dims: { ...AUTO_DIMS } };
}

/** Whether a document of either version changes the drawing. Locks, switches, options and the stash do not count. */
export function hasEdits(moves: unknown): boolean {
  const { items, pos, placed, added, shapes, removed } = recordOf(moves);
  const entries = (table: unknown) => Object.values(recordOf(table)).filter(isObj);
  const lists = [...Object.values(recordOf(added)), ...Object.values(recordOf(shapes))];
  return (
    entries(items).some(changesPart) ||
    entries(pos).some(({ dx, dy }) => mm(dx) || mm(dy)) ||
    entries(placed).length > 0 ||
    lists.some((list) => objectsIn(list as unknown[]).length > 0) ||
    (Array.isArray(removed) && removed.length > 0)
  );
}

/** A copy in which each field that is missing or of the wrong kind is that of a new document. */
export function completeCopy(stored: unknown): MovesDocument {
  const moves = storedCopy(recordOf(stored));
  for (const [field, empty] of Object.entries(emptyMoves())) {
    const fits = Array.isArray(empty) ? Array.isArray(moves[field]) : isObj(empty) && isObj(moves[field]);
    if (!fits) moves[field] = empty;
  }
  return moves as unknown as MovesDocument;
}

/** Once for each document: a starter door device that was moved before the blocks were centred stays where it was. */
function stRebase(moves: MovesDocument, auto?: HasViews | null): MovesDocument {
  const front = (moves.view_opts.front = entryOf(moves.view_opts, 'front') ?? {});
  if (int(front.st_rev) >= CENTRED_BLOCKS) return moves;
  for (const [skey, edit] of Object.entries(moves.items)) {
    const block = STARTER_DEVICE.exec(skey)?.[1];
    const shift = block && entryOf(auto?.views?.front?.st_was, block);
    if (!shift || !isObj(edit) || (edit.dx == null && edit.dy == null)) continue;
    edit.dx = r2(mm(edit.dx) - mm(shift.dx));
    if (mm(shift.dy)) edit.dy = r2(mm(edit.dy) - mm(shift.dy));
  }
  front.st_rev = CENTRED_BLOCKS;
  return moves;
}

/** The working document for a drawing's stored moves, which may be of any age or missing. */
export function loadMoves(stored: unknown, auto?: HasViews | null): MovesDocument {
  if (isObj(stored) && int(stored.v) !== 2) return migrateMoves(stored, auto);
  return stRebase(completeCopy(stored), auto);
}

/** The drawn layout for a window without an editor, and for the headless save. */
export function applyAll<L extends HasViews>(auto: L, moves?: unknown): DrawnLayout<L> {
  const stored = recordOf(moves);
  const drawn = applyMovesV2(auto, int(stored.v) === 2 ? { ...stored, v: 2 } : stored);
  return applyAutoDims(drawn, stored.auto_dims);
}

/** The drawing's own choice; else the engine that its hand edits are offsets from; else that of the rules. */
export function engineOf(
  drawing: { moves?: unknown } | null | undefined,
  rules?: Pick<Rules, 'sheet'>,
): Engine {
  const { engine } = recordOf(drawing?.moves);
  if (isEngine(engine)) return engine;
  return hasEdits(drawing?.moves) || rules?.sheet?.engine === 'current' ? 'current' : 'new';
}
