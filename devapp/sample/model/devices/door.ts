/*
 * Turns the sizes of a door device into a new Solid, layer by layer along z, from the parts behind
 * the sheet to the face in front. The four round operating devices start from one shared rear part
 * and add their own face; the rotary handle, the meter and the grille model their own rear.
 * Heights in front are mostly fractions of `front` or offsets from it, so that one layer begins
 * where the last one ends.
 */
import type { PartType } from '../../description.ts';
import type { Colour } from '../colours.ts';
import { circle, rect, Solid } from '../solid.ts';
import { screws } from './screws.ts';

/** Devices in doors. The door's outside is at 0: `front` stands out of it, `d` reaches behind its 2 mm of sheet. */

const SHEET = 2;

/** What all 22 mm devices have: a shaft through the door, a nut, and contact blocks behind it. */
function behind({ w, h, d, pins }: PartType): Solid {
  const solid = new Solid();
  const middle = [w / 2, h / 2] as const;
  solid.disc('charcoal', 'z', middle, -SHEET - 16, 0, 11);
  solid.disc('midGrey', 'z', middle, -SHEET - 5, -SHEET, 14);
  const [bw, bh] = [Math.min(w, 29), Math.min(h, 29)];
  // The block ends where the shaft begins: with `d` 50 it fills -52 to -18 and the shaft goes on
  // from -18 to 0. So `d` must be more than 16.
  solid.box('charcoal', (w - bw) / 2, (h - bh) / 2, -SHEET - d, bw, bh, d - 16);
  // Pins are placed on the full face and scaled onto the centred block: with `w` 40 the block is
  // 29 wide, and a pin at x 10 lands at 5.5 + 7.25 = 12.75.
  for (const { x, y } of pins)
    solid.disc(
      'brass',
      'z',
      [(w - bw) / 2 + (x / w) * bw, (h - bh) / 2 + (y / h) * bh],
      -SHEET - d - 0.6,
      -SHEET - d + 0.5,
      2.4,
    );
  return solid;
}

export function lamp(type: PartType): Solid {
  const { w, h, front = 12, colour = 'white' } = type;
  const solid = behind(type);
  const middle = [w / 2, h / 2] as const;
  solid.disc('steel', 'z', middle, 0, front * 0.35, w / 2, w / 2 - 1);
  const dome = (r: number) => circle(...middle, r);
  const r = w / 2 - 3;
  // Straight up to three quarters of `front`, then drawn in; a `front` of 12 gives sections at
  // 4.2, 9 and 12.
  solid.loft(colour, 'z', [front * 0.35, dome(r)], [front * 0.75, dome(r)], [front, dome(r * 0.72)]);
  return solid;
}

export function button(type: PartType): Solid {
  const { w, h, front = 14, colour = 'black' } = type;
  const solid = behind(type);
  const middle = [w / 2, h / 2] as const;
  solid.disc('steel', 'z', middle, 0, front * 0.5, w / 2, w / 2 - 1.5);
  solid.disc(colour, 'z', middle, front * 0.5, front, w / 2 - 4, w / 2 - 4.6);
  return solid;
}

export function selector(type: PartType): Solid {
  const { w, h, front = 22 } = type;
  const solid = behind(type);
  const middle = [w / 2, h / 2] as const;
  solid.disc('steel', 'z', middle, 0, 6, w / 2, w / 2 - 1.5);
  solid.disc('black', 'z', middle, 6, 10, w / 2 - 3);
  // The grip starts on the black disc at 10, so `front` must be greater than that.
  solid.block('black', w / 2 - 4, 3, 10, 8, h - 6, front - 10, 2);
  solid.box('white', w / 2 - 0.8, h - 11, front, 1.6, 6, 0.4);
  return solid;
}

export function emergencyStop(type: PartType): Solid {
  const { w, h, front = 32 } = type;
  const solid = behind(type);
  const middle = [w / 2, h / 2] as const;
  const ring = (r: number) => circle(...middle, r, 20);
  solid.loft('yellow', 'z', [0, ring(w / 2)], [2, ring(w / 2)]);
  solid.loft('midGrey', 'z', [2, ring(12)], [front * 0.5, ring(11)]);
  const r = w / 2 - 1;
  // The head starts where the grey collar ends. For `w` 40 and `front` 32 its radius runs 17, 19,
  // 19, 15.
  solid.loft(
    'red',
    'z',
    [front * 0.5, ring(r - 2)],
    [front * 0.62, ring(r)],
    [front * 0.85, ring(r)],
    [front, ring(r - 4)],
  );
  return solid;
}

