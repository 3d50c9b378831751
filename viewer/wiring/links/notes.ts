// The road to the app's Notes screen, and how many notes are open on each wire.

import { noVerdict, unanswered } from '../../kit/failure.ts';
import { numberOf } from '../../kit/json-values.ts';
import { latest } from '../../kit/latest.ts';
import type { WireRow } from '../../wires/record.ts';
import type { NotePlace } from '../../workshop/record.ts';
import { call, haptic } from '../base/app.ts';
import { toast } from '../base/page.ts';
import { changeErrOf } from '../base/texts.ts';
import { V } from '../drawing/view.ts';
import { emit } from '../events.ts';
import { cur, pname } from '../list/rows.ts';
import { C, F } from '../state.ts';

export const notesOffered = (): boolean => !!C.wsn && !C.view;

const reads = latest();

export async function wsnLoadC(): Promise<void> {
  if (!notesOffered()) return;
  const current = reads.begin();
  const answer = await call('wsn_counts', { loc: F.loc });
  if (!current() || unanswered(answer)) return;
  const counts = Object.entries((answer.ok && answer.counts) || {});
  F.wsnC = new Map(counts.map(([k, open]) => [k, numberOf(open)]));
  emit('statusChanged');
}

function notePlace(row: WireRow): NotePlace {
  // Until this wire's page has come, the viewer still holds the boxes of the last one.
  const marks = F.pg && !F.alt ? V.marks : [];
  const box = marks.find(({ lab }) => lab) ?? marks[0];
  return {
    loc: F.loc,
    panel: pname(F.loc),
    k: row.k,
    tag: row.n ?? '',
    aid: F.aid,
    pp: row.pp ?? 0,
    px: box ? Math.round(box.x + box.w / 2) : -1,
    py: box ? Math.round(box.y + box.h / 2) : -1,
  };
}

export async function wsnNote(): Promise<void> {
  const row = cur();
  if (!row || !notesOffered()) return;
  haptic();
  const answer = await call('wsn_open', notePlace(row));
  if (!answer.ok) toast(changeErrOf(answer, 'It could not be saved.'), 'err');
  if (answer.changed || noVerdict(answer)) await wsnLoadC();
}
