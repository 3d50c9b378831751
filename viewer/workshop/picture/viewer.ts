// The picture viewer of both workshop screens: a page picture that fingers pan, pinch and fling, with boxes on it that
// it flies to. What the screens do differently is in their `ViewerRules`.

import { keyed } from 'lit-html/directives/keyed.js';
import { type Box, boxAround, type Point, summed } from '../../kit/geometry.ts';
import { nothing, render, svg, type TemplateResult } from '../../kit/markup.ts';
import { zoomByDoubleTap } from '../../kit/second-taps.ts';
import { createPairs } from '../../kit/taps.ts';
import * as cameras from './camera.ts';
import { type Camera, fitScale, type Inset, type Padding, type Sizes } from './camera.ts';
import { createGestures, type DrawHook, type GestureRules, type Release } from './gestures.ts';
import { createStage, type PictureLabel } from './stage.ts';

/** A box on a picture, in 1/10000 of its width and height from the top-left. `k` is its kind, and its style class. */
export interface PictureBox {
  x: number;
  y: number;
  w: number;
  h: number;
  k: string;
}

export interface ViewerRules<Mark extends PictureBox> extends GestureRules {
  /** The id of the lowest vector layer. */
  underId: string;
  /** The second tap of a double tap is less than so many px from the first. */
  doubleTapNear: number;
  /** Around a box, by its smaller side; around the framed boxes, by their larger side. */
  boxPad: Padding;
  framePad: Padding;
  /** Selects what else floats over the picture and must not hide what is framed. */
  covers?: string;
  /** How a mark is drawn, given its box in picture px and its padding. `paddedBox` makes the usual shape. */
  shape(mark: Mark, box: Box, pad: number): TemplateResult | typeof nothing;
  label(mark: Mark, box: Box, pad: number): PictureLabel | null;
  /** The marks to frame, and those to frame instead when they lie too far apart to be read together. */
  framing(marks: readonly Mark[], sizes: Sizes, end?: string): [all: readonly Mark[], few: readonly Mark[]];
}

export interface PictureViewer<Mark extends PictureBox = PictureBox> {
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

  /** Set while marking: one finger draws. */
  draw: DrawHook | null;
  inset?: () => Inset;
  /** Offered every quick tap first, with its point in the pane; true takes it. */
  pick?: (point: Point, pointerType: string) => boolean;
  /** A tap that picked nothing and that no second one followed. */
  onTap?: (point: Point) => void;
  /** The user has panned or pinched. */
  onWork?: () => void;
}

/** Times in ms. */
const FLIGHT = { focus: 460, fit: 300, zoom: 260, settle: 240 };
const FADE_IN = 120;
const IDLE = 120;
const DOUBLE_TAP = 330;
const LONGEST_PICK = 450;

/** Multiples of the fit scale: marks that need less are too far apart; many labels need at least so much. */
const READABLE = 1.8;
const LABELS_FROM = 1.5;
const FEW_LABELS = 6;

/** A box of 1/10000 in the px of a picture of W × H. */
export function inPixels({ x, y, w, h }: Omit<PictureBox, 'k'>, W: number, H: number): Box {
  return [(x * W) / 10000, (y * H) / 10000, ((x + w) * W) / 10000, ((y + h) * H) / 10000];
}

/** A rounded rectangle around a box. */
export function paddedBox(
  [x1, y1, x2, y2]: Box,
  pad: number,
  look: string,
  radius = 0.8 * pad,
): TemplateResult {
  const [width, height] = [x2 - x1, y2 - y1].map((side) => Math.max(0, side + 2 * pad).toFixed(1));
  return svg`<rect class=${look} x=${(x1 - pad).toFixed(1)} y=${(y1 - pad).toFixed(1)} width=${width} height=${height} rx=${radius.toFixed(1)}/>`;
}

/** Whether the screen would show the extra pixels of the sharper copy at this scale. */
export const needsSharper = (scale: number, pixelRatio: number): boolean => scale * pixelRatio >= 1.15;

/**
 * Makes a viewer in `view`, a positioned pane. What floats in the pane and takes pointer events never moves the picture.
 * `onIdle` is called when the picture has come to rest.
 */
