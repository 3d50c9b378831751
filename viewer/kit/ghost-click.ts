// After a tap the web view sends a click of its own to whatever lies under the finger by then. Where a surface acts on
// the tap itself and opens a card or a sheet there, that ghost click would press it.

export interface GhostClickGuard {
  /** Starts guarding the taps on this surface. Clicks inside it always pass. */
  watch(surface: Element): void;
  /** Call it when the surface acts on a tap: the click that comes of it does nothing outside the surface. */
  swallow(): void;
}

export function createGhostClickGuard(): GhostClickGuard {
  /** The surface has acted on the last touch. */
  let isActedOn = false;
  return {
    watch(surface) {
      const swallow = (event: MouseEvent) => {
        // A click from the keyboard has a `detail` of 0.
        const isFromKeyboard = event.type === 'click' && event.detail === 0;
        if (!event.isTrusted || !isActedOn || isFromKeyboard || surface.contains(event.target as Node))
          return;
        event.stopPropagation();
        event.preventDefault();
      };
      document.addEventListener('pointerdown', () => (isActedOn = false), { capture: true });
      // The mouse-down that comes with the click would focus a field and raise the keyboard.
      for (const name of ['mousedown', 'click'] as const)
        document.addEventListener(name, swallow, { capture: true });
    },
    swallow() {
      isActedOn = true;
    },
  };
}
