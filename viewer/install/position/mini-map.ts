// The mini map: which part of the surface a zoomed drawing shows. It gives way to the item and its distances.
import { clamp } from '../../kit/geometry.ts';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { texts } from '../base/texts.ts';
import { around, type Geometry, middle, overlaps, type Rect } from './geometry.ts';
import { shape } from './outlines.ts';
import { P, type ViewBox, viewBoxText } from './view.ts';

/** The zoom from which it helps, and the height of the pane in which it has room, in px. */
const LEAST = { zoom: 1.35, height: 300 };
/** Its distance from the drawing area's start and bottom, in px: the button that plays the guides stands before it. */
const PLACE = { start: 48, bottom: 8 };

/** Its side in px. On a phone it ends before the numbers above and below an item in the middle. */
const side = () => clamp(P.W / 2 - 84, 64, 110);

/** What the mini map covers of the drawing. */
function covered({ x, y, k }: ViewBox): Rect {
  const size = side();
  const left = texts.language === 'ar' ? P.W - PLACE.start - size : PLACE.start;
  return { x: x + left * k, y: y + (P.H - PLACE.bottom - size) * k, w: size * k, h: size * k };
}

/** Whether it has room. `taken` is what the item and its numbers take of the drawing. */
export function hasMiniMap(paneHeight: number, view: ViewBox, taken: readonly Rect[]): boolean {
  if (P.s <= LEAST.zoom || paneHeight < LEAST.height) return false;
  const place = covered(view);
  return !taken.some((rect) => overlaps(rect, place));
}

export function miniMap({ S, I }: Geometry, placed: boolean, view: Rect): TemplateResult {
  const item = around(middle(I), Math.max(I.w, P.FB.w / 80), Math.max(I.h, P.FB.h / 80));
  const size = side();
  return html`<svg class="plate" style="width:${size}px;height:${size}px" viewBox=${viewBoxText(P.FB)} aria-hidden="true">
    ${shape(S, 'face')}${shape(view, 'sight')}${placed ? shape(item, 'here') : nothing}</svg>`;
}
