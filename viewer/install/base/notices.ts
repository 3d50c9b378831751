// What the screen tells in passing: toasts, and refusals. `bars/overlays.ts` paints both.
import { recallJson, rememberJson } from '../../kit/storage.ts';
import type { Toast } from '../../kit/toast.ts';
import { emit } from '../events.ts';
import { C, F, type Refusal } from '../state.ts';

/** Shows a short notice in place of the one before; an empty text hides it. */
export const toast: Toast = (text, kind = '') => emit('toast', text, kind);

const REFUSAL_MS = 4200;
const MOST_SHOWN = 2;

const waiting: Refusal[] = [];

const keptKey = () => `inst_refusals_${C.projectId ?? ''}_${C.eid}`;

/** Tells those that were not read yet when the phone ended the page, as it does with one that is hidden. */
export function recallRefusals(): void {
  const kept = recallJson(keptKey());
  for (const { text, kind } of Array.isArray(kept) ? (kept as Refusal[]) : []) reportRefusal(text, kind);
}

/** Tells of work that was not saved. Unlike a toast it is never replaced: each gets its whole time in sight. */
export function reportRefusal(text: string, kind: Refusal['kind'] = 'err'): void {
  if (waiting.some((refusal) => refusal.text === text)) return;
  waiting.push({ text, kind });
  showRefusals();
}

/** Shows the refusals that wait, as far as there is room. They keep waiting while the page is hidden. */
export function showRefusals(): void {
  while (waiting.length > 0 && F.refusals.length < MOST_SHOWN && !F.hidden) {
    F.refusals.push(waiting.shift()!);
    setTimeout(() => {
      F.refusals.shift();
      showRefusals();
    }, REFUSAL_MS);
  }
  rememberJson(keptKey(), [...F.refusals, ...waiting]);
  emit('refusalsChanged');
}
