// The record of one marking layer, and what can be told from it. The layer's tools, its painting and its commands are
// functions of it.
import type { Failure } from '../../kit/failure.ts';
import type { Point } from '../../kit/geometry.ts';
import type { Toast } from '../../kit/toast.ts';
import type { PageWord } from '../../marks/printed-words.ts';
import { isDrawn } from '../../marks/visibility.ts';
import type { PictureViewer } from '../picture/viewer.ts';
import type { PagePicture } from '../record.ts';
import type { ControlsHost, MarkingTool } from './controls.ts';
import type { NumberedMark } from './geometry.ts';
import type { createMarkStore } from './store.ts';

/** A page of the submittal with its picture. */
export interface MarkedPage {
  pp: number;
  picture: PagePicture;
}

export interface MarkingHost extends ControlsHost {
  V: Pick<PictureViewer, 'draw' | 'scale' | 'busy' | 'markLayer' | 'keepClear'>;
  toast: Toast;
  errOf(answer: Failure | null, fallback: string): string;
  /** Elements in the drawing's pane, for the bar and for the time of the last read. */
  bar: HTMLElement;
  stamp: HTMLElement;
  /** From the configuration: whether marks are offered at all, and who the user is. */
  offered: boolean;
  eid: number;
  me: string;
  /** The page whose marks are drawn and made; null while the viewer shows none, or another. */
  page(): MarkedPage | null;
  /** The screen's own reason, in English, why nothing can be marked now; '' for none. */
  refusal?(): string;
  /** The drawing is out of sight, so nothing is read. */
  hidden?(): boolean;
  /** With it the Renumber tool is offered, and renumber marks show their change. Points are picture px. */
  renumber?: { wordAt(point: Point): PageWord | null; ask(word: PageWord): void };
  /** Something changed that `mvBtn`, `mkBtn`, `on` or the page's marks tell. */
  onChange(): void;
  /** Whether changes wait to be sent. */
  onUnsent(any: boolean): void;
}

/** The finger that is drawing: where it went down, where it is, and the points of a line. */
export interface Stroke {
  tool: MarkingTool;
  page: MarkedPage;
  a: Point;
  b: Point;
  points: Point[];
  /** The printed number that is to change. */
  word: PageWord | null;
}

export interface Layer {
  host: MarkingHost;
  store: ReturnType<typeof createMarkStore>;
  /** The screen shows renumber marks with their change. */
  labelled: boolean;
  /** Marking is switched on. */
  on: boolean;
  tool: MarkingTool;
  color: string;
  stroke: Stroke | null;
  /** The pending animation frame that draws the stroke; 0 for none. */
  frame: number;
  /** Groups over the picture: the marks, and above them the stroke. */
  saved: SVGGElement;
  live: SVGGElement;
  /** What is painted and what the host was last told: reads come every few seconds and mostly change neither. */
  painted: string;
  told: string;
  /** The user has been told that a save failed while the bar was away. */
  warned: boolean;
}

/** So many screen px in picture px. */
export const px = ({ host }: Layer, screen: number): number => screen / Math.max(0.05, host.V.scale());

export const aidOf = ({ picture }: MarkedPage): number => picture.archiver_id ?? 0;

/** The page, if marks can stand on it. */
export function markable({ host, store: { MK } }: Layer): MarkedPage | null {
  const page = host.page();
  return page && !page.picture.rot && MK.aid && aidOf(page) === MK.aid ? page : null;
}

/** Why marking is not available, in English; '' when it is. */
export function mkWhy(layer: Layer): string {
  const { host, store } = layer;
  if (!host.offered || store.MK.off) return 'Marking up is not available on this server yet.';
  const refusal = host.refusal?.();
  if (refusal) return refusal;
  if (host.page()?.picture.rot) return 'This page is turned in the PDF — mark it up in the submittal itself.';
  return markable(layer) ? '' : 'The submittal page is not open yet.';
}

/** The page's marks that are drawn. Hidden ones keep their numbers. */
export function shownOn({ store, on }: Layer, { pp }: MarkedPage): NumberedMark[] {
  return store
    .mkAll()
    .filter((mark) => mark.page === pp)
    .map((mark, i) => ({ mark, number: i + 1 }))
    .filter(({ mark }) => isDrawn(store.mkIsMine(mark), on));
}
