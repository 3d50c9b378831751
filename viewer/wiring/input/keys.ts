// The keys of a keyboard, and the phone's Back key.
import { setUi } from '../bars/layout.ts';
import { pgGo } from '../bars/page-pill.ts';
import { closeSheet, sheet } from '../base/page.ts';
import { tapListClose, tapListOpen } from '../drawing/pick.ts';
import { wsnNote } from '../links/notes.ts';
import { otherEnd } from '../list/ends.ts';
import { altBack } from '../list/stepping.ts';
import { marking } from '../marking/layer.ts';
import { F } from '../state.ts';

const KEYS = new Map<string, () => unknown>([
  ['n', wsnNote],
  ['N', wsnNote],
  ['PageUp', () => tapListOpen() || pgGo(-1)],
  ['PageDown', () => tapListOpen() || pgGo(1)],
]);

export function onKey(event: KeyboardEvent): void {
  if (event.ctrlKey || event.metaKey || event.altKey || sheet.now) return;
  if ((event.target as Element).closest?.('input, textarea, select')) return;
  const run = KEYS.get(event.key);
  // Held down on Done, they would mark one wire after the other.
  const pressesAgain = event.repeat && ['Enter', ' '].includes(event.key);
  if (run || pressesAgain) event.preventDefault();
  if (!run) return;
  // A held N would open one Notes screen over the other.
  if (!(event.repeat && run === wsnNote)) run();
}

/** What Back closes, topmost first: whether it is open, and how it is closed. */
const BACK: [isOpen: () => unknown, close: () => unknown][] = [
  [tapListOpen, tapListClose],
  [() => sheet.now, closeSheet],
  [() => F.focus && F.uiOff, () => setUi(false)],
  [() => marking.on, () => marking.mkOn(false)],
  [() => F.alt, () => F.alt && altBack(otherEnd(F.alt))],
];

/** False when nothing was open: the app then leaves the screen. */
export function onBack(): boolean {
  const [, close] = BACK.find(([isOpen]) => isOpen()) ?? [];
  close?.();
  return close !== undefined;
}
