// Lays out the text of a cell: its styles, lines and direction. All measures are pixels at 100 %.
import type { GridCell, TextRun } from '../../../../codoc/grid.ts';
import { runsOf } from '../../model/cells.ts';
import { fittedText, naturalAlignment, shownColour, shownText } from '../../model/display-text.ts';
import { oedNormHex } from '../../model/style.ts';
import { isRightToLeft, joinedSlice, phrasesOf } from './bidi.ts';
import { type Font, Fonts, type Measure } from './fonts.ts';

/** Between a text and the left or right edge of its cell. */
export const PADDING = 3;
const LINK_COLOUR = '#0563c1';
/** More of a text than this is never seen on one line. */
const LONGEST_LINE = 1024;
/** Degrees against the clock, by `tr`. */
const ANGLES: Record<string, number> = { 1: 45, 2: -45, 4: 90, 5: -90 };

export interface TextStyle {
  font: Font;
  colour: string;
  underline: boolean;
  strike: boolean;
}

export interface Piece {
  text: string;
  style: TextStyle;
  rtl: boolean;
  width: number;
}

export interface TextLine {
  /** From left to right. */
  pieces: Piece[];
  width: number;
  height: number;
}

export interface TextLayout {
  lines: TextLine[];
  /** Of the lines, before they are turned. */
  width: number;
  height: number;
  /** Where the text stands in the room that is left: 0 at the left or top, 1 at the right or bottom. */
  across: number;
  down: number;
  /** Radians against the clock. */
  angle: number;
  /** Whether it may run on into empty neighbours. */
  spills: boolean;
}

/** A text with its styles; each holds up to the offset `to`. */
interface Styled {
  text: string;
  spans: { to: number; style: TextStyle }[];
}
type Stretch = [from: number, to: number];

const wraps = (cell: GridCell) => Number(cell.tb) === 2;
const isStacked = (cell: GridCell) => Number(cell.tr) === 3;
export const isSlanted = (cell: GridCell): boolean => Math.abs(ANGLES[cell.tr ?? 0]) === 45;
const lineHeight = (size: number): number => Math.round(size * 1.22);

/** The room that the text takes once it is turned. */
export function turnedSize({ width, height, angle }: TextLayout): { width: number; height: number } {
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  return { width: width * cos + height * sin, height: width * sin + height * cos };
}

function piecesOf({ text, spans }: Styled, [from, to]: Stretch, rtl: boolean): Piece[] {
  const pieces: Piece[] = [];
  for (const { to: spanEnd, style } of spans) {
    const end = Math.min(spanEnd, to);
    if (end <= from) continue;
    const part = spans.length > 1 ? joinedSlice(text, from, end) : text.slice(from, end);
    pieces.push({ text: part, style, rtl, width: style.font.width(part) });
    from = end;
  }
  return rtl ? pieces.reverse() : pieces;
}

const widthOf = (pieces: Piece[]) => pieces.reduce((sum, piece) => sum + piece.width, 0);

function lineOf(styled: Styled, [from, to]: Stretch, rtl: boolean): TextLine {
  let pieces = piecesOf(styled, [from, to], rtl);
  if (pieces.length > 1)
    pieces = phrasesOf(styled.text.slice(from, to), rtl).flatMap((phrase) =>
      piecesOf(styled, [from + phrase.from, from + phrase.to], phrase.rtl),
    );
  const size = pieces.reduce((most, { style }) => Math.max(most, style.font.size), 0);
  return { pieces, width: widthOf(pieces), height: lineHeight(size || styled.spans[0].style.font.size) };
}

/** A character with its accents. */
const LETTER = /\P{M}\p{M}*/gu;
/** A word up to a hyphen with the blanks after it, or a line's end. */
const WORD = /\n|(?=[^\n])(-*[^ \n-]*-*) */g;

function lettersOf(text: string, offset = 0): Stretch[] {
  return [...text.matchAll(LETTER)].map(({ 0: found, index }) => [
    offset + index,
    offset + index + found.length,
  ]);
}

/** Breaks at line ends, blanks and hyphens, and inside a word that is longer than a line. */
function wrapped(styled: Styled, room: number): Stretch[] {
  const lines: Stretch[] = [[0, 0]];
  const measured = (from: number, to: number) => widthOf(piecesOf(styled, [from, to], false));
  let used = 0;
  const add = (from: number, to: number, width: number) => {
    if (used > 0 && used + width > room) {
      lines.push([from, to]);
      used = 0;
    }
    lines[lines.length - 1][1] = to;
    used += width;
  };
  for (const { 0: found, 1: word, index } of styled.text.matchAll(WORD)) {
    if (found === '\n') {
      lines.push([index + 1, index + 1]);
      used = 0;
      continue;
    }
    const end = index + word.length;
    const width = measured(index, end);
    if (width <= room) add(index, end, width);
    else
      for (const [from, to] of lettersOf(word, index)) {
        if (from === index && used > 0) used = room;
        add(from, to, measured(from, to));
      }
    used += measured(end, index + found.length);
  }
  return lines;
}

