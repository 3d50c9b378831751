// The view of a workbook's active sheet. It follows the workbook, its own size and the keyboard by itself, and paints
// only what is on the screen. Points are in the window's coordinates (`clientX`, `clientY`), lengths are CSS pixels.
import type { Box, Change, GridCell, GridSheet, LayerBox, Range } from '../../../../codoc/grid.ts';
import { createEmitter } from '../../../../kit/events.ts';
import { clamp, type Point } from '../../../../kit/geometry.ts';
import { cellValue, eachCellIn } from '../../model/cells.ts';
import { filtersOf } from '../../model/filters.ts';
import { extentAt } from '../../model/merges.ts';
import { frozenCounts, linesOf } from '../../model/moves.ts';
import type { Workbook } from '../../model/workbook.ts';
import { Axis } from './axis.ts';
import { BORDER_REACH } from './cells.ts';
import { canvasMeasure } from './fonts.ts';
import { headerSizes } from './headers.ts';
import { type Hit, hitIn } from './hits.ts';
import { boxIn, Outline, Pin } from './overlays.ts';
import { AHEAD, element, Panes, setBox } from './panes.ts';
import { clampZoom, lsPinch } from './pinch.ts';
import { areaOfRange, type Scene } from './scene.ts';
import { type Handle, type Selection, SelectionMarks } from './selection.ts';
import { Sizes } from './sizes.ts';
import { PADDING, Typesetter, turnedSize } from './text.ts';
import './view.css';

interface ViewEvents {
  scrolled: () => void;
  /** Lines, the zoom or the view's size changed: boxes that were asked for are out of date. */
  laidOut: () => void;
  /** A second finger came down: what the first had begun is off. */
  pinchStarted: () => void;
  pinched: (zoom: number) => void;
}

/** Finer screens are painted at this density: nobody sees the difference, and the tiles' memory is bounded. */
const MOST_DENSITY = 4;
/** Rows are fitted so far below the screen, in CSS pixels: beyond the tiles that are painted ahead. */
const FITTED_AHEAD = 800;

export class SheetView {
  readonly events = createEmitter<ViewEvents>();
  /** To be put into the page. It takes the room that a flex column leaves. */
  readonly element = element('cells');
  readonly scroller = element('cells-scroller', this.element);
  private readonly content = element('cells-sheet', this.scroller);
  private readonly panes = new Panes(this.content);
  /** Below the last row, as wide as the view. */
  readonly footer = element('cells-footer', this.content);

  private readonly scene: Scene;
  private sizes: Sizes;
  private readonly overlays = new Set<Outline | Pin>();
  private readonly marks: SelectionMarks;
  private selection: Selection | null = null;
  /** Where the other sheets were left, in pixels at 100 %. */
  private readonly places = new Map<string, Point>();
  private readonly life = new AbortController();
  private frame = 0;
  /** How far the sheet was scrolled when tiles were last painted. */
  private paintedAt: Point = { x: 0, y: 0 };

  constructor(private readonly book: Workbook) {
    this.scene = {
      sheet: book.active,
      x: new Axis(),
      y: new Axis(),
      density: 1,
      zoom: 1,
      gridlines: true,
      filters: [],
      selected: [],
      typesetter: new Typesetter(canvasMeasure()),
    };
    this.sizes = this.sizesOf(book.active);
    this.layOut();
    this.marks = new SelectionMarks(this);
    this.connect();
  }

  get zoom(): number {
    return this.scene.zoom;
  }

  /** Keeps the first cell in its place; or what lies at `from` comes to lie at `to`. */
  setZoom(zoom: number, from?: Point, to = from): void {
    const { x, y } = this.scene;
    const kept = (axis: Axis, d: 'x' | 'y') => {
      const offset = from ? axis.scroll + this.local(from)[d] - axis.head : axis.scroll + axis.split;
      const inSheet = offset / axis.scale;
      return () => inSheet * axis.scale - (to ? this.local(to)[d] - axis.head : axis.split);
    };
    const [left, top] = [kept(x, 'x'), kept(y, 'y')];
    const atStart = { x: !from && x.scroll === 0, y: !from && y.scroll === 0 };
    this.scene.zoom = clampZoom(zoom);
    this.layOut();
    this.scrollTo(atStart.x ? 0 : left(), atStart.y ? 0 : top());
  }

  setGridlines(shown: boolean): void {
    this.scene.gridlines = shown;
    this.invalidate();
  }

