/** A field that got the focus is brought into sight once the keyboard has come up. */
const KEYBOARD_MS = 320;

/**
 * Keeps a sheet layer's content above the keyboard: `--kb` on the layer is the covered height, `--vh` the height
 * that is left. Answers the measuring, to be called when the layer is shown.
 */
export function fitAboveKeyboard(layer: HTMLElement): () => void {
  const viewport = window.visualViewport;

  function fit() {
    if (layer.hidden) return;
    // What the page itself sees, or what the app told: the host bridge or the screen keeps that on the root.
    const seen = viewport ? Math.max(0, window.innerHeight - viewport.height - viewport.offsetTop) : 0;
    const told = Number.parseFloat(document.documentElement.style.getPropertyValue('--kb')) || 0;
    const left = told > seen || !viewport ? window.innerHeight - told : viewport.height;
    layer.style.setProperty('--kb', `${Math.max(seen, told)}px`);
    layer.style.setProperty('--vh', `${left}px`);
  }

  window.addEventListener('resize', fit);
  window.addEventListener('varokb', fit);
  viewport?.addEventListener('resize', fit);
  viewport?.addEventListener('scroll', fit);
  layer.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement)) return;
    setTimeout(() => target.scrollIntoView({ block: 'nearest' }), KEYBOARD_MS);
  });
  return fit;
}
