/*
 * Draws the relay calculator's two pictures from one RelayResult: an SVG sketch of the protection
 * chain and a log-log chart of time against multiple of pickup. For the chart, drawTCC makes one
 * pair of scales and hands it to the helpers, so grid, curves and operating points share the same
 * coordinates. Its order of calls is the paint order: axes, curves and instantaneous line first,
 * then the legend, whose filled background covers what lies under it, then the two operating
 * points on top. Both drawings call tc() afresh, so a redraw after a change of theme takes the new
 * colours.
 */
import { colour, smallPalette } from '../frame/colours.ts';
import { writeDrawing } from '../frame/drawing.ts';
import { html, type Piece } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import {
  type Box,
  label,
  line,
  lineAcross,
  lineDown,
  openSurface,
  type Point,
  plotBox,
  type Surface,
} from '../frame/surface.ts';
import { operatingTime, type RelayResult } from './compute.ts';
import type { CurveCode } from './tables.ts';

/** Colours of the current theme that the drawings use. */
export const tc = smallPalette;

// The same in every theme. Texts beside them take the theme's own tones, which can be read on a light page too.
const AMBER = '#f59e0b';
const BRIGHT = { danger: '#f87171', success: '#4ade80' };

/** From the source through CT, relay and breaker to the load. */
export function drawScheme(r: RelayResult): void {
  const { primary, text, bg } = tc();
  const box = (x: number, y: number, width: number, height: number) =>
    html`<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="3" fill="${bg}" stroke="${primary}" stroke-width="1.5"/>`;
  const words = (x: number, y: number, content: Piece, bold = false) =>
    html`<text x="${x}" y="${y}" fill="${text}"${bold && html` font-weight="bold"`}>${content}</text>`;
  // The vertical conductor comes first in the markup. SVG paints in document order, so the shapes
  // after it, filled with the background colour, hide the line where it passes behind them.
  writeDrawing(
    'scheme',
    { width: 240, height: 200, background: bg, title: 'Protection scheme' },
    html`<path d="M120 10V180" stroke="${primary}" stroke-width="1.5"/>
${box(85, 4, 70, 20)}${words(120, 18, 'SOURCE', true)}
<ellipse cx="120" cy="46" rx="42" ry="12" fill="${bg}" stroke="${primary}" stroke-width="1.5"/>${words(120, 49.5, `CT ${r.ctP}/${r.ctSec}`)}
<text x="72" y="49.5" fill="${primary}" font-weight="bold" text-anchor="end">Is=${fixed(r.Is_pri, 0)}A</text>
${box(80, 68, 80, 36)}${words(120, 83, 'RELAY', true)}${words(120, 97, `${r.fn} | ${r.curve}`)}
<path d="M160 86H192" stroke="${primary}" stroke-width="1.5" stroke-dasharray="4 3"/>${box(192, 76, 40, 20)}${words(212, 90, 'TRIP')}
<circle cx="120" cy="131" r="14" fill="${bg}" stroke="${primary}" stroke-width="1.5"/>${words(120, 134.5, 'CB', true)}
${box(85, 168, 70, 20)}${words(120, 182, 'LOAD', true)}`,
  );
}

/**
 * The chart starts just above 1 because the inverse curves divide by M^alpha − 1, which is zero at
 * M = 1.
 */
const M_FROM = 1.05;
const M_TO = 20;
/**
 * Both ends must be above zero for the logarithm. The range spans five decades of seconds.
 */
const T_FROM = 0.01;
const T_TO = 1000;

/**
 * Turn a multiple of pickup and a time in seconds into positions on the surface.
 */
type Scales = { x: (multiple: number) => number; y: (seconds: number) => number };

function drawAxes(surface: Surface, box: Box, { x, y }: Scales): void {
  const { text, grid } = tc();
  const fine = { colour: grid, width: 0.5 };
  // These values have to lie between M_FROM and M_TO, or their lines would fall outside the box.
  // The times below are bound to T_FROM and T_TO in the same way.
  for (const multiple of [1.1, 1.5, 2, 3, 4, 5, 7, 10, 15, 20]) {
    lineDown(surface, box, x(multiple), fine);
    label(surface, `${multiple}×`, [x(multiple), box.bottom + 14], {
      colour: text,
      size: 9,
      align: 'center',
    });
  }
  for (const seconds of [0.01, 0.05, 0.1, 0.5, 1, 5, 10, 50, 100, 500, 1000]) {
    lineAcross(surface, box, y(seconds), fine);
    const words = seconds < 1 ? String(seconds) : `${seconds}s`;
    label(surface, words, [box.left - 6, y(seconds) + 3], { colour: text, size: 9, align: 'right' });
  }
  surface.g.strokeStyle = grid;
  surface.g.strokeRect(box.left, box.top, box.width, box.height);

  const middle = box.left + box.width / 2;
  const centred = { colour: text, align: 'center' } as const;
  label(surface, 'Multiple of Pickup (× Is)', [middle, surface.height - 14], centred);
  label(surface, 'Operating Time (seconds)', [14, box.top + box.height / 2], { ...centred, upright: true });
  label(surface, 'Time-Current Characteristic Curves', [middle, 19], { ...centred, size: 11, bold: true });
}

