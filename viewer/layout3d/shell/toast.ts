import { createToast, type Toast } from '../../kit/toast.ts';
import { el } from './elements.ts';

/** A longer text stays longer: 2.8 s for 20 characters, never more than 6 s. */
export const toastTime = (text: string): number => Math.min(6000, 2200 + 30 * text.length);

let shown: Toast | undefined;

/** Shows a short notice at the top of the stage, in place of the one before: green "ok", red "err", else dark. */
export function toast(text: string, tone?: 'ok' | 'err' | 'warn' | ''): void {
  shown ??= createToast(el('toast'), toastTime);
  shown(text, tone);
}
