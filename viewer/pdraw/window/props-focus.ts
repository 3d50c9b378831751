// Brings a part's Properties before the user: in the side panel or, where none is shown, in a read-only window.
import { html, render } from '../../kit/markup.ts';
import type { Placement } from '../base/layout.ts';
import { partOf } from '../model/sizes.ts';
import { openPanelWindow } from './panel-window.ts';
import { type Item, plLine, plOf, tagOf } from './parts.ts';
import type { ShellState } from './state.ts';

/** Label and value. */
function factsOf({ model, T }: ShellState, pl: Placement): string[][] {
  // The part may be missing from the model; type and rating then come from the placement alone.
  const part = partOf(model, pl);
  const lineId = plLine(pl);
  const facts = [
    [T('Name'), tagOf(pl)],
    [T('Type'), part ? part.text || part.role : pl.role],
    [T('Rating'), pl.attrs?.RATING || part?.rating],
    [T('Size'), `${Math.round(pl.w)} × ${Math.round(pl.h)} mm`],
    ['Orvel', lineId ? T('line %1', lineId) : ''],
  ];
  // Facts without a value are left out: a placement with no line has lineId 0, which makes its
  // text empty and drops the Orvel row.
  return facts.filter((fact): fact is string[] => Boolean(fact[1]));
}

function focusSide(side: HTMLElement): boolean {
  const block = side.querySelector('.pde-props');
  block?.scrollIntoView({ block: 'start' });
  // The scroll above has already placed the block, so focusing must not move it again. The result
  // depends on the block alone: true even when it holds no enabled control.
  block
    ?.querySelector<HTMLElement>(':is(input, select, textarea, button):enabled')
    ?.focus({ preventScroll: true });
  return block !== null;
}

/** False when there was nothing to show. */
export function propsFocus(S: ShellState, item?: Item | null): boolean {
  const { side } = S.els;
  // A side panel that is not displayed has no client rects. When it is used, the item is ignored
  // and the Properties already in it are brought forward; on a phone the window is used in any
  // case.
  if (!S.phone && side?.getClientRects().length) return focusSide(side);
  const pl = plOf(S, item);
  if (!pl) return false;
  const { root } = openPanelWindow(S, {
    icon: 'info',
    title: `${S.T('Properties')} — ${tagOf(pl)}`,
    className: 'pdr-facts',
    width: 360,
    height: 360,
    heightShare: 0.7,
  });
  render(
    factsOf(S, pl).map(([label, value]) => html`<p><b>${label}</b>: <bdi>${value}</bdi></p>`),
    root,
  );
  return true;
}