/** The rotary handle of a breaker behind the door, with the shaft that leads to it. */
export function rotaryHandle({ w, h, d, front = 46 }: PartType): Solid {
  const solid = new Solid();
  const middle = [w / 2, h / 2] as const;
  solid.disc('charcoal', 'z', middle, -SHEET - d, 0, 19);
  solid.block('black', 0, 0, 0, w, h, 6, 2);
  solid.disc('charcoal', 'z', middle, 6, 16, w / 2 - 5, w / 2 - 7);
  // `inset` comes off all four sides, so the grip narrows about its own centre, from 16 wide to 10
  // at the tip.
  const grip = (inset: number) => rect(w / 2 - 8 + inset, 4 + inset, 16 - 2 * inset, h - 8 - 2 * inset);
  solid.loft('black', 'z', [16, grip(0)], [front - 3, grip(1)], [front, grip(3)]);
  solid.box('white', w / 2 - 1, h - 16, front, 2, 9, 0.4);
  return solid;
}

export function meter({ w, h, d, front = 9, pins }: PartType): Solid {
  const solid = new Solid();
  solid.box('charcoal', 3, 3, -SHEET - d, w - 6, h - 6, d + SHEET);
  for (const y of [10, h - 24]) solid.box('green', 8, y, -SHEET - d - 6, w - 16, 14, 6);
  // Screws sit on the middle line of the two green strips: 10 + 7 = 17, and the same from the top.
  // The pin's half of the height picks the strip.
  screws(
    solid,
    pins.map(({ x, y }) => [8 + (x / w) * (w - 16), y < h / 2 ? 17 : h - 17]),
    -SHEET - d - 6,
    1.8,
  );
  solid.block('charcoal', 0, 0, 0, w, h, front - 1, 2);
  solid.box('black', 8, h * 0.3, front - 1, w - 16, h * 0.6, 0.4);
  solid.box('display', 12, h * 0.35, front - 0.6, w - 24, h * 0.5, 0.4);
  for (let line = 0; line < 3; line++)
    solid.box('charcoal', 20, h * (0.41 + line * 0.15), front - 0.2, w - 44, h * 0.07, 0.2);
  for (let i = 0; i < 4; i++)
    solid.disc('midGrey', 'z', [16 + (i * (w - 32)) / 3, h * 0.15], front - 1, front + 0.6, 5);
  return solid;
}

/** A filter grille; with a fan behind it when it has terminals. */
export function fan({ w, h, d, front = 16, pins }: PartType): Solid {
  const solid = new Solid();
  const shade: Colour = 'lightGrey';
  solid.box(shade, 14, 14, -SHEET - 12, w - 28, h - 28, 12 + SHEET);
  // The motor reaches forward to the housing's back at 12 behind the sheet, so with pins `d` must
  // exceed 12.
  if (pins.length) {
    solid.disc('charcoal', 'z', [w / 2, h / 2], -SHEET - d, -SHEET - 12, w * 0.4);
    solid.disc('steel', 'z', [w / 2, h / 2], -SHEET - d - 0.5, -SHEET - d + 1, w * 0.13);
  }
  solid.block(shade, 0, 0, 0, w, h, front * 0.5, 2);
  solid.box('charcoal', 14, 14, front * 0.5, w - 28, h - 28, 0.6);
  const slats = 9;
  const pitch = (h - 28) / slats;
  for (let i = 0; i < slats; i++) {
    const y = 14 + i * pitch;
    // Each slat leans outwards, so that rain runs off.
    const side = [
      [y, front * 0.5],
      [y, front],
      [y + pitch * 0.3, front],
      [y + pitch * 0.75, front * 0.5],
    ] as const;
    solid.loft(shade, 'x', [12, side], [w - 12, side]);
  }
  return solid;
}
