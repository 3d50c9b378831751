// What of a part's text is seen: not the hidden text, and of a field only its result.
import { isEmpty } from './changes.ts';
import { saidByStyles } from './styles.ts';
import { attribute, elementsOf, find, isOn, remove, unwrap, type XmlElement, type XmlNode } from './tree.ts';

/** The value of the property "hidden" among these; undefined when they do not say. */
const hiddenIn = (properties: XmlElement | undefined): boolean | undefined =>
  properties && isOn(find(properties, 'vanish'));

/** The ids of the styles that hide text, by themselves or by one that they are based on. '' is the usual paragraph's. */
export const hidingStyles = (styles: XmlElement): Set<string> =>
  new Set(
    [...saidByStyles(styles, (style) => hiddenIn(find(style, 'rPr')))].flatMap(([id, isHiding]) =>
      isHiding ? id : [],
    ),
  );

/** A field that has begun. */
interface Field {
  /** The outermost field in whose code this one stands. */
  around?: Field;
  code: string;
  /** All that it is made of, but its result. */
  marks: XmlNode[];
  hasResult: boolean;
  /** Some of it is: the program would work out its result anew. */
  isHidden: boolean;
}

/** Empties hidden runs, and leaves of each field only its result, unless `isLive` keeps it for its code. */
export function keepVisible(
  part: XmlElement,
  hiding: ReadonlySet<string>,
  isLive: (code: string) => boolean,
): void {
  const fields: Field[] = [];
  /** The outermost field whose code has not ended; the ones below the last can end no code before it does. */
  const unfinished = (field = fields.at(-1)) => field?.around ?? (field?.hasResult ? undefined : field);
  const isHidingStyle = (style: XmlElement | undefined) => !!style && hiding.has(attribute(style, 'val'));

  function settleMark(mark: XmlElement): void {
    const type = attribute(mark, 'fldCharType');
    if (type === 'begin')
      fields.push({ around: unfinished(), code: '', marks: [], hasResult: false, isHidden: false });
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
      unfinished()?.marks.push(piece);
      const isCode = piece.localName === 'instrText';
      if (piece.localName === 'fldChar') settleMark(piece);
      else if (isHidden && !isCode) remove(piece);
      else settle(piece, false);
      const field = fields.at(-1);
      if (field && isCode) field.code += piece.textContent;
      if (field && isHidden) field.isHidden = true;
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
