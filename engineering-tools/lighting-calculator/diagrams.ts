import { colour } from '../frame/colours.ts';
import {
  axes,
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
import { type Arrangement, illuminance, type LightingResult } from './compute.ts';

const SIZE = { width: 480, height: 300, least: 300 };

/**
 * Which of `count` marks side by side in `length` px are worth drawing: all, or so few that half a pixel lies
 * between them. A half-typed flux can ask for thousands of luminaires.
 */
function* visible(count: number, length: number): Generator<number> {
  const step = Math.max(1, count / (2 * length));
  for (let i = 0; i < count; i += step) yield Math.floor(i);
}

/** The room from above with its luminaires. */
export function drawLayoutCanvas(result: LightingResult, arrangement?: Arrangement): void {
  const { L, W } = result;
  const surface = openSurface('layout', SIZE, colour('diagram-bg'));
  const { g, width, height } = surface;
  const scale = Math.min((width - 90) / L, (height - 90) / W);
  const [w, h] = [L * scale, W * scale];
  const [left, top] = [(width - w) / 2, (height - h) / 2];
  g.strokeStyle = colour('border');
  g.lineWidth = 2;
  g.strokeRect(left, top, w, h);
  const text = { colour: colour('text'), size: 11, align: 'center' } as const;
  label(surface, `${L}m`, [width / 2, top - 10], text);
  label(surface, `${W}m`, [left - 14, height / 2], { ...text, upright: true });
  if (!arrangement) return;

  const { r: rows, c: columns, total } = arrangement;
  const [cellW, cellH] = [w / columns, h / rows];
  const grid = { colour: colour('success'), width: 0.5, dash: [3, 5] };
  for (const i of visible(columns, w)) {
    const x = left + i * cellW;
    if (i > 0)
      line(
        surface,
        [
          [x, top],
          [x, top + h],
        ],
        grid,
      );
  }
  for (const i of visible(rows, h)) {
    const y = top + i * cellH;
    if (i > 0)
      line(
        surface,
        [
          [left, y],
          [left + w, y],
        ],
        grid,
      );
  }

  const halfWidth = Math.min(0.32 * cellW, 20);
  const lampHeight = Math.min(0.32 * cellH, 10);
  const centres: Point[] = [];
  for (const row of visible(rows, h))
    for (const column of visible(columns, w))
      centres.push([left + (column + 0.5) * cellW, top + (row + 0.5) * cellH]);
  for (const centre of centres) drawGlow(surface, centre, 3 * halfWidth, 3 * lampHeight);
  g.fillStyle = colour('primary');
  for (const [x, y] of centres) g.fillRect(x - halfWidth, y - lampHeight / 2, 2 * halfWidth, lampHeight);

  g.fillRect(14, height - 18, 16, 7);
  label(surface, `Luminaire (${rows}×${columns}=${total})`, [36, height - 11], { colour: colour('text') });
}

function drawGlow({ g }: Surface, [x, y]: Point, radiusX: number, radiusY: number): void {
  if (radiusX <= 0 || radiusY <= 0) return;
  g.save();
  g.translate(x, y);
  g.scale(radiusX, radiusY);
  const glow = g.createRadialGradient(0, 0, 0, 0, 0, 1);
  glow.addColorStop(0, 'rgba(255, 214, 102, 0.25)');
  glow.addColorStop(1, 'rgba(255, 214, 102, 0)');
  g.fillStyle = glow;
  g.beginPath();
  g.arc(0, 0, 1, 0, 2 * Math.PI);
  g.fill();
  g.restore();
}

function drawScale(surface: Surface, box: Box, highest: number): void {
  const muted = colour('text-muted');
  for (let i = 0; i <= 5; i++) {
    const y = box.bottom - (i / 5) * box.height;
    lineAcross(surface, box, y, { colour: colour('chart-grid'), dash: [2, 4] });
    label(surface, ((highest * i) / 5).toFixed(0), [box.left - 6, y + 3], { colour: muted, align: 'right' });
  }
  axes(surface, box, { colour: colour('border') });
}

/** The illuminance that each number of luminaires gives, against the target. */
export function drawIllumChart(result: LightingResult): void {
  const { N, Em } = result;
  const surface = openSurface('illuminance', SIZE, colour('diagram-bg'));
  const { g, height } = surface;
  if (!Number.isFinite(N)) return; // Nothing to count up to.
  const box = plotBox(surface, { left: 58, right: 16, top: 24, bottom: 48 });
  const most = Math.ceil(2.5 * N) || 20;
  const highest = Math.ceil((1.1 * illuminance(result, most)) / 100) * 100 || 1000;
  const x = (n: number) => box.left + (box.width * (n - 1)) / (most - 1);
  const y = (lux: number) => box.bottom - Math.min(lux / highest, 1) * box.height;
  drawScale(surface, box, highest);

  const barWidth = Math.max(3, (0.72 * box.width) / most);
  const colours = { chosen: colour('primary'), enough: colour('success'), short: colour('danger') };
  for (const i of visible(most, box.width)) {
    const lux = illuminance(result, i + 1);
    g.fillStyle = i + 1 === N ? colours.chosen : lux >= Em ? colours.enough : colours.short;
    g.fillRect(x(i + 1) - barWidth / 2, y(lux), barWidth, box.bottom - y(lux));
  }

  const warning = colour('warning');
  lineAcross(surface, box, y(Em), { colour: warning, width: 1.5, dash: [6, 4] });
  label(surface, `Target ${Em} lux`, [box.left + 4, y(Em) - 5], { colour: warning, bold: true });
  if (most > 1) {
    const primary = colour('primary');
    lineDown(surface, box, x(N), { colour: primary, width: 2 });
    label(surface, `N=${N}`, [x(N), box.top - 6], { colour: primary, size: 11, bold: true, align: 'center' });
  }

  const muted = { colour: colour('text-muted'), align: 'center' } as const;
  const step = Math.max(1, Math.floor(most / 8));
  for (let n = step; n <= most; n += step) label(surface, String(n), [x(n), box.bottom + 14], muted);
  label(surface, 'Number of Luminaires (N)', [box.left + box.width / 2, height - 12], muted);
  label(surface, 'Illuminance (lux)', [14, box.top + box.height / 2], { ...muted, upright: true });
}
