import type { Pin } from '../../description.ts';
import type { Colour } from '../colours.ts';
import type { Solid } from '../solid.ts';

/** Screw heads at these places of a front that lies at `z`. */
export function screws(
  solid: Solid,
  places: readonly (readonly [x: number, y: number])[],
  z: number,
  r = 2.6,
  colour: Colour = 'steel',
): void {
  for (const place of places) solid.disc(colour, 'z', place, z - 0.5, z + 0.8, r);
}

/** Where a device's terminals are, those of its upper edge or of its lower edge. */
export const row = (pins: readonly Pin[], h: number, upper: boolean, y: number) =>
  pins.filter((pin) => pin.y > h / 2 === upper).map(({ x }): [number, number] => [x, y]);
