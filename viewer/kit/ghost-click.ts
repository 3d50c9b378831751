// After a tap the web view sends a click of its own to whatever lies under the finger by then. Where a surface acts on
// the tap itself and opens a card or a sheet there, that ghost click would press it.

export interface GhostClickGuard {
  /** Starts guarding the taps on this surface. Clicks inside it always pass. */
  watch(surface: Element): void;
  /** Call it when the surface acts on a tap: for so many ms, clicks outside the surface do nothing. */
  swallowFor(ms: number): void;
}

export function createGhostClickGuard(): GhostClickGuard {
  let until = 0;
  return {
    watch(surface) {
      const swallow = (event: MouseEvent) => {
        if (performance.now() >= until || surface.contains(event.target as Node)) return;
        event.stopPropagation();
        event.preventDefault();
      };
      document.addEventListener('click', swallow, { capture: true });
    },
    swallowFor(ms) {
      until = performance.now() + ms;
    },
  };
}
