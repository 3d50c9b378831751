// The canvas's picture of a symbol: paper, grid, primitives, attribute slots and ports, in symbol millimetres.
import { html, nothing, svg } from '../../kit/markup.ts';
import { arcPts } from '../base/frames.ts';
import type { Size } from '../base/primitive.ts';
import type { AttributeSlot, Port, SymbolPrimitive, TextSlot } from '../base/symbol.ts';
import { int, num, own, r2, str } from '../base/values.ts';
import { LW } from '../output/ink.ts';
import { pointList } from '../output/svg.ts';
import type { EditedSymbol } from './records.ts';
import { isFilled, pointsOf } from './shapes.ts';

const BLUE = '#1a73e8';
const PORT_RED = '#d93025';

/** A mistyped size must not hang the page: lines beyond this many lie closer than a pixel. */
const MOST_GRID_LINES = 2000;

export const SIZE_OF_TEXT = 3;
export const SIZE_OF_SLOT = 5;

/** Marks and strokes grow with the symbol, so that they look alike on the screen. */
export const markUnit = ({ w, h }: Size) => Math.max(w, h) / 120;

/** What the canvas shows: the symbol's box and a margin of `pad` around it. */
function regionOf({ w, h }: Size): Size & { pad: number } {
  const pad = Math.max(4, 0.12 * Math.max(w, h));
  return { pad, w: Math.max(0, w) + 2 * pad, h: Math.max(0, h) + 2 * pad };
}

/** Pixels per millimetre in a pane of this inner size. */
export function canvasScale(symbol: Size, pane: Size, zoom: number): number {
  const { w, h } = regionOf(symbol);
  return Math.min(Math.max(200, pane.w - 8) / w, Math.max(200, pane.h - 8) / h) * zoom;
}

/** The grid as path data. */
export function gridOf({ w, h }: Size): { minor: string; major: string } {
  const longer = Math.max(w, h);
  const step = longer > 400 ? 10 : longer > 100 ? 5 : 1;
  const grid = { minor: '', major: '' };
  if (longer / step > MOST_GRID_LINES) return grid;
  const add = (at: number, line: string) => (grid[at % (10 * step) ? 'minor' : 'major'] += line);
  for (let x = 0; x <= w + 1e-6; x += step) add(x, `M${x} 0V${h}`);
  for (let y = 0; y <= h + 1e-6; y += step) add(y, `M0 ${y}H${w}`);
  return grid;
}

export const slotLabel = ({ key }: AttributeSlot) => `{${str(key) || '?'}}`;

const size = (value: unknown) => Math.max(0, num(value));

function lettering(slot: TextSlot, words: string) {
  const [x, y, turn] = [num(slot.x), num(slot.y), int(slot.rot)];
  return svg`<text x=${x} y=${y} font-size=${num(slot.s, SIZE_OF_TEXT)} text-anchor=${slot.anchor || 'middle'}
    font-weight=${slot.b ? 'bold' : nothing} transform=${turn ? `rotate(${turn} ${x} ${y})` : nothing}>${words}</text>`;
}

function outline(p: SymbolPrimitive) {
  switch (p.t) {
    case 'line':
      return svg`<line x1=${num(p.x1)} y1=${num(p.y1)} x2=${num(p.x2)} y2=${num(p.y2)} />`;
    case 'rect':
      return svg`<rect x=${num(p.x)} y=${num(p.y)} width=${size(p.w)} height=${size(p.h)} rx=${size(p.rx) || nothing} />`;
    case 'circle':
      return svg`<circle cx=${num(p.cx)} cy=${num(p.cy)} r=${size(p.r)} />`;
    case 'ellipse':
      return svg`<ellipse cx=${num(p.cx)} cy=${num(p.cy)} rx=${size(p.rx)} ry=${size(p.ry)} />`;
    case 'arc':
      return svg`<polyline fill="none" points=${pointList(arcPts(num(p.cx), num(p.cy), num(p.r), num(p.a0), num(p.a1)))} />`;
    case 'poly': {
      const points = pointList(pointsOf(p));
      return p.closed ? svg`<polygon points=${points} />` : svg`<polyline points=${points} />`;
    }
    default:
      return nothing;
  }
}

