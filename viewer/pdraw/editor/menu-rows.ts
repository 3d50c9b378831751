// The rows of the context menu, and the record of a menu that is open.
import type { PressPoint } from './contract.ts';
import type { EditorIcon } from './icons.ts';

export interface MenuEntry {
  id: string;
  label: string;
  /** The shortcut hint; empty for none. */
  kbd: string;
  enabled: boolean;
  /** Why it is greyed. It may be empty then too. */
  reason: string;
  icon?: EditorIcon;
  /** Shown as destructive. */
  danger?: true;
  /** The label is a tag or a key, and runs left to right. */
  ltr?: true;
  sub?: MenuRow[];
}

export type MenuRow = MenuEntry | { sep: true } | { header: true; label: string };

export const isEntry = (row?: MenuRow): row is MenuEntry => !!row && 'id' in row;

/** A menu or a sub-menu on the screen. Each button carries its index in `items`. */
export interface MenuList {
  el: HTMLElement;
  items: MenuRow[];
}

export interface MenuOptions {
  /** The press, in millimetres of the view. */
  at?: PressPoint | null;
  /** Opened by keys or by a long press: the first row has the focus, and greyed rows show their reasons. */
  kbd?: boolean;
  touch?: boolean;
}

export interface OpenMenu extends MenuList, Required<MenuOptions> {
  /** When it opened. */
  t: number;
  sub: (MenuList & { row: HTMLElement }) | null;
  /** The pending hover timer. */
  hov: number;
  /** Where the mouse first rested over it, and whether it has left that place. */
  px: number | null;
  py: number | null;
  moved: boolean;
  /** Notices when the app's Back takes its element, or its sub-menu's, out of the page. */
  watcher: MutationObserver;
}

/** A finger that rests on the stage. */
export interface LongPress {
  pointerId: number;
  clientX: number;
  clientY: number;
  timer: number;
  /** It has opened the menu, and is still down. */
  fired: boolean;
}
