// The diagrams that a view model has, and the last of them: the panel as drawn, under the box that the formula requires.
import type { Translate } from '../../base/texts.ts';
import { clamp } from '../../base/values.ts';
import { renderSVG } from '../../output/svg.ts';
import { viewPage } from '../../pages/page.ts';
import { DEFAULT_RULES } from '../../rules/defaults.ts';
import type { SizingContext, SizingState } from '../contract.ts';
import type { SizingOptions, SizingView } from '../model/view-model.ts';
import { boardFormula } from './formula.ts';
import { boardFull, boardMcc } from './gauges.ts';
import { mm, RED, rectElement, type SizingBoard, textElement } from './sketch.ts';
import { boardStack } from './stack.ts';

export interface BoardOptions extends SizingOptions {
  /** Without the drawing window there is no panel as drawn. */
  ctx?: SizingContext;
}

function boardDrawn(vm: SizingView, T: Translate, { view, auto, lib }: SizingState): SizingBoard | null {
  // The view in the window goes before the automatic one, so the box is compared with what the
  // user sees.
  const inside = (view ?? auto)?.views.inside;
  const formula = vm.smdb ?? vm.compact;
  // An MCC has neither formula, so it gets no such board even when the window has a drawing.
  if (!inside || !lib || !formula) return null;
  const { W, H } = formula;
  const page = viewPage(inside, lib);
  const { tx, ty } = page;
  // A page 900 wide gives a font size of 20; small and very wide pages stop at 14 and 28.
  const fs = clamp(page.w / 45, 14, 28);
  const box = rectElement(tx, ty, W, H, {
    f: RED,
    fo: 0.05,
    c: RED,
    lw: fs / 6,
    dash: `${mm(fs)} ${mm(fs / 2)}`,
  });
  const label = textElement(tx + W / 2, ty + H + 1.3 * fs, fs, T('Orvel formula: %1 × %2', W, H), {
    c: RED,
    b: true,
  });
  // The required box can be larger than the panel. The page then grows to hold it, with two font
  // sizes to spare below for the label, whose baseline is 1.3 below the box.
  const [w, h] = [mm(Math.max(page.w, tx + W + 2 * fs)), mm(Math.max(page.h, ty + H + 2 * fs))];
  const svg = renderSVG(
    { ...page, w, h },
    { cls: 'pdz-svg', overlay: `<g class="pdz-ov">${box}${label}</g>` },
  );
  return {
    key: 'drawn',
    title: T('How the drawing places it'),
    caption: T("The red dashed box is the size Orvel's formula asks for, drawn on the panel as it is drawn."),
    out: { w, h, vb: [0, 0, w, h], svg },
  };
}

/**
 * The array's order is the order of display. A builder answers null when the view model lacks its
 * data, and those places are dropped; without a view model the list is empty.
 */
export function boards(vm: SizingView | null, T: Translate, opts?: BoardOptions | null): SizingBoard[] {
  if (!vm) return [];
  return [
    boardFormula(vm, T),
    boardStack(vm, T, opts?.rules ?? DEFAULT_RULES),
    boardMcc(vm, T),
    boardFull(vm, T),
    boardDrawn(vm, T, opts?.ctx?.state ?? {}),
  ].filter((board) => board !== null);
}
