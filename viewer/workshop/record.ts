// The records that both workshop screens, Install and Wire, get from the app.
import type { SourceBlock } from '../wsrc/record.ts';

/** How far a panel is: installed items or done wires. */
export interface PanelCounts {
  /** The panel's location key; absent where the answer is about the panel that was asked for. */
  loc?: string;
  done: number;
  total: number;
  pct?: number;
}

/** One panel of the project. */
export interface PanelEntry extends PanelCounts {
  loc: string;
  name?: string;
  complete?: boolean;
  /** The panel's 3D export; 0 or absent = none. */
  export_id?: number;
  /** The 3D is a simplified one, so its distances are approximate. */
  approx?: boolean;
}

export interface PanelsAnswer {
  /** Counts the changes in the project's wires; Install does not read it. */
  rev?: number;
  panels?: PanelEntry[];
  /** Groups of identical panels, by location. */
  copies?: string[][];
  submittal?: { archiver_id?: number };
  src?: SourceBlock | null;
}

/** What an item and a wire have in common. Short keys: thousands of rows travel. */
export interface DoneRow {
  k: string;
  /** Installed, or wired. */
  d?: 0 | 1;
  /** By whom (name, employee id) and when (the site's local time). */
  by?: string;
  be?: number;
  at?: string;
  /** 1 while the app keeps the tap in its offline queue. */
  pend?: 0 | 1;
  /** The same text for the same item or wire on identical panels. */
  sg?: string;
}

/** The request that marks one item or wire done, or takes that back. */
export interface DoneTap {
  k: string;
  done: 0 | 1;
  /** The state that the tap found; the server refuses when its own differs. */
  expect: 0 | 1;
  /** `done_many` only: the other panels that are worked on together. */
  locs?: string[];
}

/** What became of a tap on one of the other panels. */
export interface TwinAnswer<Row> {
  loc: string;
  ok: boolean;
  row?: Row;
  panel?: PanelCounts;
  /** "no_twin", "not_yours", "changed_meanwhile" or another reason. */
  code?: string;
}

export interface DoneAnswer<Row> {
  /** The row as the server has it now; a refusal may carry it too. */
  row?: Row;
  panel?: PanelCounts;
  rev?: number;
  /** No network: the app keeps the tap and sends it later. `n` taps wait there now. */
  queued?: boolean;
  n?: number;
  items?: TwinAnswer<Row>[];
}

/** A word of a page: its text, its box in 1/10000 of the page from the top-left, and the index of its style. */
export type PageWord = [text: string, x: number, y: number, w: number, h: number, style?: number];

/** One page of a submittal as a picture on the phone. */
export interface PagePicture {
  url: string;
  /** The picture's size in px. */
  w: number;
  h: number;
  words?: PageWord[];
  /** The submittal that the page belongs to. */
  archiver_id?: number;
  /** The crop box in PDF points: its size as the page is shown, so after any turn, and its lower-left corner. */
  pw?: number;
  ph?: number;
  ox?: number;
  oy?: number;
  /** Anything but 0: the page is turned in the PDF. */
  rot?: number;
  /** Install only: the tag looked for, and its boxes [x, y, w, h] in 1/10000 of the page, the biggest print first. */
  tag?: string;
  hits?: number[][];
  /** Install only: text styles, each ending in "|" and its print size. */
  styles?: string[];
  /** Wire only: how many pages the submittal has. */
  pages?: number;
}

/** Where a workshop note is written. */
export interface NotePlace {
  loc: string;
  /** The panel's name. */
  panel: string;
  /** The item or wire, and its name on the screen; both empty for a note on the whole panel. */
  k: string;
  tag: string;
  /** Submittal and page; 0 = none. */
  aid: number;
  pp: number;
  /** The point in 1/10000 of the page; −1 = none. */
  px: number;
  py: number;
}
