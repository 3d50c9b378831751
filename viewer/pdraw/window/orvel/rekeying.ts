// Carries the user's moves over to a panel whose lines have changed: after a write to Orvel, and for "Keep my moves"
// on a drawing that was saved before somebody changed the panel.
import { ltr } from '../../../kit/texts.ts';
import { serverRead } from '../../base/host.ts';
import type { LayoutNote } from '../../base/layout.ts';
import type { ModelLine } from '../../base/model.ts';
import type { Dimensions } from '../../base/record.ts';
import { EN_T, errText, mkT } from '../../base/texts.ts';
import { isObj, yes } from '../../base/values.ts';
import { compute } from '../../drawing/compute.ts';
import { messageOf, NOT_MADE, refetchPanel } from '../../drawing/fetch.ts';
import type { DrawingRecord } from '../../drawing/record.ts';
import { openedDrawing } from '../../drawing/slots.ts';
import { migrateMoves } from '../../moves/apply-moves.ts';
import { type FollowedMoves, followFromSaved, followParts } from '../../moves/changed-panel.ts';
import type { MovesDocument } from '../../moves/document.ts';
import type { HasViews } from '../../moves/key-index.ts';
import { engineOf, hasEdits, loadMoves } from '../../moves/loading.ts';
import { rekeyMoves } from '../../moves/rekey.ts';
import { recordOf } from '../../moves/stored-values.ts';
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

const NOT_READ = 'The saved drawing could not be read. Nothing was changed.';

/** Millimetres by which a box may differ and still be the same one. */
const SAME_BOX = 1;

