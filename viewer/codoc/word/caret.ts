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
 * Answers how to find the place again in the block's next form. Between empty cells or items the text's offset cannot
 * tell, so the place is first looked for in the cell or item of the same number.
 */
export function placeIn(block: Element, { node, offset }: Point): (next: Element) => Point {
  const holder = node.nodeType === Node.ELEMENT_NODE ? (node as Element) : node.parentElement;
  const line = holder?.closest(LINES);
  const number = [...block.querySelectorAll(LINES)].indexOf(line!);
  const inBlock = textOffset(block, node, offset);
  if (!line || number < 0) return (next) => pointAt(next, inBlock);
  const inLine = textOffset(line, node, offset);
  return (next) => {
    const same = next.querySelectorAll(LINES)[number];
    return same ? pointAt(same, inLine) : pointAt(next, inBlock);
  };
}
