// Where the button that plays the guides again stands: in its corner, but never over the keys at the screen's foot.

/** Its height over the screen's edge on every other screen, px. */
const USUAL = 128;
const GAP = 12;

/** Keeps the button above these parts, which stand on each other at the screen's foot and change their height. */
export function keepGuideButtonAbove(...parts: HTMLElement[]): void {
  const sizes = new ResizeObserver(() => {
    const height = parts.reduce((sum, part) => sum + part.offsetHeight, GAP);
    document.documentElement.style.setProperty('--vg-fab-bottom', `${Math.max(USUAL, height)}px`);
  });
  for (const part of parts) sizes.observe(part);
}
