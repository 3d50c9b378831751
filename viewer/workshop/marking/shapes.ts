// Team marks as SVG over a page picture, in the picture's px. `marking.css` gives the lines their width on the screen.
import type { Box, Point } from '../../kit/geometry.ts';
import { type Drawn, drawn } from '../../kit/markup.ts';
import { colourOf } from '../../marks/colours.ts';
import { isRtlText, withLtrPieces } from '../../marks/direction.ts';
import { r2 } from '../../marks/geometry.ts';
import { boldWidth, RN_UNIT, rnSvg } from '../../marks/renumber-svg.ts';
import { shortName } from '../../marks/text.ts';
import {
  badgeSizes,
  boxOfMark,
  type NumberedMark,
  type PageFrame,
  pinSizes,
  shapeOf,
  toPx,
  unitOf,
} from './geometry.ts';

/** A line through these points. */
export function lineSvg(points: readonly Point[], colour: string): Drawn {
  const list = points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ');
  return drawn`<polyline class="mk-line" points="${list}" stroke="${colour}"/>`;
}

/** A rectangle in one of the looks of `marking.css`. */
export function boxSvg([left, top, right, bottom]: Box, colour: string, look: string): Drawn {
  return drawn`<rect class="${look}" x="${r2(left)}" y="${r2(top)}" width="${r2(right - left)}" height="${r2(bottom - top)}" fill="${colour}" stroke="${colour}"/>`;
}

const numberSvg = (number: number, x: number, baseline: number, u: number) =>
  drawn`<text class="mk-number" x="${r2(x)}" y="${r2(baseline)}" font-size="${r2(13 * u)}">${number}</text>`;

function badgeSvg({ x, y }: Point, number: number, colour: string, u: number): Drawn {
  const { radius, edge } = badgeSizes(u);
  return drawn`<circle cx="${r2(x)}" cy="${r2(y)}" r="${r2(radius)}" fill="${colour}" stroke="#fff" stroke-width="${r2(2 * edge)}"/>${numberSvg(number, x, y + 4.6 * u, u)}`;
}

function pinSvg({ x, y }: Point, number: number, colour: string, u: number): Drawn {
  const { neck, half, radius, edge } = pinSizes(u);
  const top = r2(y - neck);
  const outline = `M${r2(x)} ${r2(y)}L${r2(x - half)} ${top}A${r2(radius)} ${r2(radius)} 0 1 1 ${r2(x + half)} ${top}Z`;
  return drawn`<path d="${outline}" fill="${colour}" stroke="#fff" stroke-width="${r2(2 * edge)}"/>${numberSvg(number, x, y - 23 * u, u)}`;
}

/** The author's name in a pill; the point is where the name's baseline starts. */
function nameSvg({ x, y }: Point, author: string, colour: string, u: number): Drawn | false {
  const name = shortName(author).slice(0, 60);
  const size = 12 * u;
  const width = boldWidth(name, size);
  return (
    name !== '' &&
    drawn`<rect class="mk-pill" x="${r2(x - 5 * u)}" y="${r2(y - 1.08 * size)}" width="${r2(width + 10 * u)}" height="${r2(1.5 * size)}" rx="${r2(0.75 * size)}" stroke="${colour}"/><text class="mk-name" x="${r2(x + width / 2)}" y="${r2(y)}" font-size="${r2(size)}" fill="${colour}">${name}</text>`
  );
}

export interface MarkLook {
  /** The name beside the mark; '' for none. */
  author: string;
  /** What a reader of the screen is told. */
  title: string;
  /** Renumber marks show their change, and marks of an unknown tool only their author. */
  labelled: boolean;
}

export function markSvg(
  page: PageFrame,
  { mark, number }: NumberedMark,
  { author, title, labelled }: MarkLook,
): Drawn {
  const u = unitOf(page);
  const colour = colourOf(mark);
  const box = boxOfMark(page, mark);
  const [left, top, right, bottom] = box;
  const badged = (at: Point, drop = 4) => [
    badgeSvg(at, number, colour, u),
    nameSvg({ x: at.x + 14 * u, y: at.y + drop * u }, author, colour, u),
  ];
  const corner = { x: left, y: top };

  function parts() {
    switch (shapeOf(mark, labelled)) {
      case 'change':
        return rnSvg(mark.rn!, number, box, u / RN_UNIT, author);
      case 'line': {
        const points = mark.points.map((point) => toPx(page, point));
        return [lineSvg(points, colour), badged(points[0] ?? corner)];
      }
      case 'pin': {
        const tip = { x: (left + right) / 2, y: (top + bottom) / 2 };
        const name = nameSvg({ x: tip.x + 13 * u, y: tip.y - 20 * u }, author, colour, u);
        return [name, pinSvg(tip, number, colour, u)];
      }
      case 'box':
        return [boxSvg(box, colour, 'mk-box'), badged(corner)];
      case 'text': {
        const end = Math.max(right, left + 10);
        const rtl = isRtlText(mark.text);
        return [
          boxSvg([left, top, end, Math.max(bottom, top + 10)], colour, 'mk-text'),
          drawn`<text x="${r2(rtl ? end - 4 * u : left + 4 * u)}" y="${r2(top + 18 * u)}"${rtl && drawn` direction="rtl"`} font-size="${r2(16 * u)}" fill="${colour}">${withLtrPieces(mark.text.slice(0, 80))}</text>`,
          // Above the box, or the name would run through the words.
          badged(corner, -7),
        ];
      }
      case 'other':
        return labelled ? badged(corner)[1] : [boxSvg(box, colour, 'mk-other'), badged(corner)];
    }
  }
  return drawn`<g data-mark="${mark.id}"><title>${title}</title>${parts()}</g>`;
}
