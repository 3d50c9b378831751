// The 3D pane: loads the panel's model when it is first shown, and answers the buttons of its bar.
import { latest } from '../../kit/latest.ts';
import { html, nothing } from '../../kit/markup.ts';
import { fetchAb } from '../../kit/model-bytes.ts';
import type { SceneLibrary } from '../../scene/contract.ts';
import { lib } from '../../scene/library.ts';
import { haptic } from '../../workshop/feedback.ts';
import { call, log } from '../base/app.ts';
import { spin } from '../base/controls.ts';
import { d3Visible } from '../base/elements.ts';
import { errOf, t } from '../base/texts.ts';
import { C, F } from '../state.ts';
import { d3Bar, d3Msg, d3Retry, stage } from './bar.ts';
import { d3Item, withView, wordsOf } from './item.ts';
import { D3 } from './state.ts';
import { type ItemView, makeView3d } from './view.ts';

const NOT_LOADED = 'The 3D could not be loaded — check the connection and try again.';

const loads = latest();

const d3Lib = () => lib(log);

/** The pane was shown, hidden or resized. Loads the panel's model, but one that failed only when the pane is shown anew. */
export function d3Open(): void {
  const comesIntoSight = !D3.shown;
  D3.shown = d3Visible();
  if (!D3.shown) return;
  if (!F.exportId) {
    dropView();
    stop(t('This panel has no 3D layout yet.'), false);
  } else if (D3.exportId !== F.exportId || (comesIntoSight && !D3.ready && !D3.loading)) {
    void d3Load();
  } else {
    d3Bar();
    D3.V?.resize();
    d3Item();
  }
}

/** The panel, or its 3D export, may be another one now. */
export function followExport(): void {
  if (D3.exportId !== F.exportId) d3Open();
}

async function d3Load(): Promise<void> {
  const current = loads.begin();
  Object.assign(D3, { exportId: F.exportId, ready: false, loading: true, frameSf: null });
  d3Msg(spin(t('Loading the 3D…')));
  // It loads while the app prepares the model. A failure shows below, where it is asked for again.
  d3Lib().catch(() => {});

  let answered = false;
  const answer = await call('glb', { export_id: F.exportId }, null, (text, percent) => {
    if (current() && !answered) d3Msg(spin(progressText(text, percent)));
  });
  answered = true;
  if (!current()) return;
  if (!answer.ok || !answer.url) return stop(errOf(answer, NOT_LOADED));

  d3Msg(spin(t('Drawing the 3D…')));
  try {
    const [L, bytes] = await Promise.all([d3Lib(), fetchAb(answer.url)]);
    if (current()) showModel(L, bytes, current);
  } catch (failure) {
    if (!current()) return;
    log(`3D load failed: ${wordsOf(failure)}`);
    stop(t(NOT_LOADED));
  }
}

function progressText(text: unknown, percent: unknown): string {
  const words = typeof text === 'string' && text ? t(text) : t('Downloading the 3D…');
  if (typeof percent !== 'number' || !Number.isFinite(percent)) return words;
  return `${words} ${Math.min(100, Math.max(0, Math.round(percent)))} %`;
}

function showModel(L: SceneLibrary, bytes: ArrayBuffer, current: () => boolean): void {
  const view = healthyView(L);
  view?.load(bytes, (problem) => {
    if (!current()) return;
    if (view.lost) return tellLost();
    if (problem) {
      log(`GLB parse: ${wordsOf(problem)}`);
      return stop(t('The 3D file could not be read.'));
    }
    Object.assign(D3, { ready: true, loading: false, frameSf: null });
    d3Msg(null);
    d3Item();
  });
}

/** The view, made anew when it has lost its graphics. Null, with a message, when the device has none. */
function healthyView(L: SceneLibrary): ItemView | null {
  if (D3.V && !D3.V.dead && !D3.V.lost) return D3.V;
  D3.V?.dispose();
  D3.V = null;
  try {
    // A load that is running looks for itself.
    D3.V = makeView3d(L, stage(), D3, { lost: () => D3.loading || tellLost() });
    D3.V.setBg(C.theme ?? '');
  } catch (failure) {
    log(`WebGL: ${wordsOf(failure)}`);
    stop(t('This browser cannot show 3D (WebGL is off).'), false);
  }
  return D3.V;
}

const tellLost = () => stop(t('The 3D view stopped (graphics memory) — try again.'));

/** Leaves the pane without a model, and says why. */
function stop(text: string, retry = true): void {
  D3.ready = D3.loading = false;
  d3Msg(html`<span role="alert">${text}</span>${retry ? d3Retry() : nothing}`);
}

function dropView(): void {
  loads.drop();
  D3.V?.dispose();
  Object.assign(D3, { V: null, ready: false, loading: false, exportId: 0 });
}

const BUTTONS: Record<string, (view: ItemView) => void> = {
  all(view) {
    D3.solo = !D3.solo;
    view.paint();
  },
  doors(view) {
    D3.doors = !D3.doors;
    view.paint();
  },
  edges: (view) => view.setEdges(!view.edgesOn),
  frame() {
    D3.frameSf = null;
    d3Item();
  },
};

/** A press on a button with that `data-d3`. */
export function d3Click(action: string): void {
  if (action === 'retry') {
    dropView();
    d3Open();
    return;
  }
  withView(action, (view) => {
    haptic();
    BUTTONS[action](view);
    d3Bar();
  });
}
