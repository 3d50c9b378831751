// The main busbar's way through a bus coupler, drawn as a U: down a leg, along a run under the coupler, up through its
// poles and on to the next section.
import type { Phase, Placement } from '../../base/layout.ts';
import type { Rect } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';

export interface CouplerRoute {
  /** Prefix of the new pieces' pids. */
  pre: string;
  /** The busbar piece that the route replaces. Its thickness `h` is also that of the leg and the run. */
  bus: Rect & Pick<Placement, 'sym' | 'pid' | 'role'>;
  /** The leg's left side. */
  xL: number;
  /** Where the top bar meets the next section's busbar. */
  xEnd: number;
  /** The coupler's box. */
  br: Rect;
  /** A phase for each pole; none for the N pole. */
  phs: readonly (Phase | '' | null)[];
  /** Width of a pole's bar. */
  pw: number;
  /** How far the run lies below the coupler. */
  drop: number;
  /** The lowest that the run's bottom may reach. */
  yMax: number;
  /** Symbol of the vertical pieces. */
  vsym: string;
  /** Where the N pole's bar ends. */
  nY: number;
  /** Makes one piece. */
  mk(
    pid: string,
    sym: string,
    x: number,
    y: number,
    w: number,
    h: number,
    ph?: Phase,
    role?: string,
  ): Placement;
}

/** The route's pieces. The first is the shortened busbar under its own pid, so the list can take the busbar's place. */
export function bcRoute(route: CouplerRoute): Placement[] {
  const { pre, bus, xL, br, pw, vsym } = route;
  const pieces: Placement[] = [];
  const add: (...piece: Parameters<CouplerRoute['mk']>) => void = (pid, sym, x, y, w, h, ph, role) =>
    pieces.push(route.mk(pid, sym, r2(x), r2(y), r2(w), r2(h), ph, role));
  const addPoleBar = (pid: string, x: number, top: number, bottom: number, ph: Phase) => {
    if (bottom - top > 1) add(pid, vsym, x, top, pw, bottom - top, ph);
  };

  const pitch = br.w / Math.max(1, route.phs.length);
  const poleX = (index: number) => br.x + (index + 0.5) * pitch - pw / 2;
  const poles = route.phs.map((ph, index) => ({ ph, x: poleX(index) }));
  const live = poles.flatMap(({ ph, x }) => (ph ? [{ ph, x }] : []));
  const firstX = live.at(0)?.x ?? poleX(0);
  const lastX = live.at(-1)?.x ?? poleX(0);
  const pinsY = br.y + br.h;
  const runY = Math.min(pinsY + route.drop, route.yMax - bus.h);

  add(bus.pid, bus.sym, bus.x, bus.y, Math.max(1, xL + bus.h - bus.x), bus.h, undefined, bus.role);
  add(`${pre}:l`, vsym, xL, bus.y, bus.h, runY + bus.h - bus.y);
  add(`${pre}:x`, bus.sym, xL, runY, Math.max(bus.h, lastX + pw - xL), bus.h);
  add(`${pre}:t`, bus.sym, firstX, bus.y, route.xEnd + bus.h / 2 - firstX, bus.h, 'R', bus.role);
  for (const { ph, x } of live) {
    addPoleBar(`${pre}:pb:${ph.toLowerCase()}`, x, pinsY, runY, ph);
    addPoleBar(`${pre}:pt:${ph.toLowerCase()}`, x, bus.y + bus.h, br.y, ph);
  }
  // The neutral crosses the run without joining it.
  for (const { ph, x } of poles) if (!ph) addPoleBar(`${pre}:pn`, x, pinsY, route.nY, 'N');
  return pieces;
}
