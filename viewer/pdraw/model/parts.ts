// The parts of a panel: one for each unit of a breaker line, with its accessories and its tag.
import type { BreakerRole, PanelModel, PanelPart } from '../base/model.ts';
import type { LineSize, PricedLine } from '../base/record.ts';
import { clamp, clone, int, isObj, num, str } from '../base/values.ts';
import { deviceOf, materialRows, starterFrame } from './classify.ts';
import { parseRatings, ratingText } from './ratings.ts';

export function quantityOf(line: Pick<PricedLine, 'qty'>): number {
  return Math.max(1, int(line.qty, 1));
}

/** A copy of the size that the server sent, when a device can have that size. */
function sizeOfLine({ size }: PricedLine): LineSize | undefined {
  if (!isObj(size)) return undefined;
  const [w, h] = [num(size.w), num(size.h)];
  if (Math.min(w, h) < 10 || Math.max(w, h) > 3000) return undefined;
  return { ...clone(size), w, h, d: num(size.d), source: str(size.source) || 'size' };
}

function materialList(line: PricedLine): Pick<PanelPart, 'mto'> {
  const rows = materialRows(line);
  return rows ? { mto: { rows } } : {};
}

/** The first `count` units of a line, not yet tagged. The definition's ratings win over those in its texts. */
export function partsOfLine(line: PricedLine, role: BreakerRole, order: number, count: number): PanelPart[] {
  const written = parseRatings(`${str(line.function)} ${str(line.description)}`);
  const device = deviceOf(line, role);
  const usualPoles = device === 'mcb' || device === 'rcbo' ? 1 : 3;
  const ratings = {
    current: int(line.dcurrent) || written.current || 0,
    poles: clamp(int(line.dpoles) || written.poles || usualPoles, 1, 4),
    ka: int(line.dscurrentcap) || written.ka || 0,
    kw: num(line.dstarterkw2) || num(line.dstarterkw) || written.kw || 0,
    kvar: written.kvar ?? 0,
    curve: written.curve ?? '',
  };
  const shared = {
    line_id: int(line.line_id),
    def_id: int(line.def_id),
    qty: quantityOf(line),
    order,
    role,
    device,
    ...ratings,
    frame: int(line.dframesize),
    text: str(line.function),
    desc: str(line.description),
    btype: str(line.btype),
    section: int(line.section, 1),
    designation: str(line.designation).trim(),
    acad_front: str(line.acad_front),
    acad_internal: str(line.acad_internal),
    def_w: num(line.width),
    def_h: num(line.height),
    ...materialList(line),
    ...((line.handle === 'yes' || line.handle === 'no') && { handle: line.handle as 'yes' | 'no' }),
    ...(role === 'starter' && { sframe: starterFrame(line) }),
    rating: ratingText({ role, ...ratings }),
  };
  return Array.from({ length: count }, (_, i) => {
    const size = sizeOfLine(line);
    return {
      key: `${role}:${shared.line_id}:${i + 1}`,
      unit: i + 1,
      ...shared,
      load: str(line.loads?.[i]?.load_name),
      cable: str(line.loads?.[i]?.cable_name),
      acc: [],
      ...(size && { size }),
      tag: shared.designation,
    };
  });
}

/** An accessory belongs to a definition: it reaches every unit of that definition in its section. */
export function attachAccessories(parts: PanelPart[], accessories: PanelModel['acc']): void {
  for (const { line, parent, role } of accessories) {
    if (!parent) continue; // a metering line of its own
    const section = int(line.section, 1);
    for (const part of parts) {
      if (part.def_id !== parent || part.section !== section) continue;
      const texts = { text: str(line.function), desc: str(line.description) };
      part.acc.push({
        role,
        ...texts,
        line_id: int(line.line_id),
        def_id: int(line.def_id),
        ...materialList(line),
      });
    }
  }
}

/** Tags the parts that have no designation, in the order of the company's old drawings. */
export function tagParts(parts: PanelPart[]): void {
  const untagged = (role: BreakerRole) => parts.filter((part) => part.role === role && !part.tag);
  const number = (list: PanelPart[], letter: string, first: number) => {
    for (const [i, part] of list.entries()) part.tag = `${letter}${first + i}`;
  };
  const incomers = untagged('incomer');
  const feeders = untagged('feeder').sort((a, b) => b.current - a.current);
  number(incomers, 'Q', 0);
  number([...untagged('buscoupler'), ...feeders], 'Q', Math.max(1, incomers.length));
  number(untagged('starter'), 'S', 1);
  number(untagged('apfc'), 'U', 1);
}
