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
  /** Elements are told by it alone. Where drawings have the same name for something else, the rule for it says so. */
  readonly localName: string;
  readonly attributes: Iterable<{ readonly localName: string; readonly value: string }>;
}

interface XmlText extends XmlNode {
  data: string;
}

const isElement = (node: XmlNode): node is XmlElement => node.nodeType === 1;
const isText = (node: XmlNode): node is XmlText => node.nodeType === 3;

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

/** Rewrites the text that stands in an element itself. */
export function rewriteText({ childNodes }: XmlElement, how: (text: string) => string): void {
  for (let i = 0; i < childNodes.length; i++) {
    const node = childNodes[i];
    if (isText(node)) node.data = how(node.data);
  }
}

export const attribute = (element: XmlElement | undefined, name: string): string =>
  [...(element?.attributes ?? [])].find(({ localName }) => localName === name)?.value ?? '';

export type Attributes = Record<string, string>;

export const attributesOf = (element: XmlElement | undefined): Attributes =>
  Object.fromEntries([...(element?.attributes ?? [])].map(({ localName, value }) => [localName, value]));

/** Whether a property is on; undefined when it is not there. */
export const isOn = (property: XmlElement | undefined): boolean | undefined =>
  property && !/^(0|false|off)$/i.test(attribute(property, 'val'));

/** Makes an element of its markup, in which `w` is the prefix. */
export type Make = (markup: string) => XmlElement;

export const remove = (node: XmlNode): void => void node.parentNode?.removeChild(node as never);

export const insert = (node: XmlNode, next: XmlNode | null, parent: XmlNode | null): void =>
  void parent?.insertBefore(node as never, next as never);

/** Leaves an element's content in its place. */
export function unwrap(element: XmlElement): void {
  for (const node of Array.from(element.childNodes)) insert(node, element, element.parentNode);
  remove(element);
}
