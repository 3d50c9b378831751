/*
 * Builds the shapes of rail-mounted devices from the size, poles and pins of their type. Each
 * drawing function fills a new `Solid` and returns it, so none depends on another having run.
 * Housings with terminals are mostly a side view in y and z, stretched along x by `body`. Further
 * pieces are stacked towards the front, each starting at the z where the one below it ends. A
 * changed depth therefore has to be carried through the pieces above it.
 */
import type { PartType } from '../../description.ts';
import type { Colour } from '../colours.ts';
import { type Flat, rect, Solid } from '../solid.ts';
import { row, screws } from './screws.ts';

/** Devices for DIN rails, from the lower left corner of their backs. */

/** The side view that these devices share: low shoulders for the terminals and a nose between them. */
const stepped = (h: number, shoulder: number, nose: number, from = h * 0.25, to = h * 0.75): Flat[] => [
  [0, 3],
  [0, shoulder],
  [from - 3, shoulder],
  [from, nose],
  [to, nose],
  [to + 3, shoulder],
  [h, shoulder],
  [h, 3],
  [h - 4, 0],
  [4, 0],
];

/**
 * Leaves 0.25 mm free at either end, so neighbouring poles show a seam of 0.5 mm. A pole 18 mm
 * wide at x = 36 reaches from 36.25 to 53.75.
 */
const body = (solid: Solid, colour: Colour, x: number, w: number, side: readonly Flat[]) =>
  solid.loft(colour, 'x', [x + 0.25, side], [x + w - 0.25, side]);

/** The screws of one pole, whose middle is at `x`, on shoulders that lie at `z`. */
function poleScrews(solid: Solid, x: number, h: number, z: number): void {
  // The centres lie 11 mm from the lower and upper edge. With the default shoulders, which end at
  // `h * 0.25 - 3`, heads of radius 3.6 stay clear of the nose only if `h` is above 70.4.
  const places = [11, h - 11].map((y): [number, number] => [x, y]);
  screws(solid, places, z, 3.6, 'darkSteel');
}

const shades: Colour[] = ['charcoal', 'black'];

/**
 * Draws one housing per pole, each an equal share of the width, and then a single lever across all
 * of them.
 */
export function miniBreaker({ w, h, d, poles }: PartType): Solid {
  const solid = new Solid();
  const pole = w / poles;
  // The housing stops 9 mm short of the full depth; the lever takes up the rest.
  const nose = d - 9;
  for (let i = 0; i < poles; i++) {
    const x = i * pole;
    body(solid, 'white', x, pole, stepped(h, 44, nose));
    // The 44 repeats the shoulder height given to `stepped`. If only one of them changes, the
    // screws float or sink into the housing.
    poleScrews(solid, x + pole / 2, h, 44);
    solid.box('black', x + pole * 0.24, h * 0.42, nose, pole * 0.52, h * 0.2, 0.5);
    solid.box('orange', x + 1.5, h * 0.69, nose, pole - 3, 2, 0.4);
    solid.box('lightGrey', x + 2, h * 0.29, nose, pole - 4, h * 0.09, 0.4);
  }
  // One lever joins all poles.
  const lever = (inset: number, y: number, high: number) =>
    rect(pole * 0.28 + inset, y, w - pole * 0.56 - 2 * inset, high);
  // The lever narrows by 0.8 mm on each side and moves upwards on its way to the front. For three
  // poles in 54 mm, its foot starts at 5.04 and is 43.92 wide, so it crosses both seams.
  solid.loft('charcoal', 'z', [nose, lever(0, h * 0.5, h * 0.11)], [d, lever(0.8, h * 0.56, h * 0.06)]);
  return solid;
}

export function fuseSwitch({ w, h, d, poles }: PartType): Solid {
  const solid = new Solid();
  const pole = w / poles;
  for (let i = 0; i < poles; i++) {
    const x = i * pole;
    body(solid, 'lightGrey', x, pole, stepped(h, 42, d - 14));
    poleScrews(solid, x + pole / 2, h, 42);
    // Nose, carrier and grip add up to the full depth: the nose ends at `d - 14`, the carrier adds
    // 9 and the grip the last 5. Unlike the lever of `miniBreaker`, these are separate for each
    // pole.
    solid.block('charcoal', x + 1.2, h * 0.28, d - 14, pole - 2.4, h * 0.44, 9, 1.5);
    solid.block('charcoal', x + 2.5, h * 0.58, d - 5, pole - 5, h * 0.1, 5, 1.5);
    solid.disc('red', 'z', [x + pole / 2, h * 0.36], d - 5, d - 4.2, 1.6);
  }
  return solid;
}

