// Numbers of clauses, written into the text: HTML's lists count each level by itself, and know neither "2.1" nor "Article 2".
import { RTL_MARK } from './gaps.ts';
import { children, type Item, itemsOf, valueIn } from './lists.ts';
import { FORMATS } from './numbers.ts';
import {
  type Attributes,
  attribute,
  attributesOf,
  elementsOf,
  find,
  insert,
  isOn,
  type Make,
  remove,
  type XmlElement,
} from './tree.ts';

const formatOf = (level: XmlElement): string =>
  valueIn(level, 'numFmt') || (find(level, 'AlternateContent') ? 'custom' : 'decimal');

/** Whether HTML's lists would show another number than this level does. */
function isClause(level: XmlElement): boolean {
  const text = valueIn(level, 'lvlText');
  const own = `%${Number(attribute(level, 'ilvl')) + 1}`;
  return (
    (text.match(/%\d/g) ?? []).some((number) => number !== own) ||
    /\p{L}/u.test(text.replaceAll(/%\d/g, '')) ||
    /^arabic/.test(formatOf(level))
  );
}

/** The kinds of list whose numbers are written as text. One such level takes the others along, or they count wrongly. */
function kindsOfClauses(items: Item[]): Set<XmlElement> {
  const clauses = new Set<XmlElement>();
  const others = new Set<XmlElement>();
  for (const { list, level } of items) {
    const own = list.levels[level];
    if (formatOf(own) === 'bullet') continue;
    if (isClause(own)) clauses.add(list.kind);
    const shown = (valueIn(own, 'lvlText').match(/%\d/g) ?? []).map((number) => list.levels[+number[1] - 1]);
    if (!shown.every((one) => one && FORMATS.has(formatOf(one)))) others.add(list.kind);
  }
  for (const kind of others) clauses.delete(kind);
  return clauses;
}

/** The highest number that a word processor gives. */
const MOST = 32_767;

/** Counts an item in, and answers the number that it shows. */
function counter(): (item: Item) => string {
  const counts = new Map<XmlElement, (number | undefined)[]>();
  const begun = new Set<string>();
  return ({ list, level }) => {
    const { id, kind, levels, starts } = list;
    const numbers = counts.get(kind) ?? [];
    counts.set(kind, numbers);
    const startOf = (at: number) => starts.get(at) ?? Number(valueIn(levels[at], 'start') || 0);
    const isAnew = starts.has(level) && !begun.has(`${id} ${level}`);
    begun.add(`${id} ${level}`);
    const before = isAnew ? undefined : numbers[level];
    numbers[level] = before === undefined ? startOf(level) : before + 1;
    // A level that was left out counts as begun.
    for (let above = 0; above < level; above++) if (levels[above]) numbers[above] ??= startOf(above);
    for (let below = level + 1; below < levels.length; below++)
      if (level < Number(valueIn(levels[below], 'lvlRestart') || below)) numbers[below] = undefined;
    const isLegal = isOn(find(levels[level], 'isLgl'));
    return valueIn(levels[level], 'lvlText').replace(/%(\d)/g, (_, digit) => {
      const at = Number(digit) - 1;
      const format = isLegal ? 'decimal' : formatOf(levels[at]);
      return FORMATS.get(format)!(Math.min(numbers[at] ?? startOf(at), MOST));
    });
  };
}

const escaped = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;');

const tag = (name: string, attributes: Attributes): string =>
  `<w:${name}${Object.entries(attributes)
    .map(([key, value]) => ` w:${key}="${escaped(value)}"`)
    .join('')}/>`;

const LOOK = ['b', 'bCs', 'i', 'iCs', 'u', 'caps', 'smallCaps', 'color', 'sz', 'szCs'];

/** The number as it looks: like its level says, else like the end of the paragraph. */
function numberRun(number: string, level: XmlElement, paragraph: XmlElement, isRtl: boolean): string {
  const sources = [find(level, 'rPr'), find(paragraph, 'pPr', 'rPr')];
  const look = LOOK.map((name) => {
    const said = sources.map((source) => source && find(source, name)).find(Boolean);
    return said ? tag(name, attributesOf(said)) : '';
  });
  const gap = { space: ' ', nothing: '' }[valueIn(level, 'suff')] ?? '\u2003';
  const text = escaped(number) + gap + (isRtl ? RTL_MARK : '');
  return `<w:r><w:rPr>${look.join('')}</w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`;
}

const AFTER_INDENT =
  /^(contextualSpacing|mirrorIndents|suppressOverlap|jc|textDirection|textAlignment|textboxTightWrap|outlineLvl|divId|cnfStyle|rPr|sectPr)$/;

/** Writes the numbers of clauses into a document's text, and takes their paragraphs out of the list. */
export function writeClauses(
  document: XmlElement,
  numbering: XmlElement,
  styles: XmlElement | undefined,
  isRtl: (paragraph: XmlElement) => boolean,
  make: Make,
): void {
  const items = itemsOf(document, numbering, styles);
  const clauses = kindsOfClauses(items);
  const next = counter();
  for (const item of items) {
    const { paragraph, list, level, indent } = item;
    if (!clauses.has(list.kind)) continue;
    const number = next(item);
    if (formatOf(list.levels[level]) === 'bullet') continue;
    const run = numberRun(number, list.levels[level], paragraph, isRtl(paragraph));
    const start = elementsOf(paragraph).find(({ localName }) => localName !== 'pPr') ?? null;
    if (!find(paragraph, 'pPr')) insert(make('<w:pPr/>'), start, paragraph);
    if (number) insert(make(run), start, paragraph);
    const look = find(paragraph, 'pPr')!;
    for (const name of ['numPr', 'ind']) children(look, name).forEach(remove);
    const after = elementsOf(look).find(({ localName }) => AFTER_INDENT.test(localName)) ?? null;
    insert(make('<w:numPr><w:ilvl w:val="0"/><w:numId w:val="0"/></w:numPr>'), after, look);
    insert(make(tag('ind', indent)), after, look);
  }
}
