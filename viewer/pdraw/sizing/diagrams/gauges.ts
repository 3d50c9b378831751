// The two diagrams of sizing without a layout: an MCC's share of its box's face, and a line-up's total width.
import type { Size } from '../../base/primitive.ts';
import type { Translate } from '../../base/texts.ts';
import { sizeText, USABLE_PERCENT, usableArea } from '../model/boxes.ts';
import type { SizingView } from '../model/view-model.ts';
import { BLUE, GREEN, INK, type SizingBoard, Sketch, type Style } from './sketch.ts';

const MARGIN = 40;
const BETWEEN_BOXES = 120;

/** A rectangle in the middle of a box, with that share of its area. */
function drawShare(S: Sketch, x: number, { w, h }: Size, share: number, style: Style) {
  // The root is taken because both sides shrink: a share of 0.35 scales each by about 0.592. A
  // share above 1 is cut to 1, so overfull items fill the face and do not spill over it.
  const scale = Math.sqrt(Math.max(0, Math.min(1, share)));
  S.rect(x + (w * (1 - scale)) / 2, (h * (1 - scale)) / 2, w * scale, h * scale, style);
}

const squareCm = (squareMm: number) => Math.round(squareMm / 100);

export function boardMcc({ mcc, chosen, mccRule }: SizingView, T: Translate): SizingBoard | null {
  if (!mcc) return null;
  // Without boxes of its own the gauge falls back on the chosen box. If that is missing too, the
  // picture holds only the texts.
  const boxes = mcc.boxes.length || !chosen ? mcc.boxes : [chosen];
  const fs = 24;
  const S = new Sketch();
  let x = 0;
  for (const box of boxes) {
    S.rect(x, 0, box.w, box.h, { c: INK, lw: 3 });
    drawShare(S, x, box, USABLE_PERCENT / 100, { c: GREEN, lw: 2, dash: '10 6' });
    // The divisor is at least 1, so a box without a face does not divide by zero.
    drawShare(S, x, box, mcc.total_area / Math.max(1, box.w * box.h), { c: BLUE, f: BLUE, fo: 0.25 });
    S.text(x + box.w / 2, -fs, fs, sizeText(box), { b: true });
    // After a box 600 wide the next starts at 720.
    x += box.w + BETWEEN_BOXES;
  }
  // The line of areas describes the first box only; the zero size stands in when there is none.
  const [first = { w: 0, h: 0 }] = boxes;
  const areas = T(
    'Items area %1 cm² · usable (35 %) %2 cm²',
    squareCm(mcc.total_area),
    squareCm(usableArea(first)),
  );
  S.text(0, first.h + 2 * fs, 0.9 * fs, areas, { anchor: 'start', b: true });
  S.text(0, first.h + 3.4 * fs, 0.8 * fs, `${T('Depth')} ≥ ${mcc.max_depth}`, { anchor: 'start' });
  // These are the dictionary's keys, so a changed wording needs a changed entry there.
  const caption =
    mccRule?.sizer === 'NEW' && mccRule.box
      ? 'The NEW sizer chose the box by rails, ducts and the entry zone (see above); this gauge shows the old 35 % area share for comparison.'
      : 'Orvel fills 35 % of each enclosure face by area; there is no layout.';
  return { key: 'mcc', title: T('How Orvel chose the box'), caption: T(caption), out: S.out(MARGIN) };
}

export function boardFull({ full }: SizingView, T: Translate): SizingBoard | null {
  // A width of zero gives no board, just as a missing line-up does.
  if (!full?.total_width) return null;
  const S = new Sketch();
  // Only the width is to scale. The height of 160 is fixed and merely holds the label.
  S.rect(0, 0, full.total_width, 160, { c: BLUE, lw: 2, f: '#e8f0fe' });
  S.text(full.total_width / 2, 100, 42, T('Total width %1 mm', full.total_width), { b: true });
  return {
    key: 'full',
    title: T('How Orvel chose the box'),
    caption: T(
      'Orvel divides the total width into sections; items are not assigned to sections except ACBs.',
    ),
    out: S.out(MARGIN),
  };
}
