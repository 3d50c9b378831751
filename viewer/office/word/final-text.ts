// A Word document as it reads: tracked changes accepted, hidden text gone, fields and content controls as the text that
// they hold. The view's renderer leaves parts of that out, and the converter's program writes down what nobody sees.
import type JSZip from 'jszip';

/** What the XML elements of a browser and those of the server's parser have in common. */
interface XmlNode {
  readonly nodeType: number;
  readonly parentNode: XmlNode | null;
  readonly childNodes: Iterable<XmlNode>;
  readonly textContent: string | null;
  /** Each takes only nodes of its own kind. */
  insertBefore(node: never, next: never): unknown;
  removeChild(node: never): unknown;
}

interface XmlElement extends XmlNode {
  /** Elements are told by it alone: no other vocabulary that a document uses has these names. */
  readonly localName: string;
  readonly attributes: Iterable<{ readonly localName: string; readonly value: string }>;
}

const elementsOf = (parent: XmlNode): XmlElement[] =>
  [...parent.childNodes].filter((node): node is XmlElement => node.nodeType === 1);

/** The element that is reached by these names, each the first child of its name. */
function find(from: XmlNode, ...names: string[]): XmlElement | undefined {
  let at: XmlNode | undefined = from;
  for (const name of names) at = at && elementsOf(at).find(({ localName }) => localName === name);
  return at as XmlElement | undefined;
}

const attribute = (element: XmlElement | undefined, name: string): string =>
  [...(element?.attributes ?? [])].find(({ localName }) => localName === name)?.value ?? '';

const remove = (node: XmlNode): void => void node.parentNode?.removeChild(node as never);

const insert = (node: XmlNode, next: XmlNode | null, parent: XmlNode | null): void =>
  void parent?.insertBefore(node as never, next as never);

/** Leaves an element's content in its place. */
function unwrap(element: XmlElement): void {
  for (const node of [...element.childNodes]) insert(node, element, element.parentNode);
  remove(element);
}

/** Deleted text, how something looked before a change, and what a control says of itself. */
const GONE =
  /^(del|moveFrom|\w+Change|(move|customXml)\w+Range(Start|End)|(sdt|sdtEnd|customXml|smartTag)Pr)$/;
const WRAPPER = /^(ins|moveTo|sdt|sdtContent|customXml|smartTag)$/;

/** Accepts the changes below `parent`, and notes the paragraphs whose end was deleted. */
function acceptChanges(parent: XmlElement, endless: Set<XmlNode>): void {
  for (const element of elementsOf(parent)) {
    const { localName: name } = element;
    const end = name === 'p' && find(element, 'pPr', 'rPr');
    if (end && (find(end, 'del') || find(end, 'moveFrom'))) endless.add(element);
    const isDeleted =
      (name === 'tr' && find(element, 'trPr', 'del')) || (name === 'tc' && find(element, 'tcPr', 'cellDel'));
    if (isDeleted || GONE.test(name)) {
      remove(element);
      continue;
    }
    acceptChanges(element, endless);
    if (WRAPPER.test(name)) unwrap(element);
    else if (name === 'tbl' && !find(element, 'tr')) remove(element);
  }
}

const isEmpty = (paragraph: XmlElement): boolean =>
  !find(paragraph, 'pPr', 'sectPr') &&
  elementsOf(paragraph).every(
    (part) =>
      /^(pPr|proofErr|bookmark\w+)$/.test(part.localName) ||
      (part.localName === 'r' && elementsOf(part).every(({ localName }) => localName === 'rPr')),
  );

/** A paragraph whose end was deleted goes on in the next one, and looks like it. */
function joinParagraphs(parent: XmlNode, endless: ReadonlySet<XmlNode>): void {
  let open: XmlElement[] = [];
  for (const element of elementsOf(parent)) {
    if (element.localName === 'tbl') {
      open.filter(isEmpty).forEach(remove);
      open = [];
    }
    if (element.localName !== 'p') continue;
    if (endless.has(element) && !find(element, 'pPr', 'sectPr')) {
      open.push(element);
      continue;
    }
    const start = elementsOf(element).find(({ localName }) => localName !== 'pPr') ?? null;
    for (const paragraph of open) {
      for (const part of elementsOf(paragraph)) if (part.localName !== 'pPr') insert(part, start, element);
      remove(paragraph);
    }
    open = [];
  }
}

