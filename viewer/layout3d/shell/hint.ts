import { S } from '../state.ts';
import { lsGet, lsSet } from './storage.ts';
import { t } from './texts.ts';
import { toast } from './toast.ts';

/** Tells once on each device, shortly after its first model, what taps do. */
export function hintOnce(): void {
  if (lsGet('varo_l3d_hint') === '1') return;
  lsSet('varo_l3d_hint', '1');
  setTimeout(() => {
    if (!S.msgKind) toast(t('Tap a part to see what it is — double-tap to zoom to it.'));
  }, 500);
}
