// Which elements take text, and switching the keyboard's suggestions off in them.

const NOT_TYPED = new Set(['checkbox', 'radio', 'range', 'file', 'color', 'button', 'submit']);

/** True for the boxes that the keyboard opens for, select boxes included. */
export function takesText(element: Element): boolean {
  if (element.tagName === 'INPUT') return !NOT_TYPED.has((element as HTMLInputElement).type);
  return element.tagName === 'TEXTAREA' || element.tagName === 'SELECT';
}

const DONE = 'data-nosug';
const BOXES = `input:not([${DONE}]), textarea:not([${DONE}])`;

/**
 * Turns browser and keyboard suggestions off in every typing box of the page, now and later. Password boxes keep
 * the browser's behaviour, and a box that carries `data-nosug` when it is added is left alone.
 */
export function quietTyping(doc: Document): void {
  const start = () => {
    quietWithin(doc.body);
    new MutationObserver((changes) => {
      for (const change of changes) {
        for (const node of change.addedNodes) {
          if (node instanceof Element) quietWithin(node);
        }
      }
    }).observe(doc.body, { childList: true, subtree: true });
  };
  if (doc.readyState === 'loading') doc.addEventListener('DOMContentLoaded', start, { once: true });
  else start();
}

function quietWithin(element: Element): void {
  if (element.matches(BOXES)) quiet(element);
  element.querySelectorAll(BOXES).forEach(quiet);
}

function quiet(box: Element): void {
  if (!takesText(box) || (box as HTMLInputElement).type === 'password') return;
  box.setAttribute('autocomplete', 'off');
  box.setAttribute('autocorrect', 'off');
  box.setAttribute('spellcheck', 'false');
  box.setAttribute(DONE, '1');
}
