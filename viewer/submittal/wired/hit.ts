import { wsfHitAt, wsfHitPick, wsfLabStacks } from '../../wires/tap.ts';
import type { WiresHit } from '../gestures/hands.ts';
import type { OneFinger } from '../gestures/state.ts';
import { ptOf } from '../pages/view.ts';
import { cfg, S } from '../state.ts';
import { isDrawn, WS } from './state.ts';

/** How far beside a wire a tap may land, in px. */
const reach = ({ pointerType }: PointerEvent) => (pointerType === 'mouse' ? 8 : 16);

/** The wires that a tap on the drawing means; null when it means none. */
export function wswHit({ page }: OneFinger, event: PointerEvent): WiresHit | null {
  if (!cfg.wired || !WS.on || !WS.same || !page?.vp || S.tool !== 'none') return null;
  const entry = WS.pg.get(page.n);
  const at = ptOf(page, event);
  if (!entry?.rows || !at) return null;
  entry.stk ??= wsfLabStacks(entry.rows, entry.paths, true);
  const hits = wsfHitAt(
    entry.stk,
    entry.paths,
    new Set(entry.rows.filter(isDrawn).map(({ k }) => k)),
    (at.x / page.w1) * 10_000,
    (at.y / page.h1) * 10_000,
    page.w / 10_000,
    page.h / 10_000,
    reach(event),
  );
  const pick = wsfHitPick(hits);
  return pick && { P: entry, ks: 'ks' in pick ? pick.ks : [pick.k] };
}
