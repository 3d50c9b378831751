// Places in a block as people mean them: so many characters into its text. They outlast the block's elements.

export interface Point {
  node: Node;
  offset: number;
}

/** How many characters of the block's text stand before the place. */
export function textOffset(block: Element, node: Node, offset: number): number {
  const range = block.ownerDocument.createRange();
  try {
    range.setStart(block, 0);
    range.setEnd(node, offset);
  } catch {
    return 0;
  }
  return range.toString().length;
}

/** On the boundary of two texts it is the end of the first; past the end, the end of the last. */
export function pointAt(block: Element, offset: number): Point {
  const texts = block.ownerDocument.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  let rest = Math.max(0, Math.trunc(offset) || 0);
  let last: Text | null = null;
  while (texts.nextNode()) {
    last = texts.currentNode as Text;
    if (rest <= last.length) return { node: last, offset: rest };
    rest -= last.length;
  }
  return last ? { node: last, offset: last.length } : { node: block, offset: 0 };
}

/** What has text of its own inside a block. */
const LINES = 'td, th, caption, li, p';

/**
 * The place among what these became: behind the same ones, or else before the same ones. `next`: where those begin that stand
 * behind it.
 */
function follow(before: readonly string[], after: readonly string[], place: number, next = place): number {
  const shift = after.length - before.length;
  const isAlike = (from: number, to: number, by: number) =>
    before.slice(from, to).every((one, i) => one === after[from + by + i]);
  return !isAlike(0, place, 0) && isAlike(next, before.length, shift) ? place + shift : place;
}

function besideText(next: Element, old: Element, { node, offset }: Point): Point {
  const [before, after] = [old, next].map(({ textContent }) => textContent.split(''));
  return pointAt(next, follow(before!, after!, textOffset(old, node, offset)));
}

/**
 * The same place in what a block became. Between empty cells or items its text cannot tell: so the place is looked for in
 * the same cell or item.
 */
export function placeIn(next: Element, old: Element, point: Point): Point {
  const [before, after] = [old, next].map((block) => [...block.querySelectorAll(LINES)]);
  const [textsBefore, textsAfter] = [before!, after!].map((lines) => lines.map((line) => line.textContent));
  const number = before!.findLastIndex((line) => line.contains(point.node));
  const line = before![number];
  const same = line && after![follow(textsBefore!, textsAfter!, number, number + 1)];
  return same ? besideText(same, line, point) : besideText(next, old, point);
}

/** The place in the block before one that is gone: its end, or where it took in the text behind the place. */
export function placeBehind(before: Element, gone: Element, { node, offset }: Point): Point {
  const rest = gone.textContent.slice(textOffset(gone, node, offset));
  const text = before.textContent;
  return pointAt(before, text.endsWith(rest) ? text.length - rest.length : text.length);
}
