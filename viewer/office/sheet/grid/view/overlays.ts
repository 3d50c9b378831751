// What lies over the cells as elements: outlines of ranges, and things pinned to a place of the sheet.
import type { LayerBox, Range } from '../../../../codoc/grid.ts';
import { clamp } from '../../../../kit/geometry.ts';
import type { Axis, Band, Span } from './axis.ts';
import { element, type Pane, setBox } from './panes.ts';
import { type Area, areaOfRange, hairline, type Scene } from './scene.ts';

/** So far beyond its pane an outline's edge is out of sight. Device pixels. */
const OUT_OF_SIGHT = 32;

/** A range's part in a pane, from the pane's own corner; null when it has none. */
export function boxIn(scene: Scene, pane: Pane, range: Range): LayerBox | null {
  const whole = areaOfRange(scene, range);
  const within = (axis: Axis, band: Band, [from, to]: Span): Span | null => {
    const [start, end] = axis.extent(band);
    if (from >= end || (from < start && to <= start)) return null;
    const inPane = (at: number) =>
      clamp(at - start, -OUT_OF_SIGHT, end - start + OUT_OF_SIGHT) / scene.density;
    return [inPane(from), inPane(to)];
  };
  const [x, y] = [within(scene.x, pane.across, whole.x), within(scene.y, pane.down, whole.y)];
  if (pane.isHeader || !x || !y) return null;
  return { layer: pane.layer, left: x[0], top: y[0], width: x[1] - x[0], height: y[1] - y[0] };
}

/** A box around a range, styled by its class. It has a part in each pane, so it is cut where frozen lines end. */
export class Outline {
  private readonly parts: [Pane, HTMLElement][];
  private range: Range | null = null;
  private hole: Range | null = null;

  constructor(
    private readonly scene: Scene,
    panes: Pane[],
    className: string,
    private readonly forget: () => void,
  ) {
    this.parts = panes.map((pane) => [pane, element(`cells-outline ${className}`, pane.element)]);
    this.place();
  }

  /** Null hides it. `hole` is left out of it. */
  show(range: Range | null, hole: Range | null = null): void {
    Object.assign(this, { range, hole });
    this.place();
  }

  setColour(colour: string): void {
    for (const [, part] of this.parts) part.style.color = colour;
  }

  remove(): void {
    for (const [, part] of this.parts) part.remove();
    this.forget();
  }

  place(): void {
    for (const [pane, part] of this.parts) {
      const area = this.range && this.areaIn(pane, this.range);
      part.hidden = !area;
      if (!area) continue;
      const [left, top] = [area.x[0], area.y[0]];
      setBox(part, this.scene.density, { left, top, width: area.x[1] - left, height: area.y[1] - top });
      const hole = this.hole && this.areaIn(pane, this.hole);
      part.style.clipPath = hole ? this.without(hole, left, top) : '';
    }
  }

  private without({ x, y }: Area, left: number, top: number): string {
    const corner = (i: number, j: number) =>
      `${(x[i] - left) / this.scene.density}px ${(y[j] - top) / this.scene.density}px`;
    const hole = [corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1), corner(0, 0)];
    return `polygon(evenodd, 0 0, 100% 0, 100% 100%, 0 100%, 0 0, ${hole.join()})`;
  }

  /** From the gridline before the range to the one after it; null when the pane shows none of it. */
  private areaIn(pane: Pane, range: Range): Area | null {
    const whole = areaOfRange(this.scene, range);
    const within = (axis: Axis, band: Band, [from, to]: Span): Span | null => {
      const [start, end] = axis.extent(band);
      if (to <= start || from >= end) return null;
      const inPane = (at: number) => clamp(at - start, -OUT_OF_SIGHT, end - start + OUT_OF_SIGHT);
      // At the pane's own edge the outer half of a frame would be cut off.
      return [
        from === start ? Math.round(this.scene.density) : inPane(from - hairline(this.scene)),
        inPane(to),
      ];
    };
    const [x, y] = [within(this.scene.x, pane.across, whole.x), within(this.scene.y, pane.down, whole.y)];
    return x && y && { x, y };
  }
}

/** A place along an axis: the start or the end of a line, or the middle of the screen. */
export type Stop = { line: number; end?: boolean } | 'middle';

/**
 * A point of the sheet for elements to hang on, above the panes. It moves with its cell, also a frozen one, and never
 * changes its parent: what hangs on it keeps the focus and the finger.
 */
export class Pin {
  readonly element: HTMLElement;
  private readonly frame: HTMLElement;
  private stops: [x: Stop, y: Stop] = ['middle', 'middle'];

  constructor(
    private readonly scene: Scene,
    sheet: HTMLElement,
    private readonly forget: () => void,
  ) {
    this.frame = element('cells-pin-frame', sheet);
    this.element = element('cells-pin', this.frame);
  }

  /** To the top left corner of a cell. */
  moveTo(r: number, c: number): void {
    this.moveToStops({ line: c }, { line: r });
  }

  moveToStops(x: Stop, y: Stop): void {
    this.stops = [x, y];
    this.place();
  }

  /** Whether its place is scrolled under a header or frozen lines. */
  get isCovered(): boolean {
    return [this.scene.x, this.scene.y].some((axis, i) => {
      const stop = this.stops[i];
      if (stop === 'middle' || stop.line < axis.frozen) return false;
      return axis.edge(stop.line + (stop.end ? 1 : 0)) < axis.split + axis.scroll - 1;
    });
  }

  remove(): void {
    this.frame.remove();
    this.forget();
  }

  place(): void {
    this.placeAlong(this.scene.x, this.stops[0], 'left');
    this.placeAlong(this.scene.y, this.stops[1], 'top');
  }

  private placeAlong(axis: Axis, stop: Stop, side: 'left' | 'top'): void {
    const isFixed = stop === 'middle' || stop.line < axis.frozen;
    const offset =
      stop === 'middle'
        ? Math.min(axis.length - axis.head, axis.total) / 2
        : axis.edge(stop.line + (stop.end ? 1 : 0));
    const length = axis.extent('scrolled')[1] - axis.origin;
    const at = axis.head + clamp(isFixed ? offset : offset - axis.origin, 0, length);
    setBox(this.element, this.scene.density, { [`margin-${side}`]: at, [side]: at });
    if (!isFixed) this.element.style[side] = 'auto';
  }
}
