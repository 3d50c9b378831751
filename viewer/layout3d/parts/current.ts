// What the page keeps about the parts of the panel on the stage.
import type { ModelPart } from '../../scene/record.ts';
import { type RemovedParts, S } from '../state.ts';

/** Keys what is known of a part, which stays known while other panels are on the stage. */
export const partKey = (part: Pick<ModelPart, 'id'>): string => `${S.cur?.exportId ?? 0}:${part.id}`;

/** A part of the model on the stage. */
export const partById = (id: string | null | undefined): ModelPart | null =>
  S.view?.objs.get(id ?? '') ?? null;

/** The part whose card is open. */
export const cardPart = (): ModelPart | null => (S.card === null ? null : partById(S.card));

/** The parts hidden on this page, in the order they were hidden. */
export const hidList = (): readonly string[] => S.hidOrder[S.cur?.exportId ?? 0] ?? [];

/** What was removed for everyone; null until the server has told. */
export const remOf = (): RemovedParts | null => (S.cur && S.rem[S.cur.exportId]) ?? null;

/** The devices of the model that have a tag to show. */
export const taggedDevices = (): ModelPart[] =>
  (S.view?.list ?? []).filter(
    ({ kind, tag, meshes }) => kind === 'device' && tag !== '' && meshes.length > 0,
  );