export function surgeArrester({ w, h, d, poles }: PartType): Solid {
  const solid = new Solid();
  const pole = w / poles;
  for (let i = 0; i < poles; i++) {
    const x = i * pole;
    body(solid, 'lightGrey', x, pole, stepped(h, 42, d - 26));
    poleScrews(solid, x + pole / 2, h, 42);
    // The cartridge is as deep as the nose is set back, 26 mm, so its front lies exactly at `d`.
    // The flag and label below are drawn from there and stand out beyond the device's nominal
    // depth.
    solid.block('petrol', x + 0.8, h * 0.26, d - 26, pole - 1.6, h * 0.48, 26, 2);
    solid.box('green', x + pole / 2 - 3, h * 0.6, d, 6, 4, 0.5);
    solid.box('white', x + 3, h * 0.34, d, pole - 6, h * 0.18, 0.4);
  }
  return solid;
}

export function motorBreaker({ w, h, d, pins }: PartType): Solid {
  const solid = new Solid();
  body(solid, 'charcoal', 0, w, stepped(h, d * 0.66, d - 15, h * 0.22, h * 0.78));
  // Terminals follow the pins and not the poles: `row` picks the pins of one half by their y,
  // keeps their x and puts them at the y given here. An edge without pins gets no screws.
  for (const upper of [true, false]) screws(solid, row(pins, h, upper, upper ? h - 10 : 10), d * 0.66, 2.8);
  solid.block('lightGrey', 3, h * 0.25, d - 15, w - 6, h * 0.5, 3, 0.8);
  // Plate, dial and knob share the centre at `h * 0.57` and follow each other in depth: `d - 12`
  // to `d - 9`, on to `d - 6`, then the grip to `d`.
  solid.disc('midGrey', 'z', [w / 2, h * 0.57], d - 12, d - 9, 12.5);
  solid.disc('black', 'z', [w / 2, h * 0.57], d - 9, d - 6, 10, 9);
  solid.block('black', w / 2 - 3, h * 0.57 - 9, d - 6, 6, 18, 6, 1.2);
  solid.disc('white', 'z', [w * 0.28, h * 0.33], d - 12, d - 11, 4);
  solid.disc('red', 'z', [w * 0.72, h * 0.33], d - 12, d - 10.5, 2.6);
  return solid;
}

export function contactor({ w, h, d, pins }: PartType): Solid {
  const solid = new Solid();
  const shoulder = d * 0.62;
  body(solid, 'charcoal', 0, w, stepped(h, shoulder, d - 8, h * 0.26, h * 0.74));
  for (const upper of [true, false]) {
    const y = upper ? h - 10 : 10;
    const places = row(pins, h, upper, y);
    screws(solid, places, shoulder, 2.1, 'brass');
    // Walls stand half a pitch to the left of each place but the first, so n terminals get n - 1
    // walls. This needs pins listed from left to right at a pitch of `w / places.length`. With
    // three in 45 mm, the pitch is 15 and a wall runs from x - 8 to x - 7.
    for (const [x] of places.slice(1))
      solid.box('black', x - w / places.length / 2 - 0.5, y - 8, shoulder, 1, 16, 3);
  }
  solid.block('lightGrey', 2.5, h * 0.29, d - 8, w - 5, h * 0.42, 6, 1.2);
  solid.box('black', w * 0.3, h * 0.44, d - 2, w * 0.4, h * 0.12, 0.5);
  solid.block('midGrey', w * 0.42, h * 0.46, d - 2, w * 0.16, h * 0.08, 2, 0.6);
  solid.box('white', w * 0.16, h * 0.61, d - 2, w * 0.68, h * 0.06, 0.4);
  solid.box('orange', w * 0.16, h * 0.33, d - 2, w * 0.68, 2, 0.4);
  return solid;
}