/** The value of the property "hidden" among these; undefined when they do not say. */
function hiddenIn(properties: XmlElement | undefined): boolean | undefined {
  const property = properties && find(properties, 'vanish');
  return property && !/^(0|false|off)$/i.test(attribute(property, 'val'));
}

/** The ids of the styles that hide text, by themselves or by one that they are based on. '' is the usual paragraph's. */
function hidingStyles(styles: XmlElement): Set<string> {
  const all = new Map(elementsOf(styles).map((style) => [attribute(style, 'styleId'), style]));
  function hides(style: XmlElement | undefined, steps = 0): boolean {
    // A style may be based on itself.
    if (!style || steps > all.size) return false;
    return (
      hiddenIn(find(style, 'rPr')) ?? hides(all.get(attribute(find(style, 'basedOn'), 'val')), steps + 1)
    );
  }
  const hiding = new Set<string>();
  for (const [id, style] of all) {
    if (!id || !hides(style)) continue;
    hiding.add(id);
    if (attribute(style, 'type') === 'paragraph' && /^(1|true|on)$/.test(attribute(style, 'default')))
      hiding.add('');
  }
  return hiding;
}

/** A field that has begun. */
interface Field {
  code: string;
  /** All that it is made of, but its result. */
  marks: XmlNode[];
  hasResult: boolean;
  /** Some of it is: the program would work out its result anew. */
  isHidden: boolean;
}

/** Empties hidden runs, and leaves of each field only its result, unless `isLive` keeps it for its code. */
function settleText(part: XmlElement, hiding: ReadonlySet<string>, isLive: (code: string) => boolean): void {
  const fields: Field[] = [];
  const isHidingStyle = (style: XmlElement | undefined) => !!style && hiding.has(attribute(style, 'val'));

  function settleMark(mark: XmlElement): void {
    const type = attribute(mark, 'fldCharType');
    if (type === 'begin') fields.push({ code: '', marks: [], hasResult: false, isHidden: false });
    const field = fields.at(-1);
    if (!field) return;
    field.marks.push(mark);
    if (type === 'separate') field.hasResult = true;
    if (type !== 'end') return;
    fields.pop();
    if (field.isHidden || !isLive(field.code)) field.marks.forEach(remove);
  }

  function settleRun(run: XmlElement, isInHidden: boolean): void {
    const look = find(run, 'rPr');
    const isHidden = hiddenIn(look) ?? (isInHidden || isHidingStyle(look && find(look, 'rStyle')));
    for (const piece of elementsOf(run)) {
      if (piece === look) continue;
      // What stands in a field's code is no text, not even another field's result.
      fields.find(({ hasResult }) => !hasResult)?.marks.push(piece);
      if (piece.localName === 'fldChar') settleMark(piece);
      else if (piece.localName === 'instrText') fields.at(-1)!.code += piece.textContent;
      else if (isHidden) remove(piece);
      else settle(piece, false);
      if (isHidden) for (const field of fields) field.isHidden = true;
    }
  }

  function settle(parent: XmlElement, isInHidden: boolean): void {
    const elements = elementsOf(parent);
    for (const [i, element] of elements.entries()) {
      const { localName: name } = element;
      if (name === 'r') settleRun(element, isInHidden);
      else if (name === 'p') {
        const isHidden = isInHidden || hiding.has(attribute(find(element, 'pPr', 'pStyle'), 'val'));
        settle(element, isHidden);
        const isEndHidden = hiddenIn(find(element, 'pPr', 'rPr')) ?? isHidden;
        // The last one stays: a cell ends with a paragraph.
        if (isEndHidden && isEmpty(element) && /^(p|tbl)$/.test(elements[i + 1]?.localName)) remove(element);
      } else settle(element, isInHidden || isHidingStyle(find(element, 'tblPr', 'tblStyle')));
      if (name === 'fldSimple' && !isLive(attribute(element, 'instr'))) unwrap(element);
    }
  }
  settle(part, false);
}

