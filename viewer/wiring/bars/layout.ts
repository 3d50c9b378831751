// How the screen fits the device and the work: compact or wide, Full screen, and the head folded away to a pill.
import './layout.css';
import { html, nothing, render } from '../../kit/markup.ts';
import { wireEnd } from '../../wires/names.ts';
import { haptic } from '../base/app.ts';
import { $, toast } from '../base/page.ts';
import { firstTime, setSwitch } from '../base/storage.ts';
import { t } from '../base/texts.ts';
import { V } from '../drawing/view.ts';
import { num } from '../list/badges.ts';
import { ENDS } from '../list/ends.ts';
import { noPos } from '../list/order.ts';
import { cur } from '../list/rows.ts';
import { F } from '../state.ts';

/** The heights of the head and the bar where they float over the drawing. */
export const floating = (): [head: number, bar: number] =>
  F.focus && !F.uiOff ? [$('hd').offsetHeight, $('bar').offsetHeight] : [0, 0];

export function insets(): void {
  const [head, bar] = floating();
  $('app').style.setProperty('--hdh', `${head}px`);
  $('app').style.setProperty('--barh', `${bar}px`);
}

/** A notice may need the head's close button, so the head is not folded under one. */
const folded = () => F.topOff && !!cur() && F.notice !== 'failed';

function fpill(): void {
  const row = folded() || (F.focus && F.uiOff) ? cur() : null;
  const tip = folded()
    ? t('Show the top bar — tap or pull down')
    : t('Show the head and the buttons again (or tap the drawing once)');
  $('fpill').hidden = !row;
  render(
    row
      ? html`<button class="pill" data-a="uion" title=${tip} aria-label=${tip}>
          <b class="sleeve cut">${row.n ? num(row.n) : noPos()}</b>
          <span class="cut ltr">${ENDS.map((end) => wireEnd(row, end) || '—').join(' → ')}</span> ▾
        </button>`
      : nothing,
    $('fpill'),
  );
}

/** Gives the page the classes that its styles follow. */
export function flags(): void {
  const classes = {
    cmp: F.cmp,
    det: !F.cmp || F.detOpen,
    focus: F.focus,
    uioff: F.focus && F.uiOff,
    toph: folded(),
    tlopen: F.toolsOpen,
  };
  for (const [name, on] of Object.entries(classes)) $('app').classList.toggle(name, on);
  fpill();
}

/** Decides between the compact and the wide layout; true when that changed. */
export function layout(): boolean {
  const before = F.cmp;
  F.cmp = innerWidth < 900 || innerHeight < 560;
  return F.cmp !== before;
}

/** Hides or shows the controls of Full screen. */
export function setUi(off: boolean): void {
  if (!F.focus) return;
  F.uiOff = off;
  flags();
  insets();
}

/** Time for the bars to find their new sizes. */
const SETTLE_MS = 260;

export function setFocus(on: boolean): void {
  setSwitch('focus', on);
  F.uiOff = false;
  haptic();
  if (on && firstTime('wsf_fhint')) toast(t('Tap the drawing once to hide or show the buttons.'));
  setTimeout(() => {
    if (F.pg && !F.alt && !V.busy()) V.focus(true);
  }, SETTLE_MS);
}

/** Folds the head away or brings it back. The drawing keeps its place on the screen. */
export function setTop(off: boolean): void {
  if (off === F.topOff || (off && !cur())) return;
  const before = $('view').offsetTop;
  F.topOff = off;
  flags();
  insets();
  V.shift(0, before - $('view').offsetTop);
  if (off && firstTime('wsf_tophint'))
    toast(t('The top bar is hidden while you work — pull the wire pill down to bring it back.'));
}

export function showControls(): void {
  setTop(false);
  setUi(false);
}