/** A plug-in relay in its socket; narrow ones are monitoring relays with setting knobs. */
export function relay({ w, h, d, pins }: PartType): Solid {
  const solid = new Solid();
  // Narrow types return from inside this branch; everything after it is for the plug-in form.
  if (w < 25) {
    body(solid, 'lightGrey', 0, w, stepped(h, d * 0.55, d - 4, h * 0.2, h * 0.8));
    screws(solid, [...row(pins, h, true, h - 9), ...row(pins, h, false, 9)], d * 0.55, 2.2);
    for (const y of [0.42, 0.56]) {
      solid.disc('blue', 'z', [w / 2, h * y], d - 4, d - 2, 4);
      // The pointer is 6.8 mm high and starts 3.4 below the knob's centre, so it stays within the
      // radius of 4.
      solid.box('white', w / 2 - 0.6, h * y - 3.4, d - 2, 1.2, 6.8, 0.4);
    }
    solid.box('green', w / 2 - 1.5, h * 0.7, d - 4, 3, 2.4, 0.8);
    solid.box('yellow', w / 2 - 1.5, h * 0.65, d - 4, 3, 2.4, 0.8);
    return solid;
  }
  body(solid, 'charcoal', 0, w, stepped(h, 28, 34, h * 0.2, h * 0.8));
  for (const upper of [true, false]) {
    const places = row(pins, h, upper, upper ? h - 7 : 7);
    // The radius shrinks when terminals are crowded: eight in 27 mm give 27 / 8 / 2.6, about 1.3,
    // while four reach the limit of 2. With no pins the division gives Infinity, the limit applies
    // and nothing is drawn.
    screws(solid, places, 28, Math.min(2, w / places.length / 2.6), 'brass');
  }
  const [x, y, rw, rh] = [3, h * 0.25, w - 6, h * 0.5];
  solid.box('ivory', x + 1.5, y + 1.5, 34, rw - 3, rh * 0.45, d - 48);
  solid.box('copper', x + 4, y + rh * 0.52, 34, rw - 8, rh * 0.36, d - 52);
  // The clear cover reaches from 34 to `d - 2`. The two pieces inside start at the same 34 but end
  // at `d - 14` and `d - 18`, so they stay behind its front. The depth has to exceed 52 for both
  // to have any thickness.
  solid.block('clear', x, y, 34, rw, rh, d - 36, 1.5);
  solid.box('orange', x + 2, y + rh * 0.4, d - 2, 5, 8, 1.6);
  solid.box('green', w - 8, y + rh * 0.85, d - 2, 2.5, 2.5, 0.8);
  // The clip that holds the relay carries its label.
  solid.box('white', 3, h * 0.78, 34, w - 6, 5, d * 0.35);
  return solid;
}

/** Electronic modules: plug-in connectors above and below, lamps between; wide ones have a display. */
export function electronics({ w, h, d, pins }: PartType): Solid {
  const solid = new Solid();
  solid.block('lightGrey', 0.3, 0, 0, w - 0.6, h, d - 8, 1);
  const face = d - 8;
  for (const upper of [true, false]) {
    const y = upper ? h - 21 : 3;
    const places = row(pins, h, upper, y + 6);
    // The connector is 8 mm deep on a face at `d - 8`, which is why its screws are placed at `d`.
    solid.block('black', 2, y, face, w - 4, 18, 8, 1);
    const r = Math.min(2.2, (w - 4) / places.length / 2.6);
    screws(solid, places, d, r);
  }
  solid.box('petrol', 1.5, h * 0.7, face, w - 3, 4, 0.5);
  // From 60 mm on, a display and three keys replace the lamps, and the function ends here.
  if (w >= 60) {
    solid.block('black', 7, h * 0.42, face, w - 14, h * 0.24, 2, 0.5);
    solid.box('display', 10, h * 0.45, face + 2, w - 20, h * 0.18, 0.5);
    for (const x of [0.25, 0.5, 0.75]) solid.disc('midGrey', 'z', [w * x, h * 0.33], face, face + 2, 4);
    return solid;
  }
  const lamps = w > 40 ? 3 : 8;
  for (let i = 0; i < lamps; i++) {
    // Modules over 40 mm get one row of three lamps; narrower ones get eight in two columns,
    // filled in pairs from the top. There, i = 3 is odd and goes to the right column at `w - 9`,
    // one row down at `h * 0.58 - 6`.
    const [x, y] = w > 40 ? [8 + i * 7, h * 0.6] : [i % 2 ? w - 9 : 6, h * 0.58 - Math.floor(i / 2) * 6];
    // Every third lamp is green, starting with the first: 0, 3 and 6 of eight.
    solid.box(i % 3 ? 'midGrey' : 'green', x, y, face, 3, 3, 0.6);
  }
  if (w > 40) for (const x of [10, w - 24]) solid.block('black', x, h * 0.3, face, 15, 14, 1.2, 0.4);
  return solid;
}

export function powerSupply({ w, h, d, pins }: PartType): Solid {
  const solid = new Solid();
  solid.box('galvanised', 0.5, 4, 0, w - 1, h - 8, d - 20);
  // The front part begins at `d - 26`, 6 mm before the metal case ends, so the two overlap and
  // leave no gap.
  solid.block('midGrey', 0, 0, d - 26, w, h, 20, 1.5);
  const face = d - 6;
  for (const upper of [true, false]) {
    const y = upper ? h - 20 : 4;
    solid.block('black', 3, y, face, w - 6, 16, 6, 1);
    screws(solid, row(pins, h, upper, y + 8), d, 3);
  }
  solid.box('white', 5, h * 0.34, face, w - 10, h * 0.3, 0.4);
  solid.box('petrol', 5, h * 0.64, face, w - 10, 4, 0.5);
  solid.disc('green', 'z', [w * 0.25, h * 0.74], face, face + 1, 2.2);
  solid.disc('orange', 'z', [w * 0.7, h * 0.74], face, face + 1, 3.2);
  // Air slots in both sides.
  for (let y = 18; y < h - 20; y += 9)
    for (const x of [0, w - 0.7]) solid.box('darkSteel', x, y, 16, 0.7, 3, d - 52);
  return solid;
}

