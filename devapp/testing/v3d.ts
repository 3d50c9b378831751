// Small V3D data files, and the drawing of a panel with one, for the tests of the V3D-style engine.
import type { Layout } from '../../viewer/pdraw/base/layout.ts';
import type { PanelFacts, PricedLine } from '../../viewer/pdraw/base/record.ts';
import { SCHEMA, type SmdbRow, type V3dData } from '../../viewer/pdraw/v3d/data/file.ts';
import { panelRecord } from '../sample/offer/lines.ts';
import { boxOf, type DrawOptions, drawPanel } from './drawing.ts';

export const dataFile = (members: Omit<V3dData, 'schema'> = {}): V3dData => ({ schema: SCHEMA, ...members });

/** The key of a line's row for any rating. */
export const rowKey = (line: PricedLine, brand = 'ABB') => `${line.def_id}|${brand}|`;

/** An SMDB row that sizes its breaker; `spaces` are left, right, top and bottom. */
export function sizedRow(w: number, h: number, spaces = [0, 0, 0, 0]): SmdbRow {
  const [sL, sR, sT, sB] = spaces;
  return { d: [['', 1, 'plateBreaker', '', w, h, 70, sL, sR, sT, sB]] };
}

/** Draws a panel, of the brand ABB unless `panel` says otherwise. */
export function drawV3d(panel: PanelFacts, lines: PricedLine[], v3dData: unknown, options?: DrawOptions) {
  return drawPanel(panelRecord({ manufacturer: 'ABB', ...panel }, lines), {
    engine: 'new',
    v3dData,
    ...options,
  });
}

/** The boxes of the pids that `expected` names, to compare with it. */
export function boxesLike(auto: Layout, expected: Record<string, number[]>): Record<string, number[]> {
  return Object.fromEntries(Object.keys(expected).map((pid) => [pid, boxOf(auto, pid)]));
}

export const noteCodes = (auto: Layout) => auto.notes.map(({ code }) => code);
