// A drawing's title and whether it is its variant's default. The user changes both in the window, and colleagues change
// them elsewhere: what the user has not touched is always as the panel has it now.
import { isObj, str, yes } from '../base/values.ts';
import type { DrawingRecord, PanelAnswer } from './record.ts';
import { defaultDrawing } from './slots.ts';
import type { Loaded } from './state.ts';

export interface Description {
  title: string;
  isDefault: boolean;
}

type Described = Pick<Loaded, 'title' | 'isDefault' | 'described'>;

export const descriptionOf = ({ title, is_default }: DrawingRecord): Description => ({
  title: str(title),
  isDefault: is_default == null || yes(is_default),
});

/** A new drawing becomes the default only where its variant has none. */
export const newDescription = (data: PanelAnswer, variant: string): Description => ({
  title: '',
  isDefault: !defaultDrawing({ data, variant }),
});

/** What the panel just read says of the open drawing; null when it does not have it. */
export function describedBy(
  data: PanelAnswer,
  { variant, asNew, drawingId }: Pick<Loaded, 'variant' | 'asNew' | 'drawingId'>,
): Description | null {
  if (asNew || !drawingId) return newDescription(data, variant);
  return isObj(data.drawing) ? descriptionOf(data.drawing) : null;
}

/** Takes over what is stored now, but for what the user has changed. */
export function takeDescription(S: Described, stored: Partial<Description> | null): void {
  const { title = S.described.title, isDefault = S.described.isDefault } = stored ?? {};
  if (title !== undefined && S.title === S.described.title) S.title = title;
  if (isDefault !== undefined && S.isDefault === S.described.isDefault) S.isDefault = isDefault;
  S.described = { title, isDefault };
}

/** The drawing as it is to be saved, described as the panel just read has it. */
export function describedNow<Drawing extends Loaded>(drawing: Drawing, now: PanelAnswer): Drawing {
  const described = { ...drawing };
  takeDescription(described, describedBy(now, drawing));
  return described;
}
