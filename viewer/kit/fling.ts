// When a finger leaves at speed, the web view starts a fling even where `touch-action` lets nothing scroll. Nothing
// shows it, but the next tap only stops that fling and sends no click: the button seems not to have been pressed.

/** For a surface that moves itself under fingers. What matches `except` inside it scrolls as usual. */
export function preventFling(surface: Element, except = ''): void {
  const onMove = (event: Event) => {
    if (event.cancelable && !(except && (event.target as Element).closest(except))) event.preventDefault();
  };
  surface.addEventListener('touchmove', onMove, { passive: false });
}
