/*
 * Draws the three pictures of a finished calculation: the power circuit as SVG markup, and on two
 * canvases the starting current over time and a bar comparison of the starter types. Each draw
 * function takes the Result and looks the palette up anew, so a redraw needs no more than the same
 * Result again. The circuit becomes a row of devices, laid out from left to right and handed to
 * writeDrawing. The charts write their canvas element first and then open a surface on it by id,
 * so that order must stay. Nothing is kept here between calls.
 */
import { diagramPalette } from '../frame/colours.ts';
import { write } from '../frame/dom.ts';
import { writeDrawing } from '../frame/drawing.ts';
import { html, type Markup } from '../frame/markup.ts';
import {
  axes,
  label,
  line,
  lineAcross,
  lineDown,
  openSurface,
  type Point,
  plotBox,
  textWidth,
} from '../frame/surface.ts';
import { directStartFactor, type Result } from './compute.ts';
import { startingProfile } from './profile.ts';
import { contactorText } from './results.ts';
import type { StarterType } from './tables.ts';

type Colours = ReturnType<typeof diagramPalette>;

interface Device {
  name: string;
  text: string;
  colour: string;
  caption?: string;
  /** Hangs below the device on a branch of its own. */
  branch?: Device;
}

/**
 * The row runs from y 61 to 119. A branch box sits at 90 + 58 + 14 = 162 and ends at 191, so a
 * taller box or a lower row soon leaves the 200 high sheet.
 */
const SHEET = { width: 560, height: 200 };
const MIDDLE = 90;
const HEIGHT = 58;
const MARGIN = 10;

/** What stands between the fuse and the motor. */
function starterDevices(result: Result, { line, accent }: Colours): Device[] {
  const { starter, kw, olMin, olMax, olSet, mainContactor } = result;
  const contactor = contactorText(mainContactor, '');
  // Number comes before toFixed because olSet need not arrive as a number. A setting of 28 shows
  // as 28.0A. Only DOL shows the relay's range instead of this setting.
  const overload = { name: 'OL', text: `${Number(olSet).toFixed(1)}A`, colour: line };
  switch (starter.type) {
    case 'DOL':
      return [
        { name: 'K1', text: contactor, colour: line, caption: 'Contactor' },
        { name: 'OL', text: `${olMin}–${olMax}A`, colour: line, caption: 'Overload Relay' },
      ];
    case 'YD': {
      // Star is not an entry of the row. It rides on K2∆ as a branch, so this starter also adds
      // three devices and gets the same box width as the other reduced-voltage types.
      const star = { name: 'K3★', text: 'Star', colour: accent };
      return [
        { name: 'K1', text: 'Main', colour: line },
        { name: 'K2∆', text: 'Delta', colour: line, branch: star },
        overload,
      ];
    }
    case 'SS':
      return [
        { name: 'Soft', text: 'Starter', colour: accent },
        { name: 'Bypass', text: 'Contactor', colour: line },
        overload,
      ];
    case 'VFD':
      return [
        { name: 'VFD', text: `${kw.toFixed(1)}kW`, colour: accent },
        { name: 'Output', text: 'Filter', colour: line },
        overload,
      ];
    case 'AT':
      return [
        { name: 'AT', text: `${starter.tap}%`, colour: accent },
        { name: 'K1', text: contactor, colour: line },
        overload,
      ];
  }
}

function box(device: Device, x: number, y: number, width: number, colours: Colours): Markup {
  const { name, text, colour, caption } = device;
  const middle = x + width / 2;
  // The surrounding group strokes everything and fills nothing, so the letters switch the stroke
  // off and each text names its own fill. A caption lands at y 137, where a branch box (133 to
  // 191) would cover it; captions occur only with DOL, which has no branch.
  return html`<rect x="${x}" y="${y - HEIGHT / 2}" width="${width}" height="${HEIGHT}" rx="5" fill="${colours.box}" stroke="${colour}" stroke-width="2"/><g stroke="none"><text x="${middle}" y="${y - 3}" fill="${colour}" font-size="16" font-weight="bold">${name}</text><text x="${middle}" y="${y + 15}" fill="${colours.text}" font-size="11.5">${text}</text>${
    caption &&
    html`<text x="${middle}" y="${y + HEIGHT / 2 + 18}" fill="${colours.text}" font-size="11">${caption}</text>`
  }</g>`;
}

