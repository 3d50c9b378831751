// Where the labels of dimensions stand, so that each can be read. Pure.
import { type Box, overlap, partWithin } from '../../kit/geometry.ts';
import { type Label, labelBox, type Spot } from './primitives.ts';

/** A dimension's label in its usual place, its line, and the way on which it makes room: away from the panel. */
export interface Labelled {
  label: Label;
  line: readonly [Spot, Spot];
  outwards: Spot;
}

/** The second row of labels lies at most so far outside the first, and is looked for in such steps; px of the screen. */
const FARTHEST = 44;
const STEP = 2;
/** Labels of a row may share so much of their rims; from others they keep so far apart. px of the screen. */
const RIM = 1;
const GAP = 2;

/** A label's box with some air around it. */
function boxOf(label: Label, k: number, air = 0): Box {
  const { left, top, width, height } = labelBox(label, k);
  return [left - air * k, top - air * k, left + width + air * k, top + height + air * k];
}

const point = ([x, y]: Spot) => ({ x, y });

/**
 * Where each label can be read: none covers another, nor one of `taken`. A label without such a place is missing.
 * `rows` has what stands in one line, the most important first. Where a line has no room for all, they stand in two rows
 * by turns.
 */
export function placeLabels(
  rows: readonly (readonly Labelled[])[],
  k: number,
  taken: readonly Label[] = [],
): Map<Label, Label> {
  const placed = new Map<Label, Label>();
  const boxes = taken.map((label) => boxOf(label, k));
  const lines = rows.flat().map(({ line }) => line);

  /** As many of a row as there is room for when the second row lies so far outside. */
  function inRows(row: readonly Labelled[], out: number): [Label, Label][] {
    const own = [...boxes];
    return row.flatMap(({ label, line, outwards }): [Label, Label][] => {
      const isFree = (box: Box) => !own.some((other) => overlap(box, other));
      let place = label;
      if (!isFree(boxOf(label, k, -RIM))) {
        place = { ...label, x: label.x + outwards[0] * out, y: label.y + outwards[1] * out };
        const box = boxOf(place, k, GAP);
        // On another line it would be read as that one's size.
        const misleads = lines.some(
          (other) => other !== line && partWithin(point(other[0]), point(other[1]), box),
        );
        if (out === 0 || misleads || !isFree(box)) return [];
      }
      own.push(boxOf(place, k));
      return [[label, place]];
    });
  }

  for (const row of rows) {
    let best = inRows(row, 0);
    for (let out = STEP; best.length < row.length && out <= FARTHEST; out += STEP) {
      const found = inRows(row, out * k);
      if (found.length > best.length) best = found;
    }
    for (const [label, place] of best) {
      placed.set(label, place);
      boxes.push(boxOf(place, k));
    }
  }
  return placed;
}
