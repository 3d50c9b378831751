// Catalogue sizes: a DIN plate draws its devices and terminals as they are made, not as their definitions have them.
import type { PanelPart } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import { int, isObj, num, own } from '../../base/values.ts';
import { type DeviceBox, deviceBox } from '../../model/sizes.ts';
import type { DinSizes } from './defaults.ts';

const CATALOGUED_DEVICES = ['rcbo', 'rccb', 'isolator', 'spd', 'mcb'];

/** The width of a 4 mm² terminal. */
const USUAL_TERMINAL_W = 6.2;

const pairOf = (value: unknown): Size | null =>
  Array.isArray(value) && value.length >= 2 ? { w: num(value[0]), h: num(value[1]) } : null;

/** The size under a key of the table for so many poles, or null. */
export function dinSize(S: DinSizes, key: string, poleCount?: number): Size | null {
  const poles = Math.max(1, int(poleCount, 1));
  const entry = own<unknown>({ ...S }, key);
  if (isObj(entry))
    return pairOf(entry[Math.min(4, poles)] ?? entry[poles >= 3 ? 4 : 2] ?? entry[2] ?? entry[1]);
  const size = pairOf(entry);
  const modules = key === 'mcb' || key === 'spd' ? poles : key === 'isolator' ? Math.max(2, poles) : 1;
  return size && { w: size.w * modules, h: size.h };
}

/** The same, but null also for a size that a stored table left without an area. */
export function drawableSize(S: DinSizes, key: string, poles?: number): Size | null {
  const size = dinSize(S, key, poles);
  return size && size.w > 0 && size.h > 0 ? size : null;
}

/** A part's catalogue box, or its usual box where the catalogue has none. */
export function dinBox(part: PanelPart, rules: Rules, S: DinSizes): DeviceBox {
  const size = CATALOGUED_DEVICES.includes(part.device) && drawableSize(S, part.device, part.poles);
  return size ? { ...size, src: 'catalogue' } : deviceBox(part, rules);
}

/** The width of the smallest terminal that takes the cross-section, else of the widest. */
export function termW(S: DinSizes, mm2: number): number {
  const rows = Object.entries(S.terminal ?? {})
    .map(([key, width]) => ({ takes: num(key), width: num(width) }))
    .sort((a, b) => a.takes - b.takes);
  const fitting = rows.find(({ takes }) => takes >= mm2 - 0.01);
  return (fitting?.width ?? Math.max(0, ...rows.map(({ width }) => width))) || USUAL_TERMINAL_W;
}
