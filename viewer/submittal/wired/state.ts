// The state of the Wired layer.
import type { LabelStack, WireRow } from '../../wires/record.ts';
import type { PagePaths } from '../../wires/tap.ts';
import type { PageStats } from '../actions.ts';

/** A wire was done, or opened again. */
export type WireChange = NonNullable<PageStats['changed']>[number];

/** What is known of the wires of one page. Kept while the screen lives, also when the document is loaded anew. */
export interface WiredPage {
  /** None until they are read. */
  rows: WireRow[] | null;
  byK: Map<string, WireRow>;
  /** What polls told while the rows were on their way; the rows may be older than that. */
  missed: WireChange[];
  paths: PagePaths;
  /** The lines were read; else only the counts are right. */
  pathsOk: boolean;
  /** Names of the panels by their location. */
  panels: Record<string, string>;
  /** What can be tapped besides lines, made at the first tap. */
  stk: LabelStack[] | null;
}

/** The state of the Wired layer. */
interface WiredState {
  /** The layer is on. */
  on: boolean;
  /** Wires that are not done yet are drawn too. */
  faint: boolean;
  /** The last summary of the whole submittal. */
  sum: PageStats | null;
  /** This is the submittal that the wire list was made for; null until that is known. */
  same: boolean | null;
  /** The revision of the wiring that the screen has seen. */
  rev: number;
  pg: Map<number, WiredPage>;
  /** Why the summary could not be read. */
  err: string;
  /** The summary is being read. */
  loading: boolean;
  /** The page last seen as the current one; 0 when pages were built anew. */
  lastP: number;
  /** The wires whose card is open, and their page. */
  card: { page: WiredPage; keys: string[] } | null;
}

export const WS: WiredState = {
  on: false,
  faint: false,
  sum: null,
  same: null,
  rev: 0,
  pg: new Map(),
  err: '',
  loading: false,
  lastP: 0,
  card: null,
};

/** Whether a wire is drawn, and so can be tapped. */
export const isDrawn = (row: WireRow): boolean => WS.faint || row.d === 1;

/** How many wires a page holds, by the summary; none for a page without wires. */
export const countsOf = (n: number) => WS.sum?.pages?.find(({ pp, total }) => pp === n && total > 0);
