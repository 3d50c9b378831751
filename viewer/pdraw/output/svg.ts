// A page as SVG text, for the screen, the saved files and the raster pictures alike. Saved drawings are compared as
// text, so the order of attributes and the rounding are part of the format.
import type { Anchor, Point, Primitive, TextPrimitive } from '../base/primitive.ts';
import { escXml, num, own, r2, str } from '../base/values.ts';
import type { SheetPage } from '../pages/page.ts';
import { dashOf, fillOpacityOf, GHOST_OPACITY, lwOf } from './ink.ts';

const FONT = "Arial, Helvetica, 'Liberation Sans', sans-serif";

const NAMESPACES = 'xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"';

export interface SvgOptions {
  /** The root's size, in pixels for example. The view box is the page in millimetres. */
  width?: number | string;
  height?: number | string;
  /** The root's class. */
  cls?: string;
  /** The groups to mark as selected. */
  sel?: Record<string, boolean>;
  /** Markup that goes in after the page's content, as it stands: the caller escapes it. */
  overlay?: string;
}

export function renderSVG(page: SheetPage, options?: SvgOptions | null): string {
  const { width, height, cls, sel, overlay } = options ?? {};
  const [w, h] = [r2(page.w), r2(page.h)];
  const asked = optional('width', width) + optional('height', height) + optional('class', cls);
  const pieces = [
    `<svg ${NAMESPACES} viewBox="0 0 ${w} ${h}"${asked} font-family="${FONT}">`,
    `<rect x="0" y="0" width="${w}" height="${h}" fill="#fff"/>`,
  ];
  let open: string | null = null;
  for (const prim of page.prims) {
    const group = prim.g ?? '';
    if (group !== open) {
      if (open !== null) pieces.push('</g>');
      const selected = own(sel, group) ? ' class="pd-sel"' : '';
      const faded = prim.ghost ? ` opacity="${GHOST_OPACITY}"` : '';
      pieces.push(`<g data-pid="${escXml(group)}"${selected}${faded}>`);
      open = group;
    }
    pieces.push(element(prim, page.lwScale));
  }
  if (open !== null) pieces.push('</g>');
  pieces.push(overlay ?? '', '</svg>');
  return pieces.join('');
}

/** An attribute that is left out when its value is absent, empty or 0. */
function optional(name: string, value?: string | number): string {
  return value ? ` ${name}="${escXml(value)}"` : '';
}

/** For the attribute `points` of a polygon or polyline. */
export const pointList = (points: readonly Readonly<Point>[]): string =>
  points.map(([x, y]) => `${r2(x)},${r2(y)}`).join(' ');

function element(p: Primitive, lwScale?: number): string {
  switch (p.t) {
    case 'line': {
      const ends = `x1="${r2(p.x1)}" y1="${r2(p.y1)}" x2="${r2(p.x2)}" y2="${r2(p.y2)}"`;
      return `<line ${ends}${stroke(p, lwScale)} stroke-linecap="round"/>`;
    }
    case 'rect': {
      const size = `width="${r2(Math.max(0, p.w))}" height="${r2(Math.max(0, p.h))}"`;
      const corners = p.rx ? ` rx="${r2(p.rx)}"` : '';
      return `<rect x="${r2(p.x)}" y="${r2(p.y)}" ${size}${corners}${fill(p)}${stroke(p, lwScale)}/>`;
    }
    case 'ellipse': {
      const shape = `cx="${r2(p.cx)}" cy="${r2(p.cy)}" rx="${r2(p.rx)}" ry="${r2(p.ry)}"`;
      const turn = p.rot ? rotation(r2(p.rot), p.cx, p.cy) : '';
      return `<ellipse ${shape}${turn}${fill(p)}${stroke(p, lwScale)}/>`;
    }
    case 'poly': {
      const name = p.closed ? 'polygon' : 'polyline';
      return `<${name} points="${pointList(p.pts)}"${fill(p)}${stroke(p, lwScale)} stroke-linejoin="round"/>`;
    }
    case 'text':
      return text(p);
    case 'image': {
      if (!p.href) return '';
      const box = `x="${r2(p.x)}" y="${r2(p.y)}" width="${r2(p.w)}" height="${r2(p.h)}"`;
      const href = escXml(p.href);
      return `<image ${box} preserveAspectRatio="xMidYMid meet" href="${href}" xlink:href="${href}"/>`;
    }
    default:
      return '';
  }
}

/** The anchors of a text that begins in Arabic: its start is on the right. */
const FROM_THE_RIGHT: Record<Anchor, Anchor> = { start: 'end', middle: 'middle', end: 'start' };

function placeOf({ v, anchor = 'start' }: TextPrimitive): string {
  if (!/^\P{L}*\p{Script=Arabic}/u.test(str(v))) return `text-anchor="${escXml(anchor || 'start')}"`;
  return `text-anchor="${own(FROM_THE_RIGHT, anchor) ?? 'end'}" direction="rtl"`;
}

function text(p: TextPrimitive): string {
  const place = `x="${r2(p.x)}" y="${r2(p.y)}" font-size="${r2(p.s)}" ${placeOf(p)}`;
  const weight = p.b ? ' font-weight="bold"' : '';
  const turn = p.rot ? rotation(num(p.rot), p.x, p.y) : '';
  return `<text ${place}${weight} fill="${escXml(p.c || '#000')}"${turn}>${escXml(p.v)}</text>`;
}

const rotation = (angle: number, x: number, y: number) => ` transform="rotate(${angle} ${r2(x)} ${r2(y)})"`;

function stroke(p: Primitive, lwScale?: number): string {
  const width = lwOf(p, lwScale);
  const dash = dashOf(p, width);
  const dashes = dash ? ` stroke-dasharray="${r2(dash[0])} ${r2(dash[1])}"` : '';
  return ` stroke="${escXml(p.c || '#000')}" stroke-width="${width}"${dashes}`;
}

function fill(p: Primitive): string {
  const opacity = fillOpacityOf(p);
  return ` fill="${escXml(p.f || 'none')}"${opacity < 1 ? ` fill-opacity="${r2(opacity)}"` : ''}`;
}
