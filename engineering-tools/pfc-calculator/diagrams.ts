import { colour, smallPalette } from '../frame/colours.ts';
import { fixed } from '../frame/numbers.ts';
import { label, line, openSurface, type Point, type Surface, textWidth } from '../frame/surface.ts';
import type { PfcResult } from './compute.ts';

/** Colours of the current theme that the drawings use. */
export const tc = smallPalette;

// Lines and bars are the same in every theme. Their texts take the theme's own tones: on a light page the bright ones
// could not be read.
const RED = '#f87171';
const GREEN = '#4ade80';
const AMBER = '#fbbf24';
const ORANGE = '#e85d04';
const BLUE = '#4da3ff';

const SIZE = { width: 320, height: 240 };

function drawAngle({ g }: Surface, [x, y]: Point, angle: number, radius: number, colour: string): void {
  g.beginPath();
  g.arc(x, y, radius, 0, -angle, true);
  g.strokeStyle = colour;
  g.lineWidth = 1.5;
  g.stroke();
}

/** Active, reactive and apparent power before and after. */
export function drawTriangle(r: PfcResult): void {
  const { text, bg } = tc();
  const surface = openSurface('triangle', SIZE, bg);
  const { width, height } = surface;
  const scale = 0.85 * Math.min((width - 60) / r.S1, (height - 60) / r.Q1);
  const origin: Point = [30, height - 30];
  const [left, base] = origin;
  const side = left + r.P * scale;
  const top1 = base - r.Q1 * scale;
  const top2 = base - r.Q2 * scale;
  const middle = (left + side) / 2;

  line(surface, [origin, [side, base]], { colour: RED, width: 2 });
  line(
    surface,
    [
      [side, base],
      [side, top1],
    ],
    { colour: AMBER, width: 2 },
  );
  line(surface, [origin, [side, top1]], { colour: RED, width: 2, dash: [4, 3] });
  line(
    surface,
    [
      [side, base],
      [side, top2],
    ],
    { colour: GREEN, width: 2 },
  );
  line(surface, [origin, [side, top2]], { colour: GREEN, width: 2 });
  line(
    surface,
    [
      [side + 8, top1],
      [side + 8, top2],
    ],
    { colour: ORANGE, width: 2 },
  );

  label(surface, `P = ${fixed(r.P, 0)} kW`, [middle, base + 14], {
    colour: text,
    bold: true,
    align: 'center',
  });
  const before = { colour: colour('danger') };
  const after = { colour: colour('success') };
  // Beside the reactive side; flat triangles would put the three texts into one line.
  const middle1 = (base + top1) / 2;
  label(surface, `Q1=${fixed(r.Q1, 0)}`, [side + 24, middle1], { colour: colour('warning') });
  label(surface, `Q2=${fixed(r.Q2, 0)}`, [side + 24, Math.max((base + top2) / 2, middle1 + 12)], after);
  const added = `Qc=${fixed(r.Qc, 0)}kVAR`;
  const addedX = Math.min(side + 48, width - 4 - textWidth(surface, added, { colour: ORANGE }));
  label(surface, added, [addedX, Math.min((top1 + top2) / 2, middle1 - 12)], { colour: colour('accent') });
  label(surface, `S1=${fixed(r.S1, 0)}kVA`, [middle - 20, middle1], { ...before, align: 'right' });
  // Under its line where there is most room.
  label(surface, `S2=${fixed(r.S2, 0)}kVA`, [side - 8, base - 6], { ...after, align: 'right' });

  drawAngle(surface, origin, r.phi1, 30, RED);
  drawAngle(surface, origin, r.phi2, 20, GREEN);
  const beside = (angle: number, radius: number): Point => [
    left + radius * Math.cos(angle),
    base - radius * Math.sin(angle) + 3,
  ];
  label(surface, 'φ1', beside((r.phi1 + r.phi2) / 2, 38), before);
  const room = 13 / Math.tan(r.phi2); // Where the angle has opened as far as a text is high.
  if (room < middle - left) label(surface, 'φ2', beside(r.phi2 / 2, Math.max(room, 26)), after);
}

/** Apparent power, current and reactive power, before beside after. */
export function drawCompare(r: PfcResult): void {
  const { text, bg, grid } = tc();
  const surface = openSurface('compare', SIZE, bg);
  const { g, width, height } = surface;
  const plot = { left: 40, top: 30, width: width - 80, height: height - 70 };
  const bottom = plot.top + plot.height;
  const most = Math.max(r.S1, r.I1, r.Q1);
  const groups = [
    {
      name: 'kVA',
      bars: [
        [r.S1, RED],
        [r.S2, GREEN],
      ],
    },
    {
      name: 'Current (A)',
      bars: [
        [r.I1, AMBER],
        [r.I2, BLUE],
      ],
    },
    {
      name: 'kVAR',
      bars: [
        [r.Q1, RED],
        [r.Q2, GREEN],
      ],
    },
  ] as const;
  const room = plot.width / groups.length;
  const bar = 28;

  label(surface, 'Before (Red) vs After PFC (Green)', [width / 2, 14], {
    colour: text,
    bold: true,
    align: 'center',
  });
  groups.forEach(({ name, bars }, i) => {
    const centre = plot.left + (i + 0.5) * room;
    bars.forEach(([value, colour], side) => {
      const x = centre + (side === 0 ? -bar - 1 : 1);
      const size = (value / most) * plot.height;
      g.globalAlpha = 0.85;
      g.fillStyle = colour;
      g.fillRect(x, bottom - size, bar, size);
      g.globalAlpha = 1;
      label(surface, fixed(value, 0), [x + bar / 2, bottom - size - 4], {
        colour: text,
        size: 9,
        align: 'center',
      });
    });
    label(surface, name, [centre, bottom + 15], { colour: text, align: 'center' });
  });
  g.strokeStyle = grid;
  g.lineWidth = 1;
  g.strokeRect(plot.left, plot.top, plot.width, plot.height);
}
