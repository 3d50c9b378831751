// Phase links: one coloured bar for each phase from a main busbar to a breaker, as wide as its current deserves.
import type { Phase, Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Rect } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { clamp, int, num, r2 } from '../../base/values.ts';
import { boxPl } from '../frame.ts';

/** What the links read of a profile's constants. */
export interface PhaseSettings {
  phase_links?: boolean;
  /** Width of the main busbar. */
  phase_bus_w?: number;
  /** The share of a breaker's pole pitch that a link may take. */
  phase_fit?: number;
  phase_min_w?: number;
}

export const PH3: readonly Phase[] = ['R', 'Y', 'B'];

/** The phase of each pole from the left; empty for a pole without a link. */
export type PolePhases = (Phase | '')[];

/** Counts the poles of the small breakers of one pass, so that they spread over the three phases. */
export interface PhaseCounter {
  k: number;
}

type Poled = Partial<Pick<PanelPart, 'poles'>>;
type Rated = Pick<PanelPart, 'current'>;

/** Whether phase links are drawn at all. */
export function phOn(settings: PhaseSettings, lib: SymbolLibrary): boolean {
  return settings.phase_links !== false && Boolean(lib.get('F4_BUS_LINE'));
}

export function phPoles(part: Poled): number {
  return clamp(int(part.poles) || 3, 1, 4);
}

/** The widest link that fits between the lugs of a breaker. */
function pitchCap(settings: PhaseSettings, pl: { w: number }, part: Poled): number {
  return (num(settings.phase_fit, 0.8) * pl.w) / phPoles(part);
}

/** The main bar's width. The incomer's links are as wide, so it must fit between the incomer's lugs. */
export function phBusW(
  settings: PhaseSettings,
  incomerPl?: { w: number } | null,
  incomer?: Poled | null,
): number {
  const cap = incomerPl && incomer ? pitchCap(settings, incomerPl, incomer) : Infinity;
  return r2(Math.max(4, Math.min(num(settings.phase_bus_w, 40), cap)));
}

/** A link's width: the bar's, scaled by the breaker's share of the reference current. */
export function phLinkW(
  settings: PhaseSettings,
  busW: number,
  reference: number,
  part: Poled & Rated,
  pl: { w: number },
  isIncomer = false,
): number {
  const nominal = isIncomer || !(reference > 0) ? busW : (busW * num(part.current)) / reference;
  return r2(Math.min(busW, pitchCap(settings, pl, part), Math.max(num(settings.phase_min_w, 8), nominal)));
}

/** The phases of a breaker's poles. One of one or two poles takes the next phases in turn, and moves the counter. */
export function phPhases(part: Poled, counter: PhaseCounter): PolePhases {
  const poles = phPoles(part);
  if (poles >= 3) return poles === 4 ? [...PH3, ''] : [...PH3];
  const first = counter.k;
  counter.k += poles;
  return Array.from({ length: poles }, (_, i) => PH3[(first + i) % 3]);
}

/** The current that gets a link of the bar's full width. */
export function phIref(incomer: Rated | null | undefined, breakers: readonly Rated[]): number {
  if (incomer && incomer.current > 0) return incomer.current;
  return breakers.reduce((highest, { current }) => Math.max(highest, current), 0);
}

/** A bar in the colour of phase `ph`; `link` says what it joins. */
export function busLine(
  pid: string,
  box: Rect,
  ph: Phase,
  link: string,
  fields?: Partial<Placement>,
): Placement {
  return boxPl(pid, 'F4_BUS_LINE', box, { layer: 'infra', role: 'busline', link, ph, ...fields });
}

/** The upright links of a breaker from `y0` down to `y1`, one centred on each pole that has a phase. */
export function phLinks(
  pidStart: string,
  part: Pick<PanelPart, 'tag'>,
  pl: { x: number; w: number },
  phases: Readonly<PolePhases>,
  w: number,
  y0: number,
  y1: number,
  link: string,
  sec: number,
): Placement[] {
  if (y1 - y0 <= 1) return [];
  const pitch = pl.w / phases.length;
  return phases.flatMap((ph, i) => {
    if (!ph) return [];
    const box = { x: pl.x + (i + 0.5) * pitch - w / 2, y: y0, w, h: y1 - y0 };
    return busLine(`${pidStart}:${ph.toLowerCase()}`, box, ph, link, { sec, attrs: { TAG: part.tag } });
  });
}
