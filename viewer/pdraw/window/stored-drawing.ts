// What the window takes over from the record of a drawing that was saved or published. The user may have gone on to another
// drawing or panel since.
import { unlessItThrows } from '../base/host.ts';
import { int, isObj, str, yes } from '../base/values.ts';
import type { Basis } from '../drawing/basis.ts';
import { takeDescription } from '../drawing/description.ts';
import type { DrawingRecord } from '../drawing/record.ts';
import type { DrawingPlace } from '../drawing/requests.ts';
import { panelDrawings, variantOf } from '../drawing/slots.ts';
import { type OpenPanel, openPanel } from './orvel/panel-now.ts';
import { computeDisc } from './redraw.ts';
import type { QueueStatus, ShellState } from './state.ts';

/** What a piece of work was started for. */
export interface Subject extends OpenPanel {
  webProjectId: number;
  basis: Basis;
}

export const subjectOf = (S: ShellState): Subject => ({
  ...openPanel(S),
  webProjectId: S.webProjectId,
  basis: S.basis,
});

export const placeIn = ({ drawingId, variant, slot }: ShellState): DrawingPlace => ({
  drawingId,
  variant,
  slot,
});

export const recordIn = (answer: { drawing?: DrawingRecord }) =>
  isObj(answer.drawing) ? answer.drawing : null;

export function showStatus(S: ShellState): void {
  computeDisc(S);
  S.events.emit('statusChanged');
}

/** Brings the panel's list of drawings up to date. */
function noteInList(
  S: ShellState,
  { drawingId: id, variant, slot }: DrawingPlace,
  record: DrawingRecord,
): void {
  const is_default = yes(record.is_default) ? 1 : 0;
  const others = panelDrawings(S)
    .filter((entry) => int(entry.id) !== id)
    .map((entry) => (is_default && variantOf(entry) === variant ? { ...entry, is_default: 0 } : entry));
  const { title, status, updated_at: updated, thumb = '' } = record;
  S.data.drawings = [...others, { id, vk: variant, slot, title, is_default, status, updated, thumb }];
}

/** The record becomes the open drawing. A title and a default flag that were changed since stay. */
export function noteSaved(S: ShellState, place: DrawingPlace, record: DrawingRecord): void {
  S.data.drawing = record;
  Object.assign(S, place, { asNew: false });
  const { title, is_default } = record;
  takeDescription(S, {
    title: title == null ? undefined : str(title),
    isDefault: is_default == null ? undefined : yes(is_default),
  });
}

/** What follows a save or a publish, also when the user has gone on to another drawing. */
export function report(
  S: ShellState,
  { orvelId, webProjectId, current }: Subject,
  stored: { place: DrawingPlace; record: DrawingRecord | null; status: QueueStatus },
): void {
  const { place, record, status } = stored;
  // The open panel's status is that of its open drawing.
  if (current() || orvelId !== S.orvelId()) S.qstat[orvelId] = status;
  if (record && int(S.data?.panel?.orvel_id) === orvelId) noteInList(S, place, record);
  const about = { orvel_id: orvelId, variant: place.variant, web_project_id: webProjectId };
  if (record) unlessItThrows(() => S.options.onSaved?.(record, about));
  unlessItThrows(() => S.host.onDrawingChanged?.(orvelId, record));
  if (S.view) showStatus(S);
}
