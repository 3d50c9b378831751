// What the three SMDB layouts share: their inputs, upright and turned breakers, CTs, and the copper between them.
import type { Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rect, Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { deviceBox } from '../../model/sizes.ts';
import { symbolFor } from '../../rules/library.ts';
import { nBar, peBar } from '../bars/n-pe.ts';
import { boxPl } from '../frame.ts';
import { constantsOf, partPl } from '../parts.ts';
import type { SmdbConstants } from './constants.ts';

export interface Board {
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary;
  smdb: SmdbConstants;
}

export function boardOf(model: PanelModel, rules: Rules, lib: SymbolLibrary): Board {
  return { model, rules, lib, smdb: constantsOf<SmdbConstants>(rules, 'SMDB2') };
}

/** Every breaker but the main incomer; a second incomer is one of them. */
export function outgoingParts({ parts, incomer }: PanelModel): PanelPart[] {
  return parts.filter((part) => part !== incomer);
}

/** What a board is planned around. Without an incomer, the place of one of 250 A stays free. */
export function mainBreaker({ model: { incomer }, rules }: Board): Size & { current: number; bars: number } {
  if (!incomer) return { w: 105, h: 165, current: 250, bars: 3 };
  const { w, h } = deviceBox(incomer, rules);
  return { w, h, current: incomer.current, bars: incomer.poles >= 4 ? 4 : 3 };
}

/** The size of a part that lies on its side. */
export function turnedSize(part: PanelPart, rules: Rules): Size {
  const { w, h } = deviceBox(part, rules);
  return { w: h, h: w };
}

/** How a feeder is turned to face the bars from either side. */
export const FACING = { L: { rot: 270, side: 'L' }, R: { rot: 90, side: 'R' } } as const;

export function breakerPl(
  { model, rules, lib }: Board,
  part: PanelPart,
  box: Rect,
  fields?: Partial<Placement>,
): Placement {
  return partPl(part, symbolFor(part, 'inside', rules, lib, model), box.x, box.y, box.w, box.h, fields);
}

/** The three metering CTs; `boxOf` is asked for 0, 1 and 2. */
export function currentTransformers(boxOf: (index: number) => Rect): Placement[] {
  return [1, 2, 3].map((n) =>
    boxPl(`in:ct${n}`, 'CT', boxOf(n - 1), { role: 'ct', attrs: { TAG: `CT${n}` } }),
  );
}

/** The three or four upright bars above the incomer. */
export function busbars(count: number, boxOf: (index: number) => Rect): Placement[] {
  return ['L1', 'L2', 'L3', 'N'].slice(0, count).map((NAME, i) =>
    boxPl(`in:bar${i + 1}`, 'BUSBAR_V', boxOf(i), {
      layer: 'infra',
      movable: false,
      role: 'busbar',
      attrs: { NAME },
    }),
  );
}

/** Between the incomer and an N or PE bar that stands beside it. */
export const BAR_CLEAR = 25;

const overlap = (a: Rect, b: Rect) =>
  a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;

/**
 * Adds the PE bar left and the N bar right of the incomer to `items`, upright, `barW` wide and reaching to `yEnd`.
 * False, with nothing added, when they leave `xMin` to `xMax`, would be too short or would meet a device.
 */
export function nePeBeside(
  items: Placement[],
  incomer: Rect,
  yEnd: number,
  xMin: number,
  xMax: number,
  barW: number,
): boolean {
  const y = Math.min(incomer.y, yEnd);
  const run = { y, w: barW, h: Math.max(incomer.y + incomer.h, yEnd) - y };
  const pe = { ...run, x: incomer.x - BAR_CLEAR - barW };
  const n = { ...run, x: incomer.x + incomer.w + BAR_CLEAR };
  if (pe.x < xMin || n.x + barW > xMax || run.h < 120) return false;
  const isInTheWay = (pl: Placement) =>
    pl.layer === 'dev' && pl.role !== 'incomer' && (overlap(pl, pe) || overlap(pl, n));
  if (items.some(isInTheWay)) return false;
  items.push(nBar(n, { rot: 90 }), peBar(pe, { rot: 90 }));
  return true;
}
