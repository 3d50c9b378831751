// New marks: a comment or a text where a tap lands, a box or a stroke that a finger draws.
import { boxAround, boxOf, clamp, summed } from '../../kit/geometry.ts';
import { drawn } from '../../kit/markup.ts';
import { markUnit, pointsToPdf, r2 } from '../../marks/geometry.ts';
import type { Draw, Place } from '../gestures/state.ts';
import { ptOf } from '../pages/view.ts';
import { S } from '../state.ts';
import { commit } from './changes.ts';
import { newTextBox, pinBox } from './geometry.ts';
import { openMarkSheet } from './mark-sheet.ts';
import { isRead, newMark } from './marks.ts';
import { paintStroke } from './paint.ts';

/** The longest stroke that is kept, in points. */
const LONGEST = 2000;

/** Puts a comment or a text box at the tap and asks for its words. */
export function placeAt({ page }: Place, event: PointerEvent): void {
  const at = ptOf(page, event);
  if (!at || !isRead(page)) return;
  const u = markUnit(page.w1);
  const mark =
    S.tool === 'text'
      ? newMark(page, 'text', newTextBox(at, page, u), { wrap: 1 })
      : newMark(page, 'pin', pinBox(at, u));
  commit(mark);
  openMarkSheet(mark.id, true);
}

/** Follows the finger and shows what it draws. */
export function moveDraw(gesture: Draw, event: PointerEvent): void {
  const { page, tool, pts } = gesture;
  const at = ptOf(page, event);
  if (!at) return;
  // A box ends where its page does; of a stroke that leaves the page the part on it is seen.
  gesture.b = tool === 'box' ? { x: clamp(at.x, 0, page.w1), y: clamp(at.y, 0, page.h1) } : at;
  const u = markUnit(page.w1);
  const apart = Math.min(1.5 * u, 3 / page.scale);
  if (tool === 'ink' && pts.length < LONGEST && summed(pts.at(-1)!, at) >= apart) pts.push(at);
  gesture.svg = preview(gesture, u);
  paintStroke(page, gesture.svg);
}

function preview({ tool, a, b, pts }: Draw, u: number): string {
  const stroke = drawn`stroke="${S.color}" stroke-width="${r2(2 * u)}"`;
  if (tool === 'ink') {
    const line = pts.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ');
    return `${drawn`<polyline points="${line}" fill="none" ${stroke} stroke-linecap="round" stroke-linejoin="round"/>`}`;
  }
  const [left, top, right, bottom] = boxOf(a.x, a.y, b.x, b.y);
  return `${drawn`<rect x="${r2(left)}" y="${r2(top)}" width="${r2(right - left)}" height="${r2(bottom - top)}" fill="${S.color}" fill-opacity=".08" ${stroke} stroke-dasharray="${r2(4 * u)} ${r2(3 * u)}"/>`}`;
}

/** Drops the stroke. */
export function clearDraw({ page }: Draw): void {
  paintStroke(page, '');
}

/** Makes a mark of what was drawn, unless it is too small to be meant. */
export function endDraw(gesture: Draw) {
  const { page, tool, a, b, pts } = gesture;
  clearDraw(gesture);
  if (!isRead(page)) return;
  if (tool === 'ink') {
    const around = boxAround(pts.map(({ x, y }) => [x, y, x, y]));
    if (!around || pts.length < 2) return;
    const points = pointsToPdf(
      page.vp,
      pts.map(({ x, y }) => [x, y]),
    );
    return commit(newMark(page, 'ink', around, { points }));
  }
  const box = boxOf(a.x, a.y, b.x, b.y);
  const least = 4 * markUnit(page.w1);
  if (box[2] - box[0] < least || box[3] - box[1] < least) {
    // A tap on the box that was just drawn opens its sheet again.
    if (!gesture.moved && gesture.mid && gesture.mid === S.sel) openMarkSheet(gesture.mid, false);
    return;
  }
  const mark = newMark(page, 'box', box);
  commit(mark);
  openMarkSheet(mark.id, true);
}
