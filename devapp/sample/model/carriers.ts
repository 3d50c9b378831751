import type { Duct, Rail } from '../description.ts';
import { type Flat, rect, Solid } from './solid.ts';

/** What devices and wires are carried by, drawn from the lower left back corner of their boxes. */

/** From one slot of a rail or duct to the next. */
const PITCH = 25;

/** A DIN rail: a hat profile, slotted along its middle. */
export function drawRail({ w, h, d }: Rail): Solid {
  const thick = 1;
  const brim = h - 27 < 2 ? 0 : (h - 27) / 2;
  const slots = Array.from({ length: Math.floor((w - 20) / PITCH) }, (_, i) =>
    rect(15 + i * PITCH, h / 2 - 3, 15, 6),
  );
  const solid = new Solid().sheet('galvanised', 'z', 0, thick, rect(0, brim, w, h - 2 * brim), slots);
  for (const [inner, outer] of [
    [brim, 0],
    [h - brim, h],
  ]) {
    const way = Math.sign(outer - inner);
    const profile: Flat[] = [
      [inner, thick],
      [inner, d],
      [outer, d],
      [outer, d - thick],
      [inner - way * thick, d - thick],
      [inner - way * thick, thick],
    ];
    solid.loft('galvanised', 'x', [0, profile], [w, profile]);
  }
  return solid;
}

/** A slotted duct with its cover. */
export function drawDuct({ w, h, d }: Duct): Solid {
  const solid = new Solid();
  const flat = w >= h;
  const [long, wide] = flat ? [w, h] : [h, w];
  const box = (along: number, side: number, z: number, l: number, s: number, deep: number) =>
    flat
      ? solid.box('ductGrey', along, side, z, l, s, deep)
      : solid.box('ductGrey', side, along, z, s, l, deep);
  box(0, 0, 0, long, wide, 2);
  const cover = d - 14;
  for (const side of [0.6, wide - 2.6]) {
    box(0, side, 2, long, 2, 16);
    const fingers = Math.floor(long / PITCH);
    const pitch = long / fingers;
    for (let i = 0; i < fingers; i++) box(i * pitch + 4, side, 18, pitch - 8, 2, cover - 18);
  }
  // The cover grips around the fingers.
  box(0, 0, d - 2, long, wide, 2);
  for (const side of [0, wide - 2.4]) box(0, side, cover, long, 2.4, d - 2 - cover);
  return solid;
}