/** The power circuit from the supply to the motor. */
export function drawCircuit(result: Result): void {
  const colours = diagramPalette();
  const { starter, fuseRating, kw } = result;
  const caption = starter.type === 'DOL' ? 'Branch Protection' : undefined;
  const devices: Device[] = [
    { name: '3∅', text: 'Supply', colour: colours.success },
    { name: 'Fuse', text: `${fuseRating}A`, colour: colours.warn, caption },
    ...starterDevices(result, colours),
    { name: 'Motor', text: `${kw.toFixed(1)}kW`, colour: colours.success },
  ];
  // Boxes share what the margins and gaps leave. Five devices (DOL) get (540 − 4 × 24) / 5 = 88.8
  // each, six get (540 − 5 × 18) / 6 = 75.
  const gap = devices.length > 5 ? 18 : 24;
  const width = (SHEET.width - 2 * MARGIN - (devices.length - 1) * gap) / devices.length;
  const drawn = devices.map((device, i) => {
    const x = MARGIN + i * (width + gap);
    const { branch } = device;
    // The branch leaves the wire halfway through the gap before its device, drops to the lower row
    // and enters the branch box from the left. A branch therefore needs a device before it: on the
    // first one the junction would lie at a negative x.
    const junction = x - gap / 2;
    const below = MIDDLE + HEIGHT + 14;
    return html`${i > 0 && html`<path d="M${x - gap} ${MIDDLE}H${x}"/>`}${branch && html`<path d="M${junction} ${MIDDLE}V${below}H${x}"/><circle cx="${junction}" cy="${MIDDLE}" r="3" fill="${colours.wire}"/>${box(branch, x, below, width, colours)}`}${box(device, x, MIDDLE, width, colours)}`;
  });
  const sheet = { ...SHEET, background: colours.bg, title: 'Circuit Diagram' };
  writeDrawing(
    'circuitDiagram',
    sheet,
    html`<g fill="none" stroke="${colours.wire}" stroke-width="2">${drawn}</g>`,
  );
}

/**
 * The const assertion keeps align as the literal 'center'; without it the type would widen to
 * string.
 */
const axisTitle = (colours: Colours) => ({ colour: colours.text, size: 10, align: 'center' }) as const;
const chartTitle = (colours: Colours) =>
  ({ colour: colours.line, size: 11, bold: true, align: 'center' }) as const;

/** Starting current over time. */
export function drawCurrentProfile(result: Result): void {
  write('currentChart', html`<canvas id="currentCanvas"></canvas>`);
  const colours = diagramPalette();
  const surface = openSurface(
    'currentCanvas',
    { width: 420, height: 200, least: 300, fill: true },
    colours.bg,
  );
  const area = plotBox(surface, { left: 46, right: 14, top: 26, bottom: 34 });
  const s = result.I_start / result.FLC;
  const { maxT, points } = startingProfile(result);
  // Leaves 15% of headroom over the peak. A peak of 6 gives an axis up to 6.9, and a low one such
  // as 1.1 still gets 1.5 × 1.15 = 1.725, so the full-load line stays well inside.
  const maxI = Math.max(s, 1.5) * 1.15;
  const x = (t: number) => area.left + (t / maxT) * area.width;
  // The axis follows the first peak, but an auto-transformer's curve later jumps to the direct
  // factor. With a peak of 1.75 the axis ends near 2.01, and a jump to 7 is held at 2.11, which is
  // 5% of the plot height above the top edge.
  const y = (current: number) => area.bottom - (Math.min(current, 1.05 * maxI) / maxI) * area.height;
  const grid = { colour: colours.grid, width: 0.5 };
  const small = { colour: colours.text, size: 9 };
  for (let i = 0; i <= 5; i++) {
    // Currents count down from the top while times count up from the left, so one loop labels both
    // axes. The last turn gives 0 at the bottom and maxT at the right.
    const current = maxI * (1 - i / 5);
    const t = (maxT * i) / 5;
    lineAcross(surface, area, y(current), grid);
    lineDown(surface, area, x(t), grid);
    label(surface, `${current.toFixed(1)}×`, [area.left - 5, y(current) + 3], { ...small, align: 'right' });
    label(surface, `${t.toFixed(1)}s`, [x(t), area.bottom + 12], { ...small, align: 'center' });
  }
  axes(surface, area, { colour: colours.text });
  const load = { colour: colours.success, width: 1.5, dash: [5, 3] };
  lineAcross(surface, area, y(1), load);
  label(surface, 'FLC', [area.right - 3, y(1) - 4], { colour: colours.success, size: 9, align: 'right' });
  const curve = points.map(([t, current]): Point => [x(t), y(current)]);
  line(surface, curve, { colour: colours.danger, width: 2.5 });

  const middle = area.left + area.width / 2;
  label(surface, 'Time (s)', [middle, surface.height - 6], axisTitle(colours));
  const upright = { ...axisTitle(colours), upright: true };
  label(surface, 'Current (× FLC)', [11, area.top + area.height / 2], upright);
  const title = `Starting Current Profile — ${s.toFixed(2)}× FLC peak`;
  label(surface, title, [surface.width / 2, 14], chartTitle(colours));
}

