/*
 * Draws the two charts of the load schedule: a ring with each load's share of the demand, and bars
 * for the load on each phase. Both work from results already computed, opening their canvas first
 * and placing everything relative to its size. Without demand the ring is left out, while the
 * phase chart keeps its grid and names.
 */
import { colour } from '../frame/colours.ts';
import { axes, label, lineAcross, openSurface, plotBox } from '../frame/surface.ts';
import { type LoadResult, loadName, phaseImbalance } from './compute.ts';
import { PHASE_COLOURS } from './tables.ts';

/** By a load's position, in every theme. */
const SLICES = [
  '#4da3ff',
  '#f59e0b',
  '#22c55e',
  '#a78bfa',
  '#ef4444',
  '#14b8a6',
  '#ec4899',
  '#84cc16',
  '#6366f1',
  '#f97316',
];
const SIZE = { width: 440, height: 300, least: 300, fill: true };
/**
 * The legend stops here, though the ring still has a slice for each load.
 */
const LEGEND_LINES = 8;
const LEGEND_WIDTH = 134;

/** Each load's share of the demand. `total` is the demand of all loads in kVA. */
export function drawPie(rows: readonly LoadResult[], total: number): void {
  const background = colour('diagram-bg');
  const surface = openSurface('pieChart', SIZE, background);
  // Written as a negation so that NaN, the total when a power factor is missing, also stops the
  // drawing.
  if (rows.length === 0 || !(total > 0)) return;
  const { g, width, height } = surface;
  // Keeps room for the legend on the right. On 440 × 300 the centre is at 153, not 167, and the
  // radius is 130.
  const [x, y] = [Math.min(width * 0.38, (width - LEGEND_WIDTH) / 2), height / 2];
  const radius = Math.min(x - 10, y - 20);
  // Canvas angles start at three o'clock and grow clockwise, so this begins at the top.
  let angle = -Math.PI / 2;
  rows.forEach(({ kvaDemand }, i) => {
    // A load of 25 kVA out of 100 turns a quarter circle. The slices close the ring only if
    // `total` is the sum of the rows.
    const end = angle + (kvaDemand / total) * 2 * Math.PI;
    g.beginPath();
    g.moveTo(x, y);
    g.arc(x, y, radius, angle, end);
    g.closePath();
    g.fillStyle = SLICES[i % SLICES.length];
    g.fill();
    g.strokeStyle = background;
    g.lineWidth = 2;
    g.stroke();
    angle = end;
  });
  // Covers the middle with the background, turning the pie into a ring. It has to follow the
  // slices and precede the lettering inside.
  g.beginPath();
  g.arc(x, y, radius * 0.42, 0, 2 * Math.PI);
  g.fillStyle = background;
  g.fill();
  label(surface, total.toFixed(1), [x, y + 2], {
    colour: colour('primary'),
    size: 17,
    bold: true,
    align: 'center',
  });
  label(surface, 'kVA', [x, y + 17], { colour: colour('text-muted'), size: 11, align: 'center' });

  // At least 8 pixels clear of the ring: at a width of 440 that is 153 + 130 + 8 = 291.
  const left = Math.max(Math.min(width * 0.62, width - LEGEND_WIDTH), x + radius + 8);
  // Centres the lines on the ring: three lines around 150 stand at 126, 150 and 174.
  const top = y - (Math.min(rows.length, LEGEND_LINES) * 24) / 2 + 12;
  rows.slice(0, LEGEND_LINES).forEach(({ load, kvaDemand }, i) => {
    const at = top + i * 24;
    g.fillStyle = SLICES[i % SLICES.length];
    g.fillRect(left, at - 5, 10, 10);
    const share = ((kvaDemand / total) * 100).toFixed(0);
    const text = `${loadName(load).slice(0, 14)} ${share}%`;
    label(surface, text, [left + 16, at + 4], { colour: colour('text'), size: 11 });
  });
}

/** The load on each phase, in kVA. */
export function drawPhase(phA: number, phB: number, phC: number): void {
  const surface = openSurface('phaseChart', SIZE, colour('diagram-bg'));
  const area = plotBox(surface, { left: 52, right: 20, top: 36, bottom: 48 });
  const { g, width, height } = surface;
  const muted = { colour: colour('text-muted'), size: 10 };
  const loads = [phA, phB, phC];
  const most = Math.max(...loads);
  // Leaves 15% above the highest bar for its value. With no load, or NaN, the scale ends at 1, so
  // `y` never divides by zero.
  const top = most > 0 ? 1.15 * most : 1;
  const y = (kva: number) => area.bottom - (kva / top) * area.height;

  for (let i = 0; i <= 5; i++) {
    const kva = (top * i) / 5;
    const grid = { colour: colour('chart-grid'), width: 0.5, dash: [2, 4] };
    lineAcross(surface, area, y(kva), grid);
    label(surface, kva.toFixed(0), [area.left - 6, y(kva) + 3], { ...muted, align: 'right' });
  }
  axes(surface, area, { colour: colour('border') });

  const slot = area.width / 3;
  (['L1', 'L2', 'L3'] as const).forEach((phase, i) => {
    const middle = area.left + (i + 0.5) * slot;
    const own = PHASE_COLOURS[phase];
    if (loads[i] > 0) {
      const fade = g.createLinearGradient(0, y(loads[i]), 0, area.bottom);
      fade.addColorStop(0, own);
      // Appends an alpha of 33 hex, 20% opacity, which needs the phase colour to be written as six
      // hex digits.
      fade.addColorStop(1, `${own}33`);
      g.fillStyle = fade;
      g.fillRect(middle - slot / 4, y(loads[i]), slot / 2, area.bottom - y(loads[i]));
      const value = { colour: colour('text'), size: 11, bold: true, align: 'center' } as const;
      label(surface, `${loads[i].toFixed(1)} kVA`, [middle, y(loads[i]) - 6], value);
    }
    const name = { colour: own, size: 11, bold: true, align: 'center' } as const;
    label(surface, `Phase ${'ABC'[i]}`, [middle, area.bottom + 16], name);
  });

  if (most > 0) {
    const imbalance = phaseImbalance(loads);
    // 4.9% is shown as success, 5% as a warning and 10% already as danger.
    const verdict = imbalance < 5 ? 'success' : imbalance < 10 ? 'warning' : 'danger';
    const lettering = { colour: colour(verdict), size: 11, bold: true, align: 'center' } as const;
    label(surface, `Imbalance: ${imbalance.toFixed(1)}%`, [width / 2, 18], lettering);
  }
  label(surface, 'Phase Loading (kVA)', [width / 2, height - 10], { ...muted, align: 'center' });
  const upright = { ...muted, align: 'center', upright: true } as const;
  label(surface, 'kVA', [14, area.top + area.height / 2], upright);
}
