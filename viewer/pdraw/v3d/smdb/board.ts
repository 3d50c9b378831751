// An SMDB before it is planned: its devices at their sizes, and the measures that all three patterns work with.
import type { LayoutNote } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import { num } from '../../base/values.ts';
import { note } from '../../layout/placement.ts';
import { type PhaseSettings, phBusW } from '../../profiles/bars/phase-links.ts';
import { spacedBox } from '../data/lookup.ts';
import { band, C, P } from '../data/tables.ts';
import { estimatedNote, noBrandNote, tagsNote } from '../pieces/notes.ts';
import { hasCT, isDin, outgoingParts } from '../pieces/parts.ts';
import {
  type PanelBrand,
  type SizedDevice,
  type SmdbSizingContext,
  sizingContext,
  smdbClamp,
  smdbDev,
  smdbPanelBrand,
} from '../sizes/smdb-devices.ts';
import { smdbStubsBuilt } from './cable.ts';

/** A busbar holder. */
export const HOLDER_H = 30.23;

/** A stub's length after its crank. */
const STUB_AFTER_CRANK = 20;

/** A device, or the room that is kept for an incomer which the panel lacks. */
export interface Slot extends Omit<SizedDevice, 'p'> {
  p: PanelPart | null;
}

const EMPTY_SLOT: Slot = { p: null, row: null, ...spacedBox([105, 165]) };

export interface Board {
  I0: Slot;
  /** The outgoing devices that are screwed to the plate, and those on DIN rails. */
  plateDevices: SizedDevice[];
  railDevices: SizedDevice[];
  /** The incomer's current. */
  amps: number;
  /** Width of risers, stubs and upright N and PE bars. */
  rw: number;
  stubs: boolean;
  /** From the incomer's bottom to the holder of its stubs, and to their ends. */
  stubHolderGap: number;
  stubReach: number;
  /** Height of the bottom zone, where the cables enter. */
  bz: number;
  hasCT: boolean;
  phaseSettings: PhaseSettings;
  brand: string;
  /** Where the sizes came from. */
  notes: LayoutNote[];
}

/** The width that a quarter-turned device takes. */
export const across = ({ h, sT, sB }: Slot) => h + sT + sB;

function brandNote({ brand }: PanelBrand): LayoutNote {
  if (!brand) return noBrandNote();
  return note(
    'v3d_brand',
    `No brand on this panel — the Varo 3D sizes of ${brand} (the first brand that sizes the incomer) are used for every item.`,
    `لا توجد ماركة لهذه اللوحة — استُخدمت مقاسات Varo 3D لماركة ${brand} (أول ماركة لديها مقاس القاطع الرئيسي) لكل البنود.`,
  );
}

function sizingNotes(context: SmdbSizingContext, clamped: string[]): LayoutNote[] {
  const brand = context.brand || '-';
  return [
    ...(context.own ? [] : [brandNote(context)]),
    ...tagsNote(
      'v3d_borrow',
      context.borrowed,
      (tags) =>
        `Varo 3D has no size for ${tags} — estimated by the website: the size of the nearest rating of the same frame, type and poles (${brand}).`,
      (tags) =>
        `لا يوجد لدى Varo 3D مقاس لـ ${tags} — تقدير الموقع: مقاس أقرب تيار بنفس الإطار والنوع وعدد الأقطاب (${brand}).`,
    ),
    ...tagsNote(
      'v3d_orvel_size',
      context.orvels,
      (tags) => `No parts record in Varo 3D for ${tags} — drawn with the size Orvel holds.`,
      (tags) => `لا يوجد سجل قطعة لدى Varo 3D لـ ${tags} — رُسمت بمقاس Orvel.`,
    ),
    ...tagsNote(
      'v3d_other_brand',
      context.other,
      (entries) => `Sized from another brand (this panel has no brand): ${entries}.`,
      (entries) => `قيست من ماركة أخرى (لا توجد ماركة لهذه اللوحة): ${entries}.`,
    ),
    ...tagsNote(
      'v3d_clamp',
      clamped,
      (tags) => `Drawn no bigger than a higher rating of the same breaker type: ${tags}.`,
      (tags) => `رُسمت بحجم لا يتجاوز تياراً أعلى من نفس نوع القاطع: ${tags}.`,
    ),
    ...estimatedNote(context.est, context.own ? 'own' : 'any'),
  ];
}

function sizeDevices(model: PanelModel, rules: Rules, withRails: boolean) {
  const context = sizingContext(smdbPanelBrand(model));
  const sized = (part: PanelPart) => smdbDev(part, rules, context);
  const onRail = (part: PanelPart) => withRails && isDin(part);
  const outs = outgoingParts(model);
  const incomer = model.incomer && sized(model.incomer);
  const plateDevices = outs.filter((part) => !onRail(part)).map(sized);
  const railDevices = outs.filter(onRail).map(sized);
  const clamped = smdbClamp([incomer, ...plateDevices, ...railDevices]);
  const notes = sizingNotes(context, clamped);
  return { I0: incomer ?? EMPTY_SLOT, plateDevices, railDevices, brand: context.brand, notes };
}

function bottomZone(incomer: PanelPart | null, amps: number) {
  const stubs = smdbStubsBuilt(incomer);
  const stubHolderGap = P('smdb', 'busbar.stubHolderGap', 5);
  const stubReach = stubHolderGap + HOLDER_H + P('smdb', 'busbar.stubPreCrank', 10) + STUB_AFTER_CRANK;
  const withStubs = band(C('smdb').bottomZoneByIncomerA, amps, 150);
  const bz = stubs ? withStubs : Math.max(P('smdb', 'cableEntry.noStubFloor', 50), withStubs - stubReach);
  return { stubs, stubHolderGap, stubReach, bz };
}

/** Without `withRails` DIN devices count as plate devices. */
export function boardOf(model: PanelModel, rules: Rules, withRails: boolean): Board {
  const { incomer } = model;
  const devices = sizeDevices(model, rules, withRails);
  const amps = incomer ? num(incomer.current) : 250;
  const phaseSettings: PhaseSettings = rules.profiles.MDB2 ?? {};
  const rw = incomer ? band(C('smdb').copper, amps, phBusW(phaseSettings, devices.I0, incomer)) : 10;
  return { ...devices, ...bottomZone(incomer, amps), amps, rw, hasCT: hasCT(model), phaseSettings };
}