const countElements = (parent: XmlNode): number =>
  elementsOf(parent).reduce((sum, element) => sum + 1 + countElements(element), 0);

/** How the caller reads and writes XML. */
export interface Xml<Root> {
  /** Null for a text that is none, whose part stays as it is. */
  parse(text: string): Root | null;
  print(root: Root): string;
}

function settlePart(part: XmlElement, hiding: ReadonlySet<string>, isLive: (code: string) => boolean): void {
  const endless = new Set<XmlNode>();
  acceptChanges(part, endless);
  for (const parent of new Set([...endless].map(({ parentNode }) => parentNode)))
    if (parent) joinParagraphs(parent, endless);
  settleText(part, hiding, isLive);
}

const MARKUP =
  /<([\w.-]+:)?(ins|del|moveFrom|moveTo|vanish|webHidden|sdt|customXml|smartTag|fldSimple|fldChar)[\s/>]/;
/** Left behind, these would hide what shows; `webHidden` does so to programs that take every page for a web page. */
const HIDDEN = /<([\w.-]+:)?(vanish|specVanish|webHidden)(\s[^/>]*)?(\/>|><\/[^>]*>)/g;

const FORM_FIELD = /<([\w.-]+:|)fldChar\s[^>]*>\s*<\1ffData>.*?<\/\1ffData>/gs;

/** What a form's tick boxes and lists show is stored in no text: this writes one before the field. */
const withFormValues = (xml: string): string =>
  xml.replace(FORM_FIELD, (field: string, prefix: string) => {
    const values = (name: string) =>
      [...field.matchAll(new RegExp(`<${prefix}${name}(?=[\\s/>])(?:[^>]*?val="([^"]*)")?`, 'g'))].map(
        ([, value = '1']) => value,
      );
    const [isTicked = '0'] = [...values('checked'), ...values('default')];
    const [chosen = '0'] = [...values('result'), ...values('default')];
    const box = /^(0|false|off)$/.test(isTicked) ? '☐' : '☒';
    const text = values('checkBox').length > 0 ? box : values('listEntry')[Number(chosen)];
    return text ? `<${prefix}t>${text}</${prefix}t>${field}` : field;
  });

const rootOf = (xml: string): string => /<(?:[\w.-]+:)?(\w+)[\s/>]/.exec(xml)?.[1] ?? '';

/** Changes the parts of a DOCX in place; false when they read as they are written. `isLive` tells which fields stay. */
export async function toFinalText<Root extends XmlElement>(
  docx: JSZip,
  { parse, print }: Xml<Root>,
  isLive: (code: string) => boolean,
): Promise<boolean> {
  let hiding = new Set<string>();
  const texts = new Map<string, string>();
  for (const entry of docx.file(/^(?!.*glossary\/).*\.xml$/i)) {
    const text = await entry.async('string');
    const root = rootOf(text);
    const styles = root === 'styles' && parse(text);
    if (styles) hiding = hidingStyles(styles);
    if (/^(document|hdr|ftr|footnotes|endnotes|styles)$/.test(root)) texts.set(entry.name, text);
  }
  let isChanged = false;
  for (const [path, text] of texts) {
    if (hiding.size === 0 && !MARKUP.test(text)) continue;
    const part = rootOf(text) === 'styles' ? null : parse(withFormValues(text));
    const size = part ? countElements(part) : 0;
    if (part) settlePart(part, hiding, isLive);
    const final = (part && countElements(part) < size ? print(part) : text).replace(HIDDEN, '');
    if (final === text) continue;
    docx.file(path, final, { createFolders: false });
    isChanged = true;
  }
  return isChanged;
}