/** Feed-through terminals side by side between two end clamps. */
export function terminals({ w, h, d, pins }: PartType): Solid {
  const solid = new Solid();
  const side: Flat[] = [
    [0, 6],
    [0, d * 0.55],
    [h * 0.3, d - 3],
    [h * 0.7, d - 3],
    [h, d * 0.55],
    [h, 6],
    [h * 0.85, 0],
    [h * 0.15, 0],
  ];
  // The first two pins set the pitch for the whole strip, so pins must be evenly spaced and
  // ordered by x. A single terminal fills the width that the two clamps of 8 mm leave.
  const pitch = pins.length > 1 ? pins[1].x - pins[0].x : w - 16;
  for (const { name, x } of pins) {
    const colour: Colour = name.startsWith('PE') ? 'earth' : 'midGrey';
    body(solid, colour, x - pitch / 2, pitch, side);
    for (const y of [0.38, 0.62]) solid.disc('darkSteel', 'z', [x, h * y], d - 3.5, d - 2.5, pitch * 0.36);
    solid.box('white', x - pitch * 0.42, h * 0.46, d - 3, pitch * 0.84, h * 0.08, 1.4);
  }
  for (const x of [0, w - 8]) {
    // The clamps reuse the terminals' side view, but points higher than 0.6 of the depth rise by 3
    // mm. In usual depths this lifts just the two ridge points, from `d - 3` to `d`, while the
    // shoulders at 0.55 stay in line.
    body(
      solid,
      'charcoal',
      x,
      8,
      side.map(([y, z]): Flat => [y, z + (z > d * 0.6 ? 3 : 0)]),
    );
    solid.disc('steel', 'z', [x + 4, h / 2], d - 0.4, d + 0.2, 2.6);
  }
  return solid;
}

export function socket({ w, h, d }: PartType): Solid {
  const solid = new Solid();
  body(solid, 'lightGrey', 0, w, stepped(h, 44, d - 6, h * 0.2, h * 0.8));
  solid.disc('white', 'z', [w / 2, h / 2], d - 6, d, 21.5, 20.5);
  solid.disc('midGrey', 'z', [w / 2, h / 2], d, d + 0.3, 17.5);
  // `screws` serves here for two black discs, 19 mm apart around the centre.
  screws(
    solid,
    [
      [w / 2 - 9.5, h / 2],
      [w / 2 + 9.5, h / 2],
    ],
    d + 0.3,
    2.6,
    'black',
  );
  // The offsets are lower edges of strips 3 mm high: -16 to -13 and 13 to 16, so they lie
  // symmetrically.
  for (const y of [-16, 13]) solid.box('steel', w / 2 - 2, h / 2 + y, d, 4, 3, 1.2);
  return solid;
}

export function thermostat({ w, h, d, partNumber }: PartType): Solid {
  const solid = new Solid();
  solid.block('white', 0, 0, 0, w, h, d - 7, 2);
  // The start of the part number alone decides the dial's colour; every other number gives blue.
  solid.disc(partNumber.startsWith('QC-NC') ? 'red' : 'blue', 'z', [w / 2, h * 0.56], d - 7, d, 10.5, 9);
  solid.box('white', w / 2 - 0.8, h * 0.56, d, 1.6, 8, 0.4);
  for (const y of [0.1, 0.84]) solid.box('charcoal', 5, h * y, d - 7, w - 10, 4, 0.5);
  return solid;
}

/** An aluminium profile with fins between two caps. */
export function heater({ w, h, d }: PartType): Solid {
  const solid = new Solid();
  const fins = 7;
  // Seven fins and the six gaps between them make 13 equal strips. At a width of 65 each is 5 mm,
  // fins start at 0, 10 and so on to 60, and the last one ends flush with the edge.
  const fin = w / (2 * fins - 1);
  solid.box('steel', 0, 12, 0, w, h - 24, 8);
  for (let i = 0; i < fins; i++) solid.box('steel', 2 * i * fin, 12, 8, fin, h - 24, d - 8);
  for (const y of [0, h - 12]) solid.block(shades[0], 0, y, 0, w, 12, d, 1.5);
  return solid;
}