  /** Shows the workbook's active sheet, where it was left. */
  showActiveSheet(): void {
    const { sheet, x, y } = this.scene;
    if (sheet === this.book.active) return;
    this.places.set(sheet.index, { x: x.scroll / x.scale, y: y.scroll / y.scale });
    this.scene.sheet = this.book.active;
    this.sizes = this.sizesOf(this.book.active);
    this.layOut();
    const place = this.places.get(this.book.active.index) ?? { x: 0, y: 0 };
    this.scrollTo(place.x * x.scale, place.y * y.scale);
  }

  showSelection(selection: Selection): void {
    this.selection = selection;
    this.scene.selected = selection.ranges;
    this.marks.show(this.scene.sheet, selection);
    for (const pane of this.panes.all) if (pane.isHeader) pane.invalidate();
    this.paintSoon();
  }

  /** Which handles the selection has. Each is an element with `data-handle`, which the browser does not scroll by. */
  showHandles(handles: readonly Handle[]): void {
    this.marks.showHandles(handles);
  }

  /** The classes "cells-copied" (dashed) and "cells-framed" (solid, in its colour) are styled here. */
  outline(className: string): Outline {
    const panes = this.panes.all.filter((pane) => !pane.isHeader);
    const outline: Outline = new Outline(this.scene, panes, className, () => this.overlays.delete(outline));
    this.overlays.add(outline);
    return outline;
  }

  pin(): Pin {
    const pin: Pin = new Pin(this.scene, this.content, () => this.overlays.delete(pin));
    this.overlays.add(pin);
    return pin;
  }

  /** Its parts in the layers of the panes; the first has the first cell. */
  boxesOf(range: Range): LayerBox[] {
    return this.panes.all.flatMap((pane) => boxIn(this.scene, pane, range) ?? []);
  }

  /** As it is drawn. */
  extentOf(range: Range): Pick<Box, 'width' | 'height'> {
    const { x, y } = areaOfRange(this.scene, range);
    const { density } = this.scene;
    return { width: (x[1] - x[0]) / density, height: (y[1] - y[0]) / density };
  }

  /** Where the range is now in the window; it may lie outside the view. */
  clientBoxOf({ row, column }: Range): Box {
    const { x, y, density } = this.scene;
    const corner = this.element.getBoundingClientRect();
    const span = (axis: Axis, [first, last]: [number, number]) => {
      const from = axis.onScreen(axis.edge(first), first);
      return [from / density, Math.max(0, axis.onScreen(axis.edge(last + 1), last) - from) / density];
    };
    const [[left, width], [top, height]] = [span(x, column), span(y, row)];
    return { left: corner.left + left, top: corner.top + top, width, height };
  }

  /** The part of the window in which cells scroll: without headers, frozen lines and what the keyboard covers. */
  scrolledBox(): Box {
    const { x, y, density } = this.scene;
    const corner = this.element.getBoundingClientRect();
    const [left, top] = [(x.head + x.split) / density, (y.head + y.split) / density];
    const [width, height] = [x.length / density - left, y.length / density - top];
    return { left: corner.left + left, top: corner.top + top, width, height };
  }

  /** The scrolled lines that are on the screen, wholly or in part. */
  visibleRange(): Range {
    const lines = (axis: Axis): [number, number] => {
      const [from, to] = axis.seen('scrolled');
      return [axis.lineAt(from), axis.lineAt(to - 1)];
    };
    return { row: lines(this.scene.y), column: lines(this.scene.x) };
  }

  /** `slop` widens the headers' edges and the filter buttons: about 4 for a mouse, 10 for a finger. */
  hitAt(point: Point, slop = 4): Hit | null {
    const local = this.local(point);
    if (local.x >= this.scene.x.length || local.y >= this.scroller.clientHeight * this.scene.density)
      return null;
    return hitIn(this.scene, local, slop * this.scene.density);
  }

  /** The shown cell that is nearest to any point: for dragging. */
  cellNear(point: Point): { r: number; c: number } {
    const line = (axis: Axis, distance: number) =>
      axis.lineAt(axis.inSheet(clamp(distance, axis.head, axis.length - 1)));
    const local = this.local(point);
    return { r: line(this.scene.y, local.y), c: line(this.scene.x, local.x) };
  }

  /** A line's size as it is shown, in pixels at 100 %; 0 when it is hidden or filtered out. */
  sizeOf(d: 'r' | 'c', line: number): number {
    if (d === 'r') this.fitThrough(line);
    return (d === 'r' ? this.sizes.rows : this.sizes.columns).size(line);
  }

  /** The width in which a column's cells fit, in pixels at 100 %; 0 for an empty one. */
  widthToFit(c: number): number {
    let widest = 0;
    eachCellIn(this.scene.sheet, linesOf({ d: 'c', at: c, n: 1 }), (cell) => {
      if (cell.mc || cellValue(cell) === undefined) return;
      const room =
        Number(cell.tb) === 2 && typeof cell.v !== 'number' ? this.sizes.columns.size(c) : Infinity;
      widest = Math.max(widest, turnedSize(this.scene.typesetter.layout(cell, room)).width + 2 * PADDING + 2);
    });
    return Math.ceil(widest);
  }

