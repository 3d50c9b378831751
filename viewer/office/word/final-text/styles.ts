// What a document's styles say of the text that has them.
import { attribute, elementsOf, find, type XmlElement } from './tree.ts';

/**
 * By a style's id, what it says by itself or by one that it is based on; a style that says nothing is left out. '' is the
 * usual paragraph's.
 */
export function saidByStyles<Said>(
  styles: XmlElement,
  read: (style: XmlElement) => Said | undefined,
): Map<string, Said> {
  const all = new Map(elementsOf(styles).map((style) => [attribute(style, 'styleId'), style]));
  const known = new Map<XmlElement, Said | undefined>();
  function saidBy(style: XmlElement | undefined): Said | undefined {
    if (!style || known.has(style)) return style && known.get(style);
    // A style may be based on itself.
    known.set(style, undefined);
    const said = read(style) ?? saidBy(all.get(attribute(find(style, 'basedOn'), 'val')));
    known.set(style, said);
    return said;
  }
  const found = new Map<string, Said>();
  for (const [id, style] of all) {
    const said = id ? saidBy(style) : undefined;
    if (said === undefined) continue;
    found.set(id, said);
    if (attribute(style, 'type') === 'paragraph' && /^(1|true|on)$/.test(attribute(style, 'default')))
      found.set('', said);
  }
  return found;
}
