/*
 * Turns one computed result into HTML bars for the derating factors, a canvas chart of
 * neighbouring cable sizes and a canvas profile of the voltage drop. The drawing functions do no
 * sizing of their own: they scale figures that compute already rounded or derated, and dropPasses
 * decides the colour of the profile. Nothing is kept between calls, and the palette is fetched
 * anew on each one, so a redraw after a theme change needs just the same Result again.
 */
import { diagramPalette } from '../frame/colours.ts';
import { write } from '../frame/dom.ts';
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
} from '../frame/surface.ts';
import { dropPasses, type Result } from './compute.ts';
import { lengthUnit } from './results.ts';

/**
 * The colour steps at 0.9 and 0.7, both inclusive: 0.88 is drawn in the warning colour and 0.686
 * in the danger colour. The width stops at 100 % because a factor can exceed 1, for instance a
 * grouping override of 1.2, while the printed number still shows 1.200.
 */
function bar(name: string, factor: number, combined = false): Markup {
  const colours = diagramPalette();
  const colour = factor >= 0.9 ? colours.success : factor >= 0.7 ? colours.warn : colours.danger;
  const width = Math.min(100, factor * 100);
  return html`<div class="derating"><span class="${combined ? 'combined' : 'muted'}">${name}</span><span class="track"><span style="width:${width}%;background:${colour}"></span></span><b style="color:${colour}">${factor.toFixed(3)}</b></div>`;
}

/** How much each factor takes from the cable's capacity. Factors that take nothing have no bar. */
export function drawDeratBars({ Ca, Cg, Cs, Cpvc, Cal, totalD }: Result): void {
  const factors: [string, number][] = [
    ['Temperature (Ca)', Ca],
    ['Grouping (Cg)', Cg],
    ['Soil (Cs)', Cs],
    ['Insulation (Cpvc)', Cpvc],
    ['Aluminium (Cal)', Cal],
  ];
  // A factor above 1 also gets no bar, yet it is part of totalD, so the combined bar can stand
  // higher than the product of the bars shown. With PVC and aluminium under IEC and the rest at 1,
  // two bars appear, 0.880 and 0.780, and the combined one reads 0.686.
  const reducing = factors.filter(([, factor]) => factor < 0.999).map(([name, factor]) => bar(name, factor));
  write('deratBars', html`${reducing}${bar('Combined Total', totalD, true)}`);
}

/**
 * Pixels. Bars start every 92 from 44, so at 44, 136 and 228; the third ends at 298, within the
 * 380 asked for.
 */
const BAR = 70;
const GAP = 22;
const FIRST = 44;

/** The chosen cable between its neighbours, against the current each must carry. */
export function drawAltChart({ candidates, selIdx, IbPer }: Result): void {
  const colours = diagramPalette();
  const surface = openSurface('altChart', { width: 380, height: 160 }, colours.bg);
  const { g, width, height } = surface;
  // The lower bound is held at 0 because slice would count a negative start from the end of the
  // list. The first or the last size therefore shows two bars instead of three.
  const shown = candidates.slice(Math.max(0, selIdx - 1), selIdx + 2);
  // The headroom of 25 % puts the tallest bar or the load line at 80 % of the plot height, leaving
  // room for the value above it and the title.
  const top = 1.25 * Math.max(IbPer, ...shown.map(({ derated }) => derated));
  const floor = height - 28;
  const y = (amps: number) => floor - (amps / top) * (floor - 26);

  shown.forEach(({ size, derated }, i) => {
    const chosen = candidates[selIdx].size === size;
    const x = FIRST + i * (BAR + GAP);
    g.globalAlpha = chosen ? 0.8 : 0.53;
    g.fillStyle = chosen ? colours.line : colours.border;
    g.fillRect(x, y(derated), BAR, floor - y(derated));
    g.globalAlpha = 1;
    if (chosen) {
      g.strokeStyle = colours.line;
      g.lineWidth = 2;
      g.strokeRect(x, y(derated), BAR, floor - y(derated));
    }
    const middle = x + BAR / 2;
    const name = { colour: colours.text, bold: chosen, align: 'center' } as const;
    label(surface, String(size).slice(0, 9), [middle, height - 8], name);
    // A value that would lie on the load's line or its text stands inside the bar.
    const above = y(derated) - y(IbPer);
    // Canvas y grows downwards, so a positive difference means the bar ends below the load line. A
    // bar ending 10 px below it would have its text, 5 px higher, across the line, so the text
    // moves inside. The first bar's range begins at -9 because the load's own text sits above the
    // line there.
    const inside = above > (i === 0 ? -9 : 2) && above < 15;
    const value = { colour: chosen ? colours.line : colours.text, bold: true, align: 'center' } as const;
    label(surface, `${derated.toFixed(0)}A`, [middle, y(derated) + (inside ? 13 : -5)], value);
  });

  const end = FIRST + shown.length * (BAR + GAP);
  const load: Point[] = [
    [FIRST - 8, y(IbPer)],
    [end, y(IbPer)],
  ];
  line(surface, load, { colour: colours.danger, width: 1.5, dash: [4, 3] });
  label(surface, `Ib=${IbPer.toFixed(1)}A`, [FIRST - 8, y(IbPer) - 4], { colour: colours.danger, size: 9 });
  const title = { colour: colours.line, size: 11, bold: true, align: 'center' } as const;
  label(surface, 'Cable Comparison (Derated Iz)', [width / 2, 14], title);
}

