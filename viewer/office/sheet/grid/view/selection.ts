// Shows the selection: its tint and outline, the active cell, and the handles that change it.
import type { GridSheet, Range } from '../../../../codoc/grid.ts';
import { extentAt } from '../../model/merges.ts';
import type { Outline, Pin, Stop } from './overlays.ts';
import { element } from './panes.ts';

export interface Selection {
  /** At least one. The last is the one that is being changed, and has the handles. */
  ranges: Range[];
  /** The cell that typing goes to. */
  active: { r: number; c: number };
}

/** "start" and "end" are a finger's, at two corners; "fill" is the mouse's small square. */
export type Handle = 'start' | 'end' | 'fill';
const HANDLES: Handle[] = ['start', 'end', 'fill'];

interface Overlays {
  outline(className: string): Outline;
  pin(): Pin;
}

export class SelectionMarks {
  private readonly tints: Outline[] = [];
  private readonly frame: Outline;
  private readonly activeCell: Outline;
  private readonly pins: Pin[];

  constructor(private readonly overlays: Overlays) {
    this.frame = overlays.outline('cells-selection');
    this.activeCell = overlays.outline('cells-active');
    this.pins = HANDLES.map((handle) => {
      const pin = overlays.pin();
      element('cells-handle', pin.element).dataset.handle = handle;
      return pin;
    });
    this.showHandles([]);
  }

  show(sheet: GridSheet, { ranges, active }: Selection): void {
    const cell = extentAt(sheet, active.r, active.c);
    while (this.tints.length < ranges.length) this.tints.push(this.overlays.outline('cells-tint'));
    for (const tint of this.tints.splice(ranges.length)) tint.remove();
    for (const [i, range] of ranges.entries()) this.tints[i].show(range, cell);
    const last = ranges[ranges.length - 1];
    this.frame.show(ranges.length === 1 ? last : null);
    this.activeCell.show(ranges.length > 1 ? cell : null);

    // Whole rows and columns have their corners far away: their handles stand in the middle of the screen.
    const stop = ([first, final]: [number, number], count: number, end: boolean): Stop =>
      first === 0 && final >= count - 1 ? 'middle' : { line: end ? final : first, end };
    for (const [i, pin] of this.pins.entries())
      pin.moveToStops(stop(last.column, sheet.column, i > 0), stop(last.row, sheet.row, i > 0));
    this.hideCovered();
  }

  showHandles(handles: readonly Handle[]): void {
    for (const [i, pin] of this.pins.entries()) pin.element.hidden = !handles.includes(HANDLES[i]);
  }

  hideCovered(): void {
    for (const pin of this.pins) pin.element.classList.toggle('covered', pin.isCovered);
  }
}
