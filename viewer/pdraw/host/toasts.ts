// Toasts of the drawing page: they stack, and each leaves by itself.
import type { ToastKind } from '../base/host.ts';
import { direction } from './texts.ts';

const LOOKS: Partial<Record<ToastKind, string>> = { ok: 'go', err: 'stop' };

export function toast(message: string, kind: ToastKind = 'info'): void {
  const box = document.getElementById('varo-orvel-toast');
  if (!box || !message) return;
  const line = Object.assign(document.createElement('p'), {
    className: `toast ${LOOKS[kind] ?? ''}`,
    // Not by its first letter: an Arabic sentence may begin with "Orvel", and a server's error may come in English.
    dir: /\p{Script=Arabic}/u.test(message) ? direction() : 'ltr',
  });
  line.append(Object.assign(document.createElement('span'), { textContent: message }));
  box.append(line);
  setTimeout(() => line.remove(), kind === 'err' ? 5000 : 3200);
}
