/*
 * Draws the doors side by side at a fixed scale and marks the hole of each device mounted on them.
 * The same pass gathers one table row per hole, so numbers in the drawing and the table agree. The
 * table follows to the right of the last door.
 */
import type { Device, Panel } from '../description.ts';
import { across, upright } from './dimension.ts';
import { LINE, type Pen, type Rect } from './pen.ts';
import { drawTable } from './table.ts';

const SCALE = 20;

/** The doors from the front with numbered holes, and where to punch them. */
export function drawCutOuts(pen: Pen, panel: Panel, [x, y, , h]: Rect): void {
  const rows: string[][] = [];
  let left = x + 12;
  // All doors stand on this line, 50 below the middle of the area.
  const floor = y + h / 2 + 50;
  for (const door of panel.surfaces) {
    if (door.type !== 'door') continue;
    const [w, high] = [door.w / SCALE, door.h / SCALE];
    pen.rect(left, floor - high, w, high, { width: LINE.normal });
    pen.text(left + w / 2, floor - high - 2, `Door ${door.n}`, { size: 3.2, bold: true, align: 'middle' });
    across(pen, left, left + w, floor, 7, String(door.w));
    // The height is written once, left of door 1, where no neighbour is in the way.
    if (door.n === 1) upright(pen, floor - high, floor, left, -7, String(door.h));
    for (const device of panel.devices) {
      if (device.on !== door.id || !device.hole) continue;
      // A hole is centred on its device: x = 100 and w = 50 give 125, or 6.25 on the page.
      const [u, v] = [device.x + device.w / 2, device.y + device.h / 2];
      const { shape, w: a, h: b } = device.hole;
      // Counts on from door to door, as `rows` is shared by them all.
      const number = String(rows.length + 1);
      drawHole(pen, device.hole, left + u / SCALE, floor - v / SCALE, number);
      const size = shape === 'circle' ? `Ø${a}` : `${a} × ${b}`;
      rows.push([
        number,
        String(door.n),
        String(Math.round(u)),
        String(Math.round(v)),
        size,
        device.label ?? device.tag,
      ]);
    }
    left += w + 8;
  }
  drawTable(
    pen,
    [left + 4, y, 104, 0],
    [
      { title: 'Hole', w: 12, align: 'end', bold: true },
      { title: 'Door', w: 12, align: 'end' },
      { title: 'Across', w: 18, align: 'end' },
      { title: 'Up', w: 18, align: 'end' },
      { title: 'Size', w: 24, align: 'end' },
      { title: 'For', w: 20 },
    ],
    rows,
  );
  pen.text(x, y + h, `Scale 1:${SCALE}. Centres from the lower left corner, mm.`, { size: 2.6 });
}

function drawHole(
  pen: Pen,
  { shape, w, h }: NonNullable<Device['hole']>,
  x: number,
  y: number,
  number: string,
): void {
  const [rx, ry] = [w / 2 / SCALE, h / 2 / SCALE];
  // A circle takes its diameter from the width alone.
  if (shape === 'circle') pen.circle(x, y, rx, { width: LINE.thin });
  else pen.rect(x - rx, y - ry, 2 * rx, 2 * ry, { width: LINE.thin });
  pen.text(x, y + ry + 2, number, { size: 1.9, align: 'middle' });
}
