// Turns an SVG file into lines, polylines and texts, fitted into a symbol's box. The browser resolves its styles,
// units and transforms.
import type { LineWeight, Point } from '../base/primitive.ts';
import type { SymbolPrimitive } from '../base/symbol.ts';
import { head, num, r2 } from '../base/values.ts';
import { rgbHex } from './colours.ts';
import { type Outline, subpathsOf } from './path-data.ts';
import { fieldsOf } from './shapes.ts';
import { DEFINITIONS, DRAWN, harmlessSvg } from './svg-copy.ts';

/** An outline in the root's coordinates, with how it is drawn. A text has one point. */
interface Figure extends Outline {
  stroke: string;
  fill: string;
  strokeWidth: number;
  text?: { v: string; size: number; anchor: 'start' | 'middle' | 'end' };
}

const LONGEST_TEXT = 200;

/** An attribute in user units, whatever unit it was written in. Of a list, the first. */
function lengthOf(element: Element, name: string): number {
  const { baseVal } = fieldsOf(element)[name] as SVGAnimatedLength | SVGAnimatedLengthList;
  if ('value' in baseVal) return baseVal.value;
  return baseVal.numberOfItems ? baseVal.getItem(0).value : 0;
}

function ellipse(cx: number, cy: number, rx: number, ry: number): Outline {
  const angles = Array.from({ length: 36 }, (_, i) => (i * Math.PI) / 18);
  return { pts: angles.map((a) => [cx + rx * Math.cos(a), cy + ry * Math.sin(a)]), closed: true };
}

function pairs(numbers: number[]): Point[] {
  return numbers.flatMap((y, i): Point[] => (i % 2 ? [[numbers[i - 1], y]] : []));
}

function outlinesOf(element: Element): Outline[] {
  const read = (...names: string[]) => names.map((name) => lengthOf(element, name));
  switch (element.localName) {
    case 'line':
      return [{ pts: pairs(read('x1', 'y1', 'x2', 'y2')), closed: false }];
    case 'rect': {
      const [x, y, w, h] = read('x', 'y', 'width', 'height');
      return [{ pts: pairs([x, y, x + w, y, x + w, y + h, x, y + h]), closed: true }];
    }
    case 'circle': {
      const [cx, cy, r] = read('cx', 'cy', 'r');
      return [ellipse(cx, cy, r, r)];
    }
    case 'ellipse': {
      const [cx, cy, rx, ry] = read('cx', 'cy', 'rx', 'ry');
      return [ellipse(cx, cy, rx, ry)];
    }
    case 'path':
      return subpathsOf(element.getAttribute('d') ?? '');
    case 'text':
      return [{ pts: pairs(read('x', 'y')), closed: false }];
    default: {
      const numbers = element.getAttribute('points')?.match(/[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?/gi) ?? [];
      const pts = pairs(numbers.map(Number));
      return pts.length < 2 ? [] : [{ pts, closed: element.localName === 'polygon' }];
    }
  }
}

function lookOf(element: Element): Omit<Figure, keyof Outline> {
  const { stroke, fill, fillOpacity, strokeWidth, fontSize } = getComputedStyle(element);
  // Read without its alpha, a transparent fill would come out black.
  const clear = fillOpacity === '0' || /^rgba\(.*, 0\)$/.test(fill);
  const look = {
    stroke: rgbHex(stroke) || '#000',
    fill: clear ? '' : rgbHex(fill),
    strokeWidth: num(strokeWidth) || 1,
  };
  if (element.localName !== 'text') return look;
  const anchor = element.getAttribute('text-anchor');
  const v = head(element.textContent?.trim() ?? '', LONGEST_TEXT);
  return {
    ...look,
    text: { v, size: num(fontSize, 10), anchor: anchor === 'middle' || anchor === 'end' ? anchor : 'start' },
  };
}

function figuresOf(root: SVGSVGElement): Figure[] {
  const toRoot = root.getScreenCTM()!.inverse();
  return [...root.querySelectorAll<SVGGraphicsElement>(DRAWN.join())]
    .filter((element) => !element.closest(DEFINITIONS.join()))
    .flatMap((element) => {
      const { a, b, c, d, e, f } = toRoot.multiply(element.getScreenCTM()!);
      const look = lookOf(element);
      return outlinesOf(element).map(({ pts, closed }) => ({
        pts: pts.map(([x, y]): Point => [a * x + c * y + e, b * x + d * y + f]),
        closed,
        ...look,
      }));
    })
    .filter(({ pts }) => pts.every(([x, y]) => Number.isFinite(x + y)));
}

/** The shadow root keeps the file's style sheets from the page, and the page's from the file. Nothing is painted meanwhile. */
function measured(root: SVGSVGElement): Figure[] {
  const workArea = document.createElement('div');
  workArea.style.cssText = 'all: initial; position: fixed; visibility: hidden';
  workArea.attachShadow({ mode: 'closed' }).append(root);
  // One pixel for a unit, also where the file asks for no size at all.
  const { width, height } = root.viewBox.baseVal ?? {};
  if (width && height) Object.assign(root.style, { width: `${width}px`, height: `${height}px` });
  document.body.append(workArea);
  try {
    return figuresOf(root);
  } finally {
    workArea.remove();
  }
}

const SMALLEST_EXTENT = 1e-6;

/** The even scale and the shift that centre the figures in the box. */
function fitting(figures: Figure[], w: number, h: number) {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { pts } of figures)
    for (const [x, y] of pts)
      [left, top, right, bottom] = [
        Math.min(left, x),
        Math.min(top, y),
        Math.max(right, x),
        Math.max(bottom, y),
      ];
  const [bw, bh] = [right - left, bottom - top].map((extent) => Math.max(SMALLEST_EXTENT, extent));
  // A lone text is one point, and would be blown up to kilometres.
  const scale = Math.max(bw, bh) === SMALLEST_EXTENT ? 1 : Math.min(w / bw, h / bh);
  const [ox, oy] = [(w - bw * scale) / 2, (h - bh * scale) / 2];
  return {
    scale,
    place: ([x, y]: Point): Point => [r2((x - left) * scale + ox), r2((y - top) * scale + oy)],
  };
}

function weightOf(mm: number): LineWeight {
  if (mm < 0.2) return 'thin';
  if (mm < 0.4) return 'normal';
  return mm < 0.6 ? 'thick' : 'heavy';
}

/** The file's shapes in a box of `w` × `h` mm, in document order. Null when the text is no SVG document. */
export function importSvg(text: string, w: number, h: number): SymbolPrimitive[] | null {
  const root = harmlessSvg(text);
  if (!root) return null;
  const figures = measured(root);
  const { scale, place } = fitting(figures, w, h);
  return figures.map(({ pts: points, closed, stroke: c, fill, strokeWidth, text }): SymbolPrimitive => {
    const pts = points.map(place);
    const [x, y] = pts[0];
    if (text)
      return { t: 'text', x, y, s: r2(Math.max(0.5, text.size * scale)), v: text.v, anchor: text.anchor, c };
    const lw = weightOf(strokeWidth * scale);
    if (pts.length === 2) return { t: 'line', x1: x, y1: y, x2: pts[1][0], y2: pts[1][1], lw, c };
    return { t: 'poly', pts, closed, lw, c, ...(closed && fill && { f: fill }) };
  });
}