/** Bars of the comparison with their own colours, in every theme. */
const COMPARED: readonly [type: StarterType, name: string, colour: string][] = [
  ['DOL', 'DOL', '#e53935'],
  ['YD', 'Y-Δ', '#f57c00'],
  ['AT', 'Auto-T 65%', '#ffb300'],
  ['SS', 'Soft Starter', '#1e88e5'],
  ['VFD', 'VFD', '#43a047'],
];

/** The starting current that each kind of starter would take. */
export function drawComparison({ starter }: Result): void {
  write('comparisonChart', html`<canvas id="comparisonCanvas"></canvas>`);
  const colours = diagramPalette();
  const surface = openSurface(
    'comparisonCanvas',
    { width: 500, height: 160, least: 300, fill: true },
    colours.bg,
  );
  const { g } = surface;
  const area = plotBox(surface, { left: 82, right: 90, top: 32, bottom: 8 });
  const direct = directStartFactor(starter);
  // Star-delta draws a third of the direct current, and 0.4225 is 0.65², matching the 65% in the
  // bar's name whatever tap is set. With a direct factor of 7 the bars are 7, 2.33, 2.96, 3 and
  // 1.1, unless a chosen soft starter brings its own limit.
  const values: Record<StarterType, number> = {
    DOL: direct,
    YD: direct / 3,
    AT: direct * 0.4225,
    SS: starter.type === 'SS' ? starter.limit : 3,
    VFD: 1.1,
  };
  const top = 1.15 * Math.max(...Object.values(values));
  const slot = area.height / COMPARED.length;
  const thick = slot - 7;
  // Distance from the left edge to 1× FLC, on the same scale as the bars.
  const load = area.width / top;
  COMPARED.forEach(([type, name, colour], i) => {
    const y = area.top + i * slot;
    const baseline = y + thick / 2 + 4;
    const width = (values[type] / top) * area.width;
    const chosen = type === starter.type;
    // Paints a faint track over the full width, then the bar itself. The alpha must return to 1
    // before the bar, or it and all later lettering would be faint too.
    g.globalAlpha = 0.15;
    g.fillStyle = colour;
    g.fillRect(area.left, y, area.width, thick);
    g.globalAlpha = 1;
    g.fillRect(area.left, y, width, thick);
    if (chosen) {
      g.strokeStyle = colours.accent;
      g.lineWidth = 1.5;
      g.strokeRect(area.left, y, area.width, thick);
    }
    label(surface, name, [area.left - 7, baseline], { colour: colours.text, bold: chosen, align: 'right' });
    const value = `${values[type].toFixed(2)}×`;
    // Where the value would begin, measured from the left edge, if it ended 5 inside the bar. With
    // a plot 328 wide and a top of 8.05, the load line is at 40.7 and a 1.1× bar ends at 44.8; its
    // value would straddle the line, so it goes outside, to the right of both.
    const reach = width - textWidth(surface, value, { colour, bold: true }) - 5;
    // Not where the load's line would cross the value.
    const inside = width > 35 && (reach > load || width < load);
    const end = area.left + width + (inside ? -5 : 5);
    const lettering = { colour: inside ? '#fff' : colours.text, bold: true } as const;
    label(surface, value, [end, baseline], { ...lettering, align: inside ? 'right' : 'left' });
    const mark = { colour: colours.accent, size: 10, bold: true };
    if (chosen) label(surface, '◄ SELECTED', [area.right + 6, baseline], mark);
  });
  // Drawn after the bars so that it stays visible across them.
  line(
    surface,
    [
      [area.left + load, area.top - 3],
      [area.left + load, area.bottom],
    ],
    { colour: colours.text, dash: [4, 3] },
  );
  label(surface, 'FLC', [area.left + load, area.top - 5], { colour: colours.text, size: 9, align: 'center' });
  label(surface, 'Starting Current Comparison (× FLC)', [surface.width / 2, 13], chartTitle(colours));
}
