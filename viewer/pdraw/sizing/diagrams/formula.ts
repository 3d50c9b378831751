// The formula diagram: the required box with its terms along two sides, and the wall boxes that Orvel walked.
import type { Translate } from '../../base/texts.ts';
import { clamp, own } from '../../base/values.ts';
import { boxText, faceText } from '../model/boxes.ts';
import type { BoxRow, FormulaTerm, Shortfall, SizingView } from '../model/view-model.ts';
import { afterFigure } from './bidi.ts';
import { FAINT, GREEN, INK, mm, RED, type SizingBoard, Sketch, type Style, segmentColour } from './sketch.ts';

/**
 * Keyed by the term's `k`. A key that is not listed here is shown as it stands, so a new term
 * still appears, but untranslated unless the dictionary knows it.
 */
const TERM_LABELS = {
  incomer_w: 'incomer W',
  feeder_h2: '2 × feeder H',
  min_width: 'side space',
  between: 'between feeders',
  big_w: 'big feeders',
  safety: 'safety 300',
  incomer_h: 'incomer H',
  incomer_half: 'incomer H / 2 (safety)',
  feeders_half: 'Σ feeder W / 2',
  min_height: 'top + bottom',
  ct: 'CT',
  big_h: 'feeders ≥ 200 A',
};

const SHORTFALLS = { w: 'too narrow', h: 'too low' };

/** Half a tick's length. */
const TICK = 14;
/**
 * Further failed boxes appear only in the list below the picture, which has no such limit.
 */
const MOST_OUTLINES = 4;

const labelOf = ({ k }: FormulaTerm, T: Translate) => T(own(TERM_LABELS, k) ?? k);

/**
 * The running x is the end of the previous term, so the terms lie end to end: 105 and 260 occupy 0
 * to 105 and 105 to 365. Answers the end of the chain.
 */
function hChain(S: Sketch, x0: number, y: number, segments: FormulaTerm[], T: Translate, fs: number) {
  return segments.reduce((x, term, i) => {
    const [end, middle, c] = [x + term.v, x + term.v / 2, segmentColour(i)];
    // Neighbours share a tick, and the later term's colour covers the earlier one's.
    for (const at of [x, end]) S.line(at, y - TICK, at, y + TICK, { c });
    S.line(x, y, end, y, { c, lw: 2 });
    S.text(middle, y - 22, fs, mm(term.v), { c, b: true });
    S.text(middle, y - 22 - 1.2 * fs, 0.8 * fs, labelOf(term, T), { c });
    return end;
  }, x0);
}

/**
 * The same chain running down. Its figures and labels end to the left of the line, so long labels
 * grow away from the box.
 */
function vChain(S: Sketch, x: number, y0: number, segments: FormulaTerm[], T: Translate, fs: number) {
  return segments.reduce((y, term, i) => {
    const [end, middle, c] = [y + term.v, y + term.v / 2, segmentColour(i)];
    for (const at of [y, end]) S.line(x - TICK, at, x + TICK, at, { c });
    S.line(x, y, x, end, { c, lw: 2 });
    S.text(x - 20, middle + 0.35 * fs, fs, mm(term.v), { c, b: true, anchor: 'end' });
    S.text(x - 20, middle + 1.45 * fs, 0.8 * fs, labelOf(term, T), { c, anchor: 'end' });
    return end;
  }, y0);
}

/**
 * A box can fail on both sides, as in "too narrow (400 < 655), too low (500 < 704)".
 */
function whyText(why: Shortfall[], T: Translate): string {
  return why.map(({ k, have, need }) => `${T(own(SHORTFALLS, k) ?? k)} (${have} < ${need})`).join(T(', '));
}

/**
 * The order of the tests matters: a chosen row is also one that fits, and would otherwise get the
 * plain circle.
 */
function verdictOf(row: BoxRow, T: Translate): { mark: string; state: string } & Style {
  if (row.chosen) return { mark: '✔', state: T('chosen'), c: GREEN, b: true };
  if (row.ok) return { mark: '○', state: T(row.after ? 'bigger, not needed' : 'fits'), c: FAINT };
  return { mark: '✗', state: whyText(row.why, T), c: RED };
}

