// How both workshop screens answer a tap: the buzz, the toast, the big tick, and telling the app of unsent work.
import './feedback.css';
import { actionsOf } from '../bridge/actions.ts';
import { createToast, type Toast } from '../kit/toast.ts';
import type { WorkshopActions } from './actions.ts';

const call = actionsOf<WorkshopActions>();

/** A short buzz, or a long one for a step back or a refusal. Nobody waits for it. */
export function haptic(kind: 'click' | 'long' = 'click'): void {
  void call('haptic', { kind });
}

/** The screen's toast in `place`; warnings and errors stay longer. */
export function createWorkshopToast(place: HTMLElement): Toast {
  return createToast(place, (_text, kind) => (kind === 'warn' || kind === 'err' ? 4200 : 2200));
}

const TICK_MS = 640;

/** Flashes a big ✓ in the middle of `holder`, which has to be positioned. It takes no taps. */
export function flashTick(holder: HTMLElement): void {
  holder.querySelector('.big-tick')?.remove();
  const tick = Object.assign(document.createElement('i'), { className: 'big-tick', textContent: '✓' });
  tick.setAttribute('aria-hidden', 'true');
  holder.append(tick);
  setTimeout(() => tick.remove(), TICK_MS);
}

/**
 * Makes the function by which a screen's parts say whether they hold unsent work, each under a reason of its own. The
 * app hears when the first begins and when the last ends.
 */
export function createDirtyFlag(): (reason: string, on: boolean) => void {
  const reasons = new Set<string>();
  return (reason, on) => {
    const before = reasons.size > 0;
    if (on) reasons.add(reason);
    else reasons.delete(reason);
    if (reasons.size > 0 !== before) window.VaroBridge.setDirty(!before);
  };
}
