// What became of a save or a publish that got no answer. The server knows no request again, but what it has stored tells.
import { type ApiResult, type Host, serverRead } from '../base/host.ts';
import { int, sameJson, str } from '../base/values.ts';
import type { DrawingRecord, PanelAnswer, SaveRequest } from './record.ts';
import { panelDrawings, variantOf } from './slots.ts';
import type { Loaded } from './state.ts';

/** A save as it was sent, and what was known of the stored drawings then. */
export interface SentSave {
  request: SaveRequest;
  /** The ids of the panel's drawings. */
  known: readonly number[];
  /** When the open drawing had last been saved; empty for a new one. */
  updated: string;
}

export const sentSave = (request: SaveRequest, { data }: Pick<Loaded, 'data'>): SentSave => ({
  request,
  known: panelDrawings({ data }).map(({ id }) => int(id)),
  updated: str(data.drawing?.updated_at),
});

/** Undefined when it cannot be read. */
export async function readDrawing(host: Host, drawing_id: number): Promise<DrawingRecord | undefined> {
  const answer = await serverRead(host, '/paneldraw/drawing', { drawing_id });
  return (answer.ok && answer.drawing) || undefined;
}

/**
 * The stored drawing that a save would replace, with the panel as it was just read. While Orvel is down the panel cannot be
 * read, but the website still has its drawings.
 */
export async function storedNow(host: Host, now: ApiResult<PanelAnswer>, drawing_id: number) {
  if (now.ok) return now.drawing;
  // On a line that hangs, the save would only be kept waiting as long again.
  return drawing_id && now.code !== 'timeout' ? readDrawing(host, drawing_id) : undefined;
}

/** Drawings of the panel that have come since, whoever made them; undefined when nobody can tell. */
async function newDrawings(host: Host, { request, known }: SentSave): Promise<DrawingRecord[] | undefined> {
  const { orvel_id = 0, variant } = request;
  const data = await serverRead(host, '/paneldraw/panel', { orvel_id, variant: variant || undefined });
  if (!data.ok || !Array.isArray(data.drawings)) return undefined;
  const added = panelDrawings({ data }).filter(
    (entry) => variantOf(entry) === variant && !known.includes(int(entry.id)),
  );
  const records = await Promise.all(added.map(({ id }) => readDrawing(host, int(id))));
  return records.includes(undefined) ? undefined : (records as DrawingRecord[]);
}

/**
 * The record of the drawing that the save has stored after all: for a new drawing one that has come since and holds the
 * moves that were sent. Null when there is none, undefined when nobody can tell.
 */
export async function findSaved(host: Host, sent: SentSave): Promise<DrawingRecord | null | undefined> {
  const { moves, title, drawing_id } = sent.request;
  if (!drawing_id) {
    const added = await newDrawings(host, sent);
    return added && (added.find((record) => sameJson(record.moves, moves)) ?? null);
  }
  const record = await readDrawing(host, drawing_id);
  const isSaved =
    record &&
    str(record.updated_at) !== sent.updated &&
    str(record.title) === title &&
    sameJson(record.moves, moves);
  return record && (isSaved ? record : null);
}

/** The drawing's record when it has been published since `before`, the record from then; else null. */
export async function findPublished(
  host: Host,
  drawingId: number,
  before?: DrawingRecord | null,
): Promise<DrawingRecord | null> {
  const record = await readDrawing(host, drawingId);
  const isPublished =
    record?.status === 'published' && str(record.published_at) !== str(before?.published_at);
  return isPublished ? record : null;
}
