// Capture mode: the frame over the stage, its hint and the bar with the shutter.
import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { call } from '../base/app.ts';
import { el } from '../base/elements.ts';
import { icon, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { dimensionStrips } from '../stage/framing.ts';
import { measChips, measGet } from '../stage/measuring.ts';
import { cfg, S } from '../state.ts';
import { CAP_W, type CaptureFrame, capShift, frameOn } from './frame.ts';
import { capCount } from './texts.ts';

const button = (id: string, act: string, sign: Parameters<typeof icon>[0], word: string, label: string) =>
  html`<button id=${id} class="key bare" data-act=${act} aria-label=${t(label)} title=${t(label)}>${icon(sign)}<span class="word">${t(word)}</span></button>`;

/** Brings count, shutter and thumbnails up to date. */
export function capPaint(): void {
  if (!S.cap) return;
  const { count, busy, thumbs } = S.cap;
  render(
    html`<div id="capfr"><i></i></div>
    <p id="caphint" class="pill hint">${t('Turn and zoom the panel inside the frame, then tap Capture')}</p>
    <div id="capbar" role="toolbar" aria-label=${t('Take pictures')}>
      <div class="taken"><span id="capthumbs">${repeat(
        thumbs,
        (address) => address,
        (address) => html`<img src=${address} alt="">`,
      )}</span><span id="capn" role="status">${busy ? t('Uploading…') : capCount(count)}</span></div>
      ${button('capFit', 'cap-fit', 'fit', 'Fit', 'Fit the panel in the frame')}
      ${button('capReset', 'cap-reset', 'refresh', 'Reset view', 'Back to the standard view, fitted')}
      <button id="capShoot" data-act="cap-shoot" aria-label=${t('Capture')} title=${t('Capture')} aria-busy=${busy}>${
        busy ? html`<i class="ring"></i>` : nothing
      }</button>
      <button id="capMeas" class="key bare" data-act="meas" aria-label=${t('Measure')} title=${t('Dimensions and measuring')}
        aria-haspopup="menu">${icon('ruler')}<span class="word">${t('Measure')} ▾</span></button>
      ${button('capDone', 'cap-done', 'check', 'Done', 'Done')}
    </div>`,
    el('cap'),
  );
  measChips();
}

/** The bar's height while it is not on the page. */
const USUAL_BAR = 120;

/** The frame for the stage's present size. */
export function capFr(): CaptureFrame {
  const { clientWidth, clientHeight } = el('stage');
  const bar = el('cap').hidden ? null : document.getElementById('capbar');
  return frameOn(clientWidth, clientHeight, bar?.offsetHeight ?? USUAL_BAR);
}

/** Lays frame and hint out, and has the view turn around the frame's middle. */
function capPlace(): void {
  if (!S.cap || el('cap').hidden) return;
  const frame = capFr();
  const { x, y, w, h } = frame;
  const box = document.getElementById('capfr')!;
  Object.assign(box.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
  const hint = document.getElementById('caphint')!;
  hint.hidden = y < 40;
  const top = Math.max(6, y - 36);
  hint.style.top = `${top}px`;
  // Notices come below it.
  el('toast').style.setProperty('--edge-gap', `${hint.hidden ? 8 : top + hint.offsetHeight + 6}px`);
  S.view?.setShift(capShift(frame), false);
}

/** Shows the layer while a panel is on the stage and nothing covers it. */
export function capShow(on: boolean): void {
  if (!S.cap) return;
  el('cap').hidden = !on;
  if (on && !S.cap.shown) capPlace();
  S.cap.shown = on;
}

/** The height of what is written along a picture's foot, px of the picture: the caption, and the sizes in words above it. */
const wordsHeight = () => 54 + 26 * (S.meas?.legend().length ?? 0);

/** Fits the panel into the frame with its dimensions: from a standard direction, or from where the camera stands. */
export function capFit(dir?: 'iso', animate = true): void {
  if (!S.view || !S.cur) return;
  const frame = capFr();
  S.view.fitFrame({
    fw: frame.w,
    fh: frame.h,
    H: frame.H,
    shift: capShift(frame),
    dir,
    margin: 0.06,
    beside(camera, model) {
      const strips = dimensionStrips(camera, model);
      return { ...strips, bottom: strips.bottom + (wordsHeight() * frame.w) / CAP_W };
    },
    animate,
  });
  S.viewName = dir ?? '';
}

/** The page has its new size so long after the phone was turned, ms. */
const TURNED = 250;

/** Turns the page into a camera for a price request, until it is left. */
export async function capInit(): Promise<void> {
  S.cap = {
    count: Math.max(0, Math.trunc(Number(cfg.capture?.count)) || 0),
    busy: false,
    thumbs: [],
    shown: false,
  };
  // Pictures always carry them; what the user chose for the viewer stays remembered.
  S.edges = true;
  el('app').classList.add('capturing');
  capPaint();
  new ResizeObserver(() => requestAnimationFrame(capPlace)).observe(el('stage'));
  window.addEventListener('orientationchange', () => setTimeout(capPlace, TURNED));
  await capRecount();
}

/** Reads how many pictures the price request has. */
export async function capRecount(): Promise<void> {
  const pictures = S.cap!.thumbs;
  const answer = await call('rfq_shots', {});
  if (!answer.ok || typeof answer.count !== 'number' || !Number.isFinite(answer.count)) return;
  // A picture that was added meanwhile has brought a newer count.
  if (S.cap!.thumbs !== pictures) return;
  S.cap!.count = Math.max(0, answer.count);
  capPaint();
}

/** A new model stands in the frame with its dimensions. */
export function capBuilt(): void {
  capPlace();
  measGet()?.setAuto(true);
  capFit('iso', false);
}

/** Leaves the page, unless a picture is still on its way. */
export function capDone(): void {
  if (S.cap?.busy) toast(t('Uploading…'));
  else window.VaroBridge.close();
}
