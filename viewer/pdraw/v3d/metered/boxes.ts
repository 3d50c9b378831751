// The boxes of a metered panel: the pair that Varo 3D would take from stock, and those that Orvel prices.
import type { PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import { num } from '../../base/values.ts';
import { C } from '../data/tables.ts';
import { boxRows, faceOf, measuredBoxes, type OuterBox, orvelBoxes } from '../pieces/boxes.ts';
import {
  ductChain,
  mpIncW,
  mpTerms,
  type NamedValues,
  type Terms,
  type TermsDevices,
  type TermsEnvironment,
  termValue,
} from './terms.ts';

interface PlatedBox extends OuterBox {
  /** Its plate's face. */
  fw: number;
  fh: number;
}

export interface Box extends PlatedBox {
  /** Its left edge in the line-up. */
  x0: number;
}

export interface BoxChoice {
  /** The incomer box and the feeder box. */
  U1: Box;
  U2: Box;
  /** As drawn, left to right. */
  boxes: Box[];
  /** U1 and U2 are the halves of one box. */
  single: boolean;
}

/** The environment of the terms before a box is chosen. */
export type Unboxed = Omit<TermsEnvironment, 'rowW' | 'rowH' | 'faceW' | 'faceH' | 'U1.W'>;

/** The environment with a feeder box, beside an incomer box `incomerW` wide. */
export function inBox(
  env0: Unboxed,
  { W, H, fw, fh }: Omit<PlatedBox, 'D'>,
  incomerW: number,
): TermsEnvironment {
  return { ...env0, rowW: W, rowH: H, faceW: fw, faceH: fh, 'U1.W': incomerW };
}

/** The first box takes the incomer, the second the feeders. */
function sideBySide(ordered: PlatedBox[]): BoxChoice {
  const boxes: Box[] = [];
  for (const box of ordered) {
    const before = boxes.at(-1);
    boxes.push({ ...box, x0: before ? before.x0 + before.W : 0 });
  }
  return { U1: boxes[0], U2: boxes[1], boxes, single: false };
}

const near = (a: number, b: number) => Math.abs(a - b) <= 1;

/** The lowest pair in stock that holds both stacks, with its narrowest feeder box. `T` is a first guess. */
export function mpBuy(
  T: Terms,
  A: number,
  V: NamedValues,
  env0: Unboxed,
  dv: TermsDevices,
): (BoxChoice & { T: Terms }) | null {
  const incomerW = mpIncW(A);
  const stock = stockAtDepth(T.depth, V);
  for (const height of [...new Set(stock.map(({ H }) => H))].sort((a, b) => a - b)) {
    const ofHeight = stock.filter(({ H }) => H === height);
    const incomerBox = ofHeight.filter(({ W }) => near(W, incomerW)).at(-1);
    if (!incomerBox || T.incomerStack > height + 0.5) continue;
    for (const feederBox of ofHeight.sort((a, b) => a.W - b.W)) {
      const terms = mpTerms(inBox(env0, feederBox, incomerW), dv, V);
      if (terms.feederStack <= height + 0.5 && terms.feederWidthNeeded <= feederBox.W + 0.5)
        return { ...sideBySide([incomerBox, feederBox]), T: terms };
    }
  }
  return null;
}

function stockAtDepth(D: number, V: NamedValues): PlatedBox[] {
  const { stock, maxH } = C('mpanel');
  const besideColumn = Math.max(
    termValue(V, 'mp.ductWidth') + termValue(V, 'mp.sideMargin'),
    termValue(V, 'enclosure.feederSideGap'),
  );
  const plateInset = Math.max(0, besideColumn - ductChain(V));
  return boxRows(stock)
    .filter(([, H, depth]) => near(depth, D) && H <= (num(maxH) || 2000) + 0.5)
    .map(([W, H, , fw, fh]) => ({ W, H, D, fw: fw || W - 2 * plateInset, fh: fh || H }));
}

/** The pair that is drawn when nothing in stock holds the panel and Orvel prices no box. */
export function tallPair(A: number, T: Terms): BoxChoice {
  const feederW = Math.max(800, Math.ceil(T.feederWidthNeeded / 200) * 200);
  return sideBySide([mpIncW(A), feederW].map((W) => ({ W, H: 2000, D: T.depth, fw: W - 101, fh: 1896 })));
}

/** The priced boxes as a line-up; null when there are none. */
export function mpOrvelLayout(model: PanelModel, A: number, rules: Rules): BoxChoice | null {
  const priced = orvelBoxes(model).map((box) => withFace(box, rules));
  if (!priced.length) return null;
  const incomerW = mpIncW(A);
  if (priced.length === 1) return halved({ ...priced[0], x0: 0 }, incomerW);
  const incomerBox = priced.find(({ W }) => near(W, incomerW)) ?? priced[0];
  const others = priced.filter((box) => box !== incomerBox);
  const feederBox = others.reduce((widest, box) => (box.W > widest.W ? box : widest));
  return sideBySide([incomerBox, feederBox, ...others.filter((box) => box !== feederBox)]);
}

function withFace({ W, H, D }: OuterBox, rules: Rules): PlatedBox {
  const inStock = measuredBoxes(C('mpanel').stock).find(
    (box) => near(box.W, W) && near(box.H, H) && (!D || near(box.D, D)),
  );
  const face = inStock?.face ?? faceOf(W, H, D, rules);
  return { W, H, D, fw: face.w || W - 55, fh: face.h || H - 25 };
}

function halved(box: Box, incomerW: number): BoxChoice {
  const left = Math.min(incomerW, box.W / 2);
  const plateInset = (box.W - box.fw) / 2;
  const half = (x0: number, W: number) => ({ ...box, x0, W, fw: W - plateInset });
  return { U1: half(0, left), U2: half(left, box.W - left), boxes: [box], single: true };
}
