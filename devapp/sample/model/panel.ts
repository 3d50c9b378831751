import type { PartNodeData } from '../../../viewer/scene/record.ts';
import type { Box, Device, Panel, Point } from '../description.ts';
import { type Part, partsOf } from '../parts.ts';
import { drawDuct, drawRail } from './carriers.ts';
import { drawBar } from './copper.ts';
import { drawDevice } from './devices/look.ts';
import { exported, offsetOf, PART_TURN, ROOT_TURN } from './frame.ts';
import { type ModelNode, writeGlb } from './glb.ts';
import { overlap, type Solid } from './solid.ts';
import { drawDoor, drawPlate, drawSteel } from './steel.ts';

export interface ModelOptions {
  /** Staff also get the part numbers; on unless false. */
  staff?: boolean;
  /** Positions as whole numbers, as most converters write them; on unless false. */
  quantised?: boolean;
  /** The export did not know its doors: they and their devices hang in parts of kind "other". */
  untypedDoors?: boolean;
}

/** A panel as a GLB. The same panel always gives the same bytes. */
export function panelModel(panel: Panel, options: ModelOptions = {}): Uint8Array<ArrayBuffer> {
  return writeGlb(panelNodes(panel, options), options.quantised);
}

/** The tree of a panel's model, its parts below the one root node. */
export function panelNodes(
  panel: Panel,
  { staff = true, untypedDoors = false }: ModelOptions = {},
): ModelNode {
  const draw = artist(panel);
  const offset = offsetOf(panel);
  const nodes = new Map(
    partsOf(panel).map((part): [Part, ModelNode] => {
      const { solid, corner } = draw(part);
      const [x, y, z] = exported(corner);
      const node = {
        extras: dataOf(part, staff),
        at: [x + offset[0], y + offset[1], z + offset[2]] as Point,
        turn: PART_TURN,
        solid,
      };
      return [part, node];
    }),
  );
  return {
    name: panel.name,
    turn: ROOT_TURN,
    children: untypedDoors ? assemblies(nodes) : [...nodes.values()],
  };
}

function dataOf(part: Part, staff: boolean): PartNodeData {
  const { id, kind, tag, fullTag: dt, desc, type, partNumbers } = part;
  return { id, kind, tag, dt, desc, type, ...(staff ? { part_numbers: partNumbers } : {}) };
}

/** Draws parts; devices of one type share their shape. */
function artist(panel: Panel): (part: Part) => { solid: Solid; corner: Point } {
  const shapes = new Map<string, Solid>();
  const straight = partsOf(panel).filter(
    ({ source }) => source.is === 'bar' && source.bar.points.length === 2,
  );
  const shared = (device: Device, box: Box): Solid => {
    const through = straight.filter((bar) => overlap(bar.box, box)).map((bar) => bar.box);
    const { look, partNumber, w, h, d, colour } = device;
    const key = /holder|ct|ring/.test(look) ? device.id : [look, partNumber, w, h, d, colour].join();
    const known = shapes.get(key) ?? drawDevice(device, box, through);
    shapes.set(key, known);
    return known;
  };
  return ({ box, source }) => {
    const corner: Point = [box.x, box.y, box.z];
    switch (source.is) {
      case 'steel':
        return { solid: drawSteel(source.steel, panel), corner };
      case 'surface': {
        const { surface } = source;
        const devices = panel.devices.filter((device) => device.on === surface.id);
        return { solid: surface.type === 'door' ? drawDoor(surface, devices) : drawPlate(surface), corner };
      }
      case 'rail':
        return { solid: drawRail(source.rail), corner };
      case 'duct':
        return { solid: drawDuct(source.duct), corner };
      case 'bar':
        return { solid: drawBar(source.bar, box), corner };
      case 'device': {
        const { device } = source;
        const outside = device.front ? box.z + box.d - device.front : box.z;
        return { solid: shared(device, box), corner: [box.x, box.y, outside] };
      }
    }
  };
}

/** Doors as an export leaves them that does not tell them apart: nameless assemblies of their sheets and devices. */
function assemblies(nodes: ReadonlyMap<Part, ModelNode>): ModelNode[] {
  const inside = new Map<string, ModelNode[]>();
  for (const part of nodes.keys()) if (part.kind === 'door') inside.set(part.id, []);
  const rest: ModelNode[] = [];
  for (const [part, node] of nodes) {
    const door = inside.get(part.kind === 'door' ? part.id : (part.on ?? ''));
    if (part.kind === 'door') node.extras = { id: part.id, kind: 'other' };
    (door ?? rest).push(node);
  }
  return [
    ...rest,
    ...[...inside].map(([id, children]) => ({ extras: { id: `${id}-assembly`, kind: 'other' }, children })),
  ];
}
