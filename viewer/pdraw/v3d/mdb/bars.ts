// The copper that runs through a main distribution board: the main busbar with its way through the bus couplers, the N
// and PE bars, and the incomers' phase bars.
import type { Phase, Placement } from '../../base/layout.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { bcRoute, type CouplerRoute } from '../../profiles/bars/coupler-route.ts';
import { phPhases } from '../../profiles/bars/phase-links.ts';
import { Yof } from '../pieces/line-up.ts';
import { has, infra, terminalBar } from '../pieces/placements.ts';
import { type BayContent, getsPhaseBars, type PlacedBreaker } from './bays.ts';
import { isCouplerBay, type MdbPlan } from './plan.ts';

/** The bottoms of the N and PE bars above the base. */
const MDB_N_Z = 254.3;
const MDB_PE_Z = 167.5;
/** From a coupler's left wall to the busbar's leg. */
const BC_U_MARGIN = 40;
/** The long bars end this far from the line-up's sides. */
const SIDE = { left: 42.5, right: 45 };

export function mdbBars(plan: MdbPlan, contents: readonly BayContent[], lib: SymbolLibrary): Placement[] {
  const { W, H, barW, busZ } = plan;
  const length = W - SIDE.left - SIDE.right;
  const busbar = infra('in:busbar', 'BUSBAR_H', SIDE.left, Yof(H, busZ, barW), length, barW, 'busbar');
  const neutral = terminalBar('N', SIDE.left, Yof(H, MDB_N_Z, barW), length, barW);
  const earth = terminalBar('PE', SIDE.left, Yof(H, MDB_PE_Z, barW / 2), length, barW / 2);
  const copper = { ...plan, nY: neutral.y, mk: barMaker(lib) };
  const incomers = contents.flatMap(({ standing }) => standing).filter(({ part }) => getsPhaseBars(part));
  return [
    ...throughCouplers(copper, busbar, contents),
    neutral,
    earth,
    ...incomers.flatMap((incomer) => phaseBars(copper, incomer)),
  ];
}

/** The plan, the top of the N bar and the maker of a bar. */
type Copper = MdbPlan & Pick<CouplerRoute, 'nY' | 'mk'>;

/** A bar with a phase is drawn in its colour when the library can. */
function barMaker(lib: SymbolLibrary): CouplerRoute['mk'] {
  const coloured = has(lib, 'F4_BUS_LINE');
  return (pid, sym, x, y, w, h, ph?: Phase) =>
    ph && coloured
      ? infra(pid, 'F4_BUS_LINE', x, y, w, h, 'busline', { ph })
      : infra(pid, sym, x, y, w, h, 'busbar');
}

/** A breaker's phases, the distance between its poles and the width of a bar on each. */
function polesOf({ part, placement }: PlacedBreaker, barW: number) {
  const phs = phPhases(part, { k: 0 });
  const pitch = placement.w / phs.length;
  return { phs, pitch, pw: Math.max(8, Math.min(barW / 2, 0.8 * pitch)) };
}

/** The main busbar in pieces: it is led through each coupler that has a cubicle to itself and busbar on both sides. */
function throughCouplers(copper: Copper, busbar: Placement, contents: readonly BayContent[]): Placement[] {
  const { barW, nY, mk } = copper;
  const end = busbar.x + busbar.w;
  const pieces: Placement[] = [];
  let rest = busbar;
  const couplers = copper.cubicles.filter(
    ({ bays }) => bays.length === 1 && isCouplerBay(copper.bays[bays[0]]),
  );
  couplers.forEach(({ x, W, bays }, j) => {
    const [xL, xEnd] = [x + BC_U_MARGIN, x + W];
    if (xL + barW <= rest.x || end <= xEnd) return;
    const [coupler] = contents[bays[0]].standing;
    const { phs, pw } = polesOf(coupler, barW);
    const route = { xL, xEnd, phs, pw, nY, mk, drop: 60, yMax: nY - 40, vsym: 'BUSBAR_V' };
    pieces.push(...bcRoute({ ...route, pre: `in:bc${j + 1}`, bus: rest, br: coupler.placement }));
    rest = infra(`in:busbar:${j + 2}`, 'BUSBAR_H', xEnd, busbar.y, end - xEnd, barW, 'busbar');
  });
  return [...pieces, rest];
}

/** From each phase pole up to the busbar, and from a fourth pole down to the N bar. */
function phaseBars({ H, busZ, barW, nY, mk }: Copper, incomer: PlacedBreaker): Placement[] {
  const { x, y, h } = incomer.placement;
  const { phs, pitch, pw } = polesOf(incomer, barW);
  return phs.flatMap((phase, i) => {
    const [top, bottom] = phase ? [H - busZ, y] : [y + h, nY];
    if (bottom - top <= 1) return [];
    const ph = phase || 'N';
    const pid = `in:link:${incomer.part.key}:${ph.toLowerCase()}`;
    return mk(pid, 'BUSBAR_V', x + (i + 0.5) * pitch - pw / 2, top, pw, bottom - top, ph);
  });
}
