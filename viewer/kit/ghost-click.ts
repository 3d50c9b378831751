// After a tap the web view sends a click of its own to whatever lies under the finger by then. Where a surface acts on
// the tap itself and opens a card or a sheet there, that ghost click would press it.

export interface GhostClickGuard {
  /** Starts guarding the taps on this surface. Clicks inside it always pass. */
  watch(surface: Element): void;
  /** Call it when the surface acts on a tap: for so many ms, clicks outside the surface do nothing. 0 ends that. */
  swallowFor(ms: number): void;
}

export function createGhostClickGuard(): GhostClickGuard {
  let until = 0;
  /** No finger has come down since the tap. */
  let sameTouch = false;
  return {
    watch(surface) {
      const swallow = (event: MouseEvent) => {
        // A busy page gets the tap's own click late: there it counts when it was made.
        const time = sameTouch ? event.timeStamp : performance.now();
        if (!event.isTrusted || time >= until || surface.contains(event.target as Node)) return;
        event.stopPropagation();
        event.preventDefault();
      };
      document.addEventListener('pointerdown', () => (sameTouch = false), { capture: true });
      // The mouse-down that comes with the click would focus a field and raise the keyboard.
      for (const name of ['mousedown', 'click'] as const)
        document.addEventListener(name, swallow, { capture: true });
    },
    swallowFor(ms) {
      until = performance.now() + ms;
      sameTouch = ms > 0;
    },
  };
}
