import type { RouteBox, RouteDocument, RouteWire } from '../../viewer/scene/route-record.ts';
import type { Box, Panel, Point, Wire } from './description.ts';
import { type DuctLine, DuctNet, type Flat } from './ducts.ts';
import { exported, offsetOf, ROOT_TURN } from './model/frame.ts';
import { type Part, partsOf } from './parts.ts';

/** Wires between terminals closer than this go straight. */
const SHORT = 90;
/** Added to every wire for stripping and bending, and for the swing of a door. */
const SLACK = 120;
const SWING = 400;
/** Wires in ducts lie this far in front of the mounting plate. */
const DEEP = 40;

/**
 * The ways of a panel's wires through its ducts, with closed doors. Points and boxes are in the axes of the 3D export;
 * `frame.glbFrame` carries them onto the panel's model.
 */
export function routeDocument(panel: Panel): RouteDocument {
  const parts = partsOf(panel);
  const net = new DuctNet(parts);
  const wires = panel.sheets.flatMap((sheet) => sheet.wires.map((wire) => routeOf(panel, parts, net, wire)));
  const [x, y, z] = offsetOf(panel);
  return {
    state: 'ok',
    wires,
    ductsSummary: parts
      .filter((part) => part.kind === 'duct')
      .map(({ fullTag, box }) => {
        const inside = wires.filter((wire) => wire.ducts?.includes(fullTag));
        const taken = inside.reduce((sum, wire) => sum + outline(wire.sizeMm2 ?? 0), 0);
        return {
          name: fullTag,
          box: routeBox(box),
          wires: inside.map((wire) => wire.wireKey),
          fillPercent: Math.round((taken / (Math.min(box.w, box.h) * box.d)) * 100),
        };
      }),
    frame: {
      glbFrame: {
        rootRotationQuaternion: [...ROOT_TURN],
        offsetMm: [x + (panel.routesOff ?? 0), y, z],
      },
      enclosureBox: routeBox(around(panel.steel.map(({ box }) => box))),
      doorPosition: 'CLOSED',
    },
  };
}

function routeBox({ x, y, z, w, h, d }: Box): RouteBox {
  const [ex, ey, ez] = exported([x, y, z + d]);
  return { x: ex, y: ey, z: ez, sizeX: w, sizeY: d, sizeZ: h };
}

function around(boxes: readonly Box[]): Box {
  const [x, y, z] = (['x', 'y', 'z'] as const).map((axis) => Math.min(...boxes.map((box) => box[axis])));
  return {
    x,
    y,
    z,
    w: Math.max(...boxes.map((box) => box.x + box.w)) - x,
    h: Math.max(...boxes.map((box) => box.y + box.h)) - y,
    d: Math.max(...boxes.map((box) => box.z + box.d)) - z,
  };
}

/** What a wire takes of a duct with its insulation and the air around it, mm². */
const outline = (size: number) => (2.4 + 1.9 * Math.sqrt(size)) ** 2;

function routeOf(panel: Panel, parts: readonly Part[], net: DuctNet, wire: Wire): RouteWire {
  const from = endOf(panel, parts, net, wire.from, wire.to);
  const to = endOf(panel, parts, net, wire.to, wire.from);
  const near = length([from.pin, to.pin]) < SHORT;
  const { corners, ducts } = near ? { corners: [], ducts: [] } : net.way(from.entry, to.entry);
  const inDucts = corners.map(([x, y]): Point => [x, y, panel.surfaces[0]!.z + DEEP]);
  const points = tidy(
    near ? [from.pin, to.pin] : [from.pin, ...from.lead, ...inDucts, ...[...to.lead].reverse(), to.pin],
  );
  const routeMm = Math.round(length(points));
  const swings = from.door !== to.door;
  const swingMm = swings ? SWING : 0;
  return {
    k: wire.k,
    wireKey: `${wire.from}>${wire.to}`,
    points: points.map(exported),
    fs: wire.from,
    ts: wire.to,
    colour: wire.colour,
    sizeMm2: wire.size,
    routeMm,
    slackMm: SLACK,
    swingMm,
    cutMm: Math.ceil((routeMm + SLACK + swingMm) / 10) * 10,
    ducts: ducts.map((duct) => duct.name),
    pointsAre: near ? 'STRAIGHT' : swings ? 'COMPUTED' : 'EPLAN',
    minLengthApplied: false,
    class: swings ? 'DOOR' : 'PANEL',
    source: swings ? 'MOVED_TO_HINGE' : 'EPLAN',
  };
}

/** One end of a wire: its terminal, the corners from there to the ducts, and where it goes in. */
interface End {
  pin: Point;
  lead: Point[];
  entry: { duct: DuctLine; at: Flat };
  door: boolean;
}

function endOf(panel: Panel, parts: readonly Part[], net: DuctNet, end: string, other: string): End {
  const pin = pinAt(parts, end, other);
  const [x, y, z] = pin;
  const on = partAt(parts, end).on;
  const door = panel.surfaces.find((s) => s.type === 'door' && s.id === on);
  if (!door) {
    const entry = net.nearest([x, y]);
    const [ex, ey] = entry.at;
    return {
      pin,
      lead: [
        [ex, y, z],
        [ex, ey, z],
      ],
      entry,
      door: false,
    };
  }
  // Along the hinge, where the wires bend when the door opens.
  const hinge = door.hinge === 'left' ? door.x + 48 : door.x + door.w - 48;
  const entry = net.nearest([hinge, y], 4);
  const level = entry.at[1];
  return {
    pin,
    lead: [
      [hinge, y, z],
      [hinge, level, z],
      [hinge, level, panel.surfaces[0]!.z + DEEP],
    ],
    entry,
    door: true,
  };
}

/** The part that carries a terminal; of a busbar the main bar of its phase. */
function partAt(parts: readonly Part[], end: string): Part {
  const at = end.indexOf(':');
  const [tag, pin] = [end.slice(0, at), end.slice(at + 1)];
  const part = parts.find((p) => p.tag === tag && (p.source.is !== 'bar' || p.source.bar.phase === pin));
  if (!part) throw new Error(`Nothing in the panel carries ${end}`);
  return part;
}

/** Where a terminal is. On a busbar: across from the wire's other end. */
function pinAt(parts: readonly Part[], end: string, other: string): Point {
  const { box, source } = partAt(parts, end);
  if (source.is !== 'device') {
    const across = partAt(parts, other).box;
    const x = Math.min(Math.max(across.x + across.w / 2, box.x), box.x + box.w);
    return [x, box.y + box.h / 2, box.z + box.d / 2];
  }
  const { device } = source;
  const pin = device.pins.find((p) => end.endsWith(`:${p.name}`));
  const depth = device.front ? device.d / 2 : Math.min(device.d / 2, 60);
  return [box.x + (pin?.x ?? box.w / 2), box.y + (pin?.y ?? box.h / 2), box.z + depth];
}

const length = (points: readonly Point[]) =>
  points.slice(1).reduce((sum, p, i) => sum + Math.hypot(...p.map((v, axis) => v - points[i]![axis]!)), 0);

/** Rounds to whole millimetres and leaves out corners that say nothing. */
function tidy(points: readonly Point[]): [number, number, number][] {
  const out: [number, number, number][] = [];
  for (const [x, y, z] of points) {
    const next: [number, number, number] = [Math.round(x), Math.round(y), Math.round(z)];
    const last = out.at(-1);
    if (!last || length([last, next]) >= 1) out.push(next);
  }
  return out;
}
