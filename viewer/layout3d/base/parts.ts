// Looks up the parts of the panel on the stage, and names their kinds.
import type { ModelPart } from '../../scene/record.ts';
import { type RemovedParts, S } from '../state.ts';
import { t } from './texts.ts';

/** Keys what is known of a part, which stays known while other panels are on the stage. */
export const partKey = (part: Pick<ModelPart, 'id'>): string => `${S.cur?.exportId ?? 0}:${part.id}`;

/** A part of the model on the stage. */
export const partById = (id: string | null | undefined): ModelPart | null =>
  S.view?.objs.get(id ?? '') ?? null;

/** The part whose card is open. */
export const cardPart = (): ModelPart | null => (S.card === null ? null : partById(S.card));

/** The parts hidden on this page, by id. */
export const hidMap = (): Readonly<Record<string, true>> =>
  S.hid[S.cur?.exportId ?? 0] ?? Object.create(null);

/** The parts hidden on this page, in the order they were hidden. */
export const hidList = (): readonly string[] => S.hidOrder[S.cur?.exportId ?? 0] ?? [];

/** What was removed for everyone; null until the server has told. */
export const remOf = (): RemovedParts | null => (S.cur && S.rem[S.cur.exportId]) ?? null;

/** The devices of the model that have a tag to show. */
export const taggedDevices = (): ModelPart[] =>
  (S.view?.list ?? []).filter(
    ({ kind, tag, meshes }) => kind === 'device' && tag !== '' && meshes.length > 0,
  );

/** What a part is called that has no tag, by its kind. */
const KIND_WORD: Readonly<Record<string, string>> = {
  enclosure: 'Enclosure part',
  door: 'Door',
  plate: 'Mounting plate',
  rail: 'Mounting rail',
  duct: 'Cable duct',
  copper: 'Copper',
  device: 'Device',
  drilling: 'Drilling',
  other: 'Part',
};

/** The kind's word in English. */
export const kindEnglish = (kind = ''): string => (Object.hasOwn(KIND_WORD, kind) ? KIND_WORD[kind] : 'Part');

/** The kind's word in the user's language. */
export const kindWord = (kind?: string): string => t(kindEnglish(kind));
