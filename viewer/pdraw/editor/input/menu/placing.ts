// Where a menu and a sub-menu go on the screen, in pixels of the viewport. Pure.
import { clamp } from '../../../base/values.ts';

const MARGIN = 4;

/** Between a sub-menu and its row, and how far above the row it begins. */
const GAP = 2;
const RISE = 6;

export interface Place {
  left: number;
  top: number;
}

/** What is too large for the room keeps its start in sight. */
export const within = (start: number, size: number, room: number) =>
  Math.round(clamp(start, MARGIN, Math.max(MARGIN, room - size - MARGIN)));

/** In the reading direction from what it opens beside, or on the other side when it does not fit there. */
function leftBeside(w: number, left: number, right: number, vw: number, rtl?: boolean): number {
  const goesLeft = rtl ? left - w >= MARGIN : right + w > vw - MARGIN;
  return within(goesLeft ? left - w : right, w, vw);
}

export function placeCalc(
  w: number,
  h: number,
  x: number,
  y: number,
  vw: number,
  vh: number,
  rtl?: boolean,
): Place {
  return { left: leftBeside(w, x, x, vw, rtl), top: within(y + h > vh - MARGIN ? y - h : y, h, vh) };
}

export function placeSubCalc(
  w: number,
  h: number,
  row: Place & { right: number },
  vw: number,
  vh: number,
  rtl?: boolean,
): Place {
  return {
    left: leftBeside(w, row.left - GAP, row.right + GAP, vw, rtl),
    top: within(row.top - RISE, h, vh),
  };
}
