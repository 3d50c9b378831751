// From an item that the editor names to its placement, and from a placement to its priced line.
import type { LayoutView, Placement } from '../base/layout.ts';
import { int, own, str } from '../base/values.ts';
import { partRef } from '../moves/rekey.ts';
import type { ShellState } from './state.ts';

/** A placement, or what names one: its pid or its stable key. */
export type Item = Partial<Placement> | string;

export function plOf({ view, tab }: Pick<ShellState, 'view' | 'tab'>, item?: Item | null): Placement | null {
  const name = typeof item === 'object' ? item?.pid || item?.skey : str(item);
  if (!name) return null;
  if (typeof item === 'object' && item?.x != null) return item as Placement;
  const items = [tab, 'inside', 'front'].flatMap((one) => own<LayoutView>(view?.views, one)?.items ?? []);
  return items.find(({ pid, skey }) => pid === name || skey === name) ?? null;
}

/** The id of a placement's line; 0 when it has none. */
export const plLine = (pl: Partial<Placement>) => int(pl.line_id) || partRef(pl).line_id;

export const lineOf = ({ model }: Pick<ShellState, 'model'>, lineId: number) =>
  model.lines.find(({ line_id }) => line_id === lineId);

/** What the user knows a placement by. */
export const tagOf = (pl: Placement) => str(pl.attrs?.TAG || pl.skey);
