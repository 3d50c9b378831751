// Find in the drawn document.
import { paint } from '../../events.ts';
import { S } from '../../state.ts';

function textNodes(root: Node): Text[] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const nodes: Text[] = [];
  while (walker.nextNode()) nodes.push(walker.currentNode as Text);
  return nodes;
}

/** `pattern` captures the whole match, so that every second piece of a split is one. */
function markMatches(node: Text, pattern: RegExp): void {
  const pieces = node.data.split(pattern);
  if (pieces.length === 1) return;
  const marked = document.createDocumentFragment();
  marked.append(pieces[0]);
  for (let i = 1; i < pieces.length; i += 2) {
    const mark = Object.assign(document.createElement('mark'), {
      className: 'fvd-hl',
      textContent: pieces[i],
    });
    marked.append(mark, pieces[i + 1]);
    S.fx.push(mark);
  }
  node.replaceWith(marked);
}

export function findClear(): void {
  const parents = new Set(S.fx.map((mark) => mark.parentNode));
  for (const mark of S.fx) mark.replaceWith(mark.textContent);
  for (const parent of parents) parent?.normalize();
  S.fx = [];
  S.fi = -1;
}

/** Makes this match the current one; the index wraps around. */
export function findGo(index: number): void {
  const count = S.fx.length;
  if (count === 0) return;
  S.fx[S.fi]?.classList.remove('cur');
  S.fi = ((index % count) + count) % count;
  S.fx[S.fi].classList.add('cur');
  S.fx[S.fi].scrollIntoView({ block: 'center', inline: 'center' });
  paint();
}

export function findRun(typed: string): void {
  findClear();
  S.fq = typed;
  const text = typed.trim();
  const pages = S.droot?.querySelector('.fvd-in');
  if (text && pages) {
    // Not by lower case, which can be longer than its text ("İ") and would shift the marks.
    const pattern = new RegExp(`(${text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'iu');
    for (const node of textNodes(pages)) markMatches(node, pattern);
  }
  findGo(0);
  paint();
}
