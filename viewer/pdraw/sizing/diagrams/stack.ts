// The stack diagram: Varo 3D's mounting stack on the plate of the chosen box.
import { ltr } from '../../../kit/texts.ts';
import type { Rules } from '../../base/rules.ts';
import type { Translate } from '../../base/texts.ts';
import { clamp } from '../../base/values.ts';
import { plateFace } from '../../model/sizes.ts';
import type { PlateCheck, SizingView, StackBands, StackWidths } from '../model/view-model.ts';
import { afterFigure, hasArabic } from './bidi.ts';
import { BLUE, FAINT, GREEN, GREY, INK, mm, RED, type SizingBoard, Sketch, segmentColour } from './sketch.ts';

/**
 * One fill for each band in drawBands, by position. A seventh band would get no fill, unlike the
 * segment colours, which start again from the first.
 */
const BAND_FILLS = ['#e8f0fe', '#fef7e0', '#f3e8fd', '#e6f4ea', '#fce8e6', '#e0f7fa'];
const BAND_OUTLINE = '#bdc1c6';

/** Lengths that differ by less are equal. */
const TOLERANCE = 0.01;

/** The diagram while it is drawn. FW × FH is the plate's face, `fs` the font size. */
interface Plate {
  S: Sketch;
  T: Translate;
  FW: number;
  FH: number;
  fs: number;
  check: PlateCheck;
  /**
   * This and `width` come from `check`, where both may be missing. boardStack has tested them, so
   * the drawing functions need not.
   */
  stack: StackBands;
  width: StackWidths;
  /** The baseline of the lowest label beside the plate. */
  lastLabel: number;
}

/** The first bands are thinner than a line of text: a label moves down until it clears the one above. */
function labelBand(plate: Plate, middle: number, height: number, label: string, c: string) {
  const { S, FW, fs } = plate;
  // With a font size of 20 and the last label at 27, a band whose middle is at 30 wants its label
  // at 37 but gets 47. This works only if bands are labelled from top to bottom.
  plate.lastLabel = Math.max(middle + 0.35 * fs, plate.lastLabel + fs);
  S.text(FW + 48, plate.lastLabel, 0.85 * fs, `${mm(height)}  ${label}`, { c, anchor: 'start' });
}

function drawFeeders({ S, FW, check, width }: Plate, top: number) {
  const { len, gap, incomer_w } = width;
  // The columns stand on both sides of the centred incomer, a gap away. On a plate 600 wide with
  // an incomer of 100, a gap of 50 and a length of 150, they start at 50 and 400.
  const [leftX, rightX] = [FW / 2 - incomer_w / 2 - gap - len, FW / 2 + incomer_w / 2 + gap];
  const taken = { c: BLUE, lw: 1, f: '#d2e3fc' };
  let [leftY, rightY] = [top, top];
  // Feeders lie across the plate: `len` runs sideways and `w` downwards. In a row without a right
  // feeder a dashed place as large as the left one is drawn.
  for (const [left, right] of check.rows) {
    S.rect(leftX, leftY, len, left.w, taken);
    S.rect(rightX, rightY, len, (right ?? left).w, right ? taken : { c: FAINT, lw: 1, dash: '4 4' });
    // Each column keeps its own height, so partners of different size do not leave holes.
    leftY += left.w;
    rightY += (right ?? left).w;
  }
}

function drawIncomer({ S, FW, stack, width }: Plate, top: number) {
  S.rect(FW / 2 - width.incomer_w / 2, top, width.incomer_w, stack.incomer_h, { c: INK, f: '#e8eaed' });
}

/** Answers where the last band ends. */
function drawBands(plate: Plate): number {
  const { S, T, FW, stack, width } = plate;
  // From top to bottom, as they are stacked. The position in this list also decides a band's fill
  // and colour.
  const bands = [
    { label: 'top', height: stack.top_clear },
    { label: 'riser holder', height: stack.riser },
    { label: 'top', height: stack.top_clear2 },
    { label: 'feeder columns', height: stack.column, drawContent: drawFeeders },
    { label: stack.has_ct ? 'CT band' : 'no CT: 10', height: stack.ct_band },
    { label: 'incomer', height: stack.incomer_h, drawContent: drawIncomer },
  ];
  return bands.reduce((top, { label, height, drawContent }, i) => {
    const c = segmentColour(i);
    S.rect(width.side, top, FW - 2 * width.side, height, { c: BAND_OUTLINE, lw: 0.8, f: BAND_FILLS[i] });
    S.line(FW + 30, top, FW + 30, top + height, { c, lw: 2 });
    S.line(FW + 20, top, FW + 40, top, { c });
    labelBand(plate, top + height / 2, height, afterFigure(T(label)), c);
    // Has to follow the band's own rectangle, which would cover the devices otherwise.
    drawContent?.(plate, top);
    return top + height;
  }, 0);
}

