/*
 * Turns a calculated result into two pictures: a vector single-line diagram of the supply path and
 * a canvas with an impedance bar above a current bar chart. For the diagram, the inputs become a
 * column of items that draw themselves at a given height, and the caller spaces them and joins
 * them with wires. For the charts, the height at which the legend ends decides where the lower
 * chart starts, so the impedance part has to be drawn first. Colours are fetched again on every
 * drawing, which lets a redraw follow a theme change.
 */
import { smallPalette } from '../frame/colours.ts';
import { verdictText, writeDrawing } from '../frame/drawing.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import { label, openSurface, type Surface, textWidth } from '../frame/surface.ts';
import { magnitude, type Result } from './compute.ts';

const WIDTH = 280;
const MIDDLE = WIDTH / 2;

/** The same in every theme: how severe the fault is. */
const faultColour = (Ik3: number) => (Ik3 > 25 ? '#f87171' : Ik3 > 10 ? '#fbbf24' : '#4ade80');

/**
 * One symbol in the column. It draws itself centred on the height it is given and leaves the wires
 * to the caller, so `half` must match what `draw` paints, or wires would run into the symbol or
 * stop short of it.
 */
interface Item {
  /** Half of the item's height. */
  half: number;
  /** A cable is entered by a dashed line. */
  dashed?: boolean;
  draw(y: number): Markup;
}

function items({ inputs, Ik3, ip }: Result): Item[] {
  const { primary, text } = smallPalette();
  const { source, transformer, runs, Un } = inputs;
  const box = (y: number, width: number, content: string, colour = primary, bold = false) =>
    html`<rect x="${MIDDLE - width / 2}" y="${y - 15}" width="${width}" height="30" rx="4" fill="none" stroke="${colour}" stroke-width="2"/><text x="${MIDDLE}" y="${y + 4}" fill="${text}"${bold && html` font-weight="bold"`}>${content}</text>`;
  const utility = 'MVA' in source ? `UTILITY ${source.MVA}MVA` : 'UTILITY';
  // From 1000 V up one decimal is always kept, so 11000 gives 11.0kV here, while voltageText in
  // results.ts writes 11kV.
  const volts = Un < 1000 ? `${Un}V` : `${(Un / 1000).toFixed(1)}kV`;
  const fault = faultColour(Ik3);
  return [
    { half: 15, draw: (y) => box(y, 130, utility, primary, true) },
    ...(transformer
      ? [
          {
            half: 20,
            draw: (y: number) =>
              html`<g fill="none" stroke="${primary}" stroke-width="2"><circle cx="${MIDDLE}" cy="${y - 7}" r="13"/><circle cx="${MIDDLE}" cy="${y + 7}" r="13"/></g><text x="${MIDDLE + 22}" y="${y + 4}" fill="${text}" text-anchor="start">TX ${transformer.rating}kVA</text>`,
          },
        ]
      : []),
    ...runs.map(({ size, material, length }) => ({
      half: 15,
      dashed: true,
      draw: (y: number) => box(y, 130, `${size}mm² ${material} ${length}m`),
    })),
    {
      half: 15,
      draw: (y) =>
        html`${box(y, 170, `LV BUS ${volts}`, fault, true)}${verdictText([MIDDLE, y + 34], `Ik3 = ${fixed(Ik3, 2)} kA`, { colour: fault, size: 12 })}<text x="${MIDDLE}" y="${y + 52}" fill="${text}">ip = ${fixed(ip, 2)} kA peak</text>`,
    },
  ];
}

/** From the utility down to the faulted bus. */
export function drawSLD(result: Result): void {
  const { primary, bg } = smallPalette();
  const list = items(result);
  const height = list.length * 70 + 80;
  // Spreads the centres evenly from 32 down to height - 70, which leaves room under the bus for
  // its two lines of text. With three items the height is 290 and the centres are 32, 126 and 220.
  // The utility and the bus are always in the list, so the divisor is at least 1.
  const y = (i: number) => 32 + (i * (height - 32 - 70)) / (list.length - 1);
  const drawn = list.map((item, i) => {
    const above = list[i - 1];
    // Runs from the lower edge of the item above to the upper edge of this one; the first item has
    // nothing above it and gets no wire. Between a utility at 32 and a cable at 126 it goes from
    // 47 to 111.
    const wire =
      above &&
      html`<path d="M${MIDDLE} ${y(i - 1) + above.half}V${y(i) - item.half}" stroke="${primary}" stroke-width="2"${item.dashed && html` stroke-dasharray="5 4"`}/>`;
    return html`${wire}${item.draw(y(i))}`;
  });
  const sheet = {
    width: WIDTH,
    height,
    background: bg,
    title: 'Single-Line Diagram',
  };
  writeDrawing('sld', sheet, drawn);
}

