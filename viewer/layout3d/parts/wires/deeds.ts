import type { ModelPart } from '../../../scene/record.ts';
import { call } from '../../shell/app.ts';
import { errText, t } from '../../shell/texts.ts';
import { toast } from '../../shell/toast.ts';
import { S } from '../../state.ts';
import { paintCard } from '../card/paint.ts';
import { partById, partKey } from '../current.ts';
import { highlight } from '../select.ts';
import { drawTag, findTerm } from './list.ts';
import { shownWires } from './section.ts';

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
