// The pointers on the reading area and the gesture that they make.
import { type Point, straight } from '../../kit/geometry.ts';
import { createGhostClickGuard } from '../../kit/ghost-click.ts';
import { GUARD_MS } from '../../kit/second-taps.ts';
import { createPairs } from '../../kit/taps.ts';
import type { Sample } from '../pages/fling-motion.ts';
import type { ViewerPage } from '../state.ts';
import type { Pinch } from './pinch-geometry.ts';

/** One finger, pen or mouse button on the reading area, from its press to its release. */
export interface Press {
  /** The pointer's id. */
  pid: number;
  /** Where it went down, in client px, and the scroll position at that moment. */
  x0: number;
  y0: number;
  sl0: number;
  st0: number;
  /** It went farther than a tap may. */
  moved: boolean;
  /** The page under it, the id of the mark that it means, and the handle of the selected one that it holds ('' = none). */
  page: ViewerPage | null;
  mid: string;
  hdl: string;
  /** A reading touch: the web view scrolls by itself. */
  native: boolean;
  /** It may not end as a tap. */
  noTap: boolean;
}

export interface Pan extends Press {
  kind: 'pan';
  /** Its last positions, for the momentum. */
  samples: Sample[];
  /** The renumber tool is on: a tap picks a printed number. */
  rn: boolean;
}

/** A tap that puts a comment or a text where it lands. */
export interface Place extends Press {
  kind: 'place';
  page: ViewerPage;
}

/** A box or a freehand stroke being drawn; its points are in page units. */
export interface Draw extends Press {
  kind: 'draw';
  page: ViewerPage;
  tool: 'box' | 'ink';
  /** The first and the latest point. */
  a: Point;
  b: Point;
  pts: Point[];
  /** The stroke's preview, shown by the page's marks layer while it runs. */
  svg: string;
}

/** The selected mark being moved, or resized by the handle `hdl` ('' = moved). */
export interface Drag extends Press {
  kind: 'drag';
  page: ViewerPage;
}

export interface Erase extends Press {
  kind: 'erase';
  /** Where it has been since it last looked for marks, in client px. */
  trail: Point[];
  /** It has removed a mark; it has told that another one may not be removed. */
  erased: boolean;
  denied: boolean;
}

interface PinchGesture {
  kind: 'pinch';
  /** The keys of its two pointers in `ptrs`. */
  ids: [PointerKey, PointerKey];
  pinch: Pinch;
}

export type OneFinger = Pan | Place | Draw | Drag | Erase;

/** A pointer's id, or "t" and the identifier of a touch. */
export type PointerKey = number | `t${number}`;

/** The input in progress on the reading area. */
export const input = {
  /** The pointers on the reading area with their last client positions. */
  ptrs: new Map<PointerKey, Point>(),
  /** The gesture that runs. */
  G: null as OneFinger | PinchGesture | null,
  /** Two fingers zoom while the web view does the scrolling. */
  TP: false,
  /** The last tap has followed a link. */
  followed: false,
};

/** Keeps the click that follows a tap on the reading area from pressing what the tap opened. */
export const ghostClicks = createGhostClickGuard();

/** A finger or button is down on the reading area: nothing may change under it. */
export const pointerDown = (): boolean => input.G !== null || input.ptrs.size > 0;

/** Single taps that may still become a double tap. */
export const taps = createPairs({ within: 330, near: 34, distance: straight });

/** Taps of the eraser: the second of a double tap would remove what lies beside or under the mark that has just gone. */
export const eraserTaps = createPairs({ within: GUARD_MS, near: 34, distance: straight });
