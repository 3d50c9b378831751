// The section of a bus coupler inside: its piece of busbar gives way to the route through the coupler.
import type { Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import { r2 } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import { bcRoute } from '../bars/coupler-route.ts';
import { phPhases } from '../bars/phase-links.ts';
import { type F4Constants, zoneBottom } from './constants.ts';
import { f4NY } from './neutral-bars.ts';
import type { F4RunResult } from './run.ts';
import type { F4RunSection } from './sections.ts';

/** Whether the section is drawn as the route through a coupler. */
export function f4IsBcU(section: F4RunSection, P: F4Constants): boolean {
  return P.bc_u && section.kind === 'acb' && section.parts.some(({ bc }) => bc);
}

/** The inside items with every coupler's route in the place of its busbar piece. `neY` is the N bar's top, or 0. */
export function f4CouplerU(run: F4RunResult, items: Placement[], P: F4Constants, neY: number): Placement[] {
  const byPid = new Map(items.map((item) => [item.pid, item]));
  const routes = new Map<Placement, Placement[]>();
  for (const section of run.sections) {
    const part = f4IsBcU(section, P) && section.parts.find(({ bc }) => bc)?.p;
    if (!part) continue;
    const bus = byPid.get(`in:bus${section.i + 1}`);
    const breaker = byPid.get(`in:${part.key}`);
    const xEnd = run.sections[section.i + 1]?.x ?? section.x + section.w;
    if (bus && breaker) routes.set(bus, routeOf({ section, part, bus, breaker, xEnd }, P, neY));
  }
  return items.flatMap((item) => routes.get(item) ?? item);
}

interface Coupler {
  section: F4RunSection;
  part: PanelPart;
  bus: Placement;
  breaker: Placement;
  /** Where the busbar goes on. */
  xEnd: number;
}

function routeOf({ section, part, bus, breaker, xEnd }: Coupler, P: F4Constants, neY: number): Placement[] {
  const phs = phPhases(part, { k: 0 });
  return bcRoute({
    pre: `in:bc${section.i + 1}`,
    bus,
    xL: section.x + P.bc_u_margin,
    xEnd,
    br: breaker,
    phs,
    pw: r2(Math.max(P.phase_min_w, Math.min(bus.h, (P.phase_fit * breaker.w) / phs.length))),
    drop: P.bc_drop,
    yMax: Math.min(zoneBottom(P) - 20, neY > 0 ? neY - 30 : Infinity),
    vsym: bus.sym === 'BUSBAR_H' ? 'BUSBAR_V' : bus.sym,
    nY: f4NY(P, neY),
    mk: (pid, sym, x, y, w, h, ph, role = 'busline') =>
      mkPl(pid, sym, x, y, w, h, {
        layer: 'infra',
        role,
        link: 'coupler',
        sec: section.i,
        attrs: ph ? {} : { ...bus.attrs },
        // A plain busbar has no colours, and neither has its route.
        ...(bus.ph ? { ph: ph ?? bus.ph } : {}),
      }),
  });
}
