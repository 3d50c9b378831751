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

const hasText = (parent: XmlElement): boolean =>
  elementsOf(parent).some(
    (part) =>
      (part.localName === 't' && !!part.textContent) || (!OBJECT.test(part.localName) && hasText(part)),
  );

/** Gives each one beside text an invisible character to stand behind, which nobody misses later. */
export function shieldWords(parent: XmlElement, make: Make, isInText = false): void {
  const elements = elementsOf(parent);
  for (const [i, element] of elements.entries()) {
    const { localName: name } = element;
    shieldWords(element, make, name === 'p' ? hasText(element) : isInText);
    if (isInText && parent.localName === 'r' && OBJECT.test(name) && isFloating(element))
      insert(make('<w:t>\u2060</w:t>'), elements[i + 1] ?? null, parent);
  }
}
