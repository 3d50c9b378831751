// Each paragraph of a letter runs in the direction of its own first letter.
import type { Editor } from 'hugerte';

export type Direction = 'ltr' | 'rtl';

const FIRST_LETTER = /([A-Za-z\u00c0-\u024f])|[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;

const PARAGRAPHS = 'p, li, h1, h2, h3, h4, h5, h6, blockquote';

export const directionOf = (lang: string): Direction => (lang === 'ar' ? 'rtl' : 'ltr');

/** Empty for a text without letters. */
export function ltrStrongDir(text: string): Direction | '' {
  const found = FIRST_LETTER.exec(text);
  if (!found) return '';
  return found[1] ? 'ltr' : 'rtl';
}

export function markAuto(block: Element): void {
  if (!block.hasAttribute('dir')) block.setAttribute('dir', 'auto');
}

export function ltrDirAuto(body: Element): void {
  body.querySelectorAll(`${PARAGRAPHS}, td, th`).forEach(markAuto);
}

/** Marks a block that has no letter yet; it exists in the editor only. */
export const LETTERLESS = 'data-letterless';

/** The browser puts such a block at the left, with its caret. It is saved in the letter's direction, and so shown. */
export function watchLetterless(editor: Editor): void {
  function mark() {
    for (const block of editor.getBody().querySelectorAll(`[dir="auto"], [${LETTERLESS}]`))
      block.toggleAttribute(LETTERLESS, !ltrStrongDir(block.textContent ?? ''));
  }
  editor.serializer.addTempAttr(LETTERLESS);
  editor.on('input NodeChange SetContent', mark);
  mark();
}

/** The style of a paragraph that runs against its letter. What it says itself of direction and alignment stays. */
export function turnedStyle(style: string, direction: Direction): string {
  const wanted = { direction, 'text-align': direction === 'rtl' ? 'right' : 'left' };
  const added = Object.entries(wanted)
    .filter(([property]) => !new RegExp(`(^|;)\\s*${property}\\s*:`, 'i').test(style))
    .map((declaration) => declaration.join(':'));
  return [style.replace(/^;|;\s*$/g, ''), ...added].filter(Boolean).join(';');
}

/** The body as it is saved: neither the converter nor a word processor reads dir="auto". */
export function ltrResolveDirs(html: string, lang: string): string {
  const base = directionOf(lang);
  const { body } = new DOMParser().parseFromString(`<!doctype html><body>${html}`, 'text/html');
  for (const element of body.querySelectorAll('[dir="auto"]')) {
    const direction = ltrStrongDir(element.textContent ?? '') || base;
    element.setAttribute('dir', direction);
    if (direction !== base && element.matches(PARAGRAPHS))
      element.setAttribute('style', turnedStyle(element.getAttribute('style') ?? '', direction));
  }
  return body.innerHTML;
}
