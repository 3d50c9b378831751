// Rewrites results that follow the typing. Only what differs is touched, so the browser lays out and paints little.
import type { Markup } from './markup.ts';

const sameShape = (old: Node, fresh: Node): boolean =>
  old.nodeName === fresh.nodeName && old.childNodes.length === fresh.childNodes.length;

function patchChildren(parent: Node, model: Node): void {
  let old = parent.firstChild;
  let fresh = model.firstChild;
  while (old && fresh) {
    const [nextOld, nextFresh] = [old.nextSibling, fresh.nextSibling];
    if (!old.isEqualNode(fresh)) {
      if (!sameShape(old, fresh)) old.replaceWith(fresh);
      else if (old instanceof Element && fresh instanceof Element) patchElement(old, fresh);
      else old.nodeValue = fresh.nodeValue;
    }
    [old, fresh] = [nextOld, nextFresh];
  }
}

function patchElement(old: Element, fresh: Element): void {
  for (const name of old.getAttributeNames()) if (!fresh.hasAttribute(name)) old.removeAttribute(name);
  for (const name of fresh.getAttributeNames()) {
    const value = fresh.getAttribute(name)!;
    if (old.getAttribute(name) !== value) old.setAttribute(name, value);
  }
  patchChildren(old, fresh);
}

/** Gives an element this content. Not for form controls: they would keep what was typed into them. */
export function patch(id: string, content: Markup): void {
  const target = document.getElementById(id)!;
  const template = document.createElement('template');
  template.innerHTML = content.text;
  if (target.childNodes.length === template.content.childNodes.length)
    patchChildren(target, template.content);
  else target.replaceChildren(template.content);
}
