// Busbars in phase colours inside: one red main bar, and R, Y and B bars from it to every breaker.
import type { Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { num, r2, up } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import {
  busLine,
  PH3,
  type PhaseCounter,
  type PolePhases,
  phBusW,
  phIref,
  phLinks,
  phLinkW,
  phOn,
  phPhases,
} from '../bars/phase-links.ts';
import type { F4Constants } from './constants.ts';
import { f4IsBcU } from './coupler.ts';
import { f4Lines } from './lines.ts';
import { f4NY, neutralBarY } from './neutral-bars.ts';
import type { F4RunResult } from './run.ts';
import { type Compartment, centreOf, type F4RunSection } from './sections.ts';

/** A drawn breaker or starter of a compartment section or an ACB section. */
export interface FedDevice {
  part: PanelPart;
  pl: Placement;
  section: F4RunSection;
  compartment: Compartment;
}

/** What all bars of a view share. */
interface Feed {
  P: F4Constants;
  /** The first incomer, whose bars are as wide as the main bar. */
  incomer?: PanelPart;
  /** The main bar's width and the y of its lower edge. */
  busW: number;
  busBottom: number;
  /** The current that gets a bar of the main bar's width. */
  reference: number;
  /** The current of the priced vertical busbars; 0 when none is priced. */
  riserCurrent: number;
  counter: PhaseCounter;
}

/** A device of a compartment section with what its bars need. */
interface Tap extends FedDevice {
  phases: PolePhases;
  /** The width of a link from its side. */
  sideW: number;
}

/** A section's three risers. */
interface Risers {
  /** They stand to the right of the devices. */
  onRight: boolean;
  w: number;
  /** The centre of each phase's place in the band between the devices and the wall. */
  bandX: Record<string, number>;
}

export function f4PhOn(model: PanelModel, P: F4Constants, lib: SymbolLibrary): boolean {
  return phOn(P, lib) && P.phase_types.includes(up(model.type));
}

/** The items with their busbar pieces turned into the red main bar, and after them the bars of the devices. */
export function f4PhaseItems(
  run: F4RunResult,
  model: PanelModel,
  items: readonly Placement[],
  devices: readonly FedDevice[],
  P: F4Constants,
): Placement[] {
  const incomer = devices.find(({ part }) => part.role === 'incomer');
  const busW = phBusW(P, incomer?.pl, incomer?.part);
  const feed: Feed = {
    P,
    incomer: incomer?.part,
    busW,
    busBottom: P.bus.y + busW / 2,
    reference: phIref(
      incomer?.part,
      devices.map(({ part }) => part),
    ),
    riserCurrent: verticalBusbarCurrent(model),
    counter: { k: 0 },
  };
  const mainBar = new Map(
    run.sections.map((section) => mainBarPiece(section, run, feed)).map((pl) => [pl.pid, pl]),
  );
  const neutralY = f4NY(P, neutralBarY(run, P));
  const acbs = devices.filter(({ section }) => section.kind === 'acb' && !f4IsBcU(section, P));
  const bySection = new Map<F4RunSection, FedDevice[]>();
  for (const device of devices)
    if (device.section.kind === 'comp')
      bySection.set(device.section, [...(bySection.get(device.section) ?? []), device]);
  return [
    ...items.map((item) => mainBar.get(item.pid) ?? item),
    ...acbs.flatMap((acb) => acbBars(acb, neutralY, feed)),
    ...[...bySection].flatMap(([section, fed]) => sectionBars(section, fed, feed)),
  ];
}

function verticalBusbarCurrent(model: PanelModel): number {
  for (const { name, fn } of f4Lines(model)) {
    const amperes = /VERTICAL\s*BUSBAR/i.test(name) && /(\d+(?:\.\d+)?)\s*A\b/i.exec(fn);
    if (amperes) return num(amperes[1]);
  }
  return 0;
}

/** From wall to wall, so that sections that touch have one bar. */
function mainBarPiece({ i, x, w }: F4RunSection, run: F4RunResult, { P, busW }: Feed): Placement {
  const left = x + (i === 0 ? P.bus.inset : 0);
  const right = x + w - (i === run.sections.length - 1 ? P.bus.inset : 0);
  return mkPl(`in:bus${i + 1}`, 'F4_BUS_LINE', left, P.bus.y - busW / 2, right - left, busW, {
    layer: 'infra',
    role: 'busbar',
    sec: i,
    ph: 'R',
    attrs: { NAME: 'L1 L2 L3 N' },
  });
}

function acbBars(acb: FedDevice, neutralY: number, feed: Feed): Placement[] {
  const { part, pl, section } = acb;
  const phases = phPhases(part, feed.counter);
  const w = phLinkW(feed.P, feed.busW, feed.reference, part, pl, part.role === 'incomer');
  return [
    ...phLinks(`in:link:${part.key}`, part, pl, phases, w, feed.busBottom, pl.y, 'up', section.i),
    ...neutralBar(acb, phases, w, neutralY, feed.P),
  ];
}

/** The bar from the fourth pole of an incomer down to `bottom`. */
function neutralBar(
  { part, pl, section }: FedDevice,
  phases: PolePhases,
  w: number,
  bottom: number,
  P: F4Constants,
) {
  if (part.role !== 'incomer' || !P.incomer_n) return [];
  const onlyNeutral = phases.map((ph) => (ph ? '' : 'N'));
  return phLinks(`in:link:${part.key}:n`, part, pl, onlyNeutral, w, pl.y + pl.h, bottom, 'n', section.i);
}

/** The width of a device's bars when its poles share `span`. */
function linkWidth(part: PanelPart, span: number, feed: Feed): number {
  return phLinkW(feed.P, feed.busW, feed.reference, part, { w: span }, part === feed.incomer);
}

const isUpright = ({ pl }: FedDevice) => pl.rot % 180 === 0;

/** The risers of a compartment section, then the links of its turned devices, then the bars of its upright ones. */
function sectionBars(section: F4RunSection, devices: readonly FedDevice[], feed: Feed): Placement[] {
  const taps = devices.map((device) => ({
    ...device,
    phases: phPhases(device.part, feed.counter),
    sideW: linkWidth(device.part, device.pl.h, feed),
  }));
  const risers = planRisers(section, taps, feed);
  const hasPins = (tap: Tap) => feed.P.incomer_pins && isUpright(tap);
  const links = taps.filter((tap) => !hasPins(tap)).flatMap((tap) => sideLinks(tap, risers, feed.P));
  return [
    ...riserBars(section, risers, riserBottom(taps, links, feed), feed),
    ...links,
    ...taps.filter(hasPins).flatMap((tap) => pinBars(tap, risers, feed)),
  ];
}

function planRisers(section: F4RunSection, taps: readonly Tap[], feed: Feed): Risers {
  const { P, busW, reference } = feed;
  const onRight = section.side !== 'R';
  const [left, right] = onRight
    ? [Math.max(...taps.map(({ pl }) => pl.x + pl.w)) + 10, section.x + section.w - 8]
    : [section.x + 8, Math.min(...taps.map(({ pl }) => pl.x)) - 10];
  const room = right - left;

  const load = taps.reduce((sum, { part }) => sum + part.current, 0);
  const nominal =
    reference > 0 ? (busW * (feed.riserCurrent || Math.min(load, reference))) / reference : busW;
  const wanted = Math.max(P.phase_min_w, nominal, ...taps.map(({ sideW }) => sideW));
  const w = r2(Math.max(3, Math.min(wanted, busW, (room - 2 * P.phase_gap) / 3)));
  const middle = left + Math.max(room, 3 * w + 2 * P.phase_gap) / 2;
  return { onRight, w, bandX: threeAbreast(middle, w + P.phase_gap, onRight) };
}

/** The centres of R, Y and B around `middle`, with R on the side of the busbar wall. */
function threeAbreast(middle: number, pitch: number, wallOnRight: boolean): Record<string, number> {
  const towardsWall = wallOnRight ? pitch : -pitch;
  return { R: middle + towardsWall, Y: middle, B: middle - towardsWall };
}

function riserBottom(taps: readonly Tap[], links: readonly Placement[], { P, busBottom }: Feed): number {
  const ends = P.riser_mid
    ? [Math.min(P.top_zone, ...taps.map(({ pl }) => pl.y))]
    : [...links.map(({ y, h }) => y + h), ...taps.filter(isUpright).map(({ pl }) => pl.y)];
  return Math.max(busBottom + 1, ...ends);
}

function riserBars(
  section: F4RunSection,
  risers: Risers,
  bottom: number,
  { P, busBottom }: Feed,
): Placement[] {
  const { w, onRight } = risers;
  const centres = P.riser_mid ? threeAbreast(centreOf(section), w + P.phase_gap, onRight) : risers.bandX;
  return PH3.map((ph) => {
    const box = { x: centres[ph] - w / 2, y: busBottom, w, h: bottom - busBottom };
    return busLine(`in:riser${section.i + 1}:${ph.toLowerCase()}`, box, ph, 'riser', { sec: section.i });
  });
}

/** From a device's edge to the far edge of a phase's place in the band. */
function spanToRiser(pl: Placement, { onRight, w, bandX }: Risers, ph: string): { x: number; w: number } {
  const [left, right] = onRight ? [pl.x + pl.w, bandX[ph] + w / 2] : [bandX[ph] - w / 2, pl.x];
  return { x: left, w: right - left };
}

function sideLinks({ part, pl, section, phases, sideW }: Tap, risers: Risers, P: F4Constants): Placement[] {
  const h = Math.min(sideW, risers.w);
  return phases.flatMap((ph, pole) => {
    if (!ph) return [];
    const y = pl.y + ((pole + 0.5) * pl.h) / phases.length - h / 2;
    const box = { ...spanToRiser(pl, risers, P.riser_mid ? 'Y' : ph), y, h };
    const fields = { sec: section.i, attrs: { TAG: part.tag } };
    return box.w > 1 ? busLine(`in:link:${part.key}:${ph.toLowerCase()}`, box, ph, 'side', fields) : [];
  });
}

function pinBars(tap: Tap, risers: Risers, feed: Feed): Placement[] {
  const { part, pl, section, compartment, phases } = tap;
  const length = Math.max(feed.P.pin_min, spanToRiser(pl, risers, 'Y').w);
  const w = Math.min(linkWidth(part, pl.w, feed), risers.w);
  const top = Math.max(pl.y - length, compartment.y + 10);
  const bottom = Math.min(pl.y + pl.h + length, compartment.y + compartment.h - 10);
  return [
    ...phLinks(`in:link:${part.key}:t`, part, pl, phases, w, top, pl.y, 'pin', section.i),
    ...phLinks(`in:link:${part.key}:b`, part, pl, phases, w, pl.y + pl.h, bottom, 'pin', section.i),
    ...neutralBar(tap, phases, w, bottom, feed.P),
  ];
}
