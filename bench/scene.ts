// The page of the 3D view alone: its tests and measurements make views here and put the sample's models into them.

import { panelModel } from '../devapp/sample/model/panel.ts';
import { largeModel, withoutDoors, withoutPlinth } from '../devapp/sample/model/variants.ts';
import { project } from '../devapp/sample/project.ts';
import type { PaintRule, PanelView, ViewHooks } from '../viewer/scene/contract.ts';
import { lib } from '../viewer/scene/library.ts';
import { makeView } from '../viewer/scene/panel-view.ts';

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

const bench = {
  L,
  stage,
  switches,
  open,
  load,
  project,
  panelModel,
  largeModel,
  withoutDoors,
  withoutPlinth,
};

declare global {
  interface Window {
    scene: typeof bench;
  }
}
window.scene = bench;
