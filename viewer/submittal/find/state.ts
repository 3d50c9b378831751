import type { Rect } from './places.ts';

/** A place of the document where a term was found. */
export interface Hit {
  /** From 1. */
  page: number;
  rects: Rect[];
}

interface FindState {
  /** The find bar is shown. */
  open: boolean;
  /** The query the hits belong to, as typed; '' for no search. */
  q: string;
  /** Number of the running search; an older one stops at its next page. */
  seq: number;
  /** In the order they were found. */
  hits: Hit[];
  /** The hits of a page, as indexes of `hits`. */
  byPage: Map<number, number[]>;
  /** Index of the current hit, −1 for none. */
  cur: number;
  /** A search runs, and has read so many pages. */
  scanning: boolean;
  scanned: number;
  /** The search that follows a change of the field. */
  timer: ReturnType<typeof setTimeout> | undefined;
  /** Framed: the app asked for these hits, which get big red frames and are zoomed onto. */
  red: boolean;
  /** Only whole words count. */
  whole: boolean;
  /** The page where the search starts, from 0. */
  from: number;
  /** Several terms, each framed on the first page that holds it; else null. */
  terms: string[] | null;
}

/** The state of find in the document. */
export const F: FindState = {
  open: false,
  q: '',
  seq: 0,
  hits: [],
  byPage: new Map(),
  cur: -1,
  scanning: false,
  scanned: 0,
  timer: undefined,
  red: false,
  whole: false,
  from: 0,
  terms: null,
};
