// The open context menu: opening and closing it and its sub-menu, and driving it by pointer and keys.
import { isArabic } from '../../../base/texts.ts';
import { own } from '../../../base/values.ts';
import type { MenuList, MenuOptions, OpenMenu } from '../../menu-rows.ts';
import { type Editor, isAlive } from '../../state.ts';
import { runAct, tellWhyGreyed } from './actions.ts';
import { entryOf, focus, placeAt, placeBeside, placeOver, rowAt, rowsOf, showList } from './list.ts';
import { menuEntries } from './subject.ts';

const HOVER_MS = 180;

/** A mouse that stays within so many pixels only rests where the menu came up. */
const REST_PX = 2;

/** The open menu, or null. The app's Back removes the topmost menu's element itself: that counts as Escape. */
export function currentMenu(editor: Editor): OpenMenu | null {
  const menu = editor.x.ctx;
  if (menu?.sub && !menu.sub.el.isConnected) focus(closeSub(menu));
  if (menu && !menu.el.isConnected) closeToStage(editor);
  return editor.x.ctx;
}

export function ctxState(editor: Editor) {
  const menu = currentMenu(editor);
  return menu && { items: menu.items, at: menu.at, sub: !!menu.sub, el: menu.el };
}

/** Leaves the focus alone. */
export function ctxClose({ x }: Editor): void {
  const menu = x.ctx;
  if (!menu) return;
  x.ctx = null;
  clearTimeout(menu.hov);
  menu.watcher.disconnect();
  closeSub(menu);
  menu.el.remove();
}

function closeToStage(editor: Editor): void {
  ctxClose(editor);
  focus(editor.els?.stage);
}

/** Answers the row that held it. */
function closeSub(menu: OpenMenu): HTMLElement | undefined {
  const { sub } = menu;
  menu.sub = null;
  sub?.el.remove();
  sub?.row.setAttribute('aria-expanded', 'false');
  return sub?.row;
}

function showMenu(editor: Editor, { at = null, kbd = false, touch = false }: MenuOptions): OpenMenu {
  ctxClose(editor);
  const list = showList(editor, menuEntries(editor), kbd);
  const watcher = new MutationObserver(() => currentMenu(editor));
  const pointer = { hov: 0, px: null, py: null, moved: false };
  const menu: OpenMenu = { ...list, ...pointer, at, kbd, touch, t: Date.now(), sub: null, watcher };
  editor.x.ctx = menu;
  menu.el.setAttribute('aria-label', editor.T('Context menu'));
  watcher.observe(document.body, { childList: true });
  listen(editor, menu, menu);
  return menu;
}

/** Opens the menu of the present subject at a client point. */
export function ctxOpen(editor: Editor, cx: number, cy: number, options?: MenuOptions | null): boolean {
  if (!isAlive(editor)) return false;
  const menu = showMenu(editor, options ?? {});
  placeAt(editor, menu.el, cx, cy);
  focus(menu.kbd ? rowsOf(menu)[0] : menu.el);
  return true;
}

/** Asks for the rows again. The user keeps their place: the scroll position, and the row that Enter would pick. */
export function ctxRefresh(editor: Editor): void {
  const old = currentMenu(editor);
  if (!old) return;
  const [was, scrollTop] = [old.el.getBoundingClientRect(), old.el.scrollTop];
  const current = old.sub?.row ?? rowAt(old, document.activeElement);
  const menu = showMenu(editor, old);
  placeOver(editor, menu.el, was);
  menu.el.scrollTop = scrollTop;
  const same = current && rowsOf(menu).find((row) => entryOf(menu, row).id === entryOf(old, current).id);
  focus(same ?? (menu.kbd ? rowsOf(menu)[0] : menu.el));
}

const opensSub = (list: MenuList, row: HTMLElement) => entryOf(list, row).enabled && !!entryOf(list, row).sub;