const SEGMENTS = ['#4da3ff', '#f59e0b', '#22c55e', '#a78bfa', '#ec4899'];
const MARGIN = 20;

/** The share of each impedance, with a legend. Answers where the legend ends. */
function drawShares(surface: Surface, { comps, Ztot }: Result): number {
  const { g, width } = surface;
  const { text } = smallPalette();
  const full = width - 2 * MARGIN;
  let x = MARGIN;
  comps.forEach((component, i) => {
    // Divides by the total, which is why calculate in main.ts turns away a result whose Ztot is 0
    // before anything is drawn.
    const share = magnitude(component) / Ztot;
    const length = share * full;
    g.fillStyle = SEGMENTS[i % SEGMENTS.length];
    g.fillRect(x, 28, length, 24);
    const lettering = { colour: '#fff', bold: true, align: 'center' } as const;
    // A narrower segment has no room for its percentage. At a width of 360 the full bar is 320, so
    // shares below about 8 % stay without a number; the legend still names them.
    if (length > 25) label(surface, `${(share * 100).toFixed(0)}%`, [x + length / 2, 44], lettering);
    x += length;
  });
  // Legend entries flow from left to right, and `y` is the baseline of the current row. The colour
  // index is the same as in the bar above, so both loops must go through the components in the
  // same order.
  let [left, y] = [MARGIN, 68];
  comps.forEach(({ label: name }, i) => {
    const short = name.length > 18 ? `${name.slice(0, 18)}…` : name;
    const lettering = { colour: text, size: 9 };
    const entry = 12 + textWidth(surface, short, lettering);
    // The 12 in `entry` covers the 8 wide swatch and a gap. An entry that would cross the right
    // margin starts a new row 15 lower, and that lower `y` is what pushes the current chart down.
    if (left + entry > width - MARGIN) [left, y] = [MARGIN, y + 15];
    g.fillStyle = SEGMENTS[i % SEGMENTS.length];
    g.fillRect(left, y - 8, 8, 8);
    label(surface, short, [left + 12, y], lettering);
    left += entry + 10;
  });
  return y;
}

/** The five currents side by side. */
function drawCurrents(surface: Surface, { Ik3, Ik2, Ik1, ip, Ith }: Result, legendEnd: number): void {
  const { g, width, height } = surface;
  const { text, grid } = smallPalette();
  const bars: [name: string, value: number, colour: string][] = [
    ['Ik3', Ik3, '#ef4444'],
    ['Ik2', Ik2, '#f59e0b'],
    ['Ik1', Ik1, '#22c55e'],
    ['ip', ip, '#a78bfa'],
    ['Ith', Ith, '#4da3ff'],
  ];
  const title = { colour: text, size: 11, bold: true, align: 'center' } as const;
  label(surface, 'Fault Current Summary (kA)', [width / 2, legendEnd + 22], title);
  // The 44 holds the chart title and the number above the tallest bar, the 24 the names below.
  // With a one-row legend ending at 68 and a height of 300, the bars get 112 to 276.
  const [top, bottom] = [legendEnd + 44, height - 24];
  const slot = (width - 2 * MARGIN) / bars.length;
  const most = Math.max(...bars.map(([, value]) => value));
  bars.forEach(([name, value, colour], i) => {
    // The largest current fills the whole frame and the others are scaled to it. If every current
    // were 0, this would be 0 / 0 and thus NaN: the test below then draws no bar, and `tall || 0`
    // keeps the number on the baseline.
    const tall = (value / most) * (bottom - top);
    const x = MARGIN + i * slot;
    g.fillStyle = colour;
    if (tall > 0) g.fillRect(x + slot * 0.2, bottom - tall, slot * 0.6, tall);
    const middle = x + slot / 2;
    const number = { colour: text, bold: true, align: 'center' } as const;
    label(surface, fixed(value, 1), [middle, bottom - (tall || 0) - 4], number);
    label(surface, name, [middle, bottom + 14], { colour: text, align: 'center' });
  });
  g.strokeStyle = grid;
  g.lineWidth = 1;
  g.strokeRect(MARGIN, top, width - 2 * MARGIN, bottom - top);
}

/** What the impedance consists of, and the currents that follow. */
export function drawCharts(result: Result): void {
  const { bg, text } = smallPalette();
  const surface = openSurface('charts', { width: 360, height: 300 }, bg);
  const title = { colour: text, size: 11, bold: true, align: 'center' } as const;
  label(surface, 'Impedance Breakdown', [surface.width / 2, 18], title);
  // The inner call runs first as an argument, so the impedance bar and legend are painted before
  // the currents are placed below them.
  drawCurrents(surface, result, drawShares(surface, result));
}
