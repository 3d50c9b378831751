// What Install one by one gets from the app at its start, and every action that it sends.
import type { InitConfig } from '../bridge/contract.ts';
import type { WorkshopActions } from '../workshop/actions.ts';
import type { DoneAnswer, DoneTap, NotePlace, PanelCounts } from '../workshop/record.ts';
import type { InstallRow, InstallSurface, ItemDetail, Plates, WorkshopNote } from './record.ts';

export interface InstallConfig extends InitConfig {
  /** Follows the screen's name in the page title. */
  title?: string;
  /** The user's name as the server writes it into `by`, and employee id. */
  me?: string;
  eid?: number;
  /** May mark items Installed and take that back. */
  tech?: boolean;
  /** May act on other people's work: Undo, plate sizes, notes. */
  view?: boolean;
  /** Taps that wait in the app's offline queue. */
  pending?: number;
  projectId?: string | number;
  /** The panel and the item to open first. */
  loc?: string;
  k?: string;
  /** The drawing offers the marking tools. */
  markup?: boolean;
  /** The app has a Notes screen. */
  wsn?: boolean;
  /** For the source strip. */
  client?: boolean;
}

export interface ItemsAnswer {
  rev?: number;
  /** To a poll: the changes cannot be told, read everything again. */
  full?: boolean;
  export_id?: number;
  approx?: boolean;
  /** The user's name as the server shows it. */
  me_bn?: string;
  panel?: PanelCounts;
  surfaces?: InstallSurface[];
  /** Absent: the server keeps no plate sizes. */
  plates?: Plates;
  /** All rows, or those changed since the revision asked. */
  rows?: InstallRow[];
}

export interface InstallActions extends WorkshopActions {
  items: { ask: { loc: string; since?: number; bg?: 1 }; answer: ItemsAnswer };
  item: { ask: { k: string }; answer: ItemDetail };
  done: { ask: DoneTap; answer: DoneAnswer<InstallRow> };
  done_many: { ask: DoneTap; answer: DoneAnswer<InstallRow> };
  plate: { ask: { loc: string; sf: string; h: number; w: number }; answer: { plates?: Plates } };
  /** Opens a part's datasheet in the app. */
  catalogue: {
    ask: { export_id: number; node: string; pn: string };
    answer: { none?: boolean; busy?: boolean };
  };
  note: {
    /** `cguid` names the note, so that the server stores a repeated request once. */
    ask: Pick<NotePlace, 'k' | 'aid' | 'pp' | 'px' | 'py'> & { text: string; issue: 0 | 1; cguid: string };
    answer: { note?: WorkshopNote; notes?: number };
  };
  note_delete: { ask: { id: number | string }; answer: object };
  /** Opens a note's file full size. */
  wsn_file: { ask: { id: number | string }; answer: object };
  /** The panel's 3D model, at an address of the app's own origin. */
  glb: { ask: { export_id: number }; answer: { url?: string; sha?: string; detail?: string } };
}

/** What the app tells the screen by itself, through `__varoPush`. */
export interface InstallPushes {
  /** Something changed in the project, or the offline queue sent a tap. */
  live: object;
  pending: { n?: number };
  /** A tap that waited offline was refused. */
  conflict: { msg?: string };
}
