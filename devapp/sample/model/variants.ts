import type { Panel } from '../description.ts';
import { type ModelNode, writeGlb } from './glb.ts';
import { panelNodes } from './panel.ts';

/** The panel as it stands open in the workshop, before its doors are hung. */
export function withoutDoors(panel: Panel): Panel {
  const doors = new Set(panel.surfaces.flatMap((surface) => (surface.type === 'door' ? [surface.id] : [])));
  return {
    ...panel,
    surfaces: panel.surfaces.filter(({ id }) => !doors.has(id)),
    devices: panel.devices.filter(({ on }) => !doors.has(on)),
  };
}

/** The panel for a floor that has a plinth of its own. */
export const withoutPlinth = (panel: Panel): Panel => ({
  ...panel,
  steel: panel.steel.filter(({ look }) => look !== 'plinth'),
});

/**
 * A line-up of cabinets with exactly so many parts, as large as panels get: 5,000 parts are about two million
 * triangles. Every second panel stands back to back with the one before it, mirrored.
 */
export function largeModel(panel: Panel, parts = 5000): Uint8Array<ArrayBuffer> {
  const { w, d } = panel.body;
  const root: ModelNode = { ...panelNodes(panel), children: [] };
  for (let copy = 0, left = parts; left > 0; copy++) {
    const children = panelNodes(panel).children!.slice(0, left);
    for (const { extras } of children) extras!.id = `${copy}/${extras!.id}`;
    left -= children.length;
    const back = copy % 2;
    root.children!.push({
      at: [Math.floor(copy / 2) * w, back * d, 0],
      scale: back ? [1, -1, 1] : [1, 1, 1],
      children,
    });
  }
  return writeGlb(root);
}
