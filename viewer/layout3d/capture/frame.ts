// The 4:3 frame over the stage: what it shows is the picture. All sizes in px of the stage.
import type { StageFrame } from '../../scene/contract.ts';

/** Every picture's size, whatever the phone's. */
export const CAP_W = 1280;
export const CAP_H = 960;

const ASPECT = CAP_W / CAP_H;

/** A frame on a stage of W × H. */
export interface CaptureFrame extends StageFrame {
  W: number;
  H: number;
}

/** The largest frame between the hint line and the capture bar. */
export function frameOn(width: number, height: number, barHeight: number): CaptureFrame {
  const W = width || 1;
  const H = height || 1;
  const low = H < 420;
  const margin = W < 560 ? 10 : 24;
  const top = low ? 8 : 44;
  const bottom = H - barHeight - (low ? 8 : 14);
  const freeWidth = Math.max(40, W - 2 * margin);
  const freeHeight = Math.max(30, bottom - top);
  const w = Math.min(freeWidth, freeHeight * ASPECT);
  const h = w / ASPECT;
  const place = { x: (W - w) / 2, y: top + (freeHeight - h) / 2, w, h };
  const [x, y, wide, high] = [place.x, place.y, w, h].map(Math.round);
  return { x, y, w: wide, h: high, W, H };
}

/** How far the frame's middle lies above the stage's: the view turns around the frame's middle. */
export const capShift = ({ y, h, H }: CaptureFrame): number => Math.max(0, H / 2 - (y + h / 2));
