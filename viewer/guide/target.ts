/** The first element that matches and can be seen. A selector that is not valid matches nothing. */
export function findTarget(selector: string): Element | null {
  let found: Iterable<Element>;
  try {
    found = document.querySelectorAll(selector);
  } catch {
    return null;
  }
  for (const element of found) if (canBeSeen(element)) return element;
  return null;
}

export function canBeSeen(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  if (!element.isConnected || width < 2 || height < 2) return false;
  for (let up: Element | null = element; up; up = up.parentElement) {
    const { display, visibility, opacity } = getComputedStyle(up);
    if (display === 'none' || visibility === 'hidden' || Number(opacity) === 0) return false;
  }
  return true;
}

/** A sheet that the screen opened by itself covers what a guide would point at. */
export const sheetIsOpen = (): boolean => document.querySelector('.sheet-layer:not([hidden])') !== null;
