import type { PaintRule, PanelView } from '../../scene/contract.ts';
import { lib } from '../../scene/library.ts';
import { makeView } from '../../scene/panel-view.ts';
import { emit } from '../events.ts';
import { isShown } from '../parts/shown.ts';
import { log } from '../shell/app.ts';
import { el } from '../shell/elements.ts';
import { REDUCED } from '../shell/motion.ts';
import { S } from '../state.ts';
import { viewHooks } from './hooks.ts';

/** The device has no graphics for 3D. */
export class NoGraphics extends Error {}

const rule: PaintRule = {
  shown: (part) => isShown(part),
  opacity: () => S.opacity,
  still: REDUCED,
};

/** Puts an empty canvas in the place of the stage's one: a canvas whose graphics context was lost is not used again. */
export function freshCanvas(): void {
  const fresh = S.canvas!.cloneNode(false) as HTMLCanvasElement;
  S.canvas!.replaceWith(fresh);
  S.canvas = fresh;
}

/** The live view on the stage, made when there is none or when the old one has lost its graphics. */
export async function ensureView(): Promise<PanelView> {
  const library = await lib(log);
  if (S.view && !S.view.dead && !S.view.lost) return S.view;
  emit('viewGone');
  if (S.view) {
    S.view.dispose();
    S.view = null;
    freshCanvas();
  }
  try {
    S.view = makeView(library, el('stage'), S.canvas!, viewHooks, rule);
  } catch (failure) {
    log(`WebGL: ${(failure as Error).message}`);
    throw new NoGraphics();
  }
  S.view.setBg(S.bg);
  return S.view;
}
