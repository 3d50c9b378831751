import type { Bar, Box, Device, Duct, Panel, Rail, Steel, Surface } from './description.ts';

/** What a part is made from, for those who draw it in more detail than its box. */
export type Source =
  | { is: 'steel'; steel: Steel }
  | { is: 'surface'; surface: Surface }
  | { is: 'rail'; rail: Rail }
  | { is: 'duct'; duct: Duct }
  | { is: 'bar'; bar: Bar }
  | { is: 'device'; device: Device };

/** Everything of a panel that can be pointed at: in 3D, in a wire's ends, in the workshop's lists. */
export interface Part {
  /** Unique in its panel, and the same on identical panels. */
  id: string;
  kind: 'enclosure' | 'door' | 'plate' | 'rail' | 'duct' | 'copper' | 'device';
  tag: string;
  /** The tag with the project's and the panel's prefixes. */
  fullTag: string;
  desc: string;
  type: string;
  partNumbers: string[];
  /** In panel coordinates. */
  box: Box;
  /** The surface it is mounted on. */
  on?: string;
  source: Source;
}

/** All parts of a panel, each with its place in the panel. */
export function partsOf(panel: Panel): Part[] {
  const surfaces = new Map(panel.surfaces.map((s) => [s.id, s]));
  const fullTag = (tag: string) => (tag ? `+${panel.loc}${tag}` : '');
  const place = (
    item: { on: string; x: number; y: number; w: number; h: number },
    back: number,
    d: number,
  ): Box => {
    const s = surfaces.get(item.on)!;
    return { x: s.x + item.x, y: s.y + item.y, z: s.z + back, w: item.w, h: item.h, d };
  };
  return [
    ...panel.steel.map(
      (steel): Part => ({
        id: steel.id,
        kind: 'enclosure',
        tag: '',
        fullTag: '',
        desc: steel.desc,
        type: steel.partNumber,
        partNumbers: [steel.partNumber],
        box: steel.box,
        source: { is: 'steel', steel },
      }),
    ),
    ...panel.surfaces.map(
      (surface): Part => ({
        id: surface.id,
        kind: surface.type,
        tag: '',
        fullTag: '',
        desc: surface.type === 'door' ? 'Door' : 'Mounting plate',
        type: surface.partNumber,
        partNumbers: [surface.partNumber],
        box: {
          x: surface.x,
          y: surface.y,
          z: surface.z - surface.t,
          w: surface.w,
          h: surface.h,
          d: surface.t,
        },
        source: { is: 'surface', surface },
      }),
    ),
    ...panel.rails.map(
      (rail): Part => ({
        id: rail.id,
        kind: 'rail',
        tag: '',
        fullTag: '',
        desc: 'DIN rail 35 × 7.5',
        type: rail.partNumber,
        partNumbers: [rail.partNumber],
        box: place(rail, 0, rail.d),
        on: rail.on,
        source: { is: 'rail', rail },
      }),
    ),
    ...panel.ducts.map(
      (duct): Part => ({
        id: duct.tag.slice(1),
        kind: 'duct',
        tag: '',
        fullTag: fullTag(duct.tag),
        desc: `Wire duct ${Math.min(duct.w, duct.h)} × ${duct.d}`,
        type: duct.partNumber,
        partNumbers: [duct.partNumber],
        box: place(duct, 0, duct.d),
        on: duct.on,
        source: { is: 'duct', duct },
      }),
    ),
    ...panel.bars.map(
      (bar): Part => ({
        id: bar.id,
        kind: 'copper',
        tag: bar.tag,
        fullTag: fullTag(bar.tag),
        desc: `Copper bar ${bar.width} × ${bar.thick}, ${bar.phase}`,
        type: bar.partNumber,
        partNumbers: [bar.partNumber],
        box: barBox(bar),
        source: { is: 'bar', bar },
      }),
    ),
    ...panel.devices.map(
      (device): Part => ({
        id: device.id,
        kind: device.look === 'holder' ? 'copper' : 'device',
        tag: device.tag,
        fullTag: fullTag(device.tag),
        desc: device.desc,
        type: device.partNumber,
        partNumbers: [device.partNumber],
        // A door device reaches from behind the door to its front; the door's sheet is its outer 2 mm.
        box: device.front
          ? place(device, -2 - device.d, device.d + 2 + device.front)
          : place(device, device.standoff, device.d),
        on: device.on,
        source: { is: 'device', device },
      }),
    ),
  ];
}

/** The box around a bar. At its ends a bar is cut square; bends reach half a thickness further. */
function barBox({ points, width, thick, across }: Bar): Box {
  const axis = { x: 0, y: 1, z: 2 }[across];
  const span = [0, 1, 2].map((i) => {
    const values = points.map((p) => p[i]!);
    const along = points.slice(1).some((p, n) => p[i] !== points[n]![i]);
    const bends = points.length > 2;
    const grow = i === axis ? width / 2 : !along || bends ? thick / 2 : 0;
    return [Math.min(...values) - grow, Math.max(...values) + grow] as const;
  });
  const [x, y, z] = span as [readonly [number, number], readonly [number, number], readonly [number, number]];
  return { x: x[0], y: y[0], z: z[0], w: x[1] - x[0], h: y[1] - y[0], d: z[1] - z[0] };
}
