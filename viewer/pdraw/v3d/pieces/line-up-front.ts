// The front of a line-up: door leaves with their marks, phase lamps and meters. Heights z count up from the base.
import type { LayoutView, Placement } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rect } from '../../base/primitive.ts';
import { mkPl, viewBounds } from '../../layout/placement.ts';
import { frameDims, Yof } from './line-up.ts';
import { infra } from './placements.ts';

/** A line-up's body, and the height of the base that it stands on. */
export interface Body {
  W: number;
  H: number;
  baseH: number;
}

export function lineupView(name: string, { W, H, baseH }: Body, items: Placement[]): LayoutView {
  const bounds = viewBounds(W + 60, H + baseH);
  return { name, w: W, h: H + baseH, bounds, items, extra: frameDims(W, H, baseH) };
}

export function basePl(pid: string, { W, H, baseH }: Body): Placement {
  return infra(pid, 'PLINTH', 0, H, W, baseH, 'base', { layer: 'encl' });
}

/** The outline of the body, and the base. */
export function frontShell(body: Body): Placement[] {
  return [
    infra('fr:encl', 'ENCL_FRONT', 0, 0, body.W, body.H, 'enclosure', { layer: 'encl' }),
    basePl('fr:base', body),
  ];
}

/** Something on a door, by its centre line and the z of its bottom. */
function onDoor(
  name: string,
  sym: string,
  role: string,
  H: number,
  cx: number,
  z: number,
  w: number,
  h: number,
) {
  return mkPl(`fr:${name}`, sym, cx - w / 2, Yof(H, z, h), w, h, { role });
}

/** Appends each leaf with its danger mark; the logo on the first, and the name plate on leaf `nameIdx`. */
export function doorMarks(
  items: Placement[],
  leaves: readonly Rect[],
  H: number,
  dangerAbove: number,
  withName: boolean,
  nameIdx = leaves.length - 1,
): void {
  leaves.forEach(({ x, y: z, w, h }, i) => {
    const platesZ = z + h - 20 - 30;
    items.push(
      infra(`fr:door${i + 1}`, 'DOOR', x, Yof(H, z, h), w, h, 'door'),
      onDoor(`danger${i + 1}`, 'DANGER_PLATE', 'danger', H, x + w / 2, z + dangerAbove, 68.2, 67.9),
    );
    if (i === 0) items.push(onDoor('logo', 'LOGO_VARO', 'logo', H, x + 60, platesZ, 80, 30));
    if (withName && i === nameIdx)
      items.push(onDoor('name', 'NAMEPLATE', 'name', H, x + w - 60, platesZ, 80, 30));
  });
}

export const LAMP_H = 28.5;
export const METER_H = 107.2;
const ANALOG_SIDE = 95.5;

/** Appends the R Y B lamps and the meters, centred on `cx`. Without `meterCentreZ` the meters hang under the lamps. */
export function doorMeter(
  items: Placement[],
  { metering }: PanelModel,
  H: number,
  cx: number,
  lampTopZ: number,
  meterCentreZ: number | null,
  pitch: number,
): void {
  if (!metering.any) return;
  const lampZ = lampTopZ - LAMP_H;
  ['LAMP_R', 'LAMP_Y', 'LAMP_B'].forEach((sym, i) => {
    items.push(onDoor(`lamp${i + 1}`, sym, 'lamp', H, cx + (i - 1) * pitch, lampZ, 28.2, LAMP_H));
  });
  const meterZ = meterCentreZ === null ? lampZ - 60 - METER_H : meterCentreZ - METER_H / 2;
  if (metering.digital || !metering.analog) {
    items.push(onDoor('meter', 'METER_DIGITAL', 'meter', H, cx, meterZ, 110.1, METER_H));
    return;
  }
  const analog = (name: string, sym: string, centre: number, z: number) =>
    onDoor(name, sym, 'meter', H, centre, z, ANALOG_SIDE, ANALOG_SIDE);
  for (let i = 0; i < 3; i++)
    items.push(analog(`amm${i + 1}`, 'AMMETER_96', cx + (i - 1) * 115.5, meterZ + METER_H - ANALOG_SIDE));
  items.push(analog('volt', 'VOLTMETER_96', cx, meterZ - 120));
}
