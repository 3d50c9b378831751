// Lining the selection up by an edge or a centre, and spreading it evenly.
import type { Bounds } from '../../base/layout.ts';
import type { Point } from '../../base/primitive.ts';
import { own, r2 } from '../../base/values.ts';
import { elBounds, lockedNote, lockedSel, moveOne } from '../selection.ts';
import type { Editor } from '../state.ts';
import { editView, freeIds, middleOf, unionOf } from './elements.ts';

interface Alignment {
  /** 0 for x, 1 for y. */
  axis: 0 | 1;
  /** The coordinate of a box that is lined up, or spread. */
  of(box: Bounds): number;
  spreads?: true;
}

const centreX = (box: Bounds) => middleOf(box)[0];
const centreY = (box: Bounds) => middleOf(box)[1];

const ALIGNMENTS: Record<string, Alignment> = {
  l: { axis: 0, of: (box) => box.x0 },
  c: { axis: 0, of: centreX },
  r: { axis: 0, of: (box) => box.x1 },
  t: { axis: 1, of: (box) => box.y0 },
  m: { axis: 1, of: centreY },
  b: { axis: 1, of: (box) => box.y1 },
  h: { axis: 0, of: centreX, spreads: true },
  v: { axis: 1, of: centreY, spreads: true },
};

/** Where each value goes when they are spaced equally between the lowest and the highest. */
function spread(values: number[]): number[] {
  const order = [...values.keys()].sort((a, b) => values[a] - values[b]);
  const [first, last] = [values[order[0]], values[order[order.length - 1]]];
  const targets: number[] = [];
  for (const [rank, i] of order.entries()) targets[i] = first + (rank * (last - first)) / (order.length - 1);
  return targets;
}

/** The move of each box. None for an unknown mode, or for fewer than two boxes. */
export function alignmentMoves(boxes: Bounds[], mode: string): Point[] {
  const [alignment, whole] = [own(ALIGNMENTS, mode), unionOf(boxes)];
  if (!alignment || !whole || boxes.length < 2) return [];
  const values = boxes.map(alignment.of);
  const targets = alignment.spreads ? spread(values) : values.map(() => alignment.of(whole));
  return values.map((value, i) => {
    const distance = r2(targets[i] - value);
    return alignment.axis ? [0, distance] : [distance, 0];
  });
}

export function alignSel(editor: Editor, mode: string): void {
  lockedNote(editor, lockedSel(editor));
  const ids = freeIds(editor);
  const steps = alignmentMoves(
    ids.flatMap((id) => elBounds(editor, id) ?? []),
    mode,
  );
  editView(editor, 'align', (moves) => {
    for (const [i, step] of steps.entries()) if (step[0] || step[1]) moveOne(editor, moves, ids[i], step);
  });
}
