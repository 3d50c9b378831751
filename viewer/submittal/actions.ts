// Every action that the Submittal sends to the app, with its request and its answer.
import type { MarkActions } from '../marks/actions.ts';
import type { TeamMark } from '../marks/record.ts';
import type { WirePathEntry, WireRow } from '../wires/record.ts';

/** A file the customer sends along with a decline. */
export interface AttachedFile {
  id: string | number;
  name: string;
  /** Bytes. */
  size: number;
}

/** The pictures of the marked pages travel as file0, file1 … in page order. */
export type PictureSlot = `file${number}`;

/** One picture of a marked page: its byte slot, file name and page number. */
export interface PagePicture {
  slot: PictureSlot;
  name: string;
  page: number;
}

export interface PagePictureMeta {
  name: string;
  page_count: 1;
  markups: unknown[];
  drawn_on_archiver_id: number;
}

type Nothing = Record<string, never>;

/** Every action the Submittal sends to the app, with its request and the answer fields it reads. */
export interface SubmittalActions extends MarkActions {
  approve: { ask: { reason: '' }; answer: Nothing };
  decline: {
    ask: {
      reason: string;
      note: string;
      marks: TeamMark[];
      ccr_marks: TeamMark[];
      doc_name: string;
      file_name: string;
      /** Ids joined by ",". */
      attach_ids: string;
    };
    answer: Nothing;
    bytes: 'marked_pdf';
  };
  ccr_attach: { ask: Nothing; answer: { files?: AttachedFile[]; error?: string } };
  ccr_attach_remove: { ask: { id: string | number }; answer: Nothing };
  save: { ask: { file_name: string; shared: '1' | '' }; answer: { reload?: boolean }; bytes: 'pdf' };
  rework: {
    ask: {
      text: string;
      scope: 'panel' | 'pages' | 'project';
      /** Labels of the marked pages joined by ",", with the scope "pages" only. */
      pages: string;
      files: PagePicture[];
      meta: PagePictureMeta[];
      revise_first: '1' | '0' | '';
      ws_notes: '1' | '0' | '';
    };
    answer: Nothing;
    bytes: PictureSlot;
  };
  rvcaps: {
    ask: Nothing;
    answer: { ready?: boolean; base_issued?: boolean; label?: string; why?: string; hint?: string };
  };
  wsn_count: { ask: Nothing; answer: { open?: number; unsent?: number; sent_open?: number } };
  reject: {
    ask: { text: string; note: string; marks: number; files: PagePicture[]; meta: PagePictureMeta[] };
    answer: Nothing;
    bytes: PictureSlot;
  };
  share: { ask: { name: string }; answer: Nothing; bytes: 'pdf' };
  whatsapp: { ask: { name: string }; answer: Nothing; bytes: 'pdf' };
  open: { ask: { name: string }; answer: Nothing; bytes: 'pdf' };
  minimize: { ask: { page: number; marks: number }; answer: Nothing };
  info: { ask: Nothing; answer: Nothing };
  openUrl: { ask: { url: string }; answer: Nothing };
  page_stats: {
    ask: { project_id: number; archiver_id: number; pp?: number; since_rev?: number };
    answer: PageStats;
  };
  wpaths: { ask: { pp: number }; answer: { paths?: WirePathEntry[] } };
  open_wiring: { ask: { loc: string; k: string }; answer: Nothing };
}

/** Wiring progress: of the whole submittal, of one page, or what changed since a revision. */
export interface PageStats {
  /** 1 when this submittal is the one the wire list was made for. */
  same?: 0 | 1;
  sub?: { name: string; archiver_id: number };
  rev?: number;
  total?: number;
  done?: number;
  pages?: { pp: number; total: number; done: number; pg: string }[];
  rows?: WireRow[];
  panels?: Record<string, string>;
  unchanged?: boolean | 1;
  changed?: { pp: number; k: string; d: 0 | 1; by?: string; be?: number; at?: string }[];
}
