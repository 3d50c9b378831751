// Carries the user's moves over to a panel whose lines have changed while it was open: by a write to Orvel, or by somebody
// else.
import { ltr } from '../../../kit/texts.ts';
import type { LayoutNote } from '../../base/layout.ts';
import type { ModelLine } from '../../base/model.ts';
import type { Dimensions } from '../../base/record.ts';
import { EN_T, mkT } from '../../base/texts.ts';
import { str } from '../../base/values.ts';
import { compute } from '../../drawing/compute.ts';
import { messageOf, NOT_MADE, refetchPanel } from '../../drawing/fetch.ts';
import { followTo, keepOverlaps } from '../../drawing/following.ts';
import { overOwnChange, partFollower, partKeys } from '../../moves/changed-panel.ts';
import { rekeyer, rekeyMoves } from '../../moves/rekey.ts';
import { busy } from '../busy.ts';
import { ed, edCall } from '../editor-calls.ts';
import { apply, computeDisc } from '../redraw.ts';
import type { PanelSnapshot, RekeyRequest, ShellState } from '../state.ts';
import { editTab } from '../status/foot.ts';
import { boxText } from '../status/items.ts';
import { closeConfirmWin } from './confirm.ts';
import { orvelCheck } from './gate.ts';
import { orvelPlaceFresh } from './placement.ts';

const REVEAL_MS = 1800;

/** Millimetres by which a box may differ and still be the same one. */
const SAME_BOX = 1;

export const snapshotOf = ({ auto, model }: ShellState): PanelSnapshot => ({
  auto,
  keys: partKeys({ auto, model }),
  lines: model.lines,
  encl: { ...auto.size },
});

const pricedText = (lines: ModelLine[]) =>
  lines.map(({ line_id, def_id, qty }) => [line_id, def_id, qty]).join(';');

/** The drawing shows these lines. */
export const showsLines = ({ model }: ShellState, lines: ModelLine[]) =>
  pricedText(model.lines) === pricedText(lines);

/** What the moves are offsets from: the panel before the write, in the engine and mode that the user may have chosen since. */
function baseOfMoves(S: ShellState): PanelSnapshot {
  const { pre } = S;
  return pre && !showsLines(S, pre.lines) && pre.auto.engine === S.auto.engine ? pre : snapshotOf(S);
}

/** The removals that the panel bears out: their line is gone, or its quantity fell. */
function borneOut(removed: RekeyRequest['removed'], before: ModelLine[], now: ModelLine[]) {
  return removed.filter(({ line_id }) => {
    const [was, is] = [before, now].map((lines) => lines.find((line) => line.line_id === line_id));
    return was && (is?.def_id !== was.def_id || is.qty < was.qty);
  });
}

export function boxChangeNote(was: Dimensions, now: Dimensions): LayoutNote | null {
  const differs = (side: keyof Dimensions) => Math.abs(was[side] - now[side]) > SAME_BOX;
  const changed = (was.w && now.w && (differs('w') || differs('h'))) || (was.d && now.d && differs('d'));
  if (!changed) return null;
  const text = 'Automatic mode chose another enclosure (%1 → %2) — check the layout or Re-layout.';
  const sizes = [was, now].map(boxText);
  const ar = mkT({ lang: 'ar' })(text, ...sizes.map(ltr));
  return { code: 'orvel_box_changed', sev: 'warn', en: EN_T(text, ...sizes), ar };
}

/** A drag under way ends, on the layout that it began on. */
function endDrag(S: ShellState): void {
  if (ed(S)) edCall(S, 'refresh');
}

/**
 * Lays out the panel that was just read, under the moves as they are now. It changes nothing when it throws. Answers what
 * is new, and the moves from before as text: undo brings them back, on the parts that are left.
 */
function relayUnderMoves(S: ShellState, { removed: asked, keep, at }: RekeyRequest) {
  const base = baseOfMoves(S);
  const next = { ...S, orvelNotes: [] as LayoutNote[] };
  compute(next);
  const removed = borneOut(asked, base.lines, next.model.lines);
  const { unitNow, lostIn } = overOwnChange(base.keys, next, removed);
  const follow = rekeyer(base.auto, next.auto, { unitNow });
  const before = JSON.stringify(follow(S.moves).moves);
  const { moves, fresh, dropped } = rekeyMoves(base.auto, next.auto, S.moves, {
    unitNow,
    pinAll: keep !== false,
  });
  const lostEdits = [...new Set([...S.lostEdits, ...lostIn(S.moves, dropped)])];
  const { rules, lib, model, auto, sld, orvelNotes } = next;
  const shown = orvelPlaceFresh({ auto, moves, orvelNotes }, fresh, at);
  const boxNote = boxChangeNote(base.encl, auto.size);
  if (boxNote) orvelNotes.push(boxNote);
  auto.notes = [...auto.notes, ...orvelNotes];
  edCall(S, 'followHistory', (document) => follow(document).moves);
  keepOverlaps(S, S.view?.views.inside.items ?? []);
  Object.assign(S, { rules, lib, model, auto, sld, moves, orvelNotes, lostEdits, hasFollowed: true });
  return { shown, before };
}