export function viewer<Mark extends PictureBox>(
  view: HTMLElement,
  rules: ViewerRules<Mark>,
  onIdle: (scale: number) => void,
): PictureViewer<Mark> {
  const stage = createStage(view, rules.underId);
  const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const taps = createPairs({ within: DOUBLE_TAP, near: rules.doubleTapNear });
  let key = '';
  let marks: readonly Mark[] = [];
  /** In picture px, with their padding: the boxes of all marks, and of those that have a label. */
  let boxed: Box[] = [];
  let labelled: Box[] = [];
  let keptClear: readonly Box[] = [];
  let camera: Camera = { s: 1, x: 0, y: 0 };
  /** Where the picture rests, or will when its flight ends. */
  let resting = camera;
  let sizes: Sizes = { width: 1, height: 1, W: 1000, H: 700 };
  /** The sharper copy that is shown or being decoded. */
  let sharper: HTMLImageElement | null = null;
  /** Counts the showings, so that the boxes of each pulse anew. */
  let showings = 0;
  /** The frame asked for by a flight or glide; 0 = none. */
  let motion = 0;
  let firstFocus: ReturnType<typeof setTimeout> | undefined;
  let idle: ReturnType<typeof setTimeout> | undefined;
  let singleTap: ReturnType<typeof setTimeout> | undefined;
  /** What was framed last, until the user moves the picture: one end of the wire or all, and the boxes of it. */
  let framed: { end?: string; boxes: readonly Box[] } | null = null;
  let screenWidth = innerWidth;
  /** The picture that the last single tap was on. */
  let tapped = '';

  /** Reads the pane's size, which costs a layout: once for an operation, not for a frame. A hidden pane keeps its last. */
  function measure(): Sizes {
    const { clientWidth: width, clientHeight: height } = view;
    if (width > 0 && height > 0) sizes = { ...sizes, width, height };
    return sizes;
  }

  /** Where these elements are in the pane, in its px. */
  function boxesOf(elements: Iterable<Element>): Box[] {
    const { x, y } = view.getBoundingClientRect();
    return [...elements]
      .map((element) => element.getBoundingClientRect())
      .filter(({ width }) => width > 0)
      .map(({ left, top, right, bottom }): Box => [left - x, top - y, right - x, bottom - y]);
  }

  /** The column of tools that floats in the pane. */
  const toolsBox = (): Box | null => boxesOf(view.querySelectorAll(':scope > .tools'))[0] ?? null;
  const coverBoxes = () => (rules.covers ? boxesOf(document.querySelectorAll(rules.covers)) : []);

  function placeUnderLabels() {
    const { underLabels } = stage;
    underLabels.place(camera, underLabels.count <= FEW_LABELS || camera.s >= LABELS_FROM * fitScale(sizes));
  }

  /** Only writes styles, so it may run for every move: the browser hands those over once a frame. */
  function apply(next: Camera) {
    camera = next;
    stage.move(camera);
    stage.boxLabels.place(camera);
    placeUnderLabels();
  }

  function stop() {
    cancelAnimationFrame(motion);
    motion = 0;
    clearTimeout(firstFocus);
  }

  /** Calls `step` with the time of each frame until it answers false, then `done`. */
  function animate(step: (time: number) => boolean, done: () => void) {
    motion = requestAnimationFrame((time) => {
      motion = 0;
      if (step(time)) animate(step, done);
      else done();
    });
  }

  function rest() {
    clearTimeout(idle);
    idle = setTimeout(() => {
      if (!V.busy()) stage.rasterise();
      onIdle(camera.s);
    }, IDLE);
  }

  /** Lines and labels are made for the place at which the picture will rest. */
  function restAt(to: Camera) {
    resting = to;
    stage.boxLabels.arrange(to, labelled, [...boxed, ...keptClear], { ...sizes, tools: toolsBox() });
    stage.boxLabels.place(camera);
    stage.scaleLines(to.s);
  }

  function fly(to: Camera, ms: number) {
    stop();
    restAt(to);
    const from = camera;
    if (ms === 0 || reducedMotion || cameras.alike(from, to)) {
      apply(to);
      return rest();
    }
    let start: number | undefined;
    animate((time) => {
      start ??= time;
      const k = Math.min(1, (time - start) / ms);
      // The pane may change its size on the way, as when the head gets a line more.
      apply(cameras.inFlight(from, cameras.bounded(to, sizes), k));
      return k < 1;
    }, rest);
  }

  const settle = () => fly(cameras.settled(camera, measure()), FLIGHT.settle);

  function glide(speed: Point) {
    let { x: vx, y: vy } = speed;
    let last: number | undefined;
    animate((time) => {
      const dt = last === undefined ? 16 : Math.min(32, time - last);
      last = time;
      apply({ s: camera.s, x: camera.x + vx * dt, y: camera.y + vy * dt });
      const outside = summed(camera, cameras.bounded(camera, sizes)) > 0;
      const friction = (outside ? 0.8 : 0.95) ** (dt / 16);
      vx *= friction;
      vy *= friction;
      return Math.abs(vx) + Math.abs(vy) >= 0.03;
    }, settle);
  }

  function showWhole(animated: boolean) {
    framed = null;
    fly(cameras.fitted(measure()), animated ? FLIGHT.fit : 0);
  }

  function zoomAt(at: Point, factor: number) {
    framed = null;
    fly(cameras.zoomed(camera, at, factor, measure()), FLIGHT.zoom);
  }

  function focus(animated: boolean, end?: string) {
    const { W, H } = measure();
    const inset = V.inset?.() ?? [0, 0];
    const sets = rules.framing(marks, sizes, end).map((set) => set.map((mark) => inPixels(mark, W, H)));
    const [all, few] = sets.map(boxAround);
    if (!all) return showWhole(animated);
    const tooFar = cameras.frameScale(all, rules.framePad, sizes, inset) < READABLE * fitScale(sizes);
    const [area, boxes] = tooFar && few ? [few, sets[1]] : [all, sets[0]];
    framed = { end, boxes };
    fly(
      cameras.framedClear(area, boxes, rules.framePad, sizes, inset, toolsBox(), coverBoxes()),
      animated ? FLIGHT.focus : 0,
    );
  }

  function uncover() {
    if (!framed || gestures.fingers > 0) return;
    const at = motion ? resting : camera;
    if (cameras.hiddenOf(framed.boxes, at, coverBoxes()) > 0) focus(true, framed.end);
  }

  function paintMarks() {
    const placed = marks.map((mark) => {
      const box = inPixels(mark, sizes.W, sizes.H);
      const pad = Math.max(
        rules.boxPad.least,
        rules.boxPad.share * Math.min(box[2] - box[0], box[3] - box[1]),
      );
      return [mark, box, pad] as const;
    });
    const shapes = placed.map((mark) => rules.shape(...mark));
    render(keyed(showings, shapes), stage.boxes);
    const labels = placed.map((mark) => rules.label(...mark));
    boxed = placed.map(([, [x1, y1, x2, y2], pad]): Box => [x1 - pad, y1 - pad, x2 + pad, y2 + pad]);
    labelled = boxed.filter((_, i) => labels[i]);
    stage.boxLabels.set(labels.filter((label) => label !== null));
  }

  function tap({ at, held }: Extract<Release, { kind: 'tap' }>, event: PointerEvent) {
    clearTimeout(singleTap);
    if (taps.second({ ...at, time: event.timeStamp })) {
      // The first one has brought another picture, which nobody has seen yet.
      if (key !== tapped) return;
      const whole = fitScale(measure());
      return camera.s < 2.2 * whole ? zoomAt(at, (3.2 * whole) / camera.s) : showWhole(true);
    }
    // The finger may have stopped a flight, or been the last of a pinch, which nearly always ends so.
    settle();
    tapped = key;
    if (!V.draw && held <= LONGEST_PICK && V.pick?.(at, event.pointerType)) return;
    singleTap = setTimeout(() => V.onTap?.(at), DOUBLE_TAP + 10);
  }

  const gestures = createGestures(
    { camera: () => camera, sizes: () => sizes, draw: () => V.draw, moveTo: apply },
    rules,
  );
  /** Where the pane stood on the screen when the last finger came down. */
  let origin: Point = { x: 0, y: 0 };
  const pointOf = (event: PointerEvent): Point => ({
    x: event.clientX - origin.x,
    y: event.clientY - origin.y,
  });
  const isPicture = (target: EventTarget | null) => target === view || target === stage.element;
  zoomByDoubleTap(view, isPicture);

  view.addEventListener('pointerdown', (event) => {
    if (!isPicture(event.target) || (event.pointerType === 'mouse' && event.button !== 0)) return;
    // The first finger of a touch: any that is still on record has left unheard.
    if (event.isPrimary) gestures.reset();
    try {
      view.setPointerCapture(event.pointerId);
    } catch {
      // Without the capture the gesture ends at the pane's edge.
    }
    origin = view.getBoundingClientRect();
    measure();
    stop();
    gestures.down(event.pointerId, pointOf(event), event.timeStamp);
  });
  view.addEventListener('pointermove', (event) =>
    gestures.move(event.pointerId, pointOf(event), event.timeStamp),
  );
  for (const name of ['pointerup', 'pointercancel'] as const)
    view.addEventListener(name, (event) => {
      const release = gestures.up(event.pointerId, pointOf(event), event.timeStamp);
      if (release?.kind === 'tap') tap(release, event);
      if (release?.kind === 'stroke' && !cameras.alike(camera, resting)) {
        // The stroke stopped a flight. The picture stays there, under what was drawn.
        restAt(camera);
        rest();
      }
      if (release?.kind !== 'move') return;
      framed = null;
      V.onWork?.();
      if (release.speed.x || release.speed.y) glide(release.speed);
      else settle();
    });
  // The web view makes nothing of a touch on the picture: no ghost click on what the touch has opened, and no unseen
  // fling that would swallow the next tap.
  view.addEventListener(
    'touchstart',
    (event) => isPicture(event.target) && event.cancelable && event.preventDefault(),
    { passive: false },
  );
  new ResizeObserver(() => {
    measure();
    const isTurned = innerWidth !== screenWidth;
    screenWidth = innerWidth;
    if (key && isTurned && framed && gestures.fingers === 0) focus(true, framed.end);
    else if (key && !V.busy()) apply(cameras.bounded(camera, sizes));
  }).observe(view);

  const V: PictureViewer<Mark> = {
    get key() {
      return key;
    },
    get marks() {
      return marks;
    },
    markLayer: stage.marks,
    draw: null,

    show(nextKey, url, w, h, nextMarks, keep = false) {
      const fresh = nextKey !== key;
      marks = nextMarks;
      if (fresh || !keep) showings++;
      if (fresh) {
        key = nextKey;
        sharper = null;
        sizes = { ...sizes, W: w, H: h };
        // A finger that was panning the last picture must not drag this one to the same place.
        gestures.reset();
        stage.open(url, w, h);
      }
      paintMarks();
      if (fresh) {
        showWhole(false);
        firstFocus = setTimeout(() => focus(true), FADE_IN);
        return;
      }
      if (keep) restAt(motion ? resting : camera);
      else focus(true);
    },

    clear() {
      stop();
      key = '';
      marks = [];
      framed = null;
      sharper = null;
      stage.hide();
    },

    sharpen(ofKey, url) {
      if (ofKey !== key || sharper) return;
      const picture = Object.assign(new Image(), { src: url });
      sharper = picture;
      picture.decode().then(
        () => sharper === picture && stage.swap(picture),
        () => {
          if (sharper === picture) sharper = null;
        },
      );
    },

    under(shapes, labels) {
      render(shapes ?? nothing, stage.under);
      stage.underLabels.set(labels);
      placeUnderLabels();
    },

    keepClear(boxes) {
      if (boxes.length + keptClear.length === 0) return;
      keptClear = boxes;
      if (key) restAt(motion ? resting : camera);
    },

    focus,
    uncover,
    fit: showWhole,
    zoom: (factor) => zoomAt(cameras.middleOf(measure()), factor),
    shift(dx, dy) {
      if (key) apply({ s: camera.s, x: camera.x + dx, y: camera.y + dy });
    },
    scale: () => camera.s,
    fitS: () => fitScale(sizes),
    size: () => [sizes.W, sizes.H],
    toStage: (point) => cameras.toPicture(camera, point),
    busy: () => gestures.fingers > 0 || motion !== 0,
  };
  return V;
}
