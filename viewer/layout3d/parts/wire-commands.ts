// What the buttons of the card's wire list do.

import { noVerdict } from '../../kit/failure.ts';
import { changedUnderFinger } from '../../kit/second-taps.ts';
import type { ModelPart } from '../../scene/record.ts';
import type { PartWireRow } from '../actions.ts';
import { call } from '../base/app.ts';
import { cardPart, partKey } from '../base/parts.ts';
import { changeErrText, errText, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { partsToShow } from '../base/visibility.ts';
import { type CardWire, S } from '../state.ts';
import { paintCard } from './card.ts';
import { shownWires } from './card-wires.ts';
import { highlight } from './selection.ts';
import { drawTag, findTerm, mayUndo, ONLY_OWNER } from './wire-filter.ts';

/** The wire on every card that was read: it ends on at least two parts. */
const copiesOf = (k: string): CardWire[] =>
  Object.values(S.wires).flatMap(({ rows }) => rows.filter((row) => row.k === k));

/** What the server says of a wire's state, as far as it does. */
const toldOf = (row: Partial<PartWireRow> | undefined) =>
  Object.fromEntries(
    (['d', 'by', 'at', 'nw'] as const)
      .filter((field) => row?.[field] !== undefined)
      .map((field) => [field, row![field]]),
  );

/** Marks a wire done, or takes the mark back. The row changes only when the answer is there. */
export async function toggleWire(k: string): Promise<void> {
  const part = cardPart();
  const row = part && S.wires[partKey(part)]?.rows.find((one) => one.k === k);
  if (!row || row.busy || !S.cur) return;
  const { exportId } = S.cur;
  const done = row.d === 1 ? 0 : 1;
  if (!done && !mayUndo(row)) return toast(t(ONLY_OWNER), 'err');
  const change = (fields: Partial<CardWire>) => {
    S.wireChanges.set(k, fields);
    for (const copy of copiesOf(k)) Object.assign(copy, fields);
    paintCard();
    // "Done" may be "Undo" now.
    changedUnderFinger();
  };
  change({ busy: true });
  const answer = await call('wiring_done', { k, done, expect: done ? 0 : 1 });
  const { row: answered, me = '', queued } = answer;
  // Refused only because an earlier try, whose answer was lost, got through.
  const savedAlready = answered?.d === done && (!done || !!answered.mine);
  const saved = answer.ok || (answer.code === 'changed_meanwhile' && savedAlready);
  // A refusal brings the wire's real state along.
  const fields = toldOf(answered);
  const flipped = saved && !answered ? { d: done, by: done ? me : '', at: '' } : {};
  const mine = saved ? { mine: done === 1, pending: Boolean(queued) } : {};
  change({ busy: false, ...flipped, ...fields, ...mine } as Partial<CardWire>);
  if (!saved) toast(changeErrText(answer, 'The wire could not be saved.'), 'err');
  else toast(t(queued ? 'Saved — will send when online' : done ? 'Wire done' : 'Mark undone'), 'ok');

  if (!noVerdict(answer)) return;
  // The part's list tells whether the tap got through.
  const last = S.wireChanges.get(k);
  const { rows } = await call('wiring_device', { export_id: exportId, node: part.id });
  const now = Array.isArray(rows) ? rows.find((one) => one.k === k) : undefined;
  if (now && S.wireChanges.get(k) === last) change({ ...toldOf(now), mine: now.mine } as Partial<CardWire>);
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
  const parts = partsToShow([part.id, ...ids.map(String)]);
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