  /** The CSS `font` that a cell is drawn in at 100 %. */
  fontOf(cell: GridCell = {}): string {
    return this.scene.typesetter.fonts.of(cell).css;
  }

  scrollBy(dx: number, dy: number): void {
    const { x, y, density } = this.scene;
    this.readScroll();
    this.scrollTo(x.scroll + dx * density, y.scroll + dy * density);
  }

  /** Scrolls as little as it takes to show the range, clear of the keyboard. Whole lines do not scroll along themselves. */
  reveal({ row, column }: Range): void {
    const { x, y } = this.scene;
    const isWhole = (axis: Axis, [first, last]: [number, number]) =>
      first === 0 && last >= axis.lines.count - 1;
    this.resize();
    this.readScroll();
    if (!isWhole(y, row)) this.fitThrough(row[1]);
    this.scrollTo(
      isWhole(x, column) ? x.scroll : x.scrollToShow(column),
      isWhole(y, row) ? y.scroll : y.scrollToShow(row),
    );
  }

  /** Paints what is on the screen now, not with the next frame. */
  paintNow(): void {
    this.resize();
    this.paint();
  }

  destroy(): void {
    this.life.abort();
    cancelAnimationFrame(this.frame);
    for (const pane of this.panes.all) pane.clear();
    this.element.remove();
  }

  private connect(): void {
    const { signal } = this.life;
    const observer = new ResizeObserver(() => this.paintNow());
    observer.observe(this.element);
    const stops = [
      () => observer.disconnect(),
      this.book.listen((change) => this.follow(change)),
      this.book.listenToView(() => this.refresh()),
    ];
    for (const stop of stops) signal.addEventListener('abort', stop);
    this.scroller.addEventListener('scroll', () => this.scrolled(), { passive: true, signal });
    for (const type of ['resize', 'varokb']) window.addEventListener(type, () => this.resize(), { signal });
    document.fonts.addEventListener('loadingdone', () => this.remeasure(), { signal });
    // A phone takes the pictures of a page in the background when it runs short of memory.
    this.element.addEventListener('contextrestored', () => this.invalidate(), { capture: true, signal });
    lsPinch(
      {
        element: this.element,
        scroller: this.scroller,
        zoom: () => this.zoom,
        started: () => this.events.emit('pinchStarted'),
        ended: (zoom, from, to) => {
          this.setZoom(zoom, from, to);
          this.events.emit('pinched', this.zoom);
        },
      },
      signal,
    );
  }

  private sizesOf(sheet: GridSheet): Sizes {
    return new Sizes(sheet, this.scene.typesetter, () => this.book.filter(sheet.index)?.hidden ?? []);
  }

  /** From the view's top left corner, in device pixels. */
  private local({ x, y }: Point): Point {
    const { left, top } = this.element.getBoundingClientRect();
    return { x: (x - left) * this.scene.density, y: (y - top) * this.scene.density };
  }

  private follow({ edits }: Change): void {
    const { sheet } = this.scene;
    if (sheet !== this.book.active) {
      this.showActiveSheet();
      return;
    }
    const own = edits.filter((edit) => edit.sheet === sheet.index);
    const cells = own.flatMap((edit) => (edit.kind === 'cells' ? edit.cells : []));
    const moved = own.some(({ kind }) => kind === 'lines');
    const isRearranged = moved || own.some(({ kind }) => kind === 'settings');
    if (isRearranged) this.sizes.refresh(moved);
    const resized = !moved && this.sizes.refit(new Set(cells.map(({ r }) => r)));
    if (isRearranged || resized) this.layOut();
    // Whole rows: a text may run on into the neighbours, or be stopped by one.
    else for (const { r, c } of cells) this.invalidateRows(extentAt(sheet, r, c).row);
  }

  private invalidateRows(rows: [number, number]): void {
    const [from, to] = this.scene.y.spanOf(rows);
    const reach = BORDER_REACH * this.scene.density;
    for (const pane of this.panes.all) if (!pane.isHeader) pane.invalidate([from - reach, to + reach]);
    this.paintSoon();
  }

  private refresh(): void {
    this.sizes.refresh();
    this.layOut();
  }

  /** A font has arrived, in which texts have other widths. */
  private remeasure(): void {
    this.scene.typesetter = new Typesetter(canvasMeasure());
    this.sizes = this.sizesOf(this.scene.sheet);
    this.layOut();
    this.scrollTo(this.scene.x.scroll, this.scene.y.scroll);
  }

