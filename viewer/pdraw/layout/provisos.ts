// What a drawing leaves out or guesses, whatever layout made it: the notes that say so.
import type { LayoutNote, LayoutResult } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import { int } from '../base/values.ts';
import { hasNoSize } from '../model/sizes.ts';
import { note } from './placement.ts';

/** Only these layouts draw every enclosure that the panel prices. */
const drawsAllBoxes = ({ sections, twin, v3d }: LayoutResult) =>
  sections || twin || (v3d && ('bays' in v3d || 'boxes' in v3d));

function otherBoxes({ enclosures }: PanelModel, result: LayoutResult): LayoutNote[] {
  // An enclosure with quantity 0 still counts as one, so quantities 0 and 2 make 3.
  const count = enclosures.reduce((sum, { qty }) => sum + Math.max(1, int(qty)), 0);
  // Any array in `sections` counts as drawing all boxes, even an empty one. So this has to run
  // before `layout` fills in a missing `sections` with `[]`, or the note would be lost.
  if (count < 2 || drawsAllBoxes(result)) return [];
  return [
    note(
      'mcc_sections',
      `Only the first enclosure is drawn: this panel has ${count}.`,
      `رُسمت الخزانة الأولى فقط: عدد خزائن هذه اللوحة ${count}.`,
    ),
  ];
}

function unknownSizes({ parts }: PanelModel, { views }: LayoutResult, rules: Rules): LayoutNote[] {
  // Without an inside view the set is simply empty, and no part is reported.
  const boxes = new Set(views.inside?.items?.filter(({ sym }) => sym === 'GENERIC_BOX').map(({ pk }) => pk));
  // Both conditions are needed: a part may be drawn as a generic box although its size is known.
  // The tags follow the order of the model's parts.
  const tags = parts.filter((part) => boxes.has(part.key) && hasNoSize(part, rules)).map(({ tag }) => tag);
  if (!tags.length) return [];
  return [
    note(
      'no_size',
      `The size of these parts is not known — each is drawn as a small box: ${tags.join(', ')}`,
      `مقاس هذه القطع غير معروف — رُسمت كل منها كمربع صغير: ${tags.join('، ')}`,
    ),
  ];
}

export const provisos = (model: PanelModel, result: LayoutResult, rules: Rules): LayoutNote[] => [
  ...otherBoxes(model, result),
  ...unknownSizes(model, result, rules),
];
