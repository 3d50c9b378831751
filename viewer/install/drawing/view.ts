// The drawing pane's picture viewer with its tools, and the team marks on the page in it.
import './pane.css';
import { html, render } from '../../kit/markup.ts';
import { createMarking } from '../../workshop/marking/layer.ts';
import { TEAM_MARKINGS } from '../../workshop/marking/wording.ts';
import { createPageView } from '../../workshop/page-view.ts';
import { setUnsent } from '../base/app.ts';
import { fullScreenButton, tip } from '../base/controls.ts';
import { drawVisible, el } from '../base/elements.ts';
import { toast } from '../base/notices.ts';
import { sheet } from '../base/sheet.ts';
import { errOf, t } from '../base/texts.ts';
import { C, F } from '../state.ts';
import { getPage, sharpPage } from './pages.ts';
import { viewerRules } from './viewer.ts';

export const view = createPageView(el('view'), viewerRules, {
  // With no item key getPage asks for the sharper copy and stores it under the bare page: page 12
  // gets the key `12|`, which is the one sharpPage peeks at.
  fetch: (pp) => getPage(pp),
  peek: sharpPage,
  pixelRatio: () => devicePixelRatio || 1,
});

export const { V } = view;

/**
 * True also when the pane is open but paintFacts has put the item's card in place of the page.
 */
const hidden = () => !drawVisible() || el('view').hidden === true;

/**
 * `paintTools` is hoisted and can be named here, but it reads `marking`, so it must not run before
 * createMarking has returned.
 */
export const marking = createMarking({
  V,
  t,
  toast,
  errOf,
  sheet,
  wording: TEAM_MARKINGS,
  bar: el('mkbar'),
  stamp: el('mkr'),
  // These are getters so that `C` is read at each access; plain properties would keep what it held
  // when the module loaded.
  get offered() {
    return !!C.markup;
  },
  get eid() {
    return C.eid;
  },
  get me() {
    return C.me;
  },
  // The pane sets `F.ppCur` and `F.pg` in one step, so number and picture belong to the same page.
  page: () => F.pg && { pp: F.ppCur, picture: F.pg },
  refusal() {
    if (!C.eid) return 'Marking up the submittal is for Varo employees.';
    return hidden() ? 'The submittal page is not open yet.' : '';
  },
  hidden,
  onChange: paintTools,
  onUnsent: (any) => setUnsent('marks', any),
});

export function paintTools(): void {
  render(
    html`<button data-dt="focus" ${tip('Zoom to this item on the drawing again')}>🎯</button>
      <button class="plain" data-dt="in" ${tip('Zoom in (or pinch, double-tap)')}>+</button>
      <button class="plain" data-dt="out" ${tip('Zoom out')}>−</button>
      <button data-dt="fit" ${tip('Show the whole page')}>⤢</button>
      ${fullScreenButton()}${marking.mvBtn()}${marking.mkBtn()}`,
    el('dtools'),
  );
}

const ZOOM_STEP = 1.6;

/** A tool with this `data-dt` was pressed. */
export function drawTool(name: string): void {
  // Any name other than `focus`, `fit` and `in` zooms out, by 1 / 1.6 = 0.625, which cancels one
  // step in.
  if (name === 'focus') V.focus(true);
  else if (name === 'fit') V.fit(true);
  else V.zoom(name === 'in' ? ZOOM_STEP : 1 / ZOOM_STEP);
}