  private resize(): void {
    const { x, y } = this.scene;
    const density = Math.min(window.devicePixelRatio || 1, MOST_DENSITY);
    const { clientWidth, clientHeight } = this.scroller;
    const keyboard = Number.parseFloat(document.documentElement.style.getPropertyValue('--kb')) || 0;
    const below = window.innerHeight - this.element.getBoundingClientRect().top - clientHeight;
    const covered = keyboard && clamp(keyboard - below, 0, clientHeight);
    const [width, height] = [clientWidth * density, (clientHeight - covered) * density];
    if (width === x.length && height === y.length && density === this.scene.density) return;
    [x.length, y.length, this.scene.density] = [width, height, density];
    setBox(this.footer, 1, { width: clientWidth, 'padding-bottom': covered });
    this.layOut();
  }

  /** Everything anew, from the lines' sizes. */
  private layOut(): void {
    this.arrange();
    this.invalidate();
    if (this.selection) this.marks.show(this.scene.sheet, this.selection);
  }

  /** Sizes the elements to the lines. The tiles keep their pictures. */
  private arrange(): void {
    const { scene } = this;
    const { sheet, x, y, zoom, density } = scene;
    const head = headerSizes(sheet.row, zoom);
    const frozen = frozenCounts(sheet.frozen);
    const scale = zoom * density;
    scene.filters = filtersOf(this.book, sheet);
    Object.assign(x, {
      lines: this.sizes.columns,
      scale,
      head: Math.round(head.width * density),
      wanted: frozen.c,
    });
    Object.assign(y, {
      lines: this.sizes.rows,
      scale,
      head: Math.round(head.height * density),
      wanted: frozen.r,
    });
    const slid = this.slideAxes();
    this.panes.arrange(scene);
    if (slid) this.writeScroll();
    for (const overlay of this.overlays) overlay.place();
    this.events.emit('laidOut');
  }

  /** Both axes slide their windows, also when the first has moved already. Answers whether one did. */
  private slideAxes(): boolean {
    const { x, y } = this.scene;
    const moved = x.slide();
    return y.slide() || moved;
  }

  private fitThrough(row: number): void {
    const grown = this.sizes.fitThrough(row);
    if (grown === null) return;
    this.arrange();
    for (const pane of this.panes.all)
      if (pane.down !== 'head') pane.invalidate([this.scene.y.edge(grown), Infinity]);
    this.paintSoon();
  }

  private fitToScreen(): void {
    const { y, density } = this.scene;
    this.fitThrough(y.lineAt(y.scroll + y.length + FITTED_AHEAD * density));
  }

  private readScroll(): void {
    const { x, y, density } = this.scene;
    // Safari scrolls beyond the ends, and springs back.
    x.scroll = x.origin + Math.max(0, this.scroller.scrollLeft) * density;
    y.scroll = y.origin + Math.max(0, this.scroller.scrollTop) * density;
  }

  private writeScroll(): void {
    const { x, y, density } = this.scene;
    // Some browsers scroll by whole CSS pixels only.
    this.scroller.scrollTo(
      Math.round((x.scroll - x.origin) / density),
      Math.round((y.scroll - y.origin) / density),
    );
    this.readScroll();
  }

  private scrollTo(left: number, top: number): void {
    const { x, y } = this.scene;
    [x.scroll, y.scroll] = [Math.max(0, left), Math.max(0, top)];
    this.fitToScreen();
    if (this.slideAxes()) this.arrange();
    [x.scroll, y.scroll] = [Math.max(0, left), Math.max(0, top)];
    this.writeScroll();
    this.paintSoon();
  }

  private scrolled(): void {
    const { x, y } = this.scene;
    this.readScroll();
    if (this.slideAxes()) {
      this.layOut();
      this.writeScroll();
    }
    const isPaintedAhead = (axis: Axis, d: 'x' | 'y') =>
      Math.abs(axis.scroll - this.paintedAt[d]) < (AHEAD[d] / 2) * this.scene.density;
    if (!isPaintedAhead(x, 'x') || !isPaintedAhead(y, 'y')) this.paintSoon();
    this.marks.hideCovered();
    this.events.emit('scrolled');
  }

  private invalidate(): void {
    for (const pane of this.panes.all) pane.invalidate();
    this.paintSoon();
  }

  private paintSoon(): void {
    if (!this.life.signal.aborted) this.frame ||= requestAnimationFrame(() => this.paint());
  }

  private paint(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    if (this.scene.x.length === 0) return;
    this.readScroll();
    this.fitToScreen();
    this.marks.hideCovered();
    this.paintedAt = { x: this.scene.x.scroll, y: this.scene.y.scroll };
    if (this.panes.update(this.scene)) this.paintSoon();
  }
}
