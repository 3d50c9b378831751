// The keys of a tablet with a keyboard, and the swipe on the head.
import { preventFling } from '../../kit/fling.ts';
import { haptic } from '../../workshop/feedback.ts';
import { setTab, sheetNotes } from '../bars/layout.ts';
import { drawVisible, el } from '../base/elements.ts';
import { sheet } from '../base/sheet.ts';
import { texts } from '../base/texts.ts';
import { go } from '../list/stepping.ts';
import { F } from '../state.ts';
import { wasInSight } from './in-sight.ts';

/** The direction in the list that a way to the right means. */
const rightwards = () => (texts.language === 'ar' ? -1 : 1);

/** Presses the button when it is there and enabled, and tells whether it did. */
function press(selector: string): boolean {
  const button = el('app').querySelector<HTMLElement>(`${selector}:enabled`);
  button?.click();
  return button !== null;
}

/** A key that is held down must not install one item after the other, not even with the focus on the button. */
const install = (event: KeyboardEvent) =>
  event.repeat ||
  (!(event.target as Element).closest('button, input') &&
    (!wasInSight(event) || press('#bar [data-done="one"]')));

/** By key. A handler answers false when the key is to keep its default action. */
const KEYS: Record<string, (event: KeyboardEvent) => unknown> = {
  arrowright: () => go(rightwards(), false),
  arrowleft: () => go(-rightwards(), false),
  enter: install,
  ' ': install,
  u: () => press('#bar [data-a="undo"]'),
  n: sheetNotes,
  1: () => setTab('pos'),
  2: () => F.exportId && setTab('3d'),
  f: () => void press(drawVisible() ? '[data-dt="focus"]' : '[data-pt="focus"]'),
};

export function onKey(event: KeyboardEvent): void {
  if (event.ctrlKey || event.metaKey || event.altKey || event.defaultPrevented || sheet.now) return;
  if ((event.target as Element).closest?.('input:not([type="checkbox"]), textarea, select')) return;
  // The source strip's sheet and a feature guide are dialogs of their own.
  if (document.querySelector('[aria-modal]:not(#sheetwrap *)')) return;
  const handler = KEYS[event.key.toLowerCase()];
  if (handler && handler(event) !== false) event.preventDefault();
}

const SWIPE = { ms: 700, leastSideways: 60, mostUpOrDown: 45 };

export function swipeWire(): void {
  const head = el('head');
  let down: { x: number; y: number; at: number } | null = null;
  preventFling(head, '.details, .runs');
  head.addEventListener('pointerdown', ({ target, clientX: x, clientY: y, timeStamp: at }) => {
    down = (target as Element).closest('button, select') ? null : { x, y, at };
  });
  head.addEventListener('pointercancel', () => {
    down = null;
  });
  head.addEventListener('pointerup', ({ clientX, clientY, timeStamp }) => {
    const from = down;
    down = null;
    if (!from || timeStamp - from.at >= SWIPE.ms) return;
    const [dx, dy] = [clientX - from.x, clientY - from.y];
    if (Math.abs(dx) <= SWIPE.leastSideways || Math.abs(dy) >= SWIPE.mostUpOrDown) return;
    haptic();
    go(-dx * rightwards(), false);
  });
}
