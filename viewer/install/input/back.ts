// The Android Back key.

import { setTab } from '../bars/layout.ts';
import { closeSheet } from '../base/sheet.ts';
import { marking } from '../drawing/view.ts';
import { emit } from '../events.ts';
import { closeAsk } from '../queue/questions.ts';
import { F } from '../state.ts';

function stopMarking(): boolean {
  const { on } = marking;
  if (on) marking.mkOn(false);
  return on;
}

function backToPosition(): boolean {
  const elsewhere = F.mode === 'narrow' && F.tab !== 'pos';
  if (elsewhere) setTab('pos');
  return elsewhere;
}

/** In order; each tells whether it had something to do. */
const STEPS: (() => boolean)[] = [closeSheet, stopMarking, backToPosition, closeAsk];

/** True when the screen stays. */
export function onBack(): boolean {
  if (STEPS.some((step) => step())) return true;
  emit('leaving');
  return false;
}
