// The 3D view on the stage: making it, and what it tells the page.

import { html } from '../../kit/markup.ts';
import type { PaintRule, PanelView, ViewHooks } from '../../scene/contract.ts';
import { lib } from '../../scene/library.ts';
import { makeView } from '../../scene/panel-view.ts';
import { log } from '../base/app.ts';
import { el, REDUCED } from '../base/elements.ts';
import { msgShow } from '../base/overlays.ts';
import { icon, t } from '../base/texts.ts';
import { isShown } from '../base/visibility.ts';
import { emit } from '../events.ts';
import { onUserMove } from '../stage/framing.ts';
import { S } from '../state.ts';

function onLost(): void {
  // A load on its way would paint into the dead context.
  S.loadSeq++;
  msgShow(
    'lost',
    html`<button class="key bare large" data-act="relaunch">${icon('refresh')}<span class="word">${t(
      'The 3D view was reset — tap to reload',
    )}</span></button>`,
  );
}

const viewHooks: ViewHooks = {
  frame: () => emit('drawn'),
  move: onUserMove,
  lost: onLost,
  log,
  restored() {
    if (S.msgKind === 'lost') emit('restored');
  },
};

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
