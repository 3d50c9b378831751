// The drawings that the sample offer has when a room opens: MDB-2's is published, SMDB-2's is saved, and MCC-3's was
// saved before a feeder was taken out, so it is stale: one edit has lost its part, and another's part has a new tag.
import type { PanelRecord, PricedLine } from '../../../viewer/pdraw/base/record.ts';
import { openDrawing } from '../../../viewer/pdraw/drawing/compute.ts';
import {
  type OpenDrawing,
  pinLayoutMode,
  sceneOf,
  snapshotOf,
} from '../../../viewer/pdraw/drawing/requests.ts';
import { registerProfiles } from '../../../viewer/pdraw/profiles/register.ts';
import { feeder, feeding } from '../../sample/offer/lines.ts';
import { sampleSymbols } from '../../sample/symbols/index.ts';
import { roles } from '../people.ts';
import type { StoredDrawing } from './store.ts';

interface Story {
  title: string;
  published?: boolean;
  /** Lines that the panel had when it was drawn, and has no longer. */
  removed?: PricedLine[];
}

const STORIES: Record<string, Story | undefined> = {
  'MDB-2': { title: 'For approval', published: true },
  'SMDB-2': { title: '' },
  'MCC-3': {
    title: 'First issue',
    removed: [{ ...feeder('MCCB', 40, 3, feeding('4C x 10 mm2', 'Sump pump')), line_id: 1, section: 1 }],
  },
};

export const storyOf = (panelName: string) => STORIES[panelName];

/** Its author lowered the first unit of each of the last two feeder lines a little. */
export function firstDrawing(id: number, record: PanelRecord, { title, published }: Story): StoredDrawing {
  registerProfiles();
  const start = {
    data: record,
    symAns: { symbols: sampleSymbols(), rules: { sheet: { engine: 'current' } } },
  };
  const drawing = { ...start, variant: '' } as Parameters<typeof openDrawing>[0] & OpenDrawing;
  openDrawing(drawing);
  pinLayoutMode(drawing);
  const feeders = (record.lines ?? []).filter(({ name }) => name === 'FEEDERS');
  for (const { line_id } of feeders.slice(-2)) {
    const part = drawing.auto.views.inside.items.find((pl) => pl.pk && pl.line_id === line_id);
    if (part?.skey) drawing.moves.items[part.skey] = { dy: 10 };
  }
  const scene = sceneOf(snapshotOf(drawing));
  const [at, by] = ['2026-03-09 14:05:00', roles.engineer.name];
  return {
    id,
    vk: '',
    slot: 0,
    title,
    is_default: 1,
    status: published ? 'published' : 'saved',
    lines_hash: scene.facts.lines_hash,
    moves: drawing.moves,
    facts: scene.facts,
    scene,
    updated_at: at,
    updated_by_name: by,
    ...(published && { published_at: at, published_by_name: by }),
  };
}
