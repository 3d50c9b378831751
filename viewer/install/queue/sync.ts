// Starts everything that keeps the screen and the server alike. None of it needs a page.
import { recallRefusals } from '../base/notices.ts';
import { on } from '../events.ts';
import { poll, pollWhole, start } from '../list/loading.ts';
import { LATE_MS, recallTaps } from '../list/offline-taps.ts';
import { C, F } from '../state.ts';
import { loadTwins, recallGroup } from './identical-panels.ts';

/** The app's push can come late or not at all. */
const POLL_MS = 30_000;

/** Opens the panel and the item that the configuration names. */
export function startSync(): Promise<void> {
  on('panelChosen', recallGroup);
  on('changesRead', loadTwins);
  on('waitingSent', pollWhole);
  setInterval(poll, POLL_MS, false);
  recallRefusals();
  recallTaps();
  if (F.waiting.size > 0) setTimeout(pollWhole, LATE_MS);
  return start(String(C.loc ?? ''), String(C.k ?? ''));
}