export const snapshotOf = ({ auto, model }: ShellState): PanelSnapshot => ({
  auto,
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

/** The moves as text, for an undo step. A drag under way ends first, on the layout that it began on. */
function movesAtRest(S: ShellState): string {
  if (ed(S)) edCall(S, 'refresh');
  return JSON.stringify(S.moves);
}

/** One undo step for the moves that the window replaced; where there is none to record, they are just applied. */
function edPushStep(S: ShellState, before: string, kind: string, note?: string): void {
  if (!edCall(S, 'pushStep', before, kind, note)) apply(S);
}

/** Lays out the panel that was just read, under the moves as they are now. It changes nothing when it throws. */
function relayUnderMoves(S: ShellState, { removed, keep, at }: RekeyRequest) {
  const base = baseOfMoves(S);
  const next = { ...S, orvelNotes: [] as LayoutNote[] };
  compute(next);
  const { moves, fresh } = rekeyMoves(base.auto, next.auto, S.moves, {
    removed: borneOut(removed, base.lines, next.model.lines),
    pinAll: keep !== false,
  });
  const { rules, lib, model, auto, sld, orvelNotes } = next;
  const shown = orvelPlaceFresh({ auto, moves, orvelNotes }, fresh, at);
  const boxNote = boxChangeNote(base.encl, auto.size);
  if (boxNote) orvelNotes.push(boxNote);
  auto.notes = [...auto.notes, ...orvelNotes];
  Object.assign(S, { rules, lib, model, auto, sld, moves, orvelNotes });
  return shown;
}

/** What Orvel has said of the panel: it made the change, it dropped what was not saved, or nothing certain. */
export type Verdict = 'changed' | 'dropped' | 'unknown';

function showChange(S: ShellState, request: RekeyRequest, verdict: Verdict): void {
  const before = movesAtRest(S);
  const shown = relayUnderMoves(S, request);
  closeConfirmWin(S);
  S.data.stale = false;
  // The units are numbered anew: a selected id may name another part now.
  Object.assign(S, { keepStale: true, movesFollowed: true, dirty: true, pre: null, sel: [] });
  if (verdict !== 'unknown') S.orvelPartial = null;
  // A half-done change that Orvel is told to save may have been dropped by a discard without an answer.
  const isMade = verdict === 'changed' && !(request.before && showsLines(S, request.before));
  if (isMade && request.summary) S.orvelChg = { summary: request.summary };
  edPushStep(S, before, 'orvel', S.T('The Orvel change stays — undo only reverts the drawing.'));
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

/** A saved drawing that the moves still fit: its placements, and the moves as they were opened. */
interface SavedDrawing {
  layout: HasViews;
  opened: MovesDocument | null;
}

/** The saved drawing's placements, as a layout. */
function savedLayout(drawing?: DrawingRecord): HasViews | null {
  const { views } = recordOf(drawing?.scene);
  if (!isObj(views)) return null;
  const viewOf = (items: unknown) => ({ items: Array.isArray(items) ? items : [] });
  return { views: { front: viewOf(views.front), inside: viewOf(views.inside) } } as HasViews;
}

function openedMoves(S: ShellState): MovesDocument | null {
  const drawing = openedDrawing(S);
  if (!isObj(drawing?.moves)) return null;
  return { ...migrateMoves(loadMoves(drawing.moves, S.auto)), engine: engineOf(drawing, S.rules) };
}

/** Null when there are no edits to carry over. Rejects when the server does not give the drawing. */
async function readSaved(S: ShellState): Promise<SavedDrawing | null> {
  const documents = [S.moves, ...Object.values(recordOf(S.moves.alt))];
  if (!S.drawingId || S.asNew || !documents.some(hasEdits)) return null;
  const opened = openedMoves(S);
  const query = { drawing_id: S.drawingId, scene: 1 } as const;
  const answer = await serverRead(S.host, '/paneldraw/drawing', query).catch(() => null);
  const layout = answer?.ok ? savedLayout(answer.drawing) : null;
  if (!layout) throw new Error(errText(S.host, answer, S.T(NOT_READ)));
  return { layout, opened };
}

/** Carries the moves over from the saved drawing, unless that was done while it was read. */
function followSaved(S: ShellState, saved: SavedDrawing | null): FollowedMoves {
  if (!saved || S.movesFollowed) return { moves: S.moves, lost: [] };
  return followFromSaved(saved.layout, S.auto, S.moves, saved.opened);
}

function noteLost(S: ShellState, ...steps: FollowedMoves[]): void {
  S.lostEdits = [...new Set([...S.lostEdits, ...steps.flatMap(({ lost }) => lost)])];
}

/** "Keep my moves": the edits follow their parts from the saved drawing to the panel as it is now. */
export async function keepStaleRekey(S: ShellState): Promise<void> {
  const { current } = S;
  S.keepStale = true;
  S.events.emit('statusChanged');
  if (S.movesFollowed) return;
  // Until the edits follow their parts, a save would store them on others.
  const progress = busy(S, S.T('Loading the panel…'));
  try {
    const saved = await readSaved(S);
    if (!current()) return;
    const before = movesAtRest(S);
    const followed = followSaved(S, saved);
    S.movesFollowed = true;
    if (JSON.stringify(followed.moves) === before) return;
    Object.assign(S, { moves: followed.moves, dirty: true });
    noteLost(S, followed);
    edPushStep(S, before, 'rekey');
    S.events.emit('drawingChanged');
  } catch (failure) {
    if (!current()) return;
    S.keepStale = false;
    S.host.toast(messageOf(failure), 'err');
    S.events.emit('statusChanged');
  } finally {
    progress();
  }
}

/** Lays out the panel that was just read. It changes nothing when it throws. */
function relayUnderFollowed(S: ShellState, saved: SavedDrawing | null): void {
  const before = movesAtRest(S);
  const next = { ...S };
  compute(next);
  const { rules, lib, model, auto, sld } = next;
  // The step after a write in Orvel carries the moves over itself, from the panel before the write.
  if (!S.pre) {
    const toDrawn = followSaved(S, saved);
    const toNext = followParts(S.auto, auto, toDrawn.moves);
    Object.assign(S, { moves: toNext.moves, movesFollowed: true });
    noteLost(S, toDrawn, toNext);
  }
  // The units may be numbered anew: a selected id may name another part now.
  if (!showsLines(S, model.lines)) {
    S.sel = [];
    // It asks about the lines from before.
    closeConfirmWin(S);
  }
  Object.assign(S, { rules, lib, model, auto, sld, dirty: true });
  edPushStep(S, before, 'rekey');
}

/**
 * Reads the panel again and lays it out. The edits follow their parts, as one undo step. False when the user has gone on;
 * rejects, with the drawing as it was, when the panel or the saved drawing cannot be read.
 */
export async function followPanel(S: ShellState): Promise<boolean> {
  const { current } = S;
  const saved = yes(S.data.stale) && !S.movesFollowed ? await readSaved(S) : null;
  if (!current()) return false;
  const { data, symAns, auto } = S;
  try {
    if (!(await refetchPanel(S))) return false;
    relayUnderFollowed(S, saved);
  } catch (failure) {
    // A record that could not be laid out must not be saved with the picture of the one before.
    if (S.auto === auto) Object.assign(S, { data, symAns });
    throw failure;
  }
  S.data.stale = false;
  return true;
}
