// Marks between PDF points and a page on the screen.
import { type Box, boxOf } from '../kit/geometry.ts';
import type { TeamMark } from './record.ts';

/** How a page lies on its surface: what the PDF renderer calls a viewport, or a page picture with its crop box. */
export interface PageView {
  readonly width: number;
  readonly height: number;
  /** PDF points (y up) to the surface's units (y down), and back. */
  convertToViewportPoint(x: number, y: number): number[];
  convertToPdfPoint(x: number, y: number): number[];
}

/** Rounded to a hundredth, as rectangles are stored. */
export const r2 = (value: number) => Math.round(value * 100) / 100;

/** Rounded to a tenth, as stroke points are stored. */
const r1 = (value: number) => Math.round(value * 10) / 10;

/** A stored rectangle on the surface of the view. */
export function rectToVp(view: PageView, [x1, y1, x2, y2]: Readonly<TeamMark['rect']>): Box {
  const [ax, ay] = view.convertToViewportPoint(x1, y1);
  const [bx, by] = view.convertToViewportPoint(x2, y2);
  return boxOf(ax, ay, bx, by);
}

/** A rectangle on the surface, by any two opposite corners, as it is stored. */
export function rectToPdf(view: PageView, x1: number, y1: number, x2: number, y2: number): TeamMark['rect'] {
  const [ax, ay] = view.convertToPdfPoint(x1, y1);
  const [bx, by] = view.convertToPdfPoint(x2, y2);
  return boxOf(ax, ay, bx, by).map(r2) as TeamMark['rect'];
}

/** A stroke on the surface as it is stored. */
export function pointsToPdf(view: PageView, points: readonly (readonly number[])[]): TeamMark['points'] {
  return points.map(([x, y]) => view.convertToPdfPoint(x, y).map(r1) as [number, number]);
}

/**
 * The size unit of marks on a page `width` page units wide: every badge, pin and text is a multiple of it, so that
 * they stay readable on large sheets. A4 upright has 1, A3 across 1.4.
 */
export function markUnit(width: number): number {
  return Math.max(1, (width || 850) / 850);
}
