// The panels installed together with the current one, and their rows: the twins of this panel's items.

import { recallJson, rememberJson } from '../../kit/storage.ts';
import { storedGroup, twinsBySignature } from '../../workshop/identical-panels.ts';
import { nextSequence } from '../../workshop/sequence.ts';
import { call } from '../base/app.ts';
import { readCounts, readRows } from '../list/answers.ts';
import { newerThan, withStateOf } from '../list/row-versions.ts';
import { takeCounts } from '../list/rows.ts';
import { repaintState } from '../list/stepping.ts';
import type { InstallRow } from '../record.ts';
import { C, F } from '../state.ts';

const grpKey = () => `inst_grp_${C.projectId ?? ''}_${F.loc}`;

const RETRY_MS = 30_000;

/** Twin rows asked before this moment are of another choice or source. */
let voidBefore = 0;
/** By panel: when the last read that has been answered was asked. */
const readAt = new Map<string, number>();

/** The same item on another panel. */
export const twinOf = (loc: string, row: InstallRow): InstallRow | null =>
  F.twin.get(loc)?.get(row.sg ?? '') ?? null;

/** The same, also on the current panel. Undefined: that panel's rows were not read. */
export function knownTwin(loc: string, row: InstallRow): InstallRow | null | undefined {
  if (loc === F.loc && F.loaded) return F.rows.find(({ sg }) => sg && sg === row.sg) ?? null;
  return F.twin.has(loc) ? twinOf(loc, row) : undefined;
}

function takeGroup(group: string[]) {
  F.grp = group;
  F.twin.clear();
  voidBefore = nextSequence();
  loadTwins();
}

/** Takes the choice that this device remembers for the current panel. */
export function recallGroup(): void {
  const stored = storedGroup(recallJson(grpKey()), F.panels, F.loc);
  F.grpUnasked = stored === null;
  takeGroup(stored ?? []);
}

export function chooseGroup(group: string[]): void {
  rememberJson(grpKey(), group);
  takeGroup(group);
  repaintState();
}

export function loadTwins(): void {
  for (const loc of F.grp) void loadTwinsOf(loc);
}

async function loadTwinsOf(loc: string) {
  const asked = nextSequence();
  const answer = await call('items', { loc, bg: 1 });
  const outdated = () => asked < Math.max(voidBefore, readAt.get(loc) ?? 0);
  if (outdated()) return;
  readAt.set(loc, asked);
  if (!answer.ok) {
    setTimeout(() => outdated() || loadTwinsOf(loc), RETRY_MS);
    return;
  }
  const newer = newerThan(asked);
  const rows = readRows(answer.rows);
  F.twin.set(loc, twinsBySignature(rows.map((row) => withStateOf(row, newer(row.k) ?? row))));
  if (!rows.some(({ k }) => newer(k))) takeCounts(loc, readCounts(answer.panel));
  repaintState();
}
