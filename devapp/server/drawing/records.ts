// How the server tells of its stored drawings, and of what Orvel shows of them.
import type { DrawingRecord, PanelAnswer } from '../../../viewer/pdraw/drawing/record.ts';
import { badgeOf } from '../../sample/offer/variants.ts';
import { refuse } from '../types.ts';
import { linesHash, type StoredDrawing, type StoredPanel } from './store.ts';

export const noSuchDrawing = () =>
  refuse('not_found', 'This drawing was not found.', 'لم يُعثر على هذا الرسم.', 404);

/** The one that opens when none is named: the variant's default, else its first. */
export function defaultDrawing({ drawings }: StoredPanel, vk: string): StoredDrawing | undefined {
  const ofVariant = drawings.filter((drawing) => drawing.vk === vk);
  return ofVariant.find(({ is_default }) => is_default) ?? ofVariant[0];
}

export const isStale = (panel: StoredPanel, drawing?: StoredDrawing) =>
  Boolean(drawing) && drawing?.lines_hash !== linesHash(panel.lines);

/** It was published, and Orvel has taken another picture since. */
export const isReplaced = (panel: StoredPanel, drawing?: StoredDrawing) =>
  Boolean(drawing?.published_at) && panel.inOrvel !== drawing?.id;

export function orvelState(panel: StoredPanel, drawing?: StoredDrawing): NonNullable<PanelAnswer['orvel']> {
  if (isReplaced(panel, drawing)) return { ok: true, ours: { current: false }, warning: 'not_current' };
  return { ok: true, ours: drawing?.published_at ? { current: true } : null };
}

/** An entry of the panel's list of drawings. */
export function entryOf({
  id,
  vk,
  slot,
  title,
  is_default,
  status,
  updated_at,
}: StoredDrawing): DrawingRecord {
  return { id, vk, slot, title, is_default, status, updated: updated_at, ...(vk && { badge: badgeOf(vk) }) };
}

/** The whole record, but for its scene and its files. */
export function wholeRecord(panel: StoredPanel, drawing: StoredDrawing): DrawingRecord {
  const { scene, files, ...record } = drawing;
  return {
    ...record,
    has_jpg: 1,
    thumb: files?.thumb,
    ...(isReplaced(panel, drawing) && { orvel_current: 0 }),
  };
}
