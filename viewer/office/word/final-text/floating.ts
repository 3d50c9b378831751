// Floating pictures and text boxes: the converter's program puts each behind the character that follows it, and so tears
// words apart.
import { attribute, elementsOf, insert, type Make, type XmlElement } from './tree.ts';

const OBJECT = /^(drawing|pict|object|AlternateContent)$/;

const isFloating = (object: XmlElement): boolean =>
  elementsOf(object).some(
    (part) =>
      part.localName === 'anchor' ||
      /position:\s*absolute/.test(attribute(part, 'style')) ||
      isFloating(part),
  );

/** Gives each one an invisible character to stand behind, which nobody misses later. */
export function shieldWords(parent: XmlElement, make: Make): void {
  const elements = elementsOf(parent);
  for (const [i, element] of elements.entries()) {
    shieldWords(element, make);
    if (parent.localName === 'r' && OBJECT.test(element.localName) && isFloating(element))
      insert(make('<w:t>\u2060</w:t>'), elements[i + 1] ?? null, parent);
  }
}
