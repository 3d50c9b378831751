// When the screen reads: at its start, every 8 s, and after the source was switched.
import { createPoll } from '../../kit/poll.ts';
import { lsGet, seqKey } from '../base/storage.ts';
import { emit } from '../events.ts';
import { F } from '../state.ts';
import { fltLoad } from './filter.ts';
import { forgetSource, loadPanels, loadTwins } from './panels.ts';
import { refreshPending } from './queue.ts';
import { loadRows, mergeRows, recallWaiting } from './wires.ts';

/** Reads the panels, and the whole list and the twins where they are out of date. */
export async function refreshPanels(): Promise<void> {
  if (await loadPanels(true)) void loadTwins();
  if (F.stale) await loadRows();
}

async function refresh(): Promise<void> {
  if (!F.stale) await mergeRows();
  await refreshPanels();
  await refreshPending();
}

const poll = createPoll({
  every: 8000,
  skip: () => !F.loaded,
  // The next refresh does not wait for this one, whose answer may never come.
  ask: async () => void refresh(),
});

async function readAll(): Promise<void> {
  await loadPanels(false);
  void loadTwins();
  await loadRows();
}

/** Begins, or begins again after a failed list. */
export async function start(): Promise<void> {
  fltLoad();
  F.seq = lsGet(seqKey()) === '1';
  F.notice = '';
  if (!F.loaded) recallWaiting();
  emit('statusChanged');
  poll.start();
  await readAll();
  await refreshPending();
}

/** The user has switched the submittal or the wire list in the source strip. */
export function sourceSwitched(): Promise<void> {
  Object.assign(F, { aid: 0, run: null });
  forgetSource();
  return readAll();
}
