// Draws a renumber mark as SVG.
import type { Box } from '../kit/geometry.ts';
import { type Drawn, drawn } from '../kit/markup.ts';
import { RN_COLOR } from './colours.ts';
import { r2 } from './geometry.ts';
import type { RenumberChange } from './record.ts';
import { rnTold } from './renumber.ts';
import { MEASURED_AT, shortName, textWidth } from './text.ts';

/** A renumber mark is drawn smaller than the others: its own size unit is this share of theirs. */
export const RN_UNIT = 0.68;

/** The width of a bold text: measured in regular letters, which are a little narrower. */
export function boldWidth(text: string, size: number): number {
  return ((textWidth(text) || 9 * text.length) * size * 1.08) / MEASURED_AT;
}

interface Pill {
  x: number;
  middle: number;
  width: number;
  height: number;
  fill: Drawn;
  outline: string;
}

function pill({ x, middle, width, height, fill, outline }: Pill, k: number): Drawn {
  return drawn`<rect x="${r2(x)}" y="${r2(middle - height / 2)}" width="${r2(width)}" height="${r2(height)}" rx="${r2(height / 2)}" ${fill} stroke="${outline}" stroke-width="${r2(k)}"/>`;
}

function labelOf(change: RenumberChange, number: number, k: number): { label: string; width: number } {
  const label = `${number}  ${rnTold(change)}`;
  return { label, width: boldWidth(label, 11 * k) + 14 * k };
}

/** Where the label of a renumber mark stands. */
export function rnLabelBox(change: RenumberChange, number: number, [left, top]: Box, u: number): Box {
  const k = RN_UNIT * u;
  return [left, top - 19 * k, left + labelOf(change, number, k).width, top - 3 * k];
}

/**
 * A renumber mark: a frame around the printed number, above it a label with the mark's number and the change, beside
 * that the author ('' for none).
 */
export function rnSvg(
  change: RenumberChange,
  number: number,
  [left, top, right, bottom]: Box,
  u: number,
  author: string,
): Drawn {
  const k = RN_UNIT * u;
  const { label, width } = labelOf(change, number, k);
  const middle = top - 3 * k - 8 * k;
  const name = shortName(author);
  const nameX = left + width + 4 * k;
  const letters = (size: number) =>
    drawn`font-family="Arial,sans-serif" font-size="${r2(size * k)}" font-weight="700" xml:space="preserve"`;

  return drawn`<rect x="${r2(left - 2 * k)}" y="${r2(top - 2 * k)}" width="${r2(Math.max(4 * k, right - left + 4 * k))}" height="${r2(Math.max(4 * k, bottom - top + 4 * k))}" rx="${r2(2 * k)}" fill="${RN_COLOR}" fill-opacity=".16" stroke="${RN_COLOR}" stroke-width="${r2(1.6 * k)}"/>${pill(
    { x: left, middle, width, height: 16 * k, fill: drawn`fill="${RN_COLOR}"`, outline: '#fff' },
    k,
  )}<text x="${r2(left + width / 2)}" y="${r2(middle + 3.9 * k)}" text-anchor="middle" fill="#fff" ${letters(11)}>${label}</text>${
    name !== '' &&
    drawn`<g pointer-events="none">${pill(
      {
        x: nameX,
        middle,
        width: boldWidth(name, 10 * k) + 8 * k,
        height: 15 * k,
        fill: drawn`fill="#fff" fill-opacity=".95"`,
        outline: RN_COLOR,
      },
      k,
    )}<text x="${r2(nameX + 4 * k)}" y="${r2(middle + 3.6 * k)}" fill="${RN_COLOR}" ${letters(10)}>${name}</text></g>`
  }`;
}
