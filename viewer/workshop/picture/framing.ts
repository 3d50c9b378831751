// What of the picture is brought into view: all of it, the marks, or what the user zooms into.
import { type Box, boxAround, type Point } from '../../kit/geometry.ts';
import { bounded, fitScale, fitted, framedClear, frameScale, hiddenOf, zoomed } from './camera.ts';
import { fly, goalOf } from './motion.ts';
import { inPixels } from './rules.ts';
import { boxesIn, toolsBox } from './stage.ts';
import { isBusy, measure, moveTo, type PictureState } from './state.ts';

/** Times in ms. */
const FLIGHT = { focus: 460, fit: 300, zoom: 260 };

/** Marks that need less than so many times the fit scale are too far apart. */
const READABLE = 1.8;

const coverBoxes = ({ view, rules }: PictureState): Box[] =>
  rules.covers ? boxesIn(view, document.querySelectorAll(rules.covers)) : [];

export function showWhole(picture: PictureState, animated: boolean): void {
  picture.framed = null;
  fly(picture, fitted(measure(picture)), animated ? FLIGHT.fit : 0);
}

export function zoomAt(picture: PictureState, at: Point, factor: number): void {
  picture.framed = null;
  fly(picture, zoomed(picture.camera, at, factor, measure(picture)), FLIGHT.zoom);
}

/** Frames the marks, or those of one end of a wire. */
export function focus(picture: PictureState, animated: boolean, end?: string): void {
  const { view, rules, marks, hooks } = picture;
  const sizes = measure(picture);
  const inset = hooks.inset?.() ?? [0, 0];
  const sets = rules
    .framing(marks, sizes, end)
    .map((set) => set.map((mark) => inPixels(mark, sizes.W, sizes.H)));
  const [all, few] = sets.map(boxAround);
  if (!all) return void showWhole(picture, animated);
  const tooFar = frameScale(all, rules.framePad, sizes, inset) < READABLE * fitScale(sizes);
  const [area, boxes] = tooFar && few ? [few, sets[1]] : [all, sets[0]];
  picture.framed = { end, boxes };
  fly(
    picture,
    framedClear(area, boxes, rules.framePad, sizes, inset, toolsBox(view), coverBoxes(picture)),
    animated ? FLIGHT.focus : 0,
  );
}

/** Frames them again when something has come to float over one of them, unless the user has moved the picture. */
export function uncover(picture: PictureState): void {
  const { framed, gestures } = picture;
  if (!framed || gestures.fingers > 0) return;
  if (hiddenOf(framed.boxes, goalOf(picture), coverBoxes(picture)) > 0) focus(picture, true, framed.end);
}

/** The pane has another size: what was framed is framed again when the screen was turned. */
export function refit(picture: PictureState): void {
  const { key, framed, gestures, camera } = picture;
  const sizes = measure(picture);
  const isTurned = innerWidth !== picture.screenWidth;
  picture.screenWidth = innerWidth;
  if (key && isTurned && framed && gestures.fingers === 0) focus(picture, true, framed.end);
  else if (key && !isBusy(picture)) moveTo(picture, bounded(camera, sizes));
}
