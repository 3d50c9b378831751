// Frames the whole panel on the stage, with its dimensions while they are shown.

import type { PerspectiveCamera } from 'three';
import type { Sides } from '../../scene/contract.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import { el } from '../base/elements.ts';
import { texts } from '../base/texts.ts';
import { emit } from '../events.ts';
import type { OverlayPrimitive, Spot } from '../measure/primitives.ts';
import { screenTextW } from '../measure/text-width.ts';
import { S } from '../state.ts';

/** Air around the dimensions, px. */
const AIR = 4;

/** How far the stage's tools stand from its edge, px. */
const EDGE = 8;

/** The room that the dimensions need beside the model, px of the stage; `model`: where it is drawn by that camera. */
export function dimensionStrips(camera: PerspectiveCamera, model: Sides): Sides {
  const view = S.view!;
  const { clientWidth: W, clientHeight: H } = el('stage');
  const at = (point: Vec3) => {
    const { x, y } = new view.L.Vector3(...point).project(camera);
    return { x: ((x + 1) / 2) * W, y: ((1 - y) / 2) * H, behind: false };
  };
  const shown = { res: S.meas?.analysis(), auto: true, cam: camera.position.toArray() };
  const ends = window.VaroL3DMeasure?.layout(shown, at, W, H, 1, screenTextW).flatMap(endsOf) ?? [];
  const [xs, ys] = [0, 1].map((axis) => ends.map((end) => end[axis]));
  return {
    left: Math.max(0, model.left - Math.min(...xs) + AIR),
    right: Math.max(0, Math.max(...xs) - model.right + AIR),
    top: Math.max(0, model.top - Math.min(...ys) + AIR),
    bottom: Math.max(0, Math.max(...ys) - model.bottom + AIR),
  };
}

/** Opposite ends of a line or a label. */
function endsOf(prim: OverlayPrimitive): Spot[] {
  if (prim.t === 'line') return [prim.a, prim.b];
  if (prim.t !== 'label') return [];
  const { x, y, tw, fs } = prim;
  return [-1, 1].map((side) => [x + side * (tw / 2 + 5), y + side * (fs / 2 + 4)]);
}

const showsDimensions = () => S.measV === S.view && S.meas?.state().auto === true;

/** The strips of the stage that legend, tools and views take, px. A narrow legend stands beside the panel. */
function takenStrips(): Sides {
  const strip = (size = 0) => (size ? size + EDGE : 0);
  const legend = el('stage').querySelector<HTMLElement>('.vl3m-legend');
  const wide = legend !== null && legend.offsetWidth > 0.4 * el('stage').clientWidth;
  const sides = [wide ? 0 : strip(legend?.offsetWidth), strip(el('tools').offsetWidth)];
  const [left, right] = texts.language === 'ar' ? sides.reverse() : sides;
  return {
    left,
    right,
    top: wide ? strip(legend.offsetHeight) : EDGE,
    bottom: strip(el('views').offsetHeight),
  };
}

/** Shows the whole panel from a standard direction, from the last one unless named. */
export function showWhole(name?: string, animate = true): void {
  const { view } = S;
  if (!view) return;
  if (!showsDimensions()) {
    if (name) view.view(name, null, animate);
    else view.fit(animate);
    return;
  }
  const { clientWidth, clientHeight } = el('stage');
  view.fitFrame({
    fw: clientWidth,
    fh: clientHeight,
    dir: name ?? view.dir,
    animate,
    beside(camera, model) {
      const strips = dimensionStrips(camera, model);
      const taken = takenStrips();
      for (const side of ['left', 'right', 'top', 'bottom'] as const) taken[side] += strips[side];
      return taken;
    },
  });
}

/** Shows the whole panel, from the side of the last standard view. */
export function fitPanel(): void {
  showWhole();
  onUserMove();
}

/** Width over height of the stage when it was last drawn. */
let drawnAspect = 0;

/** A standard view shows the whole panel, also after the phone was turned. Capture and route mode frame their own. */
export function keepStandardView(): void {
  const aspect = S.view?.cam.aspect ?? 0;
  if (aspect === drawnAspect) return;
  const turnedSideways = drawnAspect < 1 && aspect > 1;
  drawnAspect = aspect;
  if (!S.cur || S.cap || S.routeC?.alive()) return;
  if (S.viewName) showWhole(S.viewName, false);
  // A part that was lifted above its card would leave the low stage.
  else if (turnedSideways) S.view?.setShift(0);
}

/** The camera has left the standard view: a finger moved it, or the page flew it to a part. */
export function onUserMove(): void {
  if (!S.viewName) return;
  S.viewName = '';
  emit('moved');
}
