import { call } from '../shell/app.ts';
import { el } from '../shell/elements.ts';
import { t } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { measGet } from '../stage/measuring.ts';
import { cfg, S } from '../state.ts';
import { capFit, capPaint, capPlace } from './layer.ts';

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
  const answer = await call('rfq_shots', {});
  if (!answer.ok || typeof answer.count !== 'number' || !Number.isFinite(answer.count)) return;
  // A picture that was added meanwhile has brought a newer count.
  if (S.cap.thumbs.length) return;
  S.cap.count = Math.max(0, answer.count);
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
