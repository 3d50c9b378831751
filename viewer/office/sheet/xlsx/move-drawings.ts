// Moves what floats over a worksheet's cells: pictures, charts, controls and the boxes of notes.
import type { Direction, Shift } from './shift.ts';
import { attr, child, type Element, setText } from './xml.ts';

const MARKERS = [
  ['r', 'row', 'rowOff'],
  ['c', 'col', 'colOff'],
] as const;

const numberIn = (element: Element | undefined) => Number(element?.textContent) || 0;

/** A picture on deleted lines keeps its size and stays: the grid does not show it, so nobody meant to delete it. */
function moveAnchor(anchor: Element, shift: Shift): boolean {
  const [from, to] = [child(anchor, 'from'), child(anchor, 'to')];
  const way = attr(anchor, 'editAs');
  let changed = false;
  const set = (element: Element | undefined, value: number) => {
    if (!element || numberIn(element) === value) return;
    setText(element, String(value));
    changed = true;
  };
  for (const [d, line, offset] of way === 'absolute' ? [] : MARKERS) {
    const [first, last] = [numberIn(child(from, line)), numberIn(child(to, line))];
    const newFirst = shift.nearest(d, first);
    // One that ends at the very edge of a line does not reach into it.
    const edge = Number(numberIn(child(to, offset)) === 0 && last > first);
    const lastStays = shift.line(d, last - edge) !== null;
    const newLast = shift.nearest(d, last - edge) + (lastStays ? edge : 0);
    const keepsSize = way === 'oneCell' || !to || (!lastStays && newLast <= newFirst);
    set(child(from, line), newFirst);
    set(child(to, line), keepsSize ? last + newFirst - first : newLast);
    if (keepsSize) continue;
    if (shift.line(d, first) === null) set(child(from, offset), 0);
    if (!lastStays) set(child(to, offset), 0);
  }
  return changed;
}

/** Of a drawing part, or of a worksheet's controls. Answers whether one moved. */
export function moveAnchors(element: Element, shift: Shift): boolean {
  if (/anchor$/i.test(element.localName) && child(element, 'from')) return moveAnchor(element, shift);
  return element.children.map((one) => moveAnchors(one, shift)).includes(true);
}

const SHAPE = /<(\w+:shape)\s[\s\S]*?<\/\1>/g;
/** Column, offset, row and offset of the top left corner, then of the bottom right one. */
const ANCHOR = /(<\w+:Anchor>)([^<]*)/;
const PLACE = { r: /(<\w+:Row>)\s*(\d+)/, c: /(<\w+:Column>)\s*(\d+)/ };

function movedShape(shape: string, shift: Shift): string {
  const corners = ANCHOR.exec(shape)?.[2].split(',').map(Number) ?? [];
  const old = corners.join();
  for (const [d, at] of [
    ['c', 0],
    ['r', 2],
  ] as [Direction, number][]) {
    const cell = /ObjectType=["']Note/.test(shape) && PLACE[d].exec(shape);
    const line = cell ? Number(cell[2]) : (corners[at] ?? 0);
    const moved = cell ? shift.line(d, line) : shift.nearest(d, line);
    if (moved === null) return '';
    if (cell && moved !== line) shape = shape.replace(PLACE[d], (_, tag) => tag + moved);
    if (corners.length !== 8) continue;
    const by = Math.max(moved - line, -corners[at]);
    corners[at] += by;
    corners[at + 4] += by;
  }
  return corners.join() === old ? shape : shape.replace(ANCHOR, (_, tag) => tag + corners.join(', '));
}

/** The text of a VML drawing. A note's box goes with its cell. */
export const movedVml = (text: string, shift: Shift): string =>
  text.replace(SHAPE, (shape) => movedShape(shape, shift));