/** Points of a relay's curve where it has a time that the chart can show. */
function curvePoints(r: RelayResult, curve: CurveCode, tms: number, { x, y }: Scales): Point[] {
  const points: Point[] = [];
  const decades = Math.log10(M_TO / M_FROM);
  // Equal steps of the logarithm give evenly spaced points on the axis. The bound allows one step
  // past the end, and Math.min pulls that sample back: the range is about 1.2798 decades, so the
  // sample at 1.28 lands on M = 20 and the curve reaches the right edge.
  for (let logM = 0; logM < decades + 0.02; logM += 0.02) {
    const M = M_FROM * 10 ** Math.min(logM, decades);
    const t = operatingTime(M, tms, curve, r);
    // Times a little off the chart are kept and moved to its edge, so the curve runs up to the
    // border: 1500 s is drawn at 1000 s. Times further out, infinite or NaN fail the comparison
    // and give no point.
    if (t >= 0.005 && t <= 2000) points.push([x(M), y(Math.min(Math.max(t, T_FROM), T_TO))]);
  }
  return points;
}

function drawOperatingPoint(
  surface: Surface,
  box: Box,
  { x, y }: Scales,
  point: { name: string; multiple: number; time: number; tone: keyof typeof BRIGHT },
): void {
  const { name, multiple, time, tone } = point;
  // The negated form also turns away NaN, which fails each comparison. Unlike the curves, a time
  // off the chart is dropped and not moved to the edge, as a dot there would state a wrong time.
  if (!(time >= T_FROM && time <= T_TO)) return;
  const { g } = surface;
  g.fillStyle = BRIGHT[tone];
  g.beginPath();
  g.arc(x(multiple), y(time), 5, 0, 2 * Math.PI);
  g.fill();
  const words = `${name}: ${time < 1 ? `${fixed(time * 1000, 0)}ms` : `${fixed(time, 2)}s`}`;
  // Below and left of a falling curve there is room, but not beside the axis.
  const below = x(multiple) - 90 > box.left;
  // Math.min holds the text at the right edge of the box when the multiple lies beyond it.
  const at: Point = below
    ? [Math.min(x(multiple), box.right) - 8, y(time) + 15]
    : [x(multiple) + 8, y(time) - 6];
  label(surface, words, at, { colour: colour(tone), bold: true, align: below ? 'right' : 'left' });
}

function drawLegend(surface: Surface, box: Box, r: RelayResult): void {
  const { primary, text, bg } = tc();
  const entries = [{ colour: primary, dash: [] as number[], words: `This Relay (${r.curve})` }];
  if (r.upCurve !== 'none') entries.push({ colour: AMBER, dash: [6, 4], words: `Upstream (${r.upCurve})` });
  surface.g.fillStyle = bg;
  // The height follows the number of entries: 24 for this relay alone, 40 with the upstream one.
  surface.g.fillRect(box.left + 6, box.top + 5, 132, 8 + 16 * entries.length);
  // Inside this callback colour is the entry's own string and hides the imported function of that
  // name.
  entries.forEach(({ colour, dash, words }, i) => {
    const y = box.top + 17 + 16 * i;
    const ends: Point[] = [
      [box.left + 12, y],
      [box.left + 36, y],
    ];
    line(surface, ends, { colour, dash, width: 2.5 });
    label(surface, words, [box.left + 42, y + 3], { colour: text });
  });
}

/** The time-current characteristic of this relay and the one upstream, on log-log axes. */
export function drawTCC(r: RelayResult): void {
  const { primary, bg } = tc();
  const surface = openSurface('tcc', { width: 700, height: 420, least: 320 }, bg);
  const box = plotBox(surface, { left: 60, right: 20, top: 30, bottom: 50 });
  // Each scale takes the share of the logarithmic range and multiplies it by the size of the box.
  // One second is 2 of the 5 decades above 0.01 s, so it sits at 40 % of the height. The y scale
  // subtracts from the bottom because canvas coordinates grow downwards.
  const scales: Scales = {
    x: (M) => box.left + (Math.log10(M / M_FROM) / Math.log10(M_TO / M_FROM)) * box.width,
    y: (t) => box.bottom - (Math.log10(t / T_FROM) / Math.log10(T_TO / T_FROM)) * box.height,
  };
  drawAxes(surface, box, scales);
  if (r.upCurve !== 'none')
    line(surface, curvePoints(r, r.upCurve, r.upTMS, scales), { colour: AMBER, width: 2.5, dash: [8, 5] });
  // Drawn after the upstream curve, so that this relay's line stays on top where the two cross.
  line(surface, curvePoints(r, r.curve, r.tms, scales), { colour: primary, width: 2.5 });

  // Outside the range of the axis the line would fall on or beyond the frame, so it is left out.
  if (r.instMult > M_FROM && r.instMult < M_TO) {
    const x = scales.x(r.instMult);
    lineDown(surface, box, x, { colour: BRIGHT.danger, width: 1.5, dash: [5, 4] });
    label(surface, 'INST', [x + 4, box.top + 13], { colour: colour('danger'), bold: true });
  }
  drawLegend(surface, box, r);
  drawOperatingPoint(surface, box, scales, {
    name: 'Imax',
    multiple: r.M_max,
    time: r.t_max,
    tone: 'danger',
  });
  drawOperatingPoint(surface, box, scales, {
    name: 'Imin',
    multiple: r.M_min,
    time: r.t_min,
    tone: 'success',
  });
}
