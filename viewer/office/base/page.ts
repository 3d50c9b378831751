// The elements of the page's skeleton, and the toast.
import { createToast, type Toast, type ToastKind } from '../../kit/toast.ts';

export const $ = (id: string): HTMLElement => document.getElementById(id)!;

let show: Toast | undefined;

/** A short notice in place of the one before; warnings and errors stay longer. */
export function toast(text: string, kind: ToastKind = ''): void {
  show ??= createToast($('toast'), (_text, kind) => (kind === 'warn' || kind === 'err' ? 4500 : 2400));
  show(text, kind);
}
