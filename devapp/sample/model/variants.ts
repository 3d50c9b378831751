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

/** How many panels stand in one line, and the way between two lines, mm. */
const IN_LINE = 3;
const AISLE = 1000;

/**
 * A switch room of panels with exactly so many parts together: 5,000 are about two million triangles. Every second panel
 * stands back to back with the one before it, mirrored.
 */
export function largeModel(panel: Panel, parts = 5000): Uint8Array<ArrayBuffer> {
  const { w, d } = panel.body;
  const root: ModelNode = { ...panelNodes(panel), children: [] };
  for (let copy = 0, left = parts; left > 0; copy++) {
    const children = panelNodes(panel).children!.slice(0, left);
    for (const { extras } of children) extras!.id = `${copy}/${extras!.id}`;
    left -= children.length;
    const [pair, back] = [Math.floor(copy / 2), copy % 2];
    const line = Math.floor(pair / IN_LINE);
    root.children!.push({
      at: [(pair % IN_LINE) * w, line * (2 * d + AISLE) + back * d, 0],
      scale: back ? [1, -1, 1] : [1, 1, 1],
      children,
    });
  }
  return writeGlb(root);
}
