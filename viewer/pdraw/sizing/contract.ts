// What the drawing window hands to the tab "How it was sized".
import type { Host } from '../base/host.ts';
import type { Layout } from '../base/layout.ts';
import type { PanelRecord } from '../base/record.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import type { Translate } from '../base/texts.ts';

/** What the tab reads of the window's state. */
export interface SizingState {
  /** The open panel is `ids[idx]`. */
  ids?: readonly number[];
  idx?: number;
  variant?: string;
  tab?: string;
  host?: Host;
  T?: Translate;
  rules?: Rules | null;
  lib?: SymbolLibrary | null;
  view?: Pick<Layout, 'views'> | null;
  auto?: Pick<Layout, 'views'> | null;
  /** The transformations' names by id. */
  trNames?: Readonly<Record<number, string>> | null;
}

export interface SizingContext {
  state: SizingState;
  host?: Host;
  data?: PanelRecord | null;
  model?: unknown;
  auto?: unknown;
}

/** Paints into a child of its own, so the window may empty `el` by any means. */
export type MountSizing = (el: HTMLElement, ctx: SizingContext) => { reload(): void } | undefined;
