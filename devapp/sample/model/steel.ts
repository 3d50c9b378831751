import type { Device, Panel, Steel, Surface } from '../description.ts';
import { circle, type Flat, rect, Solid } from './solid.ts';

/** Parts of the enclosure, drawn from the lower left back corner of their boxes. */

/** Rear panels lie over the frame, the roof on top of it; side panels are set between the posts. */
const COVER = 4;
const ROOF = 12;
/** What lies flat on a door adds nothing to the panel's depth. */
const THIN = 0.4;

const DRAW: Record<Steel['look'], (solid: Solid, steel: Steel, panel: Panel) => void> = {
  post(solid, { box: { x, z, w, h, d } }, { body, sections }) {
    const left = sections.some((section) => section.x === x);
    const back = z === body.z;
    const rear = back ? COVER : 0;
    // A folded profile, seen from above: the corner that looks into the cabinet steps back twice.
    const profile: Flat[] = [
      [0, rear],
      [w, rear],
      [w, d - 18],
      [w - 9, d - 18],
      [w - 9, d - 9],
      [w - 18, d - 9],
      [w - 18, d],
      [0, d],
    ];
    const turned = profile.map(([u, v]): Flat => [left ? u : w - u, back ? v : d - v]);
    solid.loft('frame', 'y', [0, turned], [h - ROOF, turned]);
  },
  beam: (solid, { box: { w, h, d } }) => solid.box('frame', 0, 0, 0, w, h, d),
  sheet: (solid, { box: { w, h, d } }) => solid.box('sheet', 0, 0, 0, w, h, d),
  plinth(solid, { box: { w, h, d } }) {
    const corner = 70;
    const [long, deep] = [w - 2 * corner, d - 2 * corner];
    for (const x of [0, w - corner])
      for (const z of [0, d - corner]) solid.box('plinth', x, 0, z, corner, h, corner);
    for (const z of [4, d - 16]) solid.box('plinth', corner, 0, z, long, h - 3, 12);
    for (const x of [4, w - 16]) solid.box('plinth', x, 0, corner, 12, h - 3, deep);
  },
  canopy(solid, { box: { w, h, d } }) {
    // Seen from the side: it falls towards the front.
    const profile: Flat[] = [
      [0, 0],
      [h, 0],
      [h - 25, d],
      [0, d],
    ];
    solid.loft('sheet', 'x', [0, profile], [w, profile]);
  },
  eye(solid, { box: { w, h, d } }) {
    const r = w / 2;
    solid.disc('steel', 'y', [r, d / 2], 0, 8, d / 2 + 5);
    solid.sheet('steel', 'z', 2, d - 2, circle(r, h - r, r, 20), [circle(r, h - r, r * 0.6, 20)]);
  },
  gland: (solid, { box: { w, h, d } }) => solid.box('galvanised', 0, 0, 0, w, h, d),
};

export function drawSteel(steel: Steel, panel: Panel): Solid {
  const solid = new Solid();
  DRAW[steel.look](solid, steel, panel);
  return solid;
}

export function drawPlate({ w, h, t }: Surface): Solid {
  const holes = [20, w - 20].flatMap((x) => [20, h - 20].map((y) => circle(x, y, 6)));
  return new Solid().sheet('zinc', 'z', 0, t, rect(0, 0, w, h), holes);
}

/** A door: a sheet with the holes of its devices and their labels, folded edges, hinges and a swing handle. */
export function drawDoor({ w, h, t, hinge }: Surface, devices: readonly Device[]): Solid {
  const solid = new Solid();
  const holes = devices.flatMap((device) => {
    if (!device.hole) return [];
    const [x, y] = [device.x + device.w / 2, device.y + device.h / 2];
    const { shape, w: wide, h: high } = device.hole;
    return [shape === 'circle' ? circle(x, y, wide / 2) : rect(x - wide / 2, y - high / 2, wide, high)];
  });
  solid.sheet('sheet', 'z', t - 2, t, rect(0, 0, w, h), holes);
  for (const device of devices)
    if (device.hole?.shape === 'circle')
      solid.box('white', device.x + device.w / 2 - 15, device.y - 17, t, 30, 11, THIN);
  for (const x of [0, w - 2]) solid.box('sheet', x, 0, 0, 2, h, t - 2);
  for (const y of [0, h - 2]) solid.box('sheet', 2, y, 0, w - 4, 2, t - 2);
  const hinges = hinge === 'right' ? w - 16 : 4;
  for (const y of [140, h / 2, h - 140]) solid.box('darkSteel', hinges, y - 32, t, 12, 64, THIN);
  const handle = hinge === 'right' ? 12 : w - 36;
  solid.block('charcoal', handle, h / 2 - 70, t, 24, 140, 9, 2);
  solid.block('black', handle + 4, h / 2 - 62, t + 9, 16, 96, 13, 4);
  solid.disc('steel', 'z', [handle + 12, h / 2 + 52], t + 9, t + 12, 7);
  return solid;
}
