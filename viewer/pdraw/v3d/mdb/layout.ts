// The layout of a Form 2 main distribution board: a line-up of bays without mounting plates, on a base.
import type { LayoutResult, Placement } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { mkPl } from '../../layout/placement.ts';
import { doorDevicesNotDrawn } from '../../profiles/door/items.ts';
import { symbolOrBox } from '../../rules/library.ts';
import { fitInside, leafOf } from '../pieces/line-up.ts';
import {
  basePl,
  doorMarks,
  doorMeter,
  frontShell,
  LAMP_H,
  lineupView,
  METER_H,
} from '../pieces/line-up-front.ts';
import { hasCT } from '../pieces/parts.ts';
import { devSym, incomerTransformers, infra } from '../pieces/placements.ts';
import { mdbBars } from './bars.ts';
import { type BayContent, fillBays, type PlacedBreaker } from './bays.ts';
import { type MdbPlan, planMdb } from './plan.ts';

/** The bottoms of the door's meter and lamps above the base. */
const MDB_METER_Z = 1615.2;
const MDB_LAMP_Z = 1782.4;

/**
 * `planMdb` settles the bays, cubicles and levels before anything is placed. `fillBays` then gives
 * one content for each planned bay, in the same order, and the bars, transformers and door faces
 * take their positions from those contents.
 */
export function layMdb(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const plan = planMdb(model, rules);
  const { W, H, notes, cubicles } = plan;
  const contents = fillBays(plan, (part) => devSym(part, rules, lib, model));
  // Without an incomer's bay the index is −1, which finds no content, so no transformers are
  // drawn.
  const incomer = contents[plan.incomerBay]?.standing[0];
  const inside = lineupView('inside', plan, [
    basePl('in:base', plan),
    ...cubicles.map((box, i) =>
      infra(`in:encl${i + 1}`, 'ENCL_INSIDE', box.x, H - box.H, box.W, box.H, 'enclosure', { layer: 'encl' }),
    ),
    ...contents.flatMap(({ items }) => items),
    ...mdbBars(plan, contents, lib),
    ...(incomer && hasCT(model) ? currentTransformers(incomer, H - plan.busZ) : []),
  ]);
  fitInside(inside, W, H, notes);
  // `bays` lists the cubicles as drawn and `v3d_bays` the planned ones, so the counts differ when
  // bays share a cubicle, such as 3 against 4.
  return {
    views: { inside, front: lineupView('front', plan, front(plan, contents, model, lib)) },
    notDrawn: [...plan.notDrawn, ...doorDevicesNotDrawn(model, rules, lib)],
    notes,
    size: { w: W, h: H, d: plan.D },
    palette: 'mono',
    v3d: {
      bays: cubicles.map((box) => ({ w: box.W, h: box.H })),
      v3d_bays: plan.bays.map((bay) => ({ kind: bay.kind, w: bay.W, n: bay.devs.length })),
      orvel_box: plan.priced,
      terms: plan.terms,
    },
  };
}

function currentTransformers({ part, placement }: PlacedBreaker, busbarBottom: number): Placement[] {
  // The first transformer hangs 160 higher than the others: for a breaker at 564.9 the tops are
  // 284.9 and 444.9. None comes closer than 10 to the busbar: a breaker at 394.36 would give
  // 114.36, but gets 166 under a busbar that ends at 156.
  const topOf = (phase: number) => Math.max(busbarBottom + 10, placement.y - (phase === 0 ? 280 : 120));
  return incomerTransformers(placement, part.poles, { w: 116, h: 95 }, topOf);
}

function front(
  plan: MdbPlan,
  contents: readonly BayContent[],
  model: PanelModel,
  lib: SymbolLibrary,
): Placement[] {
  const { H, cubicles } = plan;
  const items = frontShell(plan);
  const leaves = cubicles.map(({ x, W }) => leafOf(x, W, H, true));
  doorMarks(items, leaves, H, 300, false);
  items.push(...acbFaces(contents, model, plan.W, lib));
  // An index of −1 is in no cubicle, so a board without an incomer's bay gets neither meter nor
  // lamps.
  const metered = cubicles.find(({ bays }) => bays.includes(plan.incomerBay));
  if (metered) {
    // Both limits count from the top of the body, so on a low board the lamps and the meter move
    // down instead of passing its top edge.
    const lampTop = Math.min(H - 60, MDB_LAMP_Z + LAMP_H);
    const meterCentre = Math.min(H - 202.1, MDB_METER_Z + METER_H / 2);
    doorMeter(items, model, H, metered.x + metered.W / 2, lampTop, meterCentre, 78.2);
  }
  return items;
}

/** Each ACB shows through its door. A line's further units add their number, so that each face is moved by itself. */
function acbFaces(
  contents: readonly BayContent[],
  model: PanelModel,
  W: number,
  lib: SymbolLibrary,
): Placement[] {
  const units = new Map(model.parts.map(({ key, unit }) => [key, unit]));
  const seen = new Set<Placement['line_id']>();
  const acbs = contents.flatMap(({ items }) => items).filter(({ pk, sym }) => pk && sym.startsWith('ACB'));
  return acbs.map(({ pk = '', line_id, x, y, w, h }) => {
    const pid = seen.has(line_id) ? `fr:acbface${line_id}:${units.get(pk)}` : `fr:acbface${line_id}`;
    seen.add(line_id);
    const sym = symbolOrBox(lib, 'ACB_FACIA');
    // The face reaches 5 beyond the breaker on each side: 160, 564.9, 280, 330 becomes 155, 559.9,
    // 290, 340.
    return mkPl(pid, sym, Math.max(0, x - 5), Math.max(0, y - 5), Math.min(W, w + 10), h + 10, {
      role: 'acb_face',
    });
  });
}
