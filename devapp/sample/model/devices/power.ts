import type { Box, PartType } from '../../description.ts';
import { type Flat, rect, Solid } from '../solid.ts';
import { screws } from './screws.ts';

/** Breakers for high currents and what measures them, from the lower left corner of their backs. */

/** Draw-out air circuit breaker: a deep housing with its operating panel in front. */
export function airBreaker({ w, h, d }: PartType): Solid {
  const solid = new Solid();
  const face = d - 34;
  solid.box('midGrey', 0, 0, 0, w, h, face - 40);
  solid.block('charcoal', 4, 30, face - 40, w - 8, h - 60, 40, 3);
  // Arc chutes and their vents along the upper edge.
  for (let i = 0; i < 4; i++)
    solid.box('charcoal', 12 + (i * (w - 24)) / 4, h - 26, face - 40, w / 4 - 14, 20, 18);
  const [px, py, pw, ph] = [w * 0.1, h * 0.18, w * 0.8, h * 0.62];
  solid.block('lightGrey', px, py, face, pw, ph, 22, 5);
  const panel = face + 22;
  solid.block('black', px + 18, py + ph * 0.52, panel, pw * 0.4, ph * 0.36, 5, 1.5);
  solid.box('display', px + 28, py + ph * 0.66, panel + 5, pw * 0.28, ph * 0.16, 0.8);
  for (let i = 0; i < 4; i++)
    solid.disc('midGrey', 'z', [px + 38 + i * 20, py + ph * 0.58], panel + 5, panel + 7, 4);
  const buttons = px + pw * 0.66;
  solid.block('red', buttons, py + ph * 0.7, panel, 34, 34, 7, 2);
  solid.block('green', buttons + 44, py + ph * 0.7, panel, 34, 34, 7, 2);
  solid.box('white', buttons, py + ph * 0.5, panel, 34, 22, 1.2);
  solid.box('yellow', buttons + 44, py + ph * 0.5, panel, 34, 22, 1.2);
  // The handle that charges the spring.
  solid.block('black', px + 18, py + 18, panel, pw - 36, 34, 3, 1);
  solid.block('charcoal', px + 30, py + 24, panel + 3, pw * 0.5, 20, 9, 3);
  solid.disc('brass', 'z', [px + pw - 40, py + 35], panel + 3, panel + 8, 9);
  return solid;
}

/**
 * Moulded case breaker. Its terminals lie in chambers at both ends, open towards the front, where copper bars come
 * in 25 to 30 mm behind the front.
 */
export function caseBreaker({ w, h, d, poles }: PartType): Solid {
  const solid = new Solid();
  const floor = d - 33;
  const end = Math.max(22, h * 0.13);
  const pole = w / poles;
  solid.box('charcoal', 0, 0, 0, w, h, floor);
  solid.block('charcoal', 0, end, floor, w, h - 2 * end, 21, 2);
  for (let i = 0; i <= poles; i++) {
    const x = Math.min(Math.max(i * pole - 1.5, 0), w - 3);
    for (const y of [0, h - end]) solid.box('charcoal', x, y, floor, 3, end, 17);
  }
  const r = Math.min(pole * 0.14, 5);
  for (let i = 0; i < poles; i++) {
    const middle = (i + 0.5) * pole;
    for (const y of [1, h - end + 1])
      solid.box('tinned', middle - pole * 0.3, y, floor, pole * 0.6, end - 2, 2);
    solid.disc('steel', 'z', [middle, 9], floor + 2, floor + 6, r);
    // Screws of the upper terminals hold the bars.
    solid.disc('steel', 'z', [middle, h - 9], floor + 2, d - 17, r);
  }
  const front = d - 12;
  solid.block('lightGrey', w * 0.07, h * 0.27, front, w * 0.86, h * 0.46, 5, 1.5);
  const [sx, sy, sw, sh] = [w * 0.34, h * 0.36, w * 0.32, h * 0.28];
  solid.box('black', sx, sy, front + 5, sw, sh, 0.6);
  const lever = (inset: number, high: number) =>
    rect(sx + inset, sy + sh * 0.5 + inset / 2, sw - 2 * inset, high);
  solid.loft('midGrey', 'z', [front + 5, lever(2, sh * 0.38)], [d, lever(4, sh * 0.28)]);
  solid.box('orange', w * 0.12, h * 0.67, front + 5, w * 0.76, h * 0.025, 0.5);
  solid.box('white', w * 0.12, h * 0.31, front + 5, w * 0.18, h * 0.12, 0.5);
  solid.disc('red', 'z', [w * 0.78, h * 0.34], front + 5, front + 7, Math.min(w * 0.045, 4));
  return solid;
}

/** A transformer with a window for each bar that passes through it from below. */
export function transformer({ w, h, d }: PartType, box: Box, bars: readonly Box[]): Solid {
  const solid = new Solid();
  const windows = bars.map((bar): Flat[] => rect(bar.x - box.x - 2, bar.z - box.z - 2, bar.w + 4, bar.d + 4));
  const sound = windows.every((corners) =>
    corners.every(([x, z]) => x > 1 && z > 1 && x < w - 1 && z < d - 1),
  );
  solid.sheet('charcoal', 'y', 6, h - 6, rect(0, 0, w, d - 3), sound ? windows : []);
  solid.box('white', w / 2 - 24, h * 0.3, d - 3, 48, h * 0.3, 0.6);
  solid.box('orange', w / 2 - 24, h * 0.63, d - 3, 48, 3, 0.6);
  solid.block('midGrey', w / 2 - 17, h - 24, d - 3, 34, 14, 3, 0.8);
  screws(
    solid,
    [
      [w / 2 - 9, h - 17],
      [w / 2 + 9, h - 17],
    ],
    d,
    3,
    'brass',
  );
  for (const y of [0, h - 6]) solid.box('midGrey', 6, y, 6, w - 12, 6, 3);
  return solid;
}

/** A support of insulating plastic with a slot for each bar, open towards the front. */
export function barHolder({ w, h, d }: PartType, box: Box, bars: readonly Box[]): Solid {
  const slots = bars
    .map((bar) => ({
      low: bar.y - box.y - 0.6,
      high: bar.y + bar.h - box.y + 0.6,
      back: bar.z - box.z - 0.6,
    }))
    .sort((a, b) => a.low - b.low);
  const side: Flat[] = [
    [0, 0],
    [0, d],
    ...slots.flatMap(({ low, high, back }): Flat[] => [
      [low, d],
      [low, back],
      [high, back],
      [high, d],
    ]),
    [h, d],
    [h, 0],
  ];
  return new Solid().loft('support', 'x', [0, side], [w, side]);
}
