// A panel's priced lines as Orvel's automatic sizing sees them.

import { type Fields, textOf } from '../../../kit/json-values.ts';
import type { Dimensions } from '../../base/record.ts';
import { int, num, yes } from '../../base/values.ts';
import { currentOf, recordOf } from './fields.ts';
import type { ActualBox, SizingItem } from './view-model.ts';

/**
 * Beginnings of names in lower case, because they are compared with a trimmed and lowered name.
 */
const ENCLOSURE_NAMES = [
  'wall mounted enclosure',
  'free standing enclosure',
  'locally manufactured panels',
  'smdb standard enclosures',
  'final branch enclosure',
  'zantor fixed',
];

/**
 * The accessories are ruled out first, since their `enclosure` flag could otherwise let them
 * through. A known name is enough even for a line with a parent, but the flag alone counts only
 * without one.
 */
function isEnclosureLine(line: Fields): boolean {
  const name = textOf(line.name).trim().toLowerCase();
  if (name.startsWith('free standing panel accessories')) return false;
  return (
    ENCLOSURE_NAMES.some((start) => name.startsWith(start)) || (yes(line.enclosure) && !int(line.parent))
  );
}

/** Each length from the first of the sizes that has it, else from the line itself. */
function firstSize(line: Fields, ...sizes: Fields[]): Dimensions {
  // Each length is looked up on its own, and only null or undefined passes to the next source; a 0
  // ends the search. With a size of w 100, a base of w 90 and h 200 and a line depth of 60, the
  // result is 100×200×60.
  const length = (key: string, own: unknown) =>
    Math.round(num(sizes.find((size) => size[key] != null)?.[key] ?? own));
  return { w: length('w', line.width), h: length('h', line.height), d: length('d', line.depth) };
}

/**
 * `base` skips the size in use and so shows the length before any override.
 */
function sizeOf(line: Fields) {
  const size = recordOf(line.size);
  const base = recordOf(size.base);
  return { ...firstSize(line, size, base), base: firstSize(line, base), src: textOf(size.source) || 'base' };
}

/** The lines that the automatic sizing did not add itself. */
export function panelItems(lines: readonly Fields[]): SizingItem[] {
  // A missing quantity counts as 1, a negative one as 0, and an explicit 0 stays 0.
  return lines
    .filter((line) => !yes(line.auto))
    .map((line) => ({
      line_id: int(line.line_id),
      def_id: int(line.def_id),
      tag: textOf(line.designation) || textOf(line.tag),
      name: textOf(line.name),
      fn: textOf(line.function) || textOf(line.function_name),
      desc: textOf(line.description),
      qty: Math.max(0, int(line.qty ?? 1)),
      a: currentOf(line.dcurrent),
      poles: int(line.dpoles),
      btype: textOf(line.btype).trim(),
      dtype: textOf(line.dtype),
      ...sizeOf(line),
      parent: int(line.parent),
      enclosure: isEnclosureLine(line),
      section: int(line.section),
      role: '',
    }));
}

/**
 * Takes the raw lines, including the automatic ones that `panelItems` drops, because the enclosure
 * may be one of them. Null when no enclosure line stands without a parent.
 */
export function actualBox(lines: readonly Fields[]): ActualBox | null {
  const enclosures = lines.filter((line) => !int(line.parent) && isEnclosureLine(line));
  // An automatic enclosure wins over one entered earlier in the list. `count` tells how many lines
  // there are, not the sum of their quantities.
  const line = enclosures.find(({ auto }) => yes(auto)) ?? enclosures[0];
  if (!line) return null;
  const { w, h, d } = sizeOf(line);
  return { w, h, d, name: textOf(line.name), def_id: int(line.def_id), count: enclosures.length };
}

/**
 * Both the name and the type are matched with their exact capitals.
 */
export const needsCT = ({ name, dtype }: SizingItem) => name === 'Metering' && /Analog|Digital/.test(dtype);

/** It takes room in a line-up or on an MCC's face. */
export const takesRoom = ({ name, enclosure }: SizingItem) => !enclosure && name !== 'Power Connections';