function drawCableEntry(plate: Plate, top: number) {
  const { S, T, FW, FH, fs, stack, width } = plate;
  // What the bands leave over, negative when they run past the plate: 675 - 775 = -100. The label
  // shows that figure, while the rectangle is cut to zero.
  const height = FH - top;
  const suffices = height >= stack.bottom - TOLERANCE;
  const c = suffices ? GREY : RED;
  const look = suffices ? { c: BAND_OUTLINE, f: '#f1f3f4' } : { c: RED, f: '#fce8e6' };
  S.rect(width.side, top, FW - 2 * width.side, Math.max(0, height), look);
  S.line(FW + 30, top, FW + 30, FH, { c, lw: 2 });
  const label = `${afterFigure(T('cable entry (N/PE)'))} (≥ ${stack.bottom})`;
  // At least half a font size below the bands' end, so the label does not climb back when the
  // height is small or negative.
  labelBand(plate, top + Math.max(height, fs) / 2, height, label, c);
}

function drawWidthChain({ S, FW, fs, check, width }: Plate, y: number) {
  const { side, len, gap, incomer_w } = width;
  // Centred by the needed width, so a stack too wide sticks out evenly: 660 on a plate of 600
  // starts at -30.
  let x = (FW - check.need_w) / 2;
  for (const [i, length] of [side, len, gap, incomer_w, gap, len, side].entries()) {
    const c = segmentColour(i);
    S.line(x, y - 10, x, y + 10, { c });
    S.line(x, y, x + length, y, { c, lw: 2 });
    S.text(x + length / 2, y + 1.3 * fs, 0.75 * fs, mm(length), { c });
    x += length;
  }
  // Each length draws only its starting tick, so the last end needs one of its own.
  S.line(x, y - 10, x, y + 10, { c: GREY });
}

const isOver = ({ check, FH }: Plate) => check.need_h > FH + TOLERANCE;

function drawVerdicts(plate: Plate, y: number) {
  const { S, T, FW, FH, fs, check } = plate;
  const needs = (name: string, need: number, have: number) =>
    `${T(name)}: ${T('needs %1 mm', mm(need))} / ${mm(have)}`;
  const tooWide = check.need_w > FW + TOLERANCE;
  S.text(FW / 2, y + 2.8 * fs, 0.8 * fs, needs('Width', check.need_w, FW), { c: tooWide ? RED : INK });

  const verdict = T(check.fits ? 'Fits the plate' : 'Does not fit the plate');
  // The reason is not translated, so within an Arabic verdict it is set to read from the left.
  const reason = check.fits ? [] : [hasArabic(verdict) ? ltr(check.reason) : check.reason];
  const height = [needs('Height', check.need_h, FH), verdict, ...reason].join(' — ');
  // Red also when the height suffices but the check failed for another reason, since this line
  // carries the overall verdict.
  S.text(FW / 2, y + 4.3 * fs, 0.9 * fs, height, { c: isOver(plate) || !check.fits ? RED : GREEN, b: true });

  const depth = T(
    'Depth rule: %1 mm needed for %2 A, box %3 mm',
    check.need_depth,
    check.amps,
    check.box_depth,
  );
  S.text(FW / 2, y + 5.7 * fs, 0.8 * fs, depth, { c: check.depth_ok ? GREY : RED });
}

function drawNeededHeight({ S, T, FW, fs, check: { need_h } }: Plate) {
  // Measured from the plate's top, so the line falls below the plate: at 894 under one that is 675
  // high.
  S.line(-20, need_h, FW + 20, need_h, { c: RED, lw: 2, dash: '10 6' });
  S.text(-24, need_h, 0.8 * fs, T('needs %1 mm', mm(need_h)), { c: RED, b: true, anchor: 'end' });
}

/** Null for a check that was skipped. */
export function boardStack(vm: SizingView, T: Translate, rules?: Rules | null): SizingBoard | null {
  const { stack: check, chosen } = vm;
  if (!check?.stack || !check.width || !chosen) return null;
  const { stack, width } = check;
  // The check's own plate counts if it has one; otherwise the face is estimated from the box's
  // size and the rules.
  const { w: FW, h: FH } = check.part ?? plateFace(chosen.w, chosen.h, chosen.d, rules);
  const fs = clamp(FH / 40, 16, 30);
  const S = new Sketch();
  const plate = { S, T, FW, FH, fs, check, stack, width, lastLabel: -Infinity };

  S.rect(0, 0, FW, FH, { c: GREY, lw: 2.5, f: '#f8f9fa' });
  S.text(FW / 2, -0.8 * fs, fs, T('plate %1 × %2', mm(FW), mm(FH)), { b: true });
  // The argument runs first: the bands must be drawn and labelled before the cable entry, which
  // starts where they end and puts its label under theirs.
  drawCableEntry(plate, drawBands(plate));
  // Drawn over the bands and the plate, so the dashed side strips stay visible.
  for (const x of [0, FW - width.side]) S.rect(x, 0, width.side, FH, { c: FAINT, lw: 0.8, dash: '5 5' });
  drawWidthChain(plate, FH + 2.6 * fs);
  // The same y as the chain on purpose: the chain's figures are 1.3 font sizes below it, and the
  // verdicts begin at 2.8.
  drawVerdicts(plate, FH + 2.6 * fs);
  if (isOver(plate)) drawNeededHeight(plate);
  return {
    key: 'stack',
    // The star marks an estimated face.
    title: T('Varo 3D mounting stack') + (check.part ? '' : ' *'),
    caption: T("Varo 3D's mounting stack, which Orvel checks the box against."),
    out: S.out(2 * fs),
  };
}
