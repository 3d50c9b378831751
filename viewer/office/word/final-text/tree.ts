// The XML of a document's parts, as a browser parses it and as the server's parser does.

/** What the nodes of both parsers have in common. */
export interface XmlNode {
  readonly nodeType: number;
  readonly parentNode: XmlNode | null;
  readonly childNodes: ArrayLike<XmlNode>;
  readonly textContent: string | null;
  /** Each takes only nodes of its own kind. */
  insertBefore(node: never, next: never): unknown;
  removeChild(node: never): unknown;
}

export interface XmlElement extends XmlNode {
  /** Elements are told by it alone: no other vocabulary that a document uses has these names. */
  readonly localName: string;
  readonly attributes: Iterable<{ readonly localName: string; readonly value: string }>;
}

const isElement = (node: XmlNode): node is XmlElement => node.nodeType === 1;

// By index: a browser takes several times as long to iterate.
export function elementsOf({ childNodes }: XmlNode): XmlElement[] {
  const elements: XmlElement[] = [];
  for (let i = 0; i < childNodes.length; i++) {
    const node = childNodes[i];
    if (isElement(node)) elements.push(node);
  }
  return elements;
}

function childOf({ childNodes }: XmlNode, name: string): XmlElement | undefined {
  for (let i = 0; i < childNodes.length; i++) {
    const node = childNodes[i];
    if (isElement(node) && node.localName === name) return node;
  }
  return undefined;
}

/** The element that is reached by these names, each the first child of its name. */
export function find(from: XmlNode, ...names: string[]): XmlElement | undefined {
  let at: XmlNode | undefined = from;
  for (const name of names) at = at && childOf(at, name);
  return at as XmlElement | undefined;
}

export const attribute = (element: XmlElement | undefined, name: string): string =>
  [...(element?.attributes ?? [])].find(({ localName }) => localName === name)?.value ?? '';

export const remove = (node: XmlNode): void => void node.parentNode?.removeChild(node as never);

export const insert = (node: XmlNode, next: XmlNode | null, parent: XmlNode | null): void =>
  void parent?.insertBefore(node as never, next as never);

/** Leaves an element's content in its place. */
export function unwrap(element: XmlElement): void {
  for (const node of Array.from(element.childNodes)) insert(node, element, element.parentNode);
  remove(element);
}
