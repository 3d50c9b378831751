// Keeps touches on a guide from reaching the page under it.

const FROM_FINGERS = [
  'pointerdown',
  'pointermove',
  'pointerup',
  'touchstart',
  'touchmove',
  'touchend',
  'mousedown',
  'click',
  'wheel',
  'contextmenu',
] as const;

/**
 * Keeps what fingers do on an element from the page under it, and the page from moving with them. `cancels` names
 * further events that lose their own effect, such as the click that follows a touch.
 */
export function shield(element: HTMLElement, cancels: (event: Event) => boolean = () => false): void {
  for (const name of FROM_FINGERS) {
    element.addEventListener(
      name,
      (event) => {
        event.stopPropagation();
        const moves = name === 'touchmove' || name === 'wheel';
        if (event.cancelable && (moves ? !scrolls(event.target as Element) : cancels(event))) {
          event.preventDefault();
        }
      },
      { passive: false },
    );
  }
}

/** A bubble or card that is taller than the window must move under the finger, or its buttons are out of reach. */
function scrolls(target: Element): boolean {
  const box = target.closest('.vg-bubble, .vg-card');
  return !!box && box.scrollHeight > box.clientHeight;
}
