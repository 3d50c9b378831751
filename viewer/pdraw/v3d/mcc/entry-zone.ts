// The entry zone of a one-box MCC, under its ladder: the incomer, the plate feeders, the terminals and the bars.
import type { Placement } from '../../base/layout.ts';
import type { Primitive, Size } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { P } from '../data/tables.ts';
import { largestOf } from '../pieces/lists.ts';
import { hasCT } from '../pieces/parts.ts';
import {
  devSym,
  incomerTransformers,
  infra,
  type LayoutInputs,
  pl,
  RAIL_H,
  terminalBar,
} from '../pieces/placements.ts';
import type { Plate, PlateContent } from '../pieces/plate.ts';
import { subKey } from './ladder.ts';
import { CT_RISE, ENTRY_SIDE_GAP, feederClearance, feederRowH, terminalRowGap } from './plan.ts';
import { type EntryIncomer, glanding, type MccUnits, type TerminalGroup } from './units.ts';

const TERMINAL_STYLE = { g: 'in:terms', lw: 'thin', c: '#5f6368', f: '#e8eaed' } as const;

function placeIncomer(
  incomer: EntryIncomer,
  x: number,
  plate: Plate,
  { model, rules, lib }: LayoutInputs,
): Placement[] {
  const { part, w, h } = incomer;
  // y grows downwards, so the clearance is left free under the breaker: with the bottom at 1000, a
  // clearance of 150 and a height of 200, its top is at 650.
  const y = plate.bottom - incomer.clearance - h;
  const breaker = pl(part, devSym(part, rules, lib, model), x, y, w, h, { role: 'incomer', dw: w, dh: h });
  if (!hasCT(model)) return [breaker];
  // Three transformers have to fit side by side over the breaker, so each gets a third of its
  // width less 2, capped at 50: a breaker 105 wide gives 33. Phase 1 sits 20 lower than the
  // others.
  const size = { w: Math.min(50, w / 3 - 2), h: 63 };
  const topOf = (phase: number) => y - CT_RISE + (phase === 1 ? 20 : 0);
  return [breaker, ...incomerTransformers(breaker, part.poles, size, topOf)];
}

/** Side by side from `left`: hanging from `top`, or standing beside an unmetered incomer. Answers where they end. */
function placeFeeders(
  units: MccUnits,
  left: number,
  top: number,
  plate: Plate,
  { model, rules, lib }: LayoutInputs,
) {
  // Beside an unmetered incomer the feeders are lined up by their lower edges, at a common
  // clearance above the plate's bottom; otherwise by their tops.
  const hanging = units.metered || !model.incomer;
  const items: Placement[] = [];
  let x = left;
  for (const { part, w, h, k } of units.plate) {
    const y = hanging ? top : plate.bottom - feederClearance(units) - h;
    items.push(pl(part, devSym(part, rules, lib, model), x, y, w, h, { sub: subKey('p', k), dw: w, dh: h }));
    x += w + ENTRY_SIDE_GAP;
  }
  // The last gap is already included, so terminals may start right here. Without feeders it is
  // `left` unchanged.
  return { items, freeX: x };
}

/** Rows of terminals between `x0` and `x1`, each on its rail. */
function placeTerminals(groups: readonly TerminalGroup[], x0: number, x1: number, top: number): PlateContent {
  const tallest = largestOf(groups, ({ h }) => h);
  // The rail sticks out 5 at either end, hence the 10, and keeps a length of 20 even when `x1`
  // lies left of `x0`.
  const railW = Math.max(20, x1 - x0 + 10);
  const rails: Placement[] = [];
  const terminals: Primitive[] = [];
  let [x, y] = [x0, top];
  for (const { n, w: groupW, h } of groups) {
    const w = groupW / n;
    for (let i = 0; i < n; i++) {
      // A rail is opened when a terminal needs one, so no terminals means no rail. Groups run on
      // in the same row; in a row of 100, three terminals of 30 fit and the fourth would end at
      // 120, so it wraps. The 0.01 absorbs rounding in the summed widths. One wider than the row
      // is still placed, on a rail of its own.
      if (!rails.length || x + w > x1 + 0.01) {
        [x, y] = [x0, top + rails.length * (tallest + terminalRowGap())];
        rails.push(
          infra(
            `in:trail${rails.length}`,
            'DIN_RAIL',
            x0 - 5,
            y + (tallest - RAIL_H) / 2,
            railW,
            RAIL_H,
            'rail',
          ),
        );
      }
      terminals.push({
        t: 'rect',
        x: r2(x),
        y: r2(y),
        w: r2(Math.max(1, w - 0.6)),
        h: r2(h),
        ...TERMINAL_STYLE,
      });
      x += w;
    }
  }
  return { items: rails, extra: terminals };
}

function placeBars({ w, h }: Size, plate: Plate): Placement[] {
  // The bars lie on either side of the plate's centre line: with the default gap of 10, PE ends 5
  // left of it and N starts 5 right of it.
  const gap = P('mcc', 'pe.barGap', 10);
  const y = plate.bottom - P('mcc', 'pe.aboveBottom', 20) - h;
  return [terminalBar('PE', plate.cx - gap / 2 - w, y, w, h), terminalBar('N', plate.cx + gap / 2, y, w, h)];
}

export function placeEntryZone(
  units: MccUnits,
  ladderH: number,
  plate: Plate,
  inputs: LayoutInputs,
): PlateContent {
  const { incomer } = units;
  const top = plate.top + ladderH + 10;
  const left = plate.left + ENTRY_SIDE_GAP;
  const freeX = incomer ? left + incomer.w + ENTRY_SIDE_GAP : left;
  const feeders = placeFeeders(units, freeX, top, plate, inputs);
  // A metered panel's terminals run under the feeders, the others' beside them: so the plan has counted them.
  const x0 = units.metered ? freeX : feeders.freeX;
  // The top and the right limit come from the helpers shared with the plan; if one side changes
  // alone, the rows drawn here no longer match the height reserved for them.
  const terminals = placeTerminals(units.terms, x0, plate.right - glanding(), top + feederRowH(units));
  return {
    items: [
      ...(incomer ? placeIncomer(incomer, left, plate, inputs) : []),
      ...feeders.items,
      ...terminals.items,
      ...placeBars(units.bar, plate),
    ],
    extra: terminals.extra,
  };
}