/** The walk marks its first fit, but that is not the box chosen when it was raised, or when one on the floor was taken. */
function walkToChosen({ candidates, chosen }: SizingView): BoxRow[] {
  // The search starts at the walk's first fit, since earlier rows failed. When the chosen box is
  // not in the walk, `at` is -1: no row is marked chosen, and those that fit read "fits" instead
  // of "bigger, not needed".
  const at = candidates.findIndex((row) => (row.chosen || row.after) && row.def_id === chosen?.def_id);
  return candidates.map((row, i) => ({ ...row, chosen: i === at, after: row.after && at >= 0 && i > at }));
}

function drawWalk(S: Sketch, top: number, rows: BoxRow[], T: Translate, fs: number) {
  S.text(0, top, fs, T('Wall boxes Orvel walks (smallest area first)'), { anchor: 'start', b: true });
  for (const [i, row] of rows.entries()) {
    const { mark, state, ...style } = verdictOf(row, T);
    const text = `${mark} ${boxText(row)} — ${afterFigure(state)}`;
    S.text(0, top + (1.6 + 1.25 * i) * fs, 0.85 * fs, text, { ...style, anchor: 'start' });
  }
}

const sumText = (name: string, terms: FormulaTerm[], total: number) =>
  `${name} = ${terms.map(({ v }) => mm(v)).join(' + ')} = ${total}`;

export function boardFormula(vm: SizingView, T: Translate): SizingBoard | null {
  const formula = vm.smdb ?? vm.compact;
  if (!formula) return null;
  const { W, H, wseg, hseg } = formula;
  const { candidates, chosen } = vm;
  // 655 × 704 gives 17.6, raised to 18. The distances below are multiples of this size, so they
  // grow with the box.
  const fs = clamp(Math.max(W, H) / 40, 18, 34);
  const S = new Sketch();

  // The largest first, so that the smaller ones lie on top.
  const outlines = candidates
    .filter(({ ok }) => !ok)
    .slice(-MOST_OUTLINES)
    .reverse();
  // The boxes share the corner at 0, 0 with the required one, so a side that is too short shows at
  // the right or the bottom.
  for (const box of outlines) {
    S.rect(0, 0, box.w, box.h, { c: FAINT, lw: 1, dash: '6 6' });
    S.text(box.w - 6, box.h - 8, 0.7 * fs, `${faceText(box)} ✗`, { c: FAINT, anchor: 'end' });
  }
  if (chosen) {
    S.rect(0, 0, chosen.w, chosen.h, { c: INK, lw: 3.5, data: 'chosen' });
    const label = `${T('Chosen box')}: ${boxText(chosen)}`;
    S.text(chosen.w - 8, chosen.h + 1.3 * fs, fs, label, { b: true, anchor: 'end' });
  }
  // Drawn after the chosen box, so that its dashes stay visible where the two edges coincide.
  S.rect(0, 0, W, H, { c: RED, lw: 2.5, dash: '14 8', f: RED, fo: 0.06, data: 'required' });
  S.text(W / 2, H / 2, 1.2 * fs, `${T('Required')}: ${W} × ${H}`, { c: RED, b: true });

  hChain(S, 0, -3.2 * fs, wseg, T, fs);
  // The sum sits above the chain's two lines of text: at size 18 its baseline is at -129.6, and
  // the term names are at -101.2.
  S.text(W / 2, -7.2 * fs, 0.9 * fs, sumText(T('Width'), wseg, W), { b: true });
  vChain(S, -1.5 * fs, 0, hseg, T, fs);
  S.text(-1.5 * fs, H + 2.6 * fs, 0.9 * fs, sumText(T('Height'), hseg, H), { b: true });

  // A failed box can be taller than both the required and the chosen one, so the outlines count
  // too; otherwise the list would run through them.
  const lowest = Math.max(H, chosen?.h ?? 0, ...outlines.map(({ h }) => h));
  drawWalk(S, lowest + 5 * fs, walkToChosen(vm), T, fs);
  return {
    key: 'formula',
    title: T('How Orvel chose the box'),
    caption: T('Orvel adds these terms; it does not place them. The order is only for reading.'),
    out: S.out(2 * fs),
  };
}
