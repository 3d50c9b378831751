// Popovers and lists that float in a window. Back closes them before it closes the window under them.

const closers = new WeakMap<Element, () => void>();

/** `close` must remove or hide the element. */
export function closeOnBack(floating: HTMLElement, close: () => void): void {
  floating.dataset.floating = '';
  closers.set(floating, close);
}

/** Closes the topmost one that shows in a window. False when none does. */
export function closeFloating(win?: HTMLElement): boolean {
  const topmost = [...(win?.querySelectorAll('[data-floating]:not([hidden])') ?? [])].at(-1);
  if (topmost) closers.get(topmost)?.();
  return topmost !== undefined;
}