const STEPS = 50;

/** The voltage drop along the cable, against its limit. */
export function drawVDChart(result: Result): void {
  const { length, vd_pct, VD_LIM, cableLabel } = result;
  if (length <= 0) {
    write('vdChartArea', html`<p class="no-length">Enter cable length to see voltage drop profile</p>`);
    return;
  }
  // The canvas is written first because openSurface is given its id. It also replaces the hint
  // left by an earlier result without a length.
  write('vdChartArea', html`<canvas id="vdChart"></canvas>`);
  const colours = diagramPalette();
  const surface = openSurface('vdChart', { width: 540, height: 140, least: 300, fill: true }, colours.bg);
  const box = plotBox(surface, { left: 46, right: 20, top: 20, bottom: 26 });
  const { g, width } = surface;
  // Whichever is larger, drop or limit, sits at 1/1.3 of the height. A drop of 4.07 % against 5 %
  // gives a top of 6.5, with grid lines at 0, 1.625, 3.25, 4.875 and 6.5.
  const top = 1.3 * Math.max(vd_pct, VD_LIM);
  const x = (share: number) => box.left + share * box.width;
  const y = (percent: number) => box.bottom - (percent / top) * box.height;
  const grid = { colour: colours.grid, width: 0.5 };
  const small = { colour: colours.text, size: 9 };

  for (let i = 0; i <= 4; i++) {
    const percent = (i / 4) * top;
    lineAcross(surface, box, y(percent), grid);
    label(surface, `${percent.toFixed(1)}%`, [box.left - 5, y(percent) + 3], { ...small, align: 'right' });
  }
  for (let i = 0; i <= 5; i++) {
    const at = x(i / 5);
    lineDown(surface, box, at, grid);
    label(surface, ((length * i) / 5).toFixed(0), [at, box.bottom + 13], { ...small, align: 'center' });
  }
  axes(surface, box, { colour: colours.line, width: 1.5 });
  lineAcross(surface, box, y(VD_LIM), { colour: colours.danger, width: 1.5, dash: [5, 3] });
  label(surface, `Limit ${VD_LIM}%`, [box.left + 4, y(VD_LIM) - 4], { colour: colours.danger, size: 9 });

  const colour = dropPasses(result) ? colours.success : colours.danger;
  const profile = Array.from({ length: STEPS + 1 }, (_, i): Point => [x(i / STEPS), y((vd_pct * i) / STEPS)]);
  g.globalAlpha = 0.13;
  g.fillStyle = colour;
  g.beginPath();
  // On an empty path the first lineTo acts as a moveTo, so no separate start is needed. After the
  // corner at the lower right, fill closes the area back to the origin.
  for (const point of profile) g.lineTo(...point);
  g.lineTo(box.right, box.bottom);
  g.fill();
  g.globalAlpha = 1;
  line(surface, profile, { colour, width: 2.5 });
  const end = { colour, bold: true, align: 'right' } as const;
  label(
    surface,
    `${vd_pct.toFixed(2)}% at ${length}${lengthUnit(result)}`,
    [box.right - 4, y(vd_pct) - 5],
    end,
  );
  const title = { colour: colours.line, size: 11, bold: true, align: 'center' } as const;
  label(surface, `VD Profile — ${cableLabel}`, [width / 2, 13], title);
}
