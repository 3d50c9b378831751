// What a room remembers for the drawing tool: the offer's panels with their lines, the saved drawings, the symbols and
// the rules. The records are the room's own: change them in place.
import { sha1 } from '../../../viewer/pdraw/base/hashes.ts';
import type { PanelRecord, PricedLine } from '../../../viewer/pdraw/base/record.ts';
import type { StoredSymbol } from '../../../viewer/pdraw/base/symbol.ts';
import { int } from '../../../viewer/pdraw/base/values.ts';
import { type SamplePanel, samplePanels } from '../../sample/offer/panels.ts';
import { inVariant } from '../../sample/offer/variants.ts';
import { sampleSymbols } from '../../sample/symbols/index.ts';
import { inSample } from '../project.ts';
import { type Room, refuse } from '../types.ts';
import { firstDrawing, storyOf } from './sample-drawings.ts';

export interface StoredDrawing {
  id: number;
  /** Its variant's key. */
  vk: string;
  slot: number;
  title: string;
  is_default: 0 | 1;
  status: 'saved' | 'published';
  /** Of the panel's lines when it was drawn. */
  lines_hash: string;
  moves: unknown;
  facts: unknown;
  scene: unknown;
  updated_at: string;
  updated_by_name: string;
  published_at?: string;
  published_by_name?: string;
  /** Saved again after it was published. */
  changed_since_publish?: boolean;
  /** As they were sent, the pictures and the PDF in base64. The sample's drawings have none. */
  files?: { jpg: string; pdf: string; thumb: string; svg: string[] };
}

export interface StoredPanel {
  id: number;
  /** What the drawing shows, and what the panel was ordered with. */
  record: Omit<PanelRecord, 'lines'>;
  /** As priced. */
  lines: PricedLine[];
  drawings: StoredDrawing[];
  /** The drawing whose picture Orvel shows; 0 for none of ours. */
  inOrvel: number;
}

/** A fingerprint of what is priced, the same in every variant. */
export const linesHash = (lines: readonly PricedLine[]) =>
  sha1(lines.map(({ line_id, def_id, qty, section }) => [line_id, def_id, qty, section].join(':')).join('|'));

/** Drawings are never deleted, so a panel's count of them makes an id that no other has. */
export const nextDrawingId = (panel: StoredPanel) => panel.id * 1000 + panel.drawings.length + 1;

function freshPanel(room: Room, sample: SamplePanel): StoredPanel {
  const { lines = [], ...record } = inSample(room, structuredClone(sample.record));
  const panel: StoredPanel = { id: sample.id, record, lines, drawings: [], inOrvel: 0 };
  const story = storyOf(sample.name);
  if (story) {
    const asDrawn = recordOf({ ...panel, lines: [...lines, ...(story.removed ?? [])] });
    const drawing = firstDrawing(nextDrawingId(panel), asDrawn, inSample(room, story));
    panel.drawings.push(drawing);
    if (story.published) panel.inOrvel = drawing.id;
  }
  return panel;
}

export function panelOf(room: Room, orvelId: unknown): StoredPanel | undefined {
  const sample = samplePanels.find(({ id }) => id === int(orvelId));
  return sample && room.part(`pdraw-panel-${sample.id}`, () => freshPanel(room, sample));
}

export const panelsOf = (room: Room) => samplePanels.flatMap(({ id }) => panelOf(room, id) ?? []);

export const noSuchPanel = () =>
  refuse('not_found', 'This panel was not found in Orvel.', 'لم يُعثر على هذه اللوحة في Orvel.', 404);

/** The panel as the engine reads it, in a variant. */
export function recordOf({ record, lines }: StoredPanel, variant: unknown = ''): PanelRecord {
  return { ...record, ...inVariant(lines, variant), lines_hash: linesHash(lines) };
}

export interface Library {
  /** Deleted ones stay in the list, with `deleted` set. */
  symbols: StoredSymbol[];
  /** The stored overrides. */
  rules?: unknown;
  /** By id: a symbol as it was before its last save. */
  previous: Map<number, StoredSymbol>;
}

/** The set that the library starts with. */
export const seedSymbols = (room: Room): StoredSymbol[] =>
  inSample(room, sampleSymbols()).map((symbol) => ({ ...symbol, seed_ver: 1 }));

export const libraryOf = (room: Room) =>
  room.part('pdraw-library', (): Library => ({ symbols: seedSymbols(room), previous: new Map() }));