/** One primitive with its index, −1 for the draft. `k` is the factor on its paper weight. */
function primSvg(p: SymbolPrimitive, index: number, selected: boolean, k: number) {
  const ink = selected || p.t === 'attr' ? BLUE : p.c || '#000';
  if (p.t === 'text' || p.t === 'attr')
    return svg`<g data-i=${index} fill=${ink}>${lettering(p, p.t === 'text' ? str(p.v) : slotLabel(p))}</g>`;
  const sw = r2((own(LW, str(p.lw)) ?? LW.normal) * k);
  return svg`<g data-i=${index} stroke=${ink} stroke-width=${sw} fill=${isFilled(p) ? p.f : 'none'}
    stroke-dasharray=${p.dash ? `${r2(6 * sw)} ${r2(4 * sw)}` : nothing}>${outline(p)}</g>`;
}

/** On a phone a selected outline is thinner than a pixel, and its colour alone would not tell it. */
function halo(p: SymbolPrimitive, scale: number) {
  return svg`<g fill="none" stroke=${BLUE} stroke-opacity="0.4" stroke-width=${5 / scale} stroke-linecap="round">${outline(p)}</g>`;
}

function slotSvg(slot: AttributeSlot) {
  return svg`<text x=${num(slot.x)} y=${num(slot.y)} font-size=${num(slot.s, SIZE_OF_SLOT)}
    text-anchor=${slot.anchor || 'middle'} fill=${BLUE}>${slotLabel(slot)}</text>`;
}

function portSvg(port: Port, k: number) {
  const [x, y] = [num(port.x), num(port.y)];
  return svg`<circle cx=${r2(x)} cy=${r2(y)} r=${r2(1.6 * k)} fill="#e8f0fe" stroke=${PORT_RED} stroke-width=${r2(0.2 * k)} />
    <text x=${r2(x + 2.2 * k)} y=${r2(y - 1.2 * k)} font-size=${r2(3 * k)} fill=${PORT_RED}>${str(port.id)}</text>`;
}

/** A polyline's points are marked: its first would show nothing, and a finger has no cursor. */
function draftSvg(draft: SymbolPrimitive, k: number, scale: number) {
  const points = draft.t === 'poly' ? draft.pts : [];
  return [
    primSvg(draft, -1, true, 2 * k),
    points.map(([x, y]) => svg`<circle cx=${x} cy=${y} r=${3 / scale} fill=${BLUE} />`),
  ];
}

export function symbolPicture(
  symbol: EditedSymbol,
  scale: number,
  sel: number,
  draft: SymbolPrimitive | null,
) {
  const { pad, w, h } = regionOf(symbol);
  const k = markUnit(symbol);
  const { minor, major } = gridOf(symbol);
  const { prims, attrs, ports } = symbol.geom;
  return html`<svg viewBox="${-pad} ${-pad} ${w} ${h}" width=${Math.round(w * scale)} height=${Math.round(h * scale)}
    font-family="Arial, Helvetica, sans-serif" stroke-linejoin="round">
    <rect x=${-pad} y=${-pad} width=${w} height=${h} fill="#fff" />
    <g fill="none" stroke-width=${0.08 * k}>
      <path d=${minor} stroke="#eef0f2" /><path d=${major} stroke="#c8cdd3" />
      <rect width=${size(symbol.w)} height=${size(symbol.h)} stroke=${BLUE} stroke-width=${0.15 * k} stroke-dasharray=${k} />
    </g>
    ${prims.map((prim, i) => primSvg(prim, i, i === sel, 2 * k))}
    ${prims[sel] ? halo(prims[sel], scale) : nothing}
    ${attrs.map(slotSvg)}
    ${ports.map((port) => portSvg(port, k))}
    ${draft ? draftSvg(draft, k, scale) : nothing}
  </svg>`;
}
