// How a mark looks over its page, as text for the page's marks layer. Lengths are in page units and multiples of the
// page's size unit u; what must keep its size on the screen is divided by the page's scale.
import type { Box } from '../kit/geometry.ts';
import { type Drawn, drawn } from '../kit/markup.ts';
import { colourOf } from './colours.ts';
import { markUnit, type PageView, r2, rectToVp } from './geometry.ts';
import { handlesSvg, hasHandles } from './handles.ts';
import type { RenumberChange, TeamMark } from './record.ts';
import { rnSvg } from './renumber-svg.ts';
import {
  LINE_PITCH,
  MEASURED_AT,
  paintedLines,
  shortName,
  TEXT_MARGIN,
  TEXT_SIZE,
  textWidth,
} from './text.ts';

/** The page that marks are drawn on, and what is going on with them. */
export interface Paper {
  view: PageView;
  /** Screen px per page unit. */
  scale: number;
  /** Authors' names stand beside the marks. */
  names: boolean;
  /** Ids of the mark that glows and of the one that blinks. */
  selected?: string;
  blinking?: string;
  /** The selected box or text box can be resized. */
  resizable?: boolean;
  /** What a renumber mark asks for, in the user's language. */
  label: (change: RenumberChange) => string;
}

function digits(number: number, x: number, baseline: number, u: number): Drawn {
  return drawn`<text x="${r2(x)}" y="${r2(baseline)}" text-anchor="middle" font-family="Arial,sans-serif" font-size="${r2(9 * u)}" font-weight="700" fill="#fff">${number}</text>`;
}

function badge(number: number, x: number, y: number, u: number, colour: string): Drawn {
  return drawn`<circle cx="${r2(x)}" cy="${r2(y)}" r="${r2(7 * u)}" fill="${colour}" stroke="#fff" stroke-width="${r2(1.2 * u)}"/>${digits(number, x, y + 3.2 * u, u)}`;
}

/** The author's name beside the number; (x, baseline) is where the name starts. */
function namePill(author: string, x: number, baseline: number, u: number, colour: string): Drawn {
  const name = shortName(author);
  const size = 8 * u;
  const width = ((textWidth(name) || 9 * name.length) * size) / MEASURED_AT;
  const height = 1.5 * size;
  return drawn`<g pointer-events="none"><rect x="${r2(x - 3 * u)}" y="${r2(baseline - 1.08 * size)}" width="${r2(width + 6 * u)}" height="${r2(height)}" rx="${r2(height / 2)}" fill="#fff" fill-opacity=".95" stroke="${colour}" stroke-width="${r2(0.8 * u)}"/><text x="${r2(x)}" y="${r2(baseline)}" font-family="Arial,sans-serif" font-size="${r2(size)}" font-weight="700" fill="${colour}" textLength="${r2(width)}" lengthAdjust="spacingAndGlyphs">${name}</text></g>`;
}

/** A mark's own drawing, and where its author's name starts. `hit-areas.ts` knows the same shapes for the finger. */
interface Shape {
  painted: Drawn;
  name: readonly [x: number, baseline: number];
}

interface Pen {
  number: number;
  u: number;
  colour: string;
  width: number;
  view: PageView;
}

function pin(_mark: TeamMark, [left, top, right, bottom]: Box, pen: Pen): Shape {
  const { u, colour, number } = pen;
  const x = (left + right) / 2;
  const y = (top + bottom) / 2;
  const edge = r2(y - 13 * u);
  return {
    painted: drawn`<path d="M${r2(x)} ${r2(y)}L${r2(x - 6 * u)} ${edge}A${r2(8.5 * u)} ${r2(8.5 * u)} 0 1 1 ${r2(x + 6 * u)} ${edge}Z" fill="${colour}" stroke="#fff" stroke-width="${r2(1.2 * u)}"/>${digits(number, x, y - 15.5 * u, u)}`,
    name: [x + 9 * u, y - 13 * u],
  };
}

function box(_mark: TeamMark, [left, top, right, bottom]: Box, pen: Pen): Shape {
  const { u, colour, number, width } = pen;
  return {
    painted: drawn`<rect x="${r2(left)}" y="${r2(top)}" width="${r2(right - left)}" height="${r2(bottom - top)}" fill="${colour}" fill-opacity=".08" stroke="${colour}" stroke-width="${r2(width)}"/>${badge(number, left, top, u, colour)}`,
    name: [left + 9 * u, top + 3 * u],
  };
}

