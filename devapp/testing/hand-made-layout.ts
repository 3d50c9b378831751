// Small layouts and moves documents written by hand, for tests of what works on any layout.
import type { LayoutResult, LayoutView, Placement } from '../../viewer/pdraw/base/layout.ts';
import { mkPl } from '../../viewer/pdraw/layout/placement.ts';
import { emptyDocument, type MovesDocument } from '../../viewer/pdraw/moves/document.ts';
import { frozen } from './layout-checks.ts';

type Box = [x: number, y: number, w: number, h: number];

/** A placement whose stable key is `key` and whose pid is "in:" and that. */
export function box(key: string, at: Box, fields: Partial<Placement> = {}): Placement {
  return mkPl(`in:${key}`, 'BOX', ...at, { skey: key, ...fields });
}

/** 800 × 277 mm with its bounds, so two model millimetres go to one of paper. */
function view(name: string, items: Placement[]): LayoutView {
  return { name, w: 800, h: 277, bounds: { x0: 0, y0: 0, x1: 800, y1: 277 }, items, extra: [] };
}

export interface LayoutParts {
  front?: Placement[];
  /** The ready placements of parts that were left out. */
  undrawn?: Placement[];
  /** Fields of both views. */
  views?: Partial<LayoutView>;
  sections?: LayoutResult['sections'];
}

/** Frozen throughout: whoever changes it throws. */
export function layoutOf(
  inside: Placement[],
  { front = [], undrawn = [], views, sections }: LayoutParts = {},
) {
  const notDrawn = undrawn.map((pl) =>
    Object.defineProperty({ pid: pl.pid, tag: '', text: '', why: 'height' as const }, 'pl', {
      value: frozen(pl),
    }),
  );
  return frozen<LayoutResult>({
    views: { inside: { ...view('inside', inside), ...views }, front: { ...view('front', front), ...views } },
    notDrawn,
    notes: [],
    size: { w: 800, h: 277, d: 200 },
    sections,
  });
}

/** A version 2 document with these fields, which may hold what no editor would write. */
export function movesOf(fields: object = {}): MovesDocument {
  return { ...emptyDocument(), ...fields };
}

export function frozenMoves(fields: object): MovesDocument {
  return frozen(movesOf(fields));
}
