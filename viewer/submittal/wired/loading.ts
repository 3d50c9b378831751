// What the layer asks the app, when, and what follows from the answers. Only pages near the reader are read.

import { createPoll } from '../../kit/poll.ts';
import { rememberSwitch } from '../../kit/storage.ts';
import { call } from '../base/app.ts';
import { errText } from '../base/texts.ts';
import { emit } from '../events.ts';
import { scrollToPage } from '../pages/navigation.ts';
import { curPage } from '../pages/view.ts';
import { cfg, pages } from '../state.ts';
import { wswBar } from './bar.ts';
import { paintCard, wswCardClose } from './card.ts';
import { wswPaint, wswPaintAll } from './layer.ts';
import { countsOf, type WireChange, type WiredPage, WS } from './state.ts';

export const ON_KEY = 'varo_orvel_wsw_on';

/** The project and the submittal, as every question names them. */
const here = () => ({
  project_id: Number(cfg.wired?.project_id) || 0,
  archiver_id: Number(cfg.wired?.archiver_id) || 0,
});

/** Switches the layer on or off. What was read stays, so that it is back at once. */
export function wswSet(on: boolean): void {
  WS.on = on;
  rememberSwitch(ON_KEY, on);
  if (on) {
    if (WS.sum) wswNear();
    else void wswLoad();
    poll.start();
  } else {
    poll.stop();
    clearTimeout(waiting);
    wswCardClose();
    wswBar();
  }
  wswPaintAll();
  emit('countsChanged');
}

/** Reads how far the wiring of the submittal is. */
async function wswLoad(): Promise<void> {
  if (WS.loading) return;
  Object.assign(WS, { loading: true, err: '' });
  wswBar();
  const answer = await call('page_stats', here());
  WS.loading = false;
  if (answer.ok) Object.assign(WS, { sum: answer, same: answer.same === 1, rev: answer.rev ?? 0 });
  else
    Object.assign(WS, { same: null, err: errText(answer, 'The wiring of this project could not be read.') });
  wswNear();
}

let waiting: ReturnType<typeof setTimeout> | undefined;

/** Reads the pages around the reader a moment later; a newer wish takes the place of an older one. */
function near(ms: number): void {
  clearTimeout(waiting);
  waiting = setTimeout(wswNear, ms);
}

/** Reads and paints the current page and the two beside it. */
function wswNear() {
  clearTimeout(waiting);
  if (!WS.on || !WS.same) return wswBar();
  if (!pages.length) {
    near(400);
    return wswBar();
  }
  const current = curPage();
  WS.lastP = current;
  for (const n of [current, current + 1, current - 1]) {
    const page = pages[n - 1];
    if (page && countsOf(n)) void wswGetPg(n).then(() => arrived(n));
    else if (page) wswPaint(page);
  }
  wswBar();
}

function arrived(n: number): void {
  if (!WS.on || !pages[n - 1]) return;
  wswPaint(pages[n - 1]);
  if (n === curPage()) wswBar();
}

/** Reads the wires of a page and their lines, once; a page that could not be read is asked for the next time. */
async function wswGetPg(n: number): Promise<void> {
  if (WS.pg.has(n)) return;
  const entry: WiredPage = {
    rows: null,
    byK: new Map(),
    missed: [],
    paths: { paths: [] },
    pathsOk: false,
    panels: {},
    stk: null,
  };
  WS.pg.set(n, entry);
  const [stats, lines] = await Promise.all([
    call('page_stats', { ...here(), pp: n }),
    call('wpaths', { pp: n }),
  ]);
  if (!stats.ok) return void WS.pg.delete(n);
  entry.rows = stats.rows ?? [];
  entry.byK = new Map(entry.rows.map((row) => [row.k, row]));
  entry.panels = stats.panels ?? {};
  entry.pathsOk = lines.ok;
  entry.paths = { paths: (lines.ok && lines.paths) || [] };
  entry.missed.splice(0).forEach(takeChange);
}

/** Writes a change into its wire's row. Pages that were not asked for yet will bring it along. */
function takeChange(change: WireChange): void {
  const { pp, k, d, by = '', be = 0, at = '' } = change;
  const entry = WS.pg.get(pp);
  const row = entry?.byK.get(k);
  if (row) Object.assign(row, { d: d ? 1 : 0, by, be, at });
  else if (entry && !entry.rows) entry.missed.push(change);
}

/** Asks what was wired since the last answer. */
async function wswPoll(): Promise<void> {
  const stats = await call('page_stats', { ...here(), since_rev: WS.rev });
  if (!WS.on || !stats.ok || stats.unchanged) return;
  if (stats.same !== 1) {
    Object.assign(WS, { same: false, sum: stats });
    wswCardClose();
    wswBar();
    return wswPaintAll();
  }
  const { pages: counts = WS.sum?.pages, total, done, rev = WS.rev, changed = [] } = stats;
  WS.sum = { ...WS.sum, pages: counts, total, done };
  WS.rev = rev;
  changed.forEach(takeChange);
  wswBar();
  for (const n of new Set(changed.map(({ pp }) => pp))) if (pages[n - 1]) wswPaint(pages[n - 1]);
  paintCard();
}

const poll = createPoll({
  every: 10_000,
  ask: wswPoll,
  skip: () => !WS.on || !WS.same || WS.loading,
});

/** The reader came to another page. */
export function wswPageSeen(n: number): void {
  if (!WS.on || n === WS.lastP) return;
  WS.lastP = n;
  near(140);
}

/** Goes to a page of the strip. */
export function wswGoPage(n: number): void {
  if (n < 1 || !pages.length) return;
  scrollToPage(n);
  near(60);
}

/** The pages were built anew: the known wires are painted on them. */
export function wswAfterBuild(): void {
  WS.lastP = 0;
  wswPaintAll();
  if (WS.on && WS.same) near(120);
}
