/** The pieces that many devices have in common: terminals, dials, toggles, the modular housing. */
import type { Port } from '../../../viewer/pdraw/base/symbol.ts';
import {
  COPPER,
  circle,
  FACE,
  HOUSING,
  INK,
  line,
  outline,
  RECESS,
  rect,
  type Shape,
  times,
} from './shapes.ts';

/** The width of one module on a DIN rail, and the height of a modular device. */
export const MODULE = 18;
export const MODULAR_H = 90;

/** Layouts run their copper to the middle of each equal share of a device's width. */
export function poleCentres(poles: number, w: number): number[] {
  return times(poles, (i) => ((i + 0.5) * w) / poles);
}

/** Line side `l1…` along the top edge, load side `t1…` along the bottom edge. */
export function polePorts(xs: number[], h: number): Port[] {
  return [
    ...xs.map((x, i) => ({ id: `l${i + 1}`, x, y: 0 })),
    ...xs.map((x, i) => ({ id: `t${i + 1}`, x, y: h })),
  ];
}

export function throughPorts(x: number, h: number): Port[] {
  return [
    { id: 'in', x, y: 0 },
    { id: 'out', x, y: h },
  ];
}

export function screw(cx: number, cy: number, r: number): Shape[] {
  const d = 0.55 * r;
  return [circle(cx, cy, r, { f: COPPER }), line(cx - d, cy + d, cx + d, cy - d)];
}

/** A square terminal, for devices whose box may have any proportions: a screw would turn oval. */
export function clamp(cx: number, cy: number, side: number): Shape {
  return rect(cx - side / 2, cy - side / 2, side, side, { f: COPPER });
}

export function dial(cx: number, cy: number, r: number): Shape[] {
  return [circle(cx, cy, r, { f: FACE }), line(cx, cy, cx + 0.6 * r, cy - 0.6 * r)];
}

/** Cooling slots, one under the other. */
export function louvres(x: number, y: number, w: number, count: number, pitch: number): Shape[] {
  return times(count, (i) => line(x, y + i * pitch, x + w, y + i * pitch));
}

/** The barriers between poles run the whole height; the face is drawn over them. */
export function barriers(poles: number, w: number, h: number): Shape[] {
  return times(poles - 1, (i) => line(((i + 1) * w) / poles, 0, ((i + 1) * w) / poles, h));
}

/** Housing, a terminal above and below for each module, and the white face from y 22.5 to 67.5. */
export function modularHousing(modules: number, terminal: 'screw' | 'clamp' = 'screw'): Shape[] {
  const w = modules * MODULE;
  const at = (x: number, y: number) => (terminal === 'screw' ? screw(x, y, 4.6) : [clamp(x, y, 8)]);
  return [
    rect(0, 0, w, MODULAR_H, outline(HOUSING), 1),
    ...barriers(modules, w, MODULAR_H),
    ...poleCentres(modules, w).flatMap((x) => [...at(x, 11), ...at(x, 79)]),
    rect(0, 22.5, w, 45, outline(FACE)),
  ];
}

/** The well of a modular device's toggle, and the toggle; both lie under the face's two lines of text. */
export const toggleWell = (x: number, w: number) => rect(x, 50, w, 15, { f: RECESS }, 1);
export const toggle = (x: number, w: number) => rect(x, 52, w, 6, INK, 1);