function acrossOf(cell: GridCell, rtl: boolean, angle: number): number {
  const turned = isStacked(cell) || Math.abs(angle) === 90 ? 0 : undefined;
  const code = cell.ht ?? turned ?? naturalAlignment(cell) ?? (rtl ? 2 : 1);
  return [0.5, 0, 1][Number(code)] ?? 0;
}

/** Keeps the layouts of cells: a cell's record is replaced when it changes, never altered. */
export class Typesetter {
  readonly fonts: Fonts;
  private readonly layouts = new WeakMap<GridCell, { width: number; linked: boolean; layout: TextLayout }>();

  constructor(measure: Measure) {
    this.fonts = new Fonts(measure);
  }

  /** Of a cell that shows something, and is `width` wide. */
  layout(cell: GridCell, width: number, linked = false): TextLayout {
    const kept = this.layouts.get(cell);
    if (kept?.width === width && kept.linked === linked) return kept.layout;
    const layout = this.typeset(cell, width, linked);
    this.layouts.set(cell, { width, linked, layout });
    return layout;
  }

  /** The height that a row needs for the cell. Most cells are answered without a look at their text. */
  heightFor(cell: GridCell, width: number): number {
    const isPlain = !runsOf(cell) && !Number(cell.tr) && !(wraps(cell) && typeof cell.v === 'string');
    const height = isPlain
      ? lineHeight(this.fonts.of(cell).size)
      : turnedSize(this.layout(cell, width)).height;
    return Math.ceil(height) + 2;
  }

  private styleOf(run: TextRun, linked: boolean, colour?: string): TextStyle {
    return {
      font: this.fonts.of(run),
      colour: colour || (run.fc && oedNormHex(run.fc)) || (linked ? LINK_COLOUR : '#000000'),
      underline: linked || !!Number(run.un),
      strike: !!Number(run.cl),
    };
  }

  private styled(cell: GridCell, width: number, linked: boolean): Styled {
    const tidy = (text: string) => text.replace(/\r\n?|\n/g, wraps(cell) ? '\n' : ' ').replace(/\t/g, ' ');
    const { v: _value, ...own } = cell;
    const runs = runsOf(cell);
    if (!runs?.length) {
      const style = this.styleOf(own, linked, shownColour(cell));
      const fits = (text: string) => style.font.width(text) <= width - PADDING - 1;
      const text = tidy(Number(cell.tr) ? shownText(cell) : fittedText(cell, fits));
      return { text, spans: [{ to: text.length, style }] };
    }
    let text = '';
    const spans = runs.map((run) => {
      text += tidy(String(run.v ?? ''));
      // A run that names a font has a whole style of its own; one that does not goes on in the cell's.
      const base = run.ff === undefined && run.fs === undefined ? own : { ff: cell.ff, fs: cell.fs };
      return { to: text.length, style: this.styleOf({ ...base, ...run }, linked) };
    });
    return { text, spans };
  }

  private typeset(cell: GridCell, width: number, linked: boolean): TextLayout {
    const styled = this.styled(cell, width, linked);
    const { text } = styled;
    const isText = naturalAlignment(cell) === null;
    const rtl = isText && isRightToLeft(text);
    const angle = ANGLES[cell.tr ?? 0] ?? 0;

    let stretches: Stretch[] = [[0, Math.min(text.length, LONGEST_LINE)]];
    if (isStacked(cell)) stretches = lettersOf(text.slice(0, LONGEST_LINE));
    else if (isText && wraps(cell)) stretches = wrapped(styled, angle ? Infinity : width - 2 * PADDING + 1);
    const lines = stretches.map((stretch) => lineOf(styled, stretch, rtl));
    return {
      lines,
      width: lines.reduce((most, line) => Math.max(most, line.width), 0),
      height: lines.reduce((sum, line) => sum + line.height, 0),
      across: acrossOf(cell, rtl, angle),
      down: [0.5, 0, 1][Number(cell.vt ?? 2)] ?? 1,
      angle: (angle * Math.PI) / 180,
      spills: isText && !wraps(cell) && !Number(cell.tr) && !cell.mc,
    };
  }
}
