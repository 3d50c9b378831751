// The measuring overlay on a picture.
import { layout, type OverlayModel, type WorldProjection } from './layout.ts';
import { isolates, legendLines } from './legend.ts';
import { COL, FONT, type Label, labelBox, type OverlayPrimitive } from './primitives.ts';
import { widthOn } from './text-width.ts';

type Surface = CanvasRenderingContext2D;

/** Paints the primitives, leaving the surface's settings as they were. */
export function drawPrims(g: Surface, prims: readonly OverlayPrimitive[]): void {
  for (const prim of prims) {
    g.save();
    drawOne(g, prim);
    g.restore();
  }
}

function drawOne(g: Surface, prim: OverlayPrimitive): void {
  g.beginPath();
  switch (prim.t) {
    case 'line':
      g.globalAlpha = prim.o ?? 1;
      g.strokeStyle = prim.c;
      g.lineWidth = prim.w;
      g.lineCap = 'round';
      g.moveTo(...prim.a);
      g.lineTo(...prim.b);
      g.stroke();
      break;
    case 'poly':
      g.fillStyle = prim.c;
      for (const spot of prim.pts) g.lineTo(...spot);
      g.closePath();
      g.fill();
      break;
    case 'dot': {
      const { x, y, r, c, ring } = prim;
      [g.fillStyle, g.strokeStyle, g.lineWidth] = ring
        ? ['#fff', c, Math.max(2, r / 2)]
        : [c, '#fff', Math.max(1, r / 3)];
      g.arc(x, y, r, 0, 2 * Math.PI);
      g.fill();
      g.stroke();
      break;
    }
    case 'label':
      drawLabel(g, prim);
  }
}

function drawLabel(g: Surface, label: Label): void {
  const { x, s, s2, fs, c, bc } = label;
  const box = labelBox(label, fs / 12);
  // Web views before Chromium 99 and Safari 16 have no rounded ones.
  if (g.roundRect) g.roundRect(box.left, box.top, box.width, box.height, box.radius);
  else g.rect(box.left, box.top, box.width, box.height);
  g.fillStyle = COL.bg;
  g.fill();
  g.strokeStyle = bc;
  g.lineWidth = Math.max(1, fs / 12);
  g.stroke();
  g.fillStyle = c;
  g.textAlign = 'center';
  g.textBaseline = 'alphabetic';
  g.direction = 'ltr';
  g.font = `700 ${fs.toFixed(2)}px ${FONT}`;
  g.fillText(s, x, box.first);
  if (s2 === undefined) return;
  g.font = `600 ${box.smaller.toFixed(2)}px ${FONT}`;
  g.fillText(s2, x, box.second);
}

/** Paints the legend's box at the bottom of a W × H picture, above a caption strip drawn at the scale `capK`. */
export function drawLegend(
  g: Surface,
  lines: readonly string[],
  W: number,
  H: number,
  k: number,
  lang?: string,
  capK?: number,
): void {
  if (lines.length === 0) return;
  const arabic = lang === 'ar';
  const scale = Math.max(1, capK || k || 1);
  const fs = 12 * scale;
  const leading = 1.35 * fs;
  const margin = 6 * scale;
  const strip = 12 * scale + 14;
  g.save();
  g.font = `600 ${fs}px ${FONT}`;
  const widest = Math.max(...lines.map((line) => g.measureText(line).width));
  const room = Math.min(widest, W - 8 - 2 * margin);
  const width = room + 2 * margin;
  const height = lines.length * leading + 2 * margin - (leading - fs) + 2;
  const x = arabic ? W - 4 - width : 4;
  const y = H - strip - 6 - height;
  g.fillStyle = COL.halo;
  g.fillRect(x, y, width, height);
  g.fillStyle = COL.text;
  g.textBaseline = 'top';
  g.textAlign = arabic ? 'right' : 'left';
  g.direction = arabic ? 'rtl' : 'ltr';
  for (const [i, line] of lines.entries())
    g.fillText(isolates(line), arabic ? x + width - margin : x + margin, y + margin + i * leading, room);
  g.restore();
}

export interface PictureOptions {
  /** False leaves the legend out. */
  legend?: boolean;
  /** The scale of the picture's caption strip. */
  capK?: number;
}

/** Paints the whole overlay with its legend on a W × H picture of `k` pixels for each pixel of the screen. */
export function draw(
  g: Surface,
  proj: WorldProjection,
  k: number,
  W: number,
  H: number,
  model: OverlayModel,
  { legend = true, capK = k }: PictureOptions = {},
): void {
  drawPrims(g, layout(model, proj, W, H, k, widthOn(g)));
  if (!legend) return;
  const { res, auto, measures, lang, nominal } = model;
  const lines = legendLines(auto ? res : null, measures, lang, auto ? nominal : null);
  drawLegend(g, lines, W, H, k, lang, capK);
}
