// Whose a key is: the open menu's, a field's, another window's, or the editor's.
import { str } from '../../base/values.ts';
import { destroy } from '../lifecycle.ts';
import type { Editor } from '../state.ts';
import { currentMenu, menuKey } from './menu/menu.ts';
import { pressKey, releaseKey, setPanMode } from './shortcuts.ts';

const FIELDS = 'input, textarea, select';

/** On an Arabic keyboard a letter's key counts as the Latin letter that is printed on it too. */
function keyOf({ key, code, altKey }: KeyboardEvent): string {
  const printed = !altKey && /[^ -~]/.test(key) ? /^(?:Key|Digit)(.)$/.exec(code)?.[1] : undefined;
  const name = printed ?? str(key);
  return name.length === 1 ? name.toLowerCase() : name;
}

/** The menu counts as a part of the window: when the wheel closes it, the keys are still the editor's. */
function isInWindow({ S, x, els }: Editor, target: EventTarget | null): boolean {
  const parts = [S.win?.el, els?.host, els?.side, x.ctx?.el, x.ctx?.sub?.el];
  return target instanceof Node && parts.some((part) => part?.contains(target));
}

/** A question or another window lies over the stage. A bottom sheet leaves its top free, and the drawing in use. */
function isCovered(editor: Editor, stage: HTMLElement): boolean {
  const { left, top, width } = stage.getBoundingClientRect();
  return [0.1, 0.5, 0.9].every((share) => {
    const onTop = document.elementFromPoint(left + share * width, top + 1);
    return onTop && !isInWindow(editor, onTop);
  });
}

function hasTheFocus(editor: Editor, focused: Element | null): boolean {
  const isNowhere = !focused || focused === document.body || focused === document.documentElement;
  return isNowhere ? editor.x.hot : isInWindow(editor, focused);
}

function onKeyDown(editor: Editor, event: KeyboardEvent): void {
  const { S, els } = editor;
  if (!els?.stage.isConnected) {
    if (S.win && !S.win.el.isConnected) destroy(editor);
    return;
  }
  const menu = currentMenu(editor);
  if (menu) return void menuKey(editor, menu, event);
  const focused = document.activeElement as HTMLElement | null;
  if (!hasTheFocus(editor, focused)) return;
  if (focused?.matches(FIELDS) || focused?.isContentEditable) {
    if (event.key === 'Escape' && els.side?.contains(focused)) els.stage.focus({ preventScroll: true });
    return;
  }
  if (isCovered(editor, els.stage)) return;
  const { ctrlKey, metaKey, shiftKey: shift, altKey: alt, repeat } = event;
  if (pressKey(editor, { key: keyOf(event), ctrl: ctrlKey || metaKey, shift, alt, repeat }))
    event.preventDefault();
}

export function connectKeys(editor: Editor): void {
  const { life, x } = editor;
  const first = { capture: true, signal: life.signal };
  const noteTarget = ({ target }: Event) => (x.hot = isInWindow(editor, target));
  document.addEventListener('keydown', (event) => onKeyDown(editor, event), first);
  document.addEventListener('keyup', (event) => releaseKey(editor, keyOf(event)), first);
  document.addEventListener('pointerdown', noteTarget, first);
  // A sheet that a key opened has seen no press, and its focused button may be painted away.
  document.addEventListener('focusin', noteTarget, first);
  // The release of Space would go to another program.
  window.addEventListener('blur', () => setPanMode(editor, false), { signal: life.signal });
}
