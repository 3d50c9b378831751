// The picture viewer of both workshop screens: a page picture that fingers pan, pinch and fling, with boxes on it that
// it flies to. What the screens do differently is in their `ViewerRules`. The files, each importing only those below it:
//   fingers.ts   what taps, pans and strokes lead to
//   framing.ts   what is brought into view
//   motion.ts    flights, glides and coming to rest
//   state.ts     the record of the viewer
//   rules.ts     what a screen gives it
// Below them stand the camera, the gestures and the stage, which know no viewer.
import { keyed } from 'lit-html/directives/keyed.js';
import type { Box, Point } from '../../kit/geometry.ts';
import { nothing, render } from '../../kit/markup.ts';
import { fitScale, middleOf, toPicture } from './camera.ts';
import { watchFingers } from './fingers.ts';
import { focus, refit, showWhole, uncover, zoomAt } from './framing.ts';
import { goalOf, restAt, stop } from './motion.ts';
import { inPixels, type PictureBox, type ViewerHooks, type ViewerRules } from './rules.ts';
import type { PictureLabel } from './stage.ts';
import { freshPicture, isBusy, measure, moveTo, type PictureState, placeUnderLabels } from './state.ts';

export { inPixels, type PictureBox, paddedBox, type ViewerRules } from './rules.ts';

export interface PictureViewer<Mark extends PictureBox = PictureBox> extends ViewerHooks {
  /** The key of the picture on the screen; '' for none. */
  readonly key: string;
  readonly marks: readonly Mark[];
  /** The vector layer of the team marks. */
  readonly markLayer: SVGSVGElement;
  /**
   * Shows a picture of w × h px with these marks and flies to them. A picture with the same key stays, with its sharper
   * copy, so `clear` comes first when the key means another picture now. With `keep` that one does not move either.
   */
  show(key: string, url: string, w: number, h: number, marks: readonly Mark[], keep?: boolean): void;
  clear(): void;
  /** Swaps in a sharper copy, if that picture is still on the screen when it is decoded. Nothing moves. */
  sharpen(key: string, url: string): void;
  /** Fills the lowest layer. Its labels show while there are few, or the picture is near enough. */
  under(shapes: unknown, labels: readonly PictureLabel[]): void;
  /** Further boxes, in picture px, that the marks' labels must not cover. */
  keepClear(boxes: readonly Box[]): void;
  /** Frames the marks, or those of one end of a wire. */
  focus(animate: boolean, end?: string): void;
  /** Frames them again when something has come to float over one of them, unless the user has moved the picture. */
  uncover(): void;
  fit(animate: boolean): void;
  /** Zooms by a factor about the pane's middle. */
  zoom(factor: number): void;
  /** Moves the picture at once, to keep it in its place on the screen when the pane's edge has moved. */
  shift(dx: number, dy: number): void;
  /** Screen px per picture px, now and with the whole picture in the pane. */
  scale(): number;
  fitS(): number;
  size(): [W: number, H: number];
  /** The picture point under a point of the pane. */
  toStage(point: Point): Point;
  /** A finger is down, or the picture is moving. */
  busy(): boolean;
}

/** Whether the screen would show the extra pixels of the sharper copy at this scale. */
export const needsSharper = (scale: number, pixelRatio: number): boolean => scale * pixelRatio >= 1.15;

/** Ms in which a new picture fades in, before its marks are framed. */
const FADE_IN = 120;

function paintMarks(picture: PictureState): void {
  const { marks, rules, sizes, showings, stage } = picture;
  const placed = marks.map((mark) => {
    const box = inPixels(mark, sizes.W, sizes.H);
    const side = Math.min(box[2] - box[0], box[3] - box[1]);
    return [mark, box, Math.max(rules.boxPad.least, rules.boxPad.share * side)] as const;
  });
  const shapes = placed.map((mark) => rules.shape(...mark));
  render(keyed(showings, shapes), stage.boxes);
  const labels = placed.map((mark) => rules.label(...mark));
  picture.boxed = placed.map(([, [x1, y1, x2, y2], pad]): Box => [x1 - pad, y1 - pad, x2 + pad, y2 + pad]);
  picture.labelled = picture.boxed.filter((_, i) => labels[i]);
  stage.boxLabels.set(labels.filter((label) => label !== null));
}

