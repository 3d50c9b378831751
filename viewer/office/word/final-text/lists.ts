// The lists of a document: which paragraph stands in which, and on which level.
import { saidByStyles } from './styles.ts';
import { type Attributes, attribute, attributesOf, elementsOf, find, type XmlElement } from './tree.ts';

/** A list as some paragraphs use it. */
export interface List {
  id: string;
  /** Lists with the same one count on from each other. */
  kind: XmlElement;
  levels: XmlElement[];
  /** By level, the number with which this list starts anew. */
  starts: Map<number, number>;
}

export interface Item {
  paragraph: XmlElement;
  list: List;
  level: number;
  indent: Attributes;
}

export const valueIn = (parent: XmlElement | undefined, name: string): string =>
  attribute(parent && find(parent, name), 'val');

export const children = (parent: XmlElement | undefined, name: string): XmlElement[] =>
  parent ? elementsOf(parent).filter(({ localName }) => localName === name) : [];

/** There are nine. */
const levelOf = (element: XmlElement): number => Math.min(Number(attribute(element, 'ilvl')) || 0, 8);

function listsIn(numbering: XmlElement): Map<string, List> {
  const kinds = children(numbering, 'abstractNum');
  const kindOf = new Map(kinds.map((kind) => [attribute(kind, 'abstractNumId'), kind]));
  const ofStyle = new Map(kinds.map((kind) => [valueIn(kind, 'styleLink'), kind]));
  const lists = new Map<string, List>();
  for (const use of children(numbering, 'num')) {
    const named = kindOf.get(valueIn(use, 'abstractNumId'));
    const kind = ofStyle.get(valueIn(named, 'numStyleLink') || '-') ?? named;
    if (!kind) continue;
    const levels: XmlElement[] = [];
    const starts = new Map<number, number>();
    for (const level of children(kind, 'lvl')) levels[levelOf(level)] = level;
    for (const change of children(use, 'lvlOverride')) {
      const at = levelOf(change);
      levels[at] = find(change, 'lvl') ?? levels[at];
      const start = valueIn(change, 'startOverride');
      if (start) starts.set(at, Number(start));
    }
    const id = attribute(use, 'numId');
    lists.set(id, { id, kind, levels, starts });
  }
  return lists;
}

const SIDES: Attributes = { start: 'left', end: 'right' };

/** These indents, the later ones over the earlier ones. */
function indentOf(...elements: (XmlElement | undefined)[]): Attributes {
  const indent: Attributes = {};
  for (const element of elements) {
    const own = attributesOf(element);
    // The first line goes one way or the other.
    if (own.firstLine) delete indent.hanging;
    if (own.hanging) delete indent.firstLine;
    for (const [name, value] of Object.entries(own)) indent[SIDES[name] ?? name] = value;
  }
  return indent;
}

/** The numbered paragraphs in their order. A text box is a text of its own, and most are stored twice. */
export function itemsOf(document: XmlElement, numbering: XmlElement, styles: XmlElement | undefined): Item[] {
  const lists = listsIn(numbering);
  const said = <Said>(read: (style: XmlElement) => Said | undefined) =>
    styles ? saidByStyles(styles, read) : new Map<string, Said>();
  const listOfStyle = said((style) => valueIn(find(style, 'pPr', 'numPr'), 'numId') || undefined);
  const levelOfStyle = said((style) => valueIn(find(style, 'pPr', 'numPr'), 'ilvl') || undefined);
  // The level's indent counts for more than that of a style below the one that names the list.
  const indented = said((style) =>
    find(style, 'pPr', 'numPr') || find(style, 'pPr', 'ind') ? style : undefined,
  );
  const items: Item[] = [];
  function look(paragraph: XmlElement): void {
    const style = attribute(find(paragraph, 'pPr', 'pStyle'), 'val');
    const own = find(paragraph, 'pPr', 'numPr');
    const ownList = valueIn(own, 'numId');
    const list = lists.get(ownList || listOfStyle.get(style) || '');
    if (!list) return;
    const linked = list.levels.findIndex((level) => style && valueIn(level, 'pStyle') === style);
    const ofStyle = linked >= 0 ? linked : Number(levelOfStyle.get(style) ?? 0);
    const level = Number(valueIn(own, 'ilvl') || (ownList ? 0 : ofStyle));
    if (!list.levels[level]) return;
    const ofLevel = find(list.levels[level], 'pPr', 'ind');
    const styleIndent = ownList ? undefined : indented.get(style) && find(indented.get(style)!, 'pPr', 'ind');
    items.push({
      paragraph,
      list,
      level,
      indent: indentOf(ofLevel, styleIndent, find(paragraph, 'pPr', 'ind')),
    });
  }
  function visit(parent: XmlElement): void {
    for (const element of elementsOf(parent)) {
      if (element.localName === 'p') look(element);
      if (element.localName !== 'txbxContent') visit(element);
    }
  }
  visit(document);
  return items;
}
