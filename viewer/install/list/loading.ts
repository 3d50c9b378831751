// Reading the project's panels and the current panel's items, and keeping them fresh by revision.

import { numberOf } from '../../kit/json-values.ts';
import { latest } from '../../kit/latest.ts';
import type { PanelsAnswer } from '../../workshop/record.ts';
import { nextSequence } from '../../workshop/sequence.ts';
import type { ItemsAnswer } from '../actions.ts';
import { call } from '../base/app.ts';
import { tagOf } from '../base/names.ts';
import { toast } from '../base/notices.ts';
import { errOf, t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { F } from '../state.ts';
import { readCopies, readCounts, readPanels, readPlates, readRows, readSurfaces } from './answers.ts';
import { loadDet, voidDetailReads } from './details.ts';
import { noteWaiting, refreshPending, settleWaiting, wasNotAccepted } from './offline-taps.ts';
import { newerThan, platesNewerThan, withStateOf, writeRow } from './row-versions.ts';
import { cur, isMine, panelOf, pname, recount, setRow, setRows, stopOn, takeCounts } from './rows.ts';
import { repaintState, show } from './stepping.ts';

/** Each `start` voids what was asked before it, also when it comes back to the same panel. */
const openings = latest();
let isOpen = () => false;
interface Place {
  loc: string;
  k: string;
  /** The names of the panel that was asked for, and of the item that the user had open there. */
  known?: { panel: string; item?: string };
}
/** What the last reading of the rows was to open: for Try again, and to tell when it is not there. */
let wanted: Place = { loc: '', k: '' };
/** The submittal and the 3D run that the last `panels` answer named. */
let source = '';

/** One poll at a time; a forced one that came meanwhile follows it. */
let polling = false;
let pollAgain = false;
/** The next poll reads all rows: a refusal changes nothing on the server, so no list of changes tells of it. */
let wholeDue = false;

/** Reads the project again and opens that panel at that item. Either may be empty. */
export const start = (loc: string, k: string): Promise<void> =>
  openPlace({ loc, k, known: loc ? { panel: pname(loc) } : undefined });

async function openPlace(place: Place): Promise<void> {
  const { loc } = place;
  const current = (isOpen = openings.begin());
  wanted = place;
  polling = pollAgain = false;
  setRows([]);
  Object.assign(F, { loaded: false, failure: null, rev: 0, lastSf: '', drawnKey: '', plates: null });
  for (const map of [F.twin, F.det, F.ppSel]) map.clear();
  voidDetailReads();
  emit('jumping');
  show();

  if (!(await loadPanels(current))) return;
  const panel = panelOf(loc) ?? F.panels.find(({ complete }) => !complete) ?? F.panels[0];
  if (!panel) return fail(t('This project has no 3D layout yet — ask EPLAN for the 3D first.'), false);
  Object.assign(F, { loc: panel.loc, panel: { ...panel }, exportId: panel.export_id, approx: panel.approx });
  emit('panelChosen');
  await Promise.all([loadRows(current), refreshPending()]);
}

/** Where the user is. Until they have read that this is gone, it is where they were. */
function placeNow(): Place {
  const row = cur();
  if (!F.loaded || F.gone) return wanted;
  return { loc: F.loc, k: row?.k ?? '', known: { panel: pname(F.loc), item: row ? tagOf(row) : undefined } };
}

/** Starts again at the current item, or at the one that failed to open. */
export const restart = (): Promise<void> => openPlace(placeNow());

/** The workshop reads another submittal or 3D run from now on. */
export function switchSource(): Promise<void> {
  forgetSource();
  return restart();
}

function forgetSource() {
  source = '';
  F.aid = 0;
  emit('sourceChanged');
}

function fail(text: string, retry = true) {
  F.failure = { text, retry };
  repaintState();
}

const sourceOf = ({ submittal, src }: PanelsAnswer) =>
  `${numberOf(submittal?.archiver_id)}|${src?.run?.at ?? ''}`;

/** Answers whether the caller can go on. When a poll finds another source, the screen starts again instead. */
async function loadPanels(current: () => boolean, bg: 0 | 1 = 0): Promise<boolean> {
  const answer = await call('panels', { bg });
  if (!current()) return false;
  if (!answer.ok) {
    if (!bg) fail(errOf(answer, 'Could not load.'));
    return false;
  }
  const panels = readPanels(answer.panels);
  const otherSource = source !== '' && source !== sourceOf(answer);
  if (
    F.loaded &&
    (otherSource || panels.find(({ loc }) => loc === F.loc)?.export_id !== F.panel?.export_id)
  ) {
    void switchSource();
    return false;
  }
  if (otherSource) forgetSource();
  source = sourceOf(answer);
  F.aid = numberOf(answer.submittal?.archiver_id) || F.aid;
  F.panels = panels;
  F.copies = readCopies(answer.copies);
  for (const panel of panels) takeCounts(panel.loc, panel);
  recount();
  emit('panelsLoaded', answer.src ?? null);
  return true;
}

/** Reads all rows. The item that is current when they come stays. */
async function loadRows(current: () => boolean): Promise<void> {
  const asked = nextSequence();
  const answer = await call('items', { loc: F.loc });
  if (!current()) return;
  if (!answer.ok) return fail(errOf(answer, 'Could not load.'));
  takeAllRows(answer, asked);
  F.lastSf = F.drawnKey = '';
  emit('rowsLoaded');
  show();
}

/** Replaces all rows, and lays the taps over them that the answer cannot know of. */
function takeAllRows(answer: ItemsAnswer, asked: number) {
  wanted = placeNow();
  const given = readRows(answer.rows);
  const newer = newerThan(asked);
  settleWaiting(F.loc, given, newer);
  setRows(given.map((row) => withStateOf(row, newer(row.k) ?? row)));
  const kept = F.rows.findIndex((row) => row.k === wanted.k);
  const first = kept < 0 ? F.rows.findIndex(stopOn) : kept;
  F.i = first < 0 ? F.rows.length - 1 : first;
  F.loaded = true;
  F.gone = goneOf(wanted);
  F.surfs.clear();
  voidDetailReads();
  applyItems(answer, asked, !given.some(({ k }) => newer(k)));
}

/** The panel or the item that the user had chosen, when it is not there any more. */
function goneOf({ loc, k, known }: Place): typeof F.gone {
  if (!known) return null;
  if (loc !== F.loc) return { panel: known.panel };
  return known.item && !F.byK.has(k) ? { item: known.item } : null;
}

/**
 * Takes the answer's fields about the whole panel. The revision moves only when every row of it was taken: a row that
 * was passed over may hold a colleague's change, and has to come again.
 */
function applyItems(answer: ItemsAnswer, asked: number, allRowsTaken: boolean) {
  const rev = numberOf(answer.rev) || F.rev;
  F.rev = allRowsTaken ? rev : Math.min(rev, F.rev);
  F.failure = null;
  F.exportId = numberOf(answer.export_id) || F.exportId;
  F.approx = !!numberOf(answer.approx);
  if (typeof answer.me_bn === 'string' && answer.me_bn) F.meBn = answer.me_bn;
  if (F.panel) Object.assign(F.panel, readCounts(answer.panel));
  recount();
  for (const surface of readSurfaces(answer.surfaces)) F.surfs.set(surface.id, surface);
  if (answer.plates === undefined) return;
  const before = JSON.stringify(F.plates);
  F.plates = platesNewerThan(asked) ?? readPlates(answer.plates);
  if (JSON.stringify(F.plates) !== before) emit('platesChanged');
}

/** Asks what has changed. Without `force` not while the page is hidden. */
export async function poll(force: boolean): Promise<void> {
  if (!F.loaded || (F.hidden && !force)) return;
  if (polling) {
    pollAgain ||= force;
    return;
  }
  const current = isOpen;
  polling = true;
  pollAgain = false;
  try {
    const whole = wholeDue || F.rev === 0 || (F.pending === 0 && F.waiting.size > 0);
    const read = whole ? readWhole(current) : readChanges(current);
    void refreshPending();
    await read;
    // The source in use and the other panels' counts; a whole read has them already.
    if (!whole && current()) await loadPanels(current, 1);
  } finally {
    if (current()) polling = false;
  }
  if (current() && pollAgain) await poll(true);
}

/** The app has sent taps that waited there, or was refused one: finds out what became of each. */
export function pollWhole(): Promise<void> {
  wholeDue = true;
  return poll(true);
}

/** The current item's row has come again; its notes may have changed with it. */
function refreshCurrent(k: string) {
  emit('itemChanged');
  void loadDet(k);
}

async function readChanges(current: () => boolean) {
  const asked = nextSequence();
  const answer = await call('items', { loc: F.loc, since: F.rev, bg: 1 });
  if (!current() || !answer.ok) return;
  if (answer.full) {
    if (await loadPanels(current)) await loadRows(current);
    return;
  }

  const given = readRows(answer.rows);
  const newer = newerThan(asked);
  // A tap that the app was just sending can look refused; only a whole read, asked after this one, says so.
  if (given.some((row) => !newer(row.k) && wasNotAccepted(row))) wholeDue = pollAgain = true;
  const taken = given.filter((row) => !newer(row.k) && !wasNotAccepted(row));
  const byOthers = taken.filter((row) => row.d && !F.byK.get(row.k)?.d && !isMine(row)).length;
  for (const row of taken) {
    setRow(row);
    writeRow(F.loc, row);
    noteWaiting(F.loc, row);
  }
  const { rev, failure } = F;
  applyItems(answer, asked, taken.length === given.length);
  if (given.length === 0 && F.rev === rev && !failure) return;

  emit('changesRead');
  repaintState();
  const k = cur()?.k;
  if (k === undefined && F.rows.length > 0) {
    F.i = 0;
    show();
  } else if (k !== undefined && taken.some((row) => row.k === k)) refreshCurrent(k);
  if (byOthers > 0) toast(t('Installed by others just now: %n', { n: byOthers }), 'ok');
}

/** Reads all rows of this panel, and of the others on which taps wait, without disturbing the user. */
async function readWhole(current: () => boolean) {
  wholeDue = false;
  const locs = new Set([F.loc, ...[...F.waiting.values()].map(({ loc }) => loc)]);
  for (const loc of locs) {
    const asked = nextSequence();
    const answer = await call('items', { loc, bg: 1 });
    // A panel that the project no longer has will never answer: its taps are lost.
    const gone = !answer.ok && !panelOf(loc);
    if (!current() || (!answer.ok && !gone)) {
      wholeDue = true;
      return;
    }
    if (loc !== F.loc) {
      settleWaiting(loc, readRows(answer.rows), newerThan(asked));
      takeCounts(loc, readCounts(answer.panel));
    } else {
      const k = cur()?.k;
      takeAllRows(answer, asked);
      emit('changesRead');
      if (k !== undefined && cur()?.k === k) refreshCurrent(k);
      else show();
    }
    repaintState();
  }
  // A whole read is never answered with `full`, so it would hide a change of the source.
  if (!(await loadPanels(current, 1))) wholeDue = true;
}