function ink(mark: TeamMark, [left, top]: Box, pen: Pen): Shape {
  const { u, colour, number, view, width } = pen;
  const points = mark.points.map(([x, y]) => view.convertToViewportPoint(x, y));
  const [x, y] = points[0] ?? [left, top];
  const line = points.map((point) => point.map((value) => value.toFixed(1)).join(',')).join(' ');
  const stroke = drawn`fill="none" stroke-linecap="round" stroke-linejoin="round" points="${line}"`;
  return {
    painted: drawn`${points.length > 0 && drawn`<polyline ${stroke} stroke="${colour}" stroke-width="${r2(width)}"/>`}${badge(number, x, y, u, colour)}`,
    name: [x + 9 * u, y + 3 * u],
  };
}

function textBox(mark: TeamMark, [left, top, right, bottom]: Box, pen: Pen): Shape {
  const { u, colour, number } = pen;
  const height = Math.max(1.3 * TEXT_SIZE * u, bottom - top);
  const size = TEXT_SIZE * u;
  const width = Math.max(8 * u, right - left);
  const lines = paintedLines(mark, right - left, u);
  const shown = lines.length > 0 ? lines : [{ text: '…', rtl: false, width: 0 }];
  const direction = (rtl: boolean) => drawn` direction="${rtl ? 'rtl' : 'ltr'}"`;
  const words = shown.map(({ text, rtl, width: exact }, i) => {
    const x = rtl ? left + width - TEXT_MARGIN * u : left + TEXT_MARGIN * u;
    return drawn`<text x="${r2(x)}" y="${r2(top + size + i * LINE_PITCH * u)}"${rtl !== shown[0].rtl && direction(rtl)}${exact > 0 && drawn` textLength="${r2(exact)}" lengthAdjust="spacingAndGlyphs"`}>${text}</text>`;
  });
  return {
    painted: drawn`<rect x="${r2(left)}" y="${r2(top)}" width="${r2(width)}" height="${r2(height)}" fill="#fff" fill-opacity=".82" stroke="${colour}" stroke-width="${r2(0.8 * u)}" stroke-dasharray="${r2(3 * u)} ${r2(2 * u)}"/>${badge(number, left, top, u, colour)}<g font-family="Arial,sans-serif" font-size="${r2(size)}" fill="${colour}"${direction(shown[0].rtl)}>${words}</g>`,
    // Clear of the words: above the box, or below it where the page ends.
    name: [left + 11 * u, top >= 14 * u ? top - 4.5 * u : top + height + 10 * u],
  };
}

const SHAPES = { pin, box, ink, text: textBox, renum: pin };

/** What makes the selected mark glow. A filter of the drawing itself: WebKit ignores those of styles inside an SVG. */
function glow([left, top, right, bottom]: Box, u: number, scale: number): Drawn {
  const around = drawn`x="${r2(left - 40 * u)}" y="${r2(top - 40 * u)}" width="${r2(right - left + 440 * u)}" height="${r2(bottom - top + 80 * u)}"`;
  return drawn`<filter id="mk-glow" filterUnits="userSpaceOnUse" ${around}><feDropShadow dx="0" dy="0" stdDeviation="${r2(2 / scale)}" flood-color="#0b5cab" flood-opacity=".95"/></filter>`;
}

/** The drawing of one mark with its number. Its group carries the mark's id in `data-mk`. */
export function markSvg(mark: TeamMark, number: number, paper: Paper): Drawn {
  const { view, scale } = paper;
  const u = markUnit(view.width);
  const colour = colourOf(mark);
  const rect = rectToVp(view, mark.rect);
  const author = paper.names ? mark.author : '';
  const selected = paper.selected === mark.id;
  const group = (painted: Drawn, handles: Drawn | false, tip = '') =>
    drawn`<g data-mk="${mark.id}" class="mk${selected && ' mk-on'}${paper.blinking === mark.id && ' mk-blink'}" pointer-events="visiblePainted" direction="ltr">${tip !== '' && drawn`<title>${tip}</title>`}${selected && glow(rect, u, scale)}<g${selected && drawn` filter="url(#mk-glow)"`}>${painted}</g>${handles}</g>`;

  if (mark.kind === 'renumber' && mark.rn) {
    const tip = `${number}. ${paper.label(mark.rn)}${author && ` — ${author}`}`;
    return group(rnSvg(mark.rn, number, rect, u, author), false, tip);
  }

  const pen = { number, u, colour, width: (mark.width || 2) * u, view };
  const { painted, name } = SHAPES[mark.tool](mark, rect, pen);
  return group(
    drawn`${painted}${author !== '' && namePill(author, ...name, u, colour)}`,
    selected && paper.resizable === true && hasHandles(mark) && handlesSvg(rect, scale, colour),
  );
}