function open(picture: PictureState, key: string, url: string, W: number, H: number): void {
  picture.key = key;
  picture.sharper = null;
  picture.sizes = { ...picture.sizes, W, H };
  // A finger that was panning the last picture must not drag this one to the same place.
  picture.gestures.reset();
  picture.stage.open(url, W, H);
}

function show(
  picture: PictureState,
  key: string,
  url: string,
  w: number,
  h: number,
  marks: readonly PictureBox[],
  keep = false,
): void {
  const fresh = key !== picture.key;
  picture.marks = marks;
  if (fresh || !keep) picture.showings++;
  if (fresh) open(picture, key, url, w, h);
  paintMarks(picture);
  if (fresh) {
    showWhole(picture, false);
    picture.firstFocus = setTimeout(() => focus(picture, true), FADE_IN);
  } else if (keep) restAt(picture, goalOf(picture));
  else focus(picture, true);
}

function clear(picture: PictureState): void {
  stop(picture);
  picture.key = '';
  picture.marks = [];
  picture.framed = null;
  picture.sharper = null;
  picture.stage.hide();
}

function sharpen(picture: PictureState, key: string, url: string): void {
  if (key !== picture.key || picture.sharper) return;
  const copy = Object.assign(new Image(), { src: url });
  picture.sharper = copy;
  copy.decode().then(
    () => picture.sharper === copy && picture.stage.swap(copy),
    () => {
      if (picture.sharper === copy) picture.sharper = null;
    },
  );
}

function under(picture: PictureState, shapes: unknown, labels: readonly PictureLabel[]): void {
  render(shapes ?? nothing, picture.stage.under);
  picture.stage.underLabels.set(labels);
  placeUnderLabels(picture);
}

function keepClear(picture: PictureState, boxes: readonly Box[]): void {
  if (boxes.length + picture.keptClear.length === 0) return;
  picture.keptClear = boxes;
  if (picture.key) restAt(picture, goalOf(picture));
}

function shift(picture: PictureState, dx: number, dy: number): void {
  const { s, x, y } = picture.camera;
  if (picture.key) moveTo(picture, { s, x: x + dx, y: y + dy });
}

function handleOf<Mark extends PictureBox>(picture: PictureState<Mark>): PictureViewer<Mark> {
  return {
    get key() {
      return picture.key;
    },
    get marks() {
      return picture.marks;
    },
    markLayer: picture.stage.marks,
    draw: null,
    show: (...page) => show(picture, ...page),
    clear: () => clear(picture),
    sharpen: (key, url) => sharpen(picture, key, url),
    under: (shapes, labels) => under(picture, shapes, labels),
    keepClear: (boxes) => keepClear(picture, boxes),
    focus: (animate, end) => focus(picture, animate, end),
    uncover: () => uncover(picture),
    fit: (animate) => showWhole(picture, animate),
    zoom: (factor) => zoomAt(picture, middleOf(measure(picture)), factor),
    shift: (dx, dy) => shift(picture, dx, dy),
    scale: () => picture.camera.s,
    fitS: () => fitScale(picture.sizes),
    size: () => [picture.sizes.W, picture.sizes.H],
    toStage: (point) => toPicture(picture.camera, point),
    busy: () => isBusy(picture),
  };
}

/**
 * Makes a viewer in `view`, a positioned pane. What floats in the pane and takes pointer events never moves the picture.
 * `onIdle` is called when the picture has come to rest.
 */
export function viewer<Mark extends PictureBox>(
  view: HTMLElement,
  rules: ViewerRules<Mark>,
  onIdle: (scale: number) => void,
): PictureViewer<Mark> {
  const picture = freshPicture(view, rules, onIdle);
  const handle = handleOf(picture);
  picture.hooks = handle;
  watchFingers(picture);
  new ResizeObserver(() => refit(picture)).observe(view);
  return handle;
}
