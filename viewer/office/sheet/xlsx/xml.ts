// XML as workbooks hold it. Names are matched without their prefix, and new elements take their parent's.
import {
  Element,
  escapeXML,
  isElement,
  type Node,
  parseXML,
  simplePrint,
  type XMLAttr,
} from '@borgar/simple-xml';

export type { Element };

/** The root element. The declaration and anything after the last tag are passed over. */
export function parseXml(text: string): Element {
  const body = text.slice(0, text.lastIndexOf('>') + 1).replace(/^\s*<\?xml[^>]*>/, '');
  return parseXML(body, { laxAttr: true }).root!;
}

export function openTag(element: Element): string {
  let tag = `<${element.fullName}`;
  for (const { fullName, value } of element.attributes) tag += ` ${fullName}="${escapeXML(value, true)}"`;
  return `${tag}>`;
}

/**
 * Prints child by child: the library's printer takes quadratic time over many empty elements. `instead` may answer the
 * text of an element that is kept elsewhere.
 */
export function printXml(node: Node, instead?: (element: Element) => string | undefined): string {
  if (!isElement(node)) return simplePrint(node).replaceAll('\r', '&#13;');
  const own = instead?.(node);
  if (own !== undefined) return own;
  if (node.childNodes.length === 0) return `${openTag(node).slice(0, -1)}/>`;
  // Unlike `join`, adding does not copy a worksheet's megabytes of rows once more.
  const inner = node.childNodes.reduce((text, child) => text + printXml(child, instead), '');
  return `${openTag(node)}${inner}</${node.fullName}>`;
}

type Parent = Element | null | undefined;

export function child(parent: Parent, name: string): Element | undefined {
  return parent?.childNodes.find((node): node is Element => isElement(node) && node.localName === name);
}

export function children(parent: Parent, name: string): Element[] {
  return (
    parent?.childNodes.filter((node): node is Element => isElement(node) && node.localName === name) ?? []
  );
}

/** All elements of a name below `parent`, in the order of the text. */
export function descendants(parent: Parent, name: string, found: Element[] = []): Element[] {
  for (const node of parent?.childNodes ?? []) {
    if (!isElement(node)) continue;
    if (node.localName === name) found.push(node);
    descendants(node, name, found);
  }
  return found;
}

export const attr = (element: Parent, name: string): string => element?.getAttribute(name) ?? '';

export function numberAttr(element: Parent, name: string): number | undefined {
  const value = Number.parseFloat(attr(element, name));
  return Number.isFinite(value) ? value : undefined;
}

export function flagAttr(element: Parent, name: string, absent = false): boolean {
  const value = attr(element, name).toLowerCase();
  return value ? value === '1' || value === 'true' || value === 'on' : absent;
}

/** The value of `r:id`, whatever the prefix. */
export function relationshipId(element: Element): string {
  return [...element.attributes].find(({ prefix, localName }) => prefix && localName === 'id')?.value ?? '';
}

/** A new element with the prefix of `like`; it is not put anywhere. */
export function createElement(like: Element, name: string, attributes?: XMLAttr, text?: string): Element {
  const element = new Element(like.prefix ? `${like.prefix}:${name}` : name, attributes);
  if (text) element.append(text);
  return element;
}

export const appendElement = (parent: Element, name: string, attributes?: XMLAttr, text?: string): Element =>
  parent.appendChild(createElement(parent, name, attributes, text));

/** The child of that name, made when it is missing at the place that the schema's `order` of names gives it. */
export function ensureChild(parent: Element, name: string, order: readonly string[]): Element {
  const found = child(parent, name);
  if (found) return found;
  const later = order.slice(order.indexOf(name) + 1);
  const next = parent.children.find(({ localName }) => later.includes(localName)) ?? null;
  return parent.insertBefore(createElement(parent, name), next);
}

export const removeElement = (element: Parent): void => void element?.parentNode?.removeChild(element);

export function setText(element: Element, text: string): void {
  element.childNodes = [];
  if (text) element.append(text);
}

export const cloneElement = (element: Element): Element => {
  const copy = new Element(element.fullName);
  for (const { fullName, value } of element.attributes) copy.setAttribute(fullName, value);
  copy.append(element.childNodes.map((node) => (isElement(node) ? cloneElement(node) : node.textContent)));
  return copy;
};

/** Texts of cells, notes and names spell the characters that XML cannot hold as `_x000D_`. */
export const decodeText = (text: string): string =>
  text.includes('_x')
    ? text.replace(/_x([0-9a-fA-F]{4})_/g, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    : text;

export const encodeText = (text: string): string =>
  text.replace(
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is spelt out
    /[\u0000-\u0008\u000b-\u001f\ufffe\uffff]|_(?=x[0-9a-fA-F]{4}_)/g,
    (character) => `_x${character.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}_`,
  );
