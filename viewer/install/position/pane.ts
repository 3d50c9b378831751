// The Position pane: the drawing with its tools, mini map, "Seen from" switch and banner, and the lines under it.
import './pane.css';
import { html, nothing, render } from '../../kit/markup.ts';
import { haptic } from '../../workshop/feedback.ts';
import { keepGuideButtonAbove } from '../../workshop/guide-button.ts';
import { fullScreenButton, tip } from '../base/controls.ts';
import { el, posVisible } from '../base/elements.ts';
import { surfName } from '../base/names.ts';
import { setPreference } from '../base/preferences.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { cur } from '../list/rows.ts';
import { F } from '../state.ts';
import { dimensions } from './dimensions.ts';
import { posWire } from './gestures.ts';
import { hasMiniMap, miniMap } from './mini-map.ts';
import { dimTxt } from './numbers-line.ts';
import { outlines } from './outlines.ts';
import { isMeasurable, plszPaint } from './plate-size.ts';
import { currentScene, type Scene } from './scene.ts';
import { followSurface, P, paneMiddle, posFitNow, posFocus, posZoomAt, vbox, viewBoxText } from './view.ts';

type PartId = 'posview' | 'possvg' | 'posdims' | 'mini' | 'seen' | 'banner' | 'posfoot' | 'plszw' | 'dimtxt';
const part = (id: PartId) => document.getElementById(id)!;

/** In px, with the room that the controls of a door take. */
let paneHeight = 0;

/** Builds the pane, once the language is known. */
export function posStart(): void {
  render(
    // Two layers, so that the halo and the next item's lines do not repaint hundreds of outlines.
    html`<div id="posview" class="desk" title=${t('Tap an outline to go to that item')}>
        <div class="layer"><div class="room"><svg id="possvg" class="plate" role="img"></svg></div></div>
        <div class="layer upper"><div class="room"><svg id="posdims" class="plate" aria-hidden="true"></svg></div></div>
        <div id="mini" class="at" hidden></div>
        <div id="seen" class="at top-start segments" role="group" aria-label=${t('Seen from')} hidden></div>
        <div class="at top"><span id="banner" class="pill hint" role="status" hidden></span></div>
        <div class="at top-end tools column">
          <button data-pt="focus" ${tip('Zoom to this item')}>🎯</button>
          <button data-pt="in" class="plain" ${tip('Zoom in (or pinch, double-tap)')}>+</button>
          <button data-pt="out" class="plain" ${tip('Zoom out')}>−</button>
          <button data-pt="fit" ${tip('Show the whole surface')}>⤢</button>
          ${fullScreenButton()}
        </div>
      </div>
      <div id="posfoot"><div id="plszw" hidden></div><p id="dimtxt"></p></div>`,
    el('pos'),
  );
  keepGuideButtonAbove(el('bar'), part('posfoot'));
  posWire(part('posview'), part('possvg').parentElement!, posQueue);
  // The lines under the drawing take their room from it, so its size is known only after they were painted.
  new ResizeObserver(([{ contentRect }]) => {
    if (contentRect.width === 0 || contentRect.height === 0) return;
    [P.W, P.H] = [contentRect.width, contentRect.height];
    paneHeight = part('posview').offsetHeight;
    paintDrawing(sceneInView());
  }).observe(part('possvg').parentElement!);
}

let queued = false;

/** Asks for one repaint in the next animation frame. */
export function posQueue(): void {
  if (queued) return;
  queued = true;
  requestAnimationFrame(() => {
    queued = false;
    if (posVisible()) posPaint();
  });
}

/** The current item's scene, with the view on its surface. */
function sceneInView(): Scene | null {
  const scene = currentScene();
  // Panels and 3D runs use the same surface ids for surfaces that lie elsewhere.
  if (scene) followSurface(JSON.stringify([F.loc, scene.surface.id, scene.mir, scene.G.S]), scene.G.S);
  return scene;
}

function posPaint() {
  const scene = sceneInView();
  const isNew = !!scene && scene.row.k !== F.haloK;
  // Before anything is written: afterwards it would cost a layout.
  if (isNew && F.cmp) part('dimtxt').scrollLeft = 0;
  paintDrawing(scene);
  const isDoor = scene?.surface.type === 'door';
  part('posview').classList.toggle('door', isDoor);
  show('seen', isDoor && seenPaint());
  show('plszw', !!scene && isMeasurable(scene.surface) && plszPaint(scene.surface));
  part('dimtxt').classList.toggle('runs', F.cmp);
  render(cur() ? dimTxt(scene) : nothing, part('dimtxt'));
  if (!isNew) return;
  F.haloK = scene.row.k;
  playHalo();
}

/** Fills a part, or hides it for `false`. */
function show(id: PartId, content: unknown) {
  part(id).toggleAttribute('hidden', !content);
  render(content || nothing, part(id));
}

/** Setting an attribute lays the drawing out again, even to the value that it has. */
function setAttribute(id: PartId, name: string, value: string) {
  if (part(id).getAttribute(name) !== value) part(id).setAttribute(name, value);
}

function paintDrawing(scene: Scene | null) {
  const view = vbox();
  for (const id of ['possvg', 'posdims'] as const) setAttribute(id, 'viewBox', viewBoxText(view));
  setAttribute('possvg', 'aria-label', surfName(scene?.surface));
  render(scene ? outlines(scene, view.k) : nothing, part('possvg'));
  const { content, taken } = scene?.row.box ? dimensions(scene, view) : { content: nothing, taken: [] };
  render(content, part('posdims'));
  show('mini', !!scene && hasMiniMap(paneHeight, view, taken) && miniMap(scene.G, !!scene.row.box, view));
}

const seenPaint = () => html`<span class="sub small">${t('Seen from')}</span>
  <button data-seen="f" aria-pressed=${!F.inside} ${tip('Show the door as seen from the front (outside)')}>
    ${t('Front')}</button>
  <button data-seen="i" aria-pressed=${F.inside}
    ${tip('Show the door as seen from the inside (mirrored: left and right swap)')}>${t('Inside')}</button>`;

let halo: Animation | undefined;

function playHalo() {
  halo?.cancel();
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  halo = part('posdims')
    .querySelector('.halo')
    ?.animate(
      { strokeWidth: ['22px', '3px'], strokeOpacity: [0.45, 0] },
      { duration: 1200, easing: 'ease-out' },
    );
}

const BANNER_MS = 1800;
let bannerTimer: ReturnType<typeof setTimeout> | undefined;

/** Shows a short text over the drawing. */
export function banner(text: string): void {
  show('banner', text);
  clearTimeout(bannerTimer);
  bannerTimer = setTimeout(() => show('banner', false), BANNER_MS);
}

const ZOOM_STEP = 1.6;

/** A button of the tool column. */
export function posTool(name: string): void {
  const scene = sceneInView();
  if (name === 'focus' && scene?.row.box) posFocus(scene.G.I);
  else if (name === 'fit') posFitNow();
  else if (name === 'in') posZoomAt(paneMiddle(), ZOOM_STEP);
  else if (name === 'out') posZoomAt(paneMiddle(), 1 / ZOOM_STEP);
  posQueue();
}

/** Doors are seen from the inside ("i") or from the front from now on. */
export function seenFrom(side: string): void {
  setPreference('inside', side === 'i');
  haptic();
  emit('sideChanged');
}
