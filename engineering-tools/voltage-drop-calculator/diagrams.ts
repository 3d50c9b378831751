/*
 * Draws the voltage along the cable as a falling straight line, with the lowest allowed voltage as
 * a dashed line across it. Two scales, from distance to x and from volts to y, place everything
 * drawn, so they are fixed first from the result. The order of drawing is the order of layers:
 * grid, shaded area, profile, limit, end point, texts. The limit's text is placed before the load
 * end's text, which gives way to it.
 */
import { colour } from '../frame/colours.ts';
import {
  axes,
  label,
  line,
  lineAcross,
  openSurface,
  type Point,
  plotBox,
  textWidth,
} from '../frame/surface.ts';
import type { Result } from './compute.ts';

const STEPS = 100;

/** The voltage from the supply to the load, against the lowest voltage allowed. */
export function drawProfile(result: Result): void {
  const { Vs, VR, VDpct, maxVDpct, L } = result;
  const surface = openSurface('profile', { width: 880, height: 300, least: 300 }, colour('diagram-bg'));
  const box = plotBox(surface, { left: 62, right: 30, top: 30, bottom: 48 });
  const { g, height } = surface;
  // The larger of drop and limit, times 1.5, keeps both the load end and the limit line above the
  // bottom edge. At 400 V with a 4% drop and a 3% limit the scale starts at 376 V, below the
  // limit's 388 V.
  const low = Vs * (1 - (1.5 * Math.max(maxVDpct, VDpct)) / 100);
  const high = 1.01 * Vs;
  const x = (distance: number) => box.left + (distance / L) * box.width;
  const y = (volts: number) => box.bottom - ((volts - low) / (high - low)) * box.height;
  const muted = colour('text-muted');
  // A drop exactly at the limit still counts as success.
  const verdict = colour(VDpct > maxVDpct ? 'danger' : 'success');

  axes(surface, box, { colour: colour('border') });
  for (let i = 0; i <= 5; i++) {
    const volts = low + (i / 5) * (high - low);
    const grid = { colour: colour('chart-grid'), width: 0.5, dash: [2, 4] };
    lineAcross(surface, box, y(volts), grid);
    label(surface, `${volts.toFixed(0)}V`, [box.left - 6, y(volts) + 3], { colour: muted, align: 'right' });
  }

  // One point more than STEPS, so that both the supply (share 0) and the load (share 1) are on the
  // line.
  const course = Array.from({ length: STEPS + 1 }, (_, i): Point => {
    const share = i / STEPS;
    return [x(L * share), y(Vs + (VR - Vs) * share)];
  });
  const blend = g.createLinearGradient(box.left, 0, box.right, 0);
  // 20 % by the colours themselves: on paper a gradient has no other transparency.
  blend.addColorStop(0, `${colour('primary')}33`);
  blend.addColorStop(1, `${verdict}33`);
  g.fillStyle = blend;
  // On an empty path the first lineTo only sets the starting point, so no moveTo is needed. The
  // two bottom corners then turn the line into an area.
  g.beginPath();
  for (const [px, py] of course) g.lineTo(px, py);
  g.lineTo(box.right, box.bottom);
  g.lineTo(box.left, box.bottom);
  g.fill();
  line(surface, course, { colour: colour('primary'), width: 3 });

  const least = Vs * (1 - maxVDpct / 100);
  const limit = { colour: colour('danger'), width: 1.5, dash: [6, 4] };
  lineAcross(surface, box, y(least), limit);
  const limitText = `Min: ${least.toFixed(0)}V (${maxVDpct}% limit)`;
  const limitLettering = { colour: colour('danger') };
  // Above the limit's right end, unless the profile passes there; then the room below its left end is free.
  const crossing = x((L * maxVDpct) / VDpct);
  // A 4% drop over 150 m meets a 3% limit at 112.5 m. If that is left of the text, the profile
  // already runs below the limit there and the space above is free.
  const passed = crossing < box.right - textWidth(surface, limitText, limitLettering) - 6;
  // y grows downwards: without a crossing, the load end must lie more than 18 above the limit line
  // for the text to fit between them.
  const free = passed || y(least) - y(VR) > 18;
  if (free) label(surface, limitText, [box.right, y(least) - 5], { ...limitLettering, align: 'right' });
  else label(surface, limitText, [box.left + 6, y(least) + 13], limitLettering);

  const [end] = course.slice(-1);
  g.fillStyle = verdict;
  g.beginPath();
  g.arc(...end, 5, 0, 2 * Math.PI);
  g.fill();
  label(surface, `Vs = ${Vs}V`, [box.left + 6, y(Vs) - 7], {
    colour: colour('primary'),
    size: 11,
    bold: true,
  });
  const endText = `Vr = ${VR.toFixed(1)}V (${VDpct.toFixed(2)}%)`;
  const lettering = { colour: verdict, size: 11, bold: true, align: 'right' } as const;
  // Above the line also where the text begins, and clear of the limit's text.
  const rise = ((end[1] - y(Vs)) / box.width) * textWidth(surface, endText, lettering);
  const above = end[1] - rise - 9;
  // The two texts can only meet when the limit's text is at the right end too. The load's text
  // then moves to 14 above it.
  const clash = free && Math.abs(above - (y(least) - 5)) < 13;
  label(surface, endText, [box.right, clash ? y(least) - 19 : above], lettering);

  // 150 m gives labels every 25 m. Below 12 m the step stays at 1, since a step of 0 would never
  // end the loop.
  const step = Math.max(1, Math.floor(L / 6));
  for (let distance = 0; distance <= L; distance += step) {
    label(surface, `${distance}m`, [x(distance), box.bottom + 15], { colour: muted, align: 'center' });
  }
  const middle = box.left + box.width / 2;
  label(surface, 'Distance Along Cable (m)', [middle, height - 10], { colour: muted, align: 'center' });
  const upright = { colour: muted, align: 'center', upright: true } as const;
  label(surface, 'Voltage (V)', [14, box.top + box.height / 2], upright);
}
