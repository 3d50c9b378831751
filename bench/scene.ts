// The page of the 3D view alone: its tests and measurements make views here and put the sample's models into them.

import { panelModel } from '../devapp/sample/model/panel.ts';
import { withoutDoors, withoutPlinth } from '../devapp/sample/model/variants.ts';
import { project } from '../devapp/sample/project.ts';
import type { PaintRule, PanelView, ViewHooks } from '../viewer/scene/contract.ts';
import { lib } from '../viewer/scene/library.ts';
import { makeView } from '../viewer/scene/panel-view.ts';
import { addEdges, difference, PlainView, picture, plainModel } from './plain.ts';

const L = await lib(console.warn);
const stage = document.getElementById('stage')!;

/** What the 3D page's switches say. */
const switches = { opacity: 100, hidden: new Set<string>(), doors: true, still: true };

const rule: PaintRule = {
  shown: (part) =>
    !switches.hidden.has(part.id) &&
    !switches.hidden.has(part.group) &&
    (switches.doors || (part.group !== 'door' && !part.onDoor)),
  opacity: () => switches.opacity,
  get still() {
    return switches.still;
  },
};

/** A view on a canvas of its own, which takes the place of the one before. */
function open(hooks: ViewHooks = {}): PanelView {
  const canvas = document.createElement('canvas');
  stage.replaceChildren(canvas);
  return makeView(L, stage, canvas, hooks, rule);
}

const load = (view: PanelView, bytes: Uint8Array<ArrayBuffer>) =>
  new Promise<{ stale: true } | Error | null>((done) => view.load(bytes.buffer, done));

/** Waits until the browser has drawn so many frames. */
async function frames(count: number): Promise<void> {
  for (let i = 0; i < count; i++) await new Promise(requestAnimationFrame);
}

async function until(done: () => boolean): Promise<void> {
  while (!done()) await new Promise((settle) => setTimeout(settle, 20));
}

/** Waits until the camera has come to rest. */
async function rest(view: PanelView): Promise<void> {
  for (let still = 0, before = ''; still < 5; ) {
    await frames(1);
    const now = view.cam.matrixWorld.elements.join();
    still = now === before ? still + 1 : 0;
    before = now;
  }
}

/** A short text that tells whether two pictures of views are the same. */
async function snapshot(view: PanelView): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', picture(view).slice().buffer);
  return [...new Uint8Array(digest)].map((byte) => byte.toString(16)).join('');
}

const bench = {
  frames,
  until,
  rest,
  snapshot,
  plainModel: (bytes: Uint8Array<ArrayBuffer>) => plainModel(L, bytes),
  addEdges,
  difference,
  L,
  stage,
  switches,
  open,
  load,
  project,
  panelModel,
  /** What the measurements load. */
  large: new Uint8Array(0) as Uint8Array<ArrayBuffer>,
  PlainView,
  withoutDoors,
  withoutPlinth,
};

declare global {
  interface Window {
    scene: typeof bench;
  }
}
window.scene = bench;
