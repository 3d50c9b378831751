// The panes of the view and their canvas tiles. Each direction has three bands: header, frozen and scrolled lines.
// The browser scrolls and holds the first two in place; tiles that leave the screen are used again.
import type { Axis, Band, Span } from './axis.ts';
import { Brush } from './brush.ts';
import { paintCells } from './cells.ts';
import { paintHeader } from './headers.ts';
import type { Area, Scene } from './scene.ts';

const BANDS: Band[] = ['head', 'frozen', 'scrolled'];
/**
 * In CSS pixels: a tile of cells, the length of a header's, and how far beyond the screen tiles are painted ahead.
 * Every canvas on the page costs time in every frame, painted or not: so they are few and wide.
 */
const TILE = { x: 512, y: 192 };
const HEADER_TILE = 512;
export const AHEAD = { x: 128, y: 256 };
const MOST_SPARE = 2;
/** Beyond the last column, so that its edge and a handle can be taken. */
const END_ROOM = 24;

interface Tile {
  canvas: HTMLCanvasElement;
  area: Area;
  /** The rows of pixels that are out of date. */
  stale: Span | null;
}

export function element(className: string, parent?: HTMLElement): HTMLElement {
  const made = Object.assign(document.createElement('div'), { className });
  parent?.append(made);
  return made;
}

const meet = (a: Span, b: Span) => a[0] < b[1] && b[0] < a[1];

/** The spans of the tiles that lie on the screen or up to `ahead` beyond it. */
function tileSpans(axis: Axis, band: Band, size: number, ahead: number): Span[] {
  const [[start, end], [from, to]] = [axis.extent(band), axis.seen(band)];
  const spans: Span[] = [];
  const first = start + Math.max(0, Math.floor((from - ahead - start) / size)) * size;
  for (let at = first; at < Math.min(end, to + ahead); at += size) spans.push([at, Math.min(at + size, end)]);
  return spans;
}

/** Safari counts a canvas against its limit until it is emptied. */
function discard(canvas: HTMLCanvasElement): void {
  canvas.remove();
  canvas.width = canvas.height = 0;
}

export class Pane {
  readonly element: HTMLElement;
  /** For what others put over the cells. */
  readonly layer: HTMLElement;
  private readonly tiles = new Map<string, Tile>();
  /** They stay where they were, off the screen, until they are needed. */
  private readonly spare: HTMLCanvasElement[] = [];

  constructor(
    row: HTMLElement,
    readonly across: Band,
    readonly down: Band,
  ) {
    this.element = element(`cells-pane across-${across} down-${down}`, row);
    this.layer = element('cells-layer', this.element);
  }

  get isHeader(): boolean {
    return this.across === 'head' || this.down === 'head';
  }

  /** Has the tiles painted anew that show something of a span of rows. */
  invalidate(rows: Span = [0, Infinity]): void {
    for (const tile of this.tiles.values()) {
      if (!meet(tile.area.y, rows)) continue;
      const [[from, to], [top, bottom]] = [tile.stale ?? rows, tile.area.y];
      tile.stale = [
        Math.max(top, Math.floor(Math.min(from, rows[0]))),
        Math.min(bottom, Math.ceil(Math.max(to, rows[1]))),
      ];
    }
    // Their old pictures must not come into sight.
    while (this.spare.length > 0) discard(this.spare.pop()!);
  }

  clear(): void {
    for (const { canvas } of this.tiles.values()) discard(canvas);
    this.tiles.clear();
    this.invalidate();
  }

  /** Paints what is on the screen, and answers the painting that can wait. */
  update(scene: Scene): (() => void)[] {
    if (this.across === 'head' && this.down === 'head') return [];
    const { x, y, density } = scene;
    const wanted = new Map<string, Area>();
    const spans = (axis: Axis, band: Band, d: 'x' | 'y') =>
      tileSpans(
        axis,
        band,
        Math.round((this.isHeader ? HEADER_TILE : TILE[d]) * density),
        AHEAD[d] * density,
      );
    for (const down of spans(y, this.down, 'y'))
      for (const across of spans(x, this.across, 'x'))
        wanted.set(`${across} ${down}`, { x: across, y: down });
    for (const [key, { canvas, stale }] of this.tiles) {
      if (wanted.has(key)) continue;
      this.tiles.delete(key);
      if (stale) discard(canvas);
      else this.spare.push(canvas);
    }
    const later: (() => void)[] = [];
    for (const [key, area] of wanted) {
      if (this.tiles.get(key)?.stale === null) continue;
      if (meet(area.x, x.seen(this.across)) && meet(area.y, y.seen(this.down))) this.paint(scene, key, area);
      else later.push(() => this.paint(scene, key, area));
    }
    for (const canvas of this.spare.splice(Math.max(MOST_SPARE, later.length))) discard(canvas);
    return later;
  }

  private paint(scene: Scene, key: string, area: Area): void {
    const old = this.tiles.get(key);
    const canvas = old?.canvas ?? this.canvasFor(scene, area);
    this.tiles.set(key, { canvas, area, stale: null });
    const context = canvas.getContext('2d');
    if (!context) return;
    const brush = new Brush(context, area);
    if (this.isHeader) paintHeader(brush, scene, this.across === 'head' ? 'r' : 'c');
    else paintCells(brush, scene, { x: area.x, y: old?.stale ?? area.y });
  }

  private canvasFor({ x, y, density }: Scene, area: Area): HTMLCanvasElement {
    const canvas = this.spare.pop() ?? document.createElement('canvas');
    const [width, height] = [area.x[1] - area.x[0], area.y[1] - area.y[0]];
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    const [left, top] = [area.x[0] - x.extent(this.across)[0], area.y[0] - y.extent(this.down)[0]];
    setBox(canvas, density, { left, top, width, height });
    if (!canvas.parentNode) this.element.prepend(canvas);
    return canvas;
  }
}

/** Sets lengths of an element's style from device pixels. */
export function setBox(target: HTMLElement, density: number, lengths: Record<string, number>): void {
  for (const name in lengths) target.style.setProperty(name, `${lengths[name] / density}px`);
}

export class Panes {
  readonly all: Pane[];
  private readonly rows: HTMLElement[];
  /** What the tiles' places depend on. */
  private placedFor = '';

  constructor(private readonly sheet: HTMLElement) {
    this.rows = BANDS.map((down) => element(`cells-band down-${down}`, sheet));
    this.all = BANDS.flatMap((down, i) => BANDS.map((across) => new Pane(this.rows[i], across, down)));
  }

  arrange({ x, y, density }: Scene): void {
    const length = (axis: Axis, band: Band) => axis.extent(band)[1] - axis.extent(band)[0];
    const placedFor = [x.origin, y.origin, x.split, y.split, x.head, y.head, x.scale, density].join();
    for (const pane of this.all) {
      if (placedFor !== this.placedFor) pane.clear();
      setBox(pane.element, density, { width: length(x, pane.across), height: length(y, pane.down) });
      if (pane.across === 'frozen') setBox(pane.element, density, { left: x.head });
    }
    this.placedFor = placedFor;
    setBox(this.rows[1], density, { top: y.head });
    setBox(this.sheet, density, { width: x.head + x.split + length(x, 'scrolled') + END_ROOM * density });
  }

  /** Paints what is on the screen and one tile beyond it. Answers whether more are waiting. */
  update(scene: Scene): boolean {
    const later = this.all.flatMap((pane) => pane.update(scene));
    later.pop()?.();
    return later.length > 0;
  }
}
