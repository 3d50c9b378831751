/*
 * Draws a sizing result as pictures: a single-line diagram built as SVG markup, and a canvas with
 * a loading gauge above an efficiency curve. drawSLD assembles its markup and hands it to
 * writeDrawing, while drawCharts opens one surface and passes it first to the gauge and then to
 * the curve. The positions on that canvas are fixed for its size of 340 by 280. The theme colours
 * are read through tc on each call, so calling again with the same result repaints it in the
 * current theme.
 */
import { smallPalette } from '../frame/colours.ts';
import { verdictText, writeDrawing } from '../frame/drawing.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import { label, line, openSurface, type Point, type Surface } from '../frame/surface.ts';
import { efficiencyAt, type TransformerResult } from './compute.ts';
import { voltageText } from './results.ts';

/** Colours of the current theme that the drawings use. */
export const tc = smallPalette;

/** The same in every theme. */
function loadingColour(utilPct: number): string {
  // Both limits are strict: exactly 90 % is still amber and exactly 70 % still green. They match
  // those of loading in results.ts, so change them together or the drawings and the utilization
  // card will disagree.
  if (utilPct > 90) return '#f87171';
  return utilPct > 70 ? '#fbbf24' : '#4ade80';
}

const MIDDLE = 140;

/** From the HV bus through fuse, transformer and breaker to the LV bus. */
export function drawSLD(r: TransformerResult): void {
  const { text, primary, bg } = tc();
  const load = loadingColour(r.utilPct);
  // The heights form a chain in which each wire ends where the next symbol starts. The bus at 32
  // is 6 high, so the wire starts at 38; a device at 62 is 30 high, so the next starts at 92; the
  // upper circle reaches up to 156 - 26 = 130 and the lower one down to 190 + 26 = 216. Moving one
  // symbol means moving everything below it.
  const wire = (from: number, to: number) =>
    html`<line x1="${MIDDLE}" y1="${from}" x2="${MIDDLE}" y2="${to}" stroke="${primary}" stroke-width="2"/>`;
  const bus = (y: number, colour: string) =>
    html`<rect x="40" y="${y}" width="200" height="6" rx="1" fill="${colour}"/>`;
  const device = (y: number) =>
    html`<rect x="${MIDDLE - 8}" y="${y}" width="16" height="30" fill="${bg}" stroke="${primary}" stroke-width="2"/>`;
  const title = (y: number, words: string) =>
    html`<text x="${MIDDLE}" y="${y}" fill="${text}" font-weight="bold">${words}</text>`;
  const beside = (y: number, words: string, bold = false): Markup =>
    html`<text x="188" y="${y}" fill="${text}" text-anchor="start"${bold && html` font-weight="bold"`}>${words}</text>`;
  writeDrawing(
    'sld',
    { width: 280, height: 400, background: bg, title: 'Single-line diagram' },
    html`${title(24, `HV BUS ${voltageText(r.HV)} | Ifl=${fixed(r.IHV, 2)}A`)}${bus(32, primary)}
${wire(38, 62)}${device(62)}${wire(62, 92)}<text x="156" y="80" fill="${text}" text-anchor="start">HV FUSE ${r.hvFuse}A</text>
${wire(92, 130)}<g fill="none" stroke="${primary}" stroke-width="2"><circle cx="${MIDDLE}" cy="156" r="26"/><circle cx="${MIDDLE}" cy="190" r="26"/></g>
${beside(160, `${r.kVA_selected} kVA`, true)}${beside(176, r.vector)}${beside(192, `uk=${r.ukPct}% ${r.cooling}`)}
${wire(216, 252)}${device(252)}<text x="156" y="270" fill="${text}" text-anchor="start" font-weight="bold">MCCB ${r.lvMCCB}A</text>
${wire(282, 318)}${bus(318, load)}
${title(342, `LV BUS ${r.LV}V | Ifl=${fixed(r.ILV, 0)}A`)}${verdictText([MIDDLE, 362], `Util: ${fixed(r.utilPct, 0)}% | Isc=${fixed(r.Isc_LV, 1)}kA`, { colour: load })}`,
  );
}

