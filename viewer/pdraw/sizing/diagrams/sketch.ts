// What the diagrams are drawn with: a builder of one SVG picture in model millimetres, y down, and their colours.
import { escXml } from '../../base/values.ts';
import { withSizesIsolated } from './bidi.ts';

export interface Picture {
  w: number;
  h: number;
  vb: [x: number, y: number, w: number, h: number];
  svg: string;
}

/** One diagram. Title and caption are translated. */
export interface SizingBoard {
  key: 'formula' | 'stack' | 'mcc' | 'full' | 'drawn';
  title: string;
  caption: string;
  out: Picture;
}

export const INK = '#202124';
export const GREY = '#5f6368';
/** A box that was passed over. */
export const FAINT = '#9aa0a6';
/** What the formula requires, and what does not fit. */
export const RED = '#d93025';
export const GREEN = '#188038';
export const BLUE = '#1a73e8';

const SEGMENT_COLOURS = [BLUE, '#e37400', '#9334e6', GREEN, '#c5221f', '#007b83'];

export const segmentColour = (i: number) => SEGMENT_COLOURS[i % SEGMENT_COLOURS.length];

/** Rounded to one decimal: every number in a picture, and every length shown. */
export const mm = (length: number) => Math.round(length * 10) / 10 + 0;

export interface Style {
  /** Fill, and its opacity. */
  f?: string;
  fo?: number;
  /** The colour of a stroke or a text. */
  c?: string;
  lw?: number;
  dash?: string;
  /** Written as `data-sz`. */
  data?: string;
  anchor?: 'start' | 'middle' | 'end';
  b?: boolean;
}

/** Estimates, in font sizes: a letter's width, and how far letters reach below the line. */
const LETTER_WIDTH = 0.55;
const DESCENT = 0.3;

const SHARE_BEFORE_ANCHOR = { start: 0, middle: 0.5, end: 1 };

const escaped = (text: string) => escXml(text).replaceAll('&#39;', "'");

/** An element as text. Attributes that are undefined are left out. */
function element(name: string, attributes: Record<string, string | number | undefined>, text?: string) {
  const written = Object.entries(attributes)
    .map(([key, value]) => (value === undefined ? '' : ` ${key}="${escaped(String(value))}"`))
    .join('');
  return text === undefined ? `<${name}${written}/>` : `<${name}${written}>${escaped(text)}</${name}>`;
}

export function textElement(x: number, y: number, size: number, value: string, style: Style): string {
  const { anchor = 'middle', c = INK, b } = style;
  const look = { 'text-anchor': anchor, fill: c, 'font-weight': b ? 'bold' : undefined };
  return element('text', { x: mm(x), y: mm(y), 'font-size': mm(size), ...look }, withSizesIsolated(value));
}

export function rectElement(x: number, y: number, w: number, h: number, style: Style): string {
  const box = { x: mm(x), y: mm(y), width: mm(Math.max(0, w)), height: mm(Math.max(0, h)) };
  return element('rect', {
    ...box,
    fill: style.f ?? 'none',
    'fill-opacity': style.fo,
    ...stroke(style, 1.5),
  });
}

function stroke({ c = '#000', lw, dash, data }: Style, usualWidth: number) {
  return { stroke: c, 'stroke-width': mm(lw ?? usualWidth), 'stroke-dasharray': dash, 'data-sz': data };
}

/** Collects elements, later ones on top, and the bounds around them. */
export class Sketch {
  readonly #elements: string[] = [];
  readonly #bounds = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity };

  grow(x: number, y: number): void {
    const { x0, y0, x1, y1 } = this.#bounds;
    Object.assign(this.#bounds, {
      x0: Math.min(x0, x),
      y0: Math.min(y0, y),
      x1: Math.max(x1, x),
      y1: Math.max(y1, y),
    });
  }

  rect(x: number, y: number, w: number, h: number, style: Style = {}): void {
    this.grow(x, y);
    this.grow(x + w, y + h);
    this.#elements.push(rectElement(x, y, w, h, style));
  }

  line(x1: number, y1: number, x2: number, y2: number, style: Style = {}): void {
    this.grow(x1, y1);
    this.grow(x2, y2);
    const ends = { x1: mm(x1), y1: mm(y1), x2: mm(x2), y2: mm(y2) };
    this.#elements.push(element('line', { ...ends, ...stroke(style, 1.2) }));
  }

  text(x: number, y: number, size: number, value: string | number, style: Style = {}): void {
    const width = String(value).length * size * LETTER_WIDTH;
    const left = x - width * SHARE_BEFORE_ANCHOR[style.anchor ?? 'middle'];
    this.grow(left, y - size);
    this.grow(left + width, y + DESCENT * size);
    this.#elements.push(textElement(x, y, size, String(value), style));
  }

  out(margin: number): Picture {
    const { x0, y0, x1, y1 } = this.#bounds;
    const [x, y, w, h] = Number.isFinite(x1 - x0)
      ? [x0 - margin, y0 - margin, x1 - x0 + 2 * margin, y1 - y0 + 2 * margin]
      : [0, 0, 100, 100];
    const vb: Picture['vb'] = [mm(x), mm(y), mm(w), mm(h)];
    const paper = element('rect', { x: vb[0], y: vb[1], width: vb[2], height: vb[3], fill: '#fff' });
    const svg =
      `<svg xmlns="http://www.w3.org/2000/svg" class="pdz-svg" viewBox="${vb.join(' ')}"` +
      ' preserveAspectRatio="xMidYMid meet" font-family="Arial, Helvetica, sans-serif">' +
      `${paper}${this.#elements.join('')}</svg>`;
    return { w, h, vb, svg };
  }
}
