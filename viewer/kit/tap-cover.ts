// The second tap of a double tap must not press what comes to light when the first one closes a sheet.

const COVERED_MS = 350;

/** Answers what covers the place of the last tap on `layer` for a moment, if that tap was just now. */
export function createTapCover(layer: HTMLElement): () => void {
  let last: MouseEvent | null = null;
  layer.addEventListener('click', (click) => (last = click), { capture: true });
  return () => {
    // A click from the keyboard has a `detail` of 0 and no place.
    if (!last?.detail || performance.now() - last.timeStamp > COVERED_MS) return;
    const cover = document.createElement('i');
    cover.className = 'tap-cover';
    cover.style.left = `${last.clientX}px`;
    cover.style.top = `${last.clientY}px`;
    document.body.append(cover);
    setTimeout(() => cover.remove(), COVERED_MS);
  };
}