function drawGauge({ g, width }: Surface, r: TransformerResult): void {
  const { grid } = tc();
  const middle = width / 2;
  // Every arc starts its own path; without beginPath the second stroke would also repaint the grey
  // track in the load colour.
  const arc = (share: number, colour: string) => {
    g.beginPath();
    // The angle runs clockwise from the left end over the top: a share of 0.5 stops at the top, a
    // share of 1 at the right end.
    g.arc(middle, 100, 75, Math.PI, Math.PI * (1 + share));
    g.strokeStyle = colour;
    g.lineWidth = 16;
    g.stroke();
  };
  arc(1, grid);
  // The arc stops at a full half circle, so 125 % looks like 100 % and only the figure and the
  // colour tell them apart. A negative share would sweep nearly the whole circle, hence the test.
  if (r.utilPct > 0) arc(Math.min(r.utilPct / 100, 1), loadingColour(r.utilPct));
}

const LOAD_FACTORS = [0.25, 0.5, 0.75, 1.0, 1.1, 1.25];

function drawEfficiency(surface: Surface, r: TransformerResult): void {
  const { text, primary, grid } = tc();
  const { g, width, height } = surface;
  const [left, right, top, bottom] = [40, width - 20, 160, height - 30];
  const values = LOAD_FACTORS.map((load) => efficiencyAt(r, load));
  const high = Math.max(...values);
  // The half point keeps high - low above zero even for a flat curve, where y would otherwise
  // divide by zero, and lifts the lowest dot off the axis.
  const low = Math.min(...values) - 0.5;
  // The axis starts at zero load and ends at the last load factor, so 1.25 here must follow
  // LOAD_FACTORS. At a width of 340, a load of 0.25 lands at 40 + 0.2 × 280 = 96.
  const x = (load: number) => left + (load / 1.25) * (right - left);
  // Canvas heights grow downwards, so the share is taken off the bottom: low lands at 250 and high
  // at 160.
  const y = (value: number) => bottom - ((value - low) / (high - low)) * (bottom - top);

  label(surface, 'Efficiency vs Load Factor', [width / 2, top - 10], {
    colour: text,
    bold: true,
    align: 'center',
  });
  for (let i = 0; i <= 4; i++) {
    const value = low + (i / 4) * (high - low);
    const ends: Point[] = [
      [left, y(value)],
      [right, y(value)],
    ];
    line(surface, ends, { colour: grid, width: 0.5 });
    label(surface, `${fixed(value, 1)}%`, [left - 4, y(value) + 3], {
      colour: text,
      size: 9,
      align: 'right',
    });
  }
  g.strokeStyle = grid;
  g.lineWidth = 1;
  g.strokeRect(left, top, right - left, bottom - top);

  const points = LOAD_FACTORS.map((load, i): Point => [x(load), y(values[i]!)]);
  line(surface, points, { colour: primary, width: 2.5 });
  g.fillStyle = primary;
  points.forEach(([px, py], i) => {
    g.beginPath();
    g.arc(px, py, 3, 0, 2 * Math.PI);
    g.fill();
    // Every second dot is labelled, which gives 25 %, 75 % and 110 %.
    if (i % 2 === 0)
      label(surface, `${fixed(LOAD_FACTORS[i]! * 100, 0)}%`, [px, bottom + 12], {
        colour: text,
        size: 9,
        align: 'center',
      });
    // Sets the dot colour again, so the next dot does not depend on what label leaves in
    // fillStyle.
    g.fillStyle = primary;
  });
  label(surface, 'Load Factor', [width / 2, height - 5], { colour: text, size: 9, align: 'center' });
}

/** The loading gauge over the efficiency curve. */
export function drawCharts(r: TransformerResult): void {
  const { text, bg } = tc();
  const surface = openSurface('loading', { width: 340, height: 280 }, bg);
  drawGauge(surface, r);
  const middle = surface.width / 2;
  // Without "as const" the align value would widen to string and lose its literal type.
  const centred = { colour: text, align: 'center' } as const;
  label(surface, `${fixed(r.utilPct, 0)}%`, [middle, 88], { ...centred, size: 24, bold: true });
  label(surface, 'UTILIZATION', [middle, 104], { ...centred, size: 9 });
  label(surface, `${fixed(r.kVA_demanded, 0)} / ${r.kVA_selected} kVA`, [middle, 120], {
    ...centred,
    size: 11,
  });
  drawEfficiency(surface, r);
}
