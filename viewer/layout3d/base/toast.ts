// Short notices at the top of the stage.
import { createToast, type Toast } from '../../kit/toast.ts';
import { S } from '../state.ts';
import { el } from './elements.ts';
import { lsGet, lsSet } from './storage.ts';
import { t } from './texts.ts';

/** A longer text stays longer: 2.8 s for 20 characters, never more than 6 s. */
const toastTime = (text: string): number => Math.min(6000, 2200 + 30 * text.length);

let shown: Toast | undefined;
/** When the notice goes by itself. */
let until = 0;

/** Shows a short notice at the top of the stage, in place of the one before: green "ok", red "err", else dark. */
export function toast(text: string, tone?: 'ok' | 'err' | 'warn' | ''): void {
  shown ??= createToast(el('toast'), toastTime);
  shown(text, tone);
  until = performance.now() + toastTime(text);
}

/** Tells once on each device, shortly after its first model, what taps do. */
export function hintOnce(): void {
  if (lsGet('varo_l3d_hint') === '1') return;
  lsSet('varo_l3d_hint', '1');
  const hint = () => {
    // What was said of the part that was asked for is read first.
    const left = until - performance.now();
    if (left > 0) setTimeout(hint, left);
    else if (!S.msgKind) toast(t('Tap a part to see what it is — double-tap to zoom to it.'));
  };
  setTimeout(hint, 500);
}
