// The record of a picture viewer, and what keeps it in step with the page: the pane's size, and the picture's place.
import type { Box, Point } from '../../kit/geometry.ts';
import { createPairs, type Pairs } from '../../kit/taps.ts';
import { type Camera, fitScale, type Sizes } from './camera.ts';
import { createGestures, type Gestures } from './gestures.ts';
import type { PictureBox, ViewerHooks, ViewerRules } from './rules.ts';
import { createStage, type Stage } from './stage.ts';

export interface PictureState<Mark extends PictureBox = PictureBox> {
  /** The pane. */
  readonly view: HTMLElement;
  readonly rules: ViewerRules<Mark>;
  /** Called when the picture has come to rest. */
  readonly onIdle: (scale: number) => void;
  /** The viewer's handle, on which the screen sets them. */
  hooks: ViewerHooks;
  readonly stage: Stage;
  readonly reducedMotion: boolean;

  /** The key of the picture on the screen; '' for none. */
  key: string;
  marks: readonly Mark[];
  /** In picture px, with their padding: the boxes of all marks, and of those that have a label. */
  boxed: readonly Box[];
  labelled: readonly Box[];
  keptClear: readonly Box[];
  /** The sharper copy that is shown or being decoded. */
  sharper: HTMLImageElement | null;
  /** Counts the showings, so that the boxes of each pulse anew. */
  showings: number;

  sizes: Sizes;
  screenWidth: number;
  /** Changed by `moveTo` only. */
  camera: Camera;
  /** Where the picture rests, or will when its flight ends. */
  resting: Camera;
  /** The frame asked for by a flight or glide; 0 = none. */
  motion: number;
  firstFocus?: ReturnType<typeof setTimeout>;
  idle?: ReturnType<typeof setTimeout>;
  /** What was framed last, until the user moves the picture: one end of the wire or all, and the boxes of it. */
  framed: { end?: string; boxes: readonly Box[] } | null;

  readonly gestures: Gestures;
  readonly taps: Pairs;
  /** Where the pane stood on the screen when the last finger came down. */
  origin: Point;
  /** The picture that the last single tap was on. */
  tapped: string;
  singleTap?: ReturnType<typeof setTimeout>;
}

/** Ms between the two taps of a double tap. */
export const DOUBLE_TAP = 330;

export function freshPicture<Mark extends PictureBox>(
  view: HTMLElement,
  rules: ViewerRules<Mark>,
  onIdle: (scale: number) => void,
): PictureState<Mark> {
  const camera = { s: 1, x: 0, y: 0 };
  const surface = {
    camera: () => picture.camera,
    sizes: () => picture.sizes,
    draw: () => picture.hooks.draw,
    moveTo: (to: Camera) => moveTo(picture, to),
  };
  const picture: PictureState<Mark> = {
    view,
    rules,
    onIdle,
    hooks: { draw: null },
    stage: createStage(view, rules.underId),
    reducedMotion: matchMedia('(prefers-reduced-motion: reduce)').matches,
    key: '',
    marks: [],
    boxed: [],
    labelled: [],
    keptClear: [],
    sharper: null,
    showings: 0,
    sizes: { width: 1, height: 1, W: 1000, H: 700 },
    screenWidth: innerWidth,
    camera,
    resting: camera,
    motion: 0,
    framed: null,
    gestures: createGestures(surface, rules),
    taps: createPairs({ within: DOUBLE_TAP, near: rules.doubleTapNear }),
    origin: { x: 0, y: 0 },
    tapped: '',
  };
  return picture;
}

/** A finger is down, or the picture is moving. */
export const isBusy = ({ gestures, motion }: PictureState): boolean => gestures.fingers > 0 || motion !== 0;

/** Reads the pane's size, which costs a layout: once for an operation, not for a frame. A hidden pane keeps its last. */
export function measure(picture: PictureState): Sizes {
  const { clientWidth: width, clientHeight: height } = picture.view;
  if (width > 0 && height > 0) picture.sizes = { ...picture.sizes, width, height };
  return picture.sizes;
}

/** Many labels need at least so many times the fit scale. */
const LABELS_FROM = 1.5;
const FEW_LABELS = 6;

export function placeUnderLabels({ stage: { underLabels }, camera, sizes }: PictureState): void {
  underLabels.place(camera, underLabels.count <= FEW_LABELS || camera.s >= LABELS_FROM * fitScale(sizes));
}

/** Only writes styles, so it may run for every move: the browser hands those over once a frame. */
export function moveTo(picture: PictureState, camera: Camera): void {
  const { stage } = picture;
  picture.camera = camera;
  stage.move(camera);
  stage.boxLabels.place(camera);
  placeUnderLabels(picture);
}
