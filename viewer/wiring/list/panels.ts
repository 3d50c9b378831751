// Reads the project's panels: their counts, the source that the screen reads, and the panels wired together.

import { listOf, numberOf, textOf } from '../../kit/json-values.ts';
import { latest } from '../../kit/latest.ts';
import type { WireRow } from '../../wires/record.ts';
import { storedGroup, twinsBySignature } from '../../workshop/identical-panels.ts';
import type { PanelsAnswer } from '../../workshop/record.ts';
import { nextSequence } from '../../workshop/sequence.ts';
import { call } from '../base/app.ts';
import { grpKey, lsGet } from '../base/storage.ts';
import { emit } from '../events.ts';
import { C, F } from '../state.ts';
import { readPanels, readRows, textsOf } from './answers.ts';
import { bumpPanel, inflight } from './rows.ts';
import { dropReads } from './wires.ts';

/** When the last answer that was taken had been asked for. */
let lastTaken = 0;

/** Forgets all that was read of the submittal and the wire list in use, and voids what is being read. */
export function forgetSource(): void {
  lastTaken = nextSequence();
  dropReads();
  twinReads.drop();
  Object.assign(F, { stale: 'source', rev: 0, wrev: 0, pgTot: 0, paths: new Map(), endPages: new Map() });
  F.twin.clear();
  F.myRev.clear();
  emit('sourceChanged');
}

function takeSource({ submittal, src }: PanelsAnswer): void {
  const aid = numberOf(submittal?.archiver_id) || F.aid;
  const run = src ? textOf(src.run?.at) : F.run;
  const changed = (F.aid !== 0 && aid !== F.aid) || (F.run !== null && run !== F.run);
  Object.assign(F, { aid, run });
  if (changed && F.loaded) forgetSource();
}

/** Answers whether the twins have to be read again: others have changed something since, or some are not known. */
export async function loadPanels(bg: boolean): Promise<boolean> {
  const asked = nextSequence();
  const answer = await call('panels', { bg: bg ? 1 : 0 });
  if (!answer.ok || asked < lastTaken) return false;
  lastTaken = asked;
  takeSource(answer);
  const rev = numberOf(answer.rev);
  const first = F.panels.length === 0;
  F.rev = rev;
  F.panels = readPanels(answer.panels);
  F.copies = listOf(answer.copies).map(textsOf);
  bumpPanel(F.loc, inflight());
  if (first && !C.view) F.grp = storedGroup(lsGet(grpKey()), F.panels, F.loc) ?? [];
  emit('panelsRead', answer.src ?? null);
  // The last revision alone misses a colleague's Done that an own one has followed.
  const ownTaps = [...F.myRev].filter((own) => own > F.twinRev && own <= rev).length;
  return rev - F.twinRev !== ownTaps || F.grp.some((loc) => !F.twin.has(loc));
}

const twinReads = latest();
/** The twins that verdicts have brought since the last read was asked for: they are newer than its rows. */
let told: [loc: string, row: WireRow][] = [];

/** The same wire on a panel wired together. */
export const twinOf = (loc: string, row: WireRow): WireRow | null =>
  F.twin.get(loc)?.get(row.sg ?? '') ?? null;

export function setTwin(loc: string, row: WireRow): void {
  if (!row.sg) return;
  F.twin.get(loc)?.set(row.sg, row);
  told.push([loc, row]);
}

export async function loadTwins(): Promise<void> {
  const current = twinReads.begin();
  told = [];
  const { rev } = F;
  const reads = F.grp.map(async (loc) => {
    const answer = await call('wires', { loc, bg: 1 });
    if (!answer.ok || !current()) return false;
    const twins = twinsBySignature(readRows(answer.rows));
    for (const [of, row] of told) if (of === loc) twins.set(row.sg!, row);
    F.twin.set(loc, twins);
    emit('statusChanged');
    return true;
  });
  if ((await Promise.all(reads)).every(Boolean)) F.twinRev = rev;
}
