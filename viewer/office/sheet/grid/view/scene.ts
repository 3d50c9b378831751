// What the painters are given: the sheet, and where its lines lie.
import type { GridSheet, ListFilter, Range } from '../../../../codoc/grid.ts';
import type { Axis, Span } from './axis.ts';
import type { Typesetter } from './text.ts';

export interface Scene {
  sheet: GridSheet;
  x: Axis;
  y: Axis;
  /** Device pixels for a CSS pixel. */
  density: number;
  zoom: number;
  gridlines: boolean;
  filters: readonly ListFilter[];
  selected: readonly Range[];
  typesetter: Typesetter;
}

/** A part of the sheet, in device pixels. */
export interface Area {
  x: Span;
  y: Span;
}

/** The sheet is paper: its colours are the same in the dark. */
export const COLOURS = {
  paper: '#ffffff',
  gridline: '#dfe3e0',
  head: '#f1f3f0',
  headLine: '#c6cdc8',
  headText: '#46524d',
  headChosen: '#d9efe0',
  headChosenText: '#175f35',
  chosen: '#1b7440',
  note: '#d93025',
};

/** The thickness of a gridline: whole device pixels. */
export const hairline = ({ density, zoom }: Scene): number =>
  Math.max(1, Math.round(density * Math.min(zoom, 1) * 0.75));

export const areaOfRange = ({ x, y }: Scene, { row, column }: Range): Area => ({
  x: x.spanOf(column),
  y: y.spanOf(row),
});
