// The mimic of incomers and ACB feeders on the front: from the busbar through meter and breaker to the cable.
import type { Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Primitive, Size } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2, str } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import { F4_METER_RE } from '../../model/metering-patterns.ts';
import type { F4Constants } from './constants.ts';
import { blackBar, SHORTEST_LINE, uprightBar } from './mimic.ts';
import type { CableEntry } from './order.ts';
import { type Compartment, centreOf, type F4RunSection } from './sections.ts';
import { f4Sym, markFields } from './symbols.ts';

type SectionPlace = Pick<F4RunSection, 'i' | 'x' | 'w'>;
type CompartmentPlace = Pick<Compartment, 'y' | 'h'>;

/** A moulded-case incomer whose line waits for the section's other lines. */
export interface MccbIncomer {
  c: CompartmentPlace;
  p: PanelPart;
  /** Left and right end of its rotary handle, if it has one. */
  hx0?: number;
  hx1?: number;
  /** Top and height of the handle's place. */
  hy: number;
  hh: number;
}

const METER_SIDE = 70;
/** The line between a meter and the fascia. */
const METER_LEAD = 40;
/** Between a cable mark and the end of its compartment. */
const MARK_INSET = 10;
/** A mark no further than this from its breaker is left out. */
const MARK_CLEARANCE = 20;

export function cableMarkSize({ cable }: F4Constants): Size {
  return { w: 2 * cable.pitch + cable.dot, h: cable.dot + cable.tri_h };
}

/** The top of a mark of this height at the bottom of a compartment. */
export function bottomMarkY(compartment: CompartmentPlace, height: number): number {
  return compartment.y + compartment.h - MARK_INSET - height;
}

/** Whether an ACB has a digital meter. The first ACB incomer also takes one that is priced without a breaker. */
export function f4AcbMeter(part: PanelPart, model: PanelModel, firstInc: boolean): boolean {
  const isMeter = (role: string, text: unknown, description: unknown) =>
    role === 'metering' && F4_METER_RE.test(`${str(text)} ${str(description)}`);
  if (part.acc.some(({ role, text, desc }) => isMeter(role, text, desc))) return true;
  return (
    firstInc &&
    model.acc.some(({ role, parent, line }) => !parent && isMeter(role, line.function, line.description))
  );
}

/** A mark on the section's centre line that follows the part's door. */
function mark(role: string, sym: string, section: SectionPlace, part: PanelPart, y: number, { w, h }: Size) {
  const fields = markFields(role, `fr:${part.key}`, section.i);
  return mkPl(`fr:${role}:${part.key}`, sym, centreOf(section) - w / 2, y, w, h, fields);
}

/**
 * Draws the line of an ACB whose fascia, `fasciaH` high, is centred in its compartment: pieces into `fx`, marks into
 * `fi`. It ends in the incoming cable, or with `out` in an arrow that points out of the panel.
 */
export function f4AcbIncomer(
  section: SectionPlace,
  compartment: CompartmentPlace,
  part: PanelPart,
  fasciaH: number,
  P: F4Constants,
  lib: SymbolLibrary,
  fi: Placement[],
  fx: Primitive[],
  entry: CableEntry,
  out: boolean,
  meter: boolean,
): void {
  const group = `fr:${out ? 'pline' : 'incline'}:${part.key}`;
  const fasciaTop = compartment.y + (compartment.h - fasciaH) / 2;
  const fasciaBottom = fasciaTop + fasciaH;
  const endSize = out ? { w: P.cable.tri_h, h: P.cable.tri_h } : cableMarkSize(P);

  const addLine = (top: number, bottom: number) =>
    fx.push(...uprightBar(group, centreOf(section), top, bottom, P));
  const meterFits = (top: number, bottom: number) => meter && bottom - top >= METER_SIDE + METER_LEAD;
  const addMeter = (y: number) =>
    fi.push(
      mark('meter', f4Sym(lib, 'F4_METER_M', 'METER_DIGITAL'), section, part, y, {
        w: METER_SIDE,
        h: METER_SIDE,
      }),
    );
  const addEnd = (y: number, lineTop: number, lineBottom: number) => {
    if (lineBottom - lineTop <= MARK_CLEARANCE) return;
    addLine(lineTop, lineBottom);
    if (!out) fi.push(mark('cable', f4Sym(lib, 'F4_CABLE_RYB'), section, part, y, endSize));
    else
      fi.push({
        ...mark('arrow', f4Sym(lib, 'F4_POWER_ARROW'), section, part, y, endSize),
        rot: entry === 'top' ? 270 : 90,
      });
  };

  if (entry === 'top') {
    const endY = compartment.y + MARK_INSET;
    addEnd(endY, endY + endSize.h, fasciaTop);
    if (meterFits(fasciaBottom, compartment.y + compartment.h - 20)) {
      addMeter(fasciaBottom + METER_LEAD);
      addLine(fasciaBottom, fasciaBottom + METER_LEAD);
    }
    return;
  }
  const meterY = P.top_zone + 20;
  if (meterFits(meterY, fasciaTop)) {
    addMeter(meterY);
    addLine(P.bus.y, meterY);
    addLine(meterY + METER_SIDE, fasciaTop);
  } else {
    addLine(P.bus.y, fasciaTop);
  }
  const endY = bottomMarkY(compartment, endSize.h);
  addEnd(endY, fasciaBottom, endY);
}

/**
 * Draws the line of a moulded-case incomer fed from below: from its handle to the vertical bar on `vbx`, up to the
 * lowest outgoing line on `vby` (0 for none) or else to the busbar, and from the handle down to its cable.
 */
export function f4MccbIncomer(
  section: SectionPlace,
  { c, p, hx0, hx1, hy, hh }: MccbIncomer,
  vbx: number,
  vby: number,
  P: F4Constants,
  lib: SymbolLibrary,
  fi: Placement[],
  fx: Primitive[],
): void {
  const addPiece = (left: number, top: number, right: number, bottom: number) => {
    if (Math.min(right - left, bottom - top) > SHORTEST_LINE)
      fx.push(blackBar(`fr:incline:${p.key}`, left, top, right - left, bottom - top));
  };
  const cx = centreOf(section);
  const half = P.power_line.w / 2;
  const junctionY = r2(hy + hh / 2);

  const [left, right] = vbx < cx ? [vbx - half, hx0 ?? cx + half] : [hx1 ?? cx - half, vbx + half];
  addPiece(left, junctionY - half, right, junctionY + half);
  addPiece(vbx - half, vby > 0 && vby < junctionY ? vby : P.bus.y, vbx + half, junctionY + half);

  const handleBottom = hx0 === undefined ? junctionY : hy + hh;
  const cable = cableMarkSize(P);
  const cableY = bottomMarkY(c, cable.h);
  if (cableY - handleBottom <= MARK_CLEARANCE) return;
  addPiece(cx - half, handleBottom, cx + half, cableY);
  fi.push(mark('cable', f4Sym(lib, 'F4_CABLE_RYB'), section, p, cableY, cable));
}
