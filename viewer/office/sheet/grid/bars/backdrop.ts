// What a menu or a dialog lies on: it covers the screen down to the keyboard.
import { focusCells, isField } from '../input/actions.ts';
import type { Grid, Popup } from '../state.ts';

export function element(className: string): HTMLElement {
  return Object.assign(document.createElement('div'), { className });
}

/** A press on a button in it leaves the focus, and so the keyboard, where it is. */
export function keepFocus(within: HTMLElement): void {
  within.addEventListener('mousedown', (event) => isField(event.target) || event.preventDefault());
}

/** Lists something as open, for Back and Escape, until its `close` is called. */
export function addPopup(grid: Grid, modal: boolean, onClose: () => void): Popup {
  const popup: Popup = {
    modal,
    close() {
      if (!grid.popups.includes(popup)) return;
      grid.popups.splice(grid.popups.indexOf(popup), 1);
      onClose();
    },
  };
  grid.popups.push(popup);
  return popup;
}

export function openLayer(grid: Grid, className: string, onClose?: () => void) {
  for (const open of grid.popups.filter(({ modal }) => modal)) open.close();
  const layer = element(`grid-layer ${className}`);
  const panel = Object.assign(element('grid-panel'), { tabIndex: -1 });
  const focused = document.activeElement as HTMLElement | null;
  const { close } = addPopup(grid, true, () => {
    layer.remove();
    onClose?.();
    if (focused?.isConnected && isField(focused)) focused.focus({ preventScroll: true });
    else focusCells(grid);
  });

  // The finger whose long press opened it came down elsewhere: lifting it presses nothing. A key's click has no detail.
  let isPressed = false;
  layer.addEventListener('pointerdown', () => (isPressed = true));
  const swallow = (event: MouseEvent) => {
    if (isPressed || event.detail === 0) return;
    event.stopPropagation();
    event.preventDefault();
  };
  layer.addEventListener('click', swallow, { capture: true });
  layer.addEventListener('contextmenu', (event) => isField(event.target) || event.preventDefault());
  keepFocus(layer);

  layer.append(panel);
  (grid.root.closest('.oed') ?? document.body).append(layer);
  return { layer, panel, close };
}
