// One direction of the view: where its lines lie on the screen, behind the header and the frozen lines. All measures
// are device pixels, so that every edge falls between two of them.
import { clamp } from '../../../../kit/geometry.ts';
import { Lines } from './lines.ts';

/** Browsers cannot lay out or place much more exactly. A longer sheet is scrolled through a window of this length. */
const LONGEST = 4_000_000;
/** Frozen lines that would take more of the screen scroll with the rest, or the rest could not be reached. */
const MOST_FROZEN = 0.7;

export type Band = 'head' | 'frozen' | 'scrolled';
export type Span = [from: number, to: number];

export class Axis {
  lines = new Lines(1, 1);
  /** Device pixels for a pixel of the sheet. */
  scale = 1;
  /** The header's thickness. */
  head = 0;
  /** The length that can be seen, with the header. */
  length = 0;
  /** How many lines the sheet wants frozen. */
  wanted = 0;
  /** How far the sheet is scrolled. */
  scroll = 0;
  /** How much of that lies before the window that the browser scrolls. */
  origin = 0;

  /** Where a line begins in the sheet. */
  edge(line: number): number {
    return Math.round(this.lines.start(line) * this.scale);
  }

  spanOf([first, last]: readonly [number, number]): Span {
    return [this.edge(first), this.edge(last + 1)];
  }

  lineAt(offset: number): number {
    return this.lines.at((Math.floor(offset) + 0.499) / this.scale);
  }

  /** The shown lines that reach into a span of the sheet. */
  linesIn([from, to]: Span): number[] {
    return from >= this.total ? [] : this.lines.shown(this.lineAt(from), this.lineAt(to - 1));
  }

  get total(): number {
    return this.edge(this.lines.count);
  }

  get frozen(): number {
    return this.edge(this.wanted) <= (this.length - this.head) * MOST_FROZEN ? this.wanted : 0;
  }

  /** Where the frozen lines end. */
  get split(): number {
    return this.edge(this.frozen);
  }

  /** The part of the sheet that a band's element holds. */
  extent(band: Band): Span {
    if (band !== 'scrolled') return [0, band === 'head' ? this.head : this.split];
    const from = this.split + this.origin;
    return [from, Math.min(this.total, from + LONGEST)];
  }

  /** The part of it that is on the screen. */
  seen(band: Band): Span {
    if (band !== 'scrolled') return this.extent(band);
    return [this.split + this.scroll, Math.min(this.total, this.scroll + this.length - this.head)];
  }

  /** From the view's edge to a place of the sheet that belongs to `line`. */
  onScreen(offset: number, line: number): number {
    return this.head + offset - (line < this.frozen ? 0 : this.scroll);
  }

  /** The place of the sheet that is shown so far from the view's edge. */
  inSheet(distance: number): number {
    const offset = distance - this.head;
    return offset < this.split && this.split > 0 ? offset : offset + this.scroll;
  }

  /** The least scrolling that shows the lines; of lines that do not fit, the first. */
  scrollToShow(lines: readonly [number, number]): number {
    if (lines[0] < this.frozen) return this.scroll;
    const [from, to] = this.spanOf(lines);
    const [atStart, atEnd] = [from - this.split, to - (this.length - this.head)];
    if (atEnd <= atStart) return clamp(this.scroll, atEnd, atStart);
    return this.scroll >= atStart && this.scroll <= atEnd ? this.scroll : atStart;
  }

  /** Moves the window when the screen comes near one of its ends. Answers whether it did. */
  slide(): boolean {
    const last = Math.max(0, this.total - this.split - LONGEST);
    const within = this.scroll - this.origin;
    const isNearEnd = within < 2 * this.length || within > LONGEST - 3 * this.length;
    const origin = clamp(isNearEnd ? Math.round(this.scroll - LONGEST / 2) : this.origin, 0, last);
    const moved = origin !== this.origin;
    this.origin = origin;
    return moved;
  }
}