/** What Orvel has said of the panel: it made the change, it dropped what was not saved, or nothing certain. */
export type Verdict = 'changed' | 'dropped' | 'unknown';

function showChange(S: ShellState, request: RekeyRequest, verdict: Verdict): void {
  endDrag(S);
  const { shown, before } = relayUnderMoves(S, request);
  closeConfirmWin(S);
  S.data.stale = false;
  // The units are numbered anew: a selected id may name another part now.
  Object.assign(S, { keepStale: true, dirty: true, pre: null, sel: [] });
  if (verdict !== 'unknown') S.orvelPartial = null;
  // A half-done change that Orvel is told to save may have been dropped by a discard without an answer.
  const isMade = verdict === 'changed' && !(request.before && showsLines(S, request.before));
  if (isMade && request.summary) S.orvelChg = { summary: request.summary };
  const note = S.T('The Orvel change stays — undo only reverts the drawing.');
  // Without an editor, or without a change to undo, the moves are just applied.
  if (!edCall(S, 'pushStep', before, 'orvel', note)) apply(S);
  if (ed(S) && shown.length && editTab(S)) S.tab = shown[0].view;
  computeDisc(S);
  S.events.emit('drawingChanged');
  const pids = shown.map(({ pid }) => pid);
  if (pids.length) edCall(S, 'reveal', pids, REVEAL_MS);
}

/** The step after a write: reads the panel again and draws it. */
export async function orvelAfter(S: ShellState, request: RekeyRequest, verdict: Verdict): Promise<void> {
  const { current, data, symAns, auto } = S;
  Object.assign(S, { dsCache: {}, dsInflight: {}, orvelc: null });
  const progress = busy(S, S.T('Loading the panel…'));
  try {
    if (await refetchPanel(S)) showChange(S, request, verdict);
  } catch (failure) {
    // A record that could not be laid out must not be saved with the picture of the one before.
    if (S.auto === auto) Object.assign(S, { data, symAns });
    S.host.toast(messageOf(failure) || S.T(NOT_MADE), 'err');
  } finally {
    progress();
  }
  if (current()) void orvelCheck(S, true);
}

/** Lays out the panel that was just read, and lets the edits follow with every step of the history. */
function relayUnderFollowed(S: ShellState): void {
  endDrag(S);
  const next = { ...S };
  compute(next);
  const { rules, lib, model, auto, sld } = next;
  const before = partKeys(S);
  keepOverlaps(S, S.view?.views.inside.items ?? []);
  // The units may be numbered anew: a selected id may name another part now.
  if (!showsLines(S, model.lines)) {
    S.sel = [];
    // It asks about the lines from before.
    closeConfirmWin(S);
  }
  Object.assign(S, { rules, lib, model, auto, sld, dirty: true });
  const follow = partFollower(before, S);
  edCall(S, 'followHistory', (moves) => follow(moves).moves);
  followTo(S, before, follow);
  apply(S);
}

/**
 * Reads the panel again and lays it out. The edits follow their parts, which is no step of its own. False when the user
 * has gone on; rejects, with the drawing as it was, when the panel cannot be read.
 */
export async function followPanel(S: ShellState): Promise<boolean> {
  const { data, symAns, auto } = S;
  try {
    if (!(await refetchPanel(S))) return false;
    // The lines of a change in Orvel that is under way or half done are drawn by the step after it.
    if (S.pre) S.data = data;
    const { hasFollowed } = S;
    relayUnderFollowed(S);
    // The same lines are laid out as they were, and what the user put on each other is meant so.
    if (str(S.data.lines_hash) === str(data.lines_hash)) S.hasFollowed = hasFollowed;
  } catch (failure) {
    // A record that could not be laid out must not be saved with the picture of the one before.
    if (S.auto === auto) Object.assign(S, { data, symAns });
    throw failure;
  }
  S.data.stale = false;
  return true;
}
