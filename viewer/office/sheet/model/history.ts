// The steps that can be undone or redone and the log of moved lines, and how both give way to other people's moves.
import type { GridCell, LineMove, Range } from '../../../codoc/grid.ts';
import { eachCell } from './cells.ts';
import type { BookEdit } from './edits.ts';
import { shiftOver, type Tabs } from './following.ts';
import { movedConfig, movedFrozen, movedLinks, movedPlace, movedRange } from './moves.ts';
import { movedNames, type Rewrite, rewrittenNames } from './names.ts';
import { rangeOf, union } from './ranges.ts';

/** Where a step happened, to be shown when it is undone or redone. */
export interface Place {
  sheet: string;
  range: Range | null;
}

export interface Step {
  /** What undoes it, or in the redo list what does it again. */
  edits: BookEdit[];
  place: Place | null;
}

/**
 * Puts the edits that take one edit back before those that take back the earlier ones. Settings that those restore
 * anyway are not kept a second time: deleting filtered rows would keep a copy of all borders for each gap.
 */
export function prepend(back: BookEdit[], inverse: readonly BookEdit[]): void {
  const lean = inverse.flatMap((edit): BookEdit[] => {
    if (edit.kind !== 'settings') return [edit];
    const rest = { ...edit };
    for (const later of back) {
      if (later.kind !== 'settings' || later.sheet !== edit.sheet) continue;
      if (later.config) delete rest.config;
      if (later.hyperlink) delete rest.hyperlink;
    }
    return rest.config || rest.hyperlink || rest.frozen !== undefined ? [rest] : [];
  });
  back.unshift(...lean);
}

/** The first edit tells the place. */
export function placeOf([edit]: readonly BookEdit[]): Place | null {
  if (!edit || edit.kind === 'names') return null;
  const cells = edit.kind === 'cells' ? edit.cells.map(({ r, c }) => rangeOf(r, c)) : [];
  return { sheet: edit.sheet, range: cells.length > 0 ? cells.reduce(union) : null };
}

const sameLines = (a: LineMove, b: LineMove) => a.sheet === b.sheet && a.d === b.d;
const endOf = ({ at, n }: LineMove) => at + Math.max(-n, 0);

/** Two moves made for the same state, each as it reads after the other. Null when one cuts into the other. */
function crossed<Move extends LineMove>(a: Move, b: LineMove): [Move, LineMove] | null {
  if (!sameLines(a, b)) return [a, b];
  if (endOf(b) <= a.at) return [{ ...a, at: a.at + b.n }, b];
  if (endOf(a) <= b.at) return [a, { ...b, at: b.at + a.n }];
  return null;
}

/** The log without the latest move that `undoing` takes back. Moves made since are told as if it had never been. */
export function logAfterUndo(log: readonly LineMove[], undoing: LineMove): LineMove[] {
  const later: LineMove[] = [];
  let back = undoing;
  for (let i = log.length - 1; i >= 0; i--) {
    const entry = log[i];
    if (sameLines(entry, back) && entry.at === back.at && entry.n === -back.n)
      return [...log.slice(0, i), ...later];
    const both = crossed(back, { ...entry, n: -entry.n });
    if (!both) break;
    back = both[0];
    later.unshift({ ...both[1], n: entry.n });
  }
  return [...log, undoing];
}

function rewrittenCell(cell: GridCell, home: string, rewrite: Rewrite): GridCell {
  return cell.f ? { ...cell, f: rewrite(cell.f, home) } : cell;
}

/** Nobody else rewrites the formulas that only the history holds. */
function movedEdit(edit: BookEdit, move: LineMove, rewrite: Rewrite): BookEdit {
  if (edit.kind === 'names') return { ...edit, names: movedNames(rewrittenNames(edit.names, rewrite), move) };
  const here = edit.sheet === move.sheet;
  if (edit.kind === 'cells') {
    const cells = edit.cells.flatMap(({ r, c, v }) => {
      const place = here ? movedPlace(r, c, move) : [r, c];
      return place ? [{ r: place[0], c: place[1], v: v && rewrittenCell(v, edit.sheet, rewrite) }] : [];
    });
    return { ...edit, cells };
  }
  if (edit.kind === 'add') {
    const celldata: { r: number; c: number; v: GridCell }[] = [];
    eachCell(edit.record, (cell, r, c) =>
      celldata.push({ r, c, v: rewrittenCell(cell, edit.sheet, rewrite) }),
    );
    return { ...edit, record: { ...edit.record, data: [], celldata } };
  }
  if (edit.kind !== 'settings' || !here) return edit;
  return {
    ...edit,
    config: edit.config && movedConfig(edit.config, move),
    hyperlink: edit.hyperlink && movedLinks(edit.hyperlink, move),
    frozen: edit.frozen && movedFrozen(edit.frozen, move),
  };
}

/**
 * A list of steps (the next one last) after somebody else moved lines. A step whose own lines that move cuts into
 * cannot be told any more: it goes, with all behind it.
 */
export function stepsAfter(steps: readonly Step[], peerMove: LineMove, tabsNow: Tabs): Step[] {
  const tabs = new Map(tabsNow);
  const kept: Step[] = [];
  let move = peerMove;
  for (const step of [...steps].reverse()) {
    const { place } = step;
    const range = place?.range && place.sheet === move.sheet ? movedRange(place.range, move) : place?.range;
    const edits: BookEdit[] = [];
    for (const edit of step.edits) {
      if (edit.kind === 'tab') tabs.set(edit.sheet, edit.name);
      if (edit.kind !== 'lines') {
        edits.push(movedEdit(edit, move, shiftOver([move], tabs)));
        continue;
      }
      const both = crossed(edit, move);
      if (!both) return kept;
      edits.push(both[0]);
      move = both[1];
    }
    kept.unshift({ edits, place: place && { ...place, range: range ?? null } });
  }
  return kept;
}
