// The saved drawings of a panel: each variant has ten places for them, and one drawing is the variant's default.
import { int, isObj, str, yes } from '../base/values.ts';
import type { DrawingRecord } from './record.ts';
import type { Loaded } from './state.ts';

const SLOTS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9];

type OpenVariant = Pick<Loaded, 'data' | 'variant'>;

export const variantOf = (drawing: DrawingRecord) => str(drawing.vk ?? drawing.variant_key);

export const slotOf = (drawing: DrawingRecord) => int(drawing.slot ?? drawing.id_slot);

export function panelDrawings({ data }: Pick<Loaded, 'data'>): DrawingRecord[] {
  return Array.isArray(data?.drawings) ? data.drawings.filter((entry) => isObj(entry)) : [];
}

/** Those of the open variant, or of another. */
export function variantDrawings(S: OpenVariant, key = S.variant): DrawingRecord[] {
  return panelDrawings(S).filter((drawing) => variantOf(drawing) === key);
}

export function defaultDrawing(S: OpenVariant, key = S.variant): DrawingRecord | undefined {
  return variantDrawings(S, key).find((drawing) => yes(drawing.is_default));
}

/** The open variant's lowest free slot; −1 when all are taken. */
export function nextSlot(S: OpenVariant): number {
  const taken = variantDrawings(S).map(slotOf);
  return SLOTS.find((slot) => !taken.includes(slot)) ?? -1;
}

/** The saved drawing that is being edited: none while the edits are to become a new one. */
export function openedDrawing({ data, asNew }: Pick<Loaded, 'data' | 'asNew'>): DrawingRecord | null {
  return !asNew && isObj(data?.drawing) ? data.drawing : null;
}
