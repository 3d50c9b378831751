// What the buttons of the card's wire list do.

import type { ModelPart } from '../../scene/record.ts';
import { call } from '../base/app.ts';
import { cardPart, partById, partKey } from '../base/parts.ts';
import { errText, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { type CardWire, S } from '../state.ts';
import { paintCard } from './card.ts';
import { shownWires } from './card-wires.ts';
import { highlight } from './selection.ts';
import { drawTag, findTerm, mayUndo, ONLY_OWNER } from './wire-filter.ts';

/** The wire on every card that was read: it ends on at least two parts. */
const copiesOf = (k: string): CardWire[] =>
  Object.values(S.wires).flatMap(({ rows }) => rows.filter((row) => row.k === k));

/** What the server may say of a wire after a tap. */
const ANSWERED = ['d', 'by', 'at', 'nw'] as const;

/** Marks a wire done, or takes the mark back. The row changes only when the answer is there. */
export async function toggleWire(k: string): Promise<void> {
  const part = cardPart();
  const row = part && S.wires[partKey(part)]?.rows.find((one) => one.k === k);
  if (!row || row.busy) return;
  const done = row.d === 1 ? 0 : 1;
  if (!done && !mayUndo(row)) return toast(t(ONLY_OWNER), 'err');
  const change = (fields: Partial<CardWire>) => {
    S.wireChanges.set(k, fields);
    for (const copy of copiesOf(k)) Object.assign(copy, fields);
    paintCard();
  };
  change({ busy: true });
  const answer = await call('wiring_done', { k, done, expect: done ? 0 : 1 });
  const { row: answered, me = '', queued } = answer;
  // A refusal brings the wire's real state along.
  const fields = Object.fromEntries(
    ANSWERED.filter((field) => answered?.[field] !== undefined).map((field) => [field, answered![field]]),
  );
  const flipped = answer.ok && !answered ? { d: done, by: done ? me : '', at: '' } : {};
  const mine = answer.ok ? { mine: done === 1, pending: Boolean(queued) } : {};
  change({ busy: false, ...flipped, ...fields, ...mine } as Partial<CardWire>);
  if (!answer.ok) toast(errText(answer, 'The wire could not be saved.'), 'err');
  else toast(t(queued ? 'Saved — will send when online' : done ? 'Wire done' : 'Mark undone'), 'ok');
}

const rowsOf = (part: ModelPart) => S.wires[partKey(part)]?.rows ?? [];

/** Shows all wires of the part again. */
export function clearWireFilters(part: ModelPart): void {
  delete S.wf[partKey(part)];
  S.wq = '';
  paintCard();
}

/** Marks the part and those at the other ends of the wires that are left in the list. */
export function showWiresIn3D(part: ModelPart): void {
  const ids = shownWires(part).flatMap(({ fn, tn }) => [...(fn ?? []), ...(tn ?? [])]);
  const ends = [...new Set([part.id, ...ids.map(String)])].map(partById);
  const parts = ends.filter((end) => end !== null && end.meshes.length > 0) as ModelPart[];
  if (parts.length < 2) toast(t('These parts are not in this 3D.'), 'err');
  else highlight(parts);
}

/** Opens the latest submittal at a page, counted from 1, with a wire number or a tag found and framed there. */
async function openDrawing(page: number, find: string): Promise<void> {
  toast(t('Opening the drawing…'), 'ok');
  const answer = await call('wiring_pdf', { page, find });
  if (!answer.ok) toast(errText(answer, 'The drawing could not be opened.'), 'err');
}

/** Opens the drawing at a wire's page, with the wire framed. */
export function wirePdf(part: ModelPart, k: string): void {
  const row = rowsOf(part).find((one) => one.k === k);
  if (row?.pp) void openDrawing(row.pp, findTerm(row));
}

/** Opens the drawing where the part's first wire is drawn, with the part's tag framed. */
export function findOnDrawing(part: ModelPart): void {
  const page = rowsOf(part).find(({ pp = 0 }) => pp > 0)?.pp ?? 1;
  if (drawTag(part)) void openDrawing(page, drawTag(part));
}