function openSub(editor: Editor, menu: OpenMenu, row: HTMLElement): MenuList {
  if (menu.sub?.row === row) return menu.sub;
  closeSub(menu);
  const sub = (menu.sub = { ...showList(editor, entryOf(menu, row).sub ?? [], menu.kbd), row });
  sub.el.classList.add('pdr-ctx-sub');
  sub.el.setAttribute('aria-label', entryOf(menu, row).label);
  row.setAttribute('aria-expanded', 'true');
  placeBeside(editor, sub.el, row);
  listen(editor, menu, sub);
  return sub;
}

function pick(editor: Editor, menu: OpenMenu, list: MenuList, row: HTMLElement): void {
  const entry = entryOf(list, row);
  if (!entry.enabled) {
    if (!menu.kbd) tellWhyGreyed(editor, entry);
  } else if (entry.sub) focus(rowsOf(openSub(editor, menu, row))[0]);
  else {
    closeToStage(editor);
    runAct(editor, entry.id, menu.at);
  }
}

function noteMovement(menu: OpenMenu, { clientX, clientY }: PointerEvent): void {
  menu.px ??= clientX;
  menu.py ??= clientY;
  menu.moved ||= Math.max(Math.abs(clientX - menu.px), Math.abs(clientY - menu.py)) > REST_PX;
}

/** A finger does not hover: a sub-menu that opened under it would be pressed when it lifts. */
function hover(editor: Editor, menu: OpenMenu, list: MenuList, event: PointerEvent): void {
  const row = rowAt(list, event.target);
  if (!row || event.pointerType === 'touch' || (menu.kbd && !menu.moved)) return;
  focus(row);
  clearTimeout(menu.hov);
  if (list !== menu) return;
  menu.hov = window.setTimeout(() => {
    if (opensSub(menu, row)) openSub(editor, menu, row);
    else closeSub(menu);
  }, HOVER_MS);
}

function listen(editor: Editor, menu: OpenMenu, list: MenuList): void {
  const { el } = list;
  el.addEventListener('pointerover', (event) => hover(editor, menu, list, event));
  el.addEventListener('pointermove', (event) => {
    const wasResting = !menu.moved;
    noteMovement(menu, event);
    if (wasResting && menu.moved) hover(editor, menu, list, event);
  });
  el.addEventListener('pointerdown', ({ target }) => {
    if (list === menu && rowAt(menu, target) !== menu.sub?.row) closeSub(menu);
  });
  el.addEventListener('click', (event) => {
    const row = rowAt(list, event.target);
    if (!row) return;
    event.preventDefault();
    event.stopPropagation();
    pick(editor, menu, list, row);
  });
  el.addEventListener('contextmenu', (event) => event.preventDefault());
}

/** By key: the index of the row that takes the focus, from the present one (−1 for none) and the number of rows. */
const STEPS: Record<string, (index: number, count: number) => number> = {
  ArrowDown: (index, count) => (index + 1) % count,
  ArrowUp: (index, count) => (index > 0 ? index : count) - 1,
  Home: () => 0,
  End: (_, count) => count - 1,
};

const PICK_KEYS = ['Enter', ' ', 'Spacebar'];

/** An open menu takes every key. */
export function menuKey(editor: Editor, menu: OpenMenu, event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
  clearTimeout(menu.hov);
  const { key } = event;
  const [forward, back] = isArabic(editor.host) ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft'];
  const list = menu.sub ?? menu;
  const rows = rowsOf(list);
  const row = rowAt(list, document.activeElement);
  const step = own(STEPS, key);
  if (step) {
    const next = rows[step(row ? rows.indexOf(row) : -1, rows.length)];
    focus(next);
    next.scrollIntoView({ block: 'nearest' });
  } else if (menu.sub && (key === 'Escape' || key === back)) focus(closeSub(menu));
  else if (key === 'Escape' || key === 'Tab') closeToStage(editor);
  else if (row && key === forward && opensSub(list, row)) pick(editor, menu, list, row);
  else if (row && PICK_KEYS.includes(key) && !event.repeat) {
    menu.kbd = true;
    pick(editor, menu, list, row);
  }
}
