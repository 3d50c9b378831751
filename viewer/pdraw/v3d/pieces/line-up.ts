// What the families of several boxes side by side share. They reason in heights z above the bottom of the boxes.
import type { LayoutNote, LayoutView, Placement } from '../../base/layout.ts';
import type { Primitive, Rect } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { dimPrims } from '../../layout/dimensions.ts';
import { LRM, note } from '../../layout/placement.ts';
import type { OuterBox } from './boxes.ts';

/** The y of something `h` high whose bottom is at `z`, in a line-up `H` high. */
export const Yof = (H: number, z: number, h: number) => r2(H - z - h);

/** How far a door leaf stands in from its box's left side and bottom, and how much narrower and lower it is. */
const LEAF = { wall: { x: 3.2, y: 2.5, w: 5, h: 5 }, floor: { x: 2, y: 22, w: 8, h: 22.5 } };

/** The door leaf of a box whose left side is at `x`. Its `y` is the z of its bottom. */
export function leafOf(x: number, W: number, H: number, floor: boolean): Rect {
  const less = floor ? LEAF.floor : LEAF.wall;
  return { x: r2(x + less.x), y: less.y, w: r2(W - less.w), h: r2(H - less.h) };
}

/** The overall width, below the base, and the height without the base. */
export function frameDims(W: number, H: number, baseH: number): Primitive[] {
  const below = H + baseH + 45;
  return [
    ...dimPrims(0, below, W, below, Math.round(W), true),
    ...dimPrims(-45, 0, -45, H, Math.round(H), false),
  ];
}

/** Whether two line-ups agree to the millimetre. An unknown depth agrees with any. */
export function sameBoxes(a: readonly OuterBox[], b: readonly OuterBox[]): boolean {
  const near = (one: number, other: number) => Math.abs(one - other) < 1;
  const same = ({ W, H, D }: OuterBox, other: OuterBox) =>
    near(W, other.W) && near(H, other.H) && (!D || !other.D || near(D, other.D));
  return a.length === b.length && a.every((box, i) => same(box, b[i]));
}

/** Says which boxes Varo 3D would build in place of the priced ones. */
export function noteWould(notes: LayoutNote[], boxes: readonly OuterBox[]): void {
  const text = boxes.map(({ W, H, D }) => (D ? [W, H, D] : [W, H]).map(Math.round).join('×')).join(' + ');
  notes.push(
    note(
      'v3d_would_build',
      `Varo 3D would build ${text} — drawn in the box Orvel prices.`,
      `يبني Varo 3D ${LRM}${text}${LRM} — رُسمت في الخزانة التي يسعّرها Orvel.`,
    ),
  );
}

function fittedNote(scale: number): LayoutNote {
  const percent = Math.round(scale * 100);
  const scaled =
    scale < 1
      ? { en: `scaled to ${percent} % and `, ar: `صُغّرت القطع إلى ${percent} % و` }
      : { en: '', ar: '' };
  return note(
    'v3d_fitted',
    `Varo 3D's layout does not fit the box Orvel prices — the parts are ${scaled.en}moved to stay inside it.`,
    `توزيع Varo 3D لا يتسع في الخزانة التي يسعّرها Orvel — ${scaled.ar}نُقلت لتبقى داخلها.`,
  );
}

const BOX_ROLES = ['enclosure', 'base', 'plate', 'door'];

const isContent = (item: Placement) => item.layer !== 'encl' && !BOX_ROLES.includes(item.role ?? '');

/** Moves, and if need be shrinks, what the view holds until it lies within `W` × `H`, and says so. */
export function fitInside(view: LayoutView, W: number, H: number, notes: LayoutNote[]): void {
  const content = view.items.filter(isContent);
  let [x0, y0, x1, y1] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y, w, h } of content)
    [x0, y0, x1, y1] = [Math.min(x0, x), Math.min(y0, y), Math.max(x1, x + w), Math.max(y1, y + h)];
  if (x0 >= -0.5 && y0 >= -0.5 && x1 <= W + 0.5 && y1 <= H + 0.5) return;

  const scale = Math.min(1, W / Math.max(1, x1 - x0), H / Math.max(1, y1 - y0));
  const left = Math.min(Math.max(x0, 0), W - (x1 - x0) * scale);
  const top = Math.min(Math.max(y0, 0), H - (y1 - y0) * scale);
  for (const item of content) {
    item.x = r2(left + (item.x - x0) * scale);
    item.y = r2(top + (item.y - y0) * scale);
    item.w = r2(item.w * scale);
    item.h = r2(item.h * scale);
  }
  notes.push(fittedNote(scale));
}
