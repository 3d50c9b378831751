// The second tap of a double tap must not press what the first one has brought under the finger: nobody has seen it yet.
import { clientPoint, type Point, straight } from './geometry.ts';

/** For so long after a tap its place takes no second one, and a new sheet takes none at all. */
export const GUARD_MS = 400;
/** How far the second tap of a double tap lands from the first, in px. */
const NEAR_PX = 32;
/** A finger may stray so far and still tap, in px. */
const SLOP_PX = 12;

/** What a tap presses. On everything else, as on a drawing, a double tap may have a meaning of its own. */
const KEYS = `button, a[href], label, select, summary, input[type="checkbox"], input[type="radio"],
  [role="button"], [role="option"], [role="tab"], [role^="menuitem"]`;
const FIELDS =
  'input:not([type="checkbox"], [type="radio"], [type="button"]), textarea, [contenteditable="true"]';
/** What may lie over the rest of the page. */
const LAYERS = 'dialog, [role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"], .sheet-layer';

/** The last tap that counted. */
interface LastTap extends Point {
  time: number;
  /** What it pressed, null on a surface such as a drawing; and whether that key may be pressed again at once. */
  key: Element | null;
  repeats: boolean;
  layer: Element | null;
}

let last: LastTap | null = null;
/** Selectors of the keys that do the same once more. */
const repeatable: string[] = [];
/** When each layer opened that takes no tap yet, or did not for a moment. */
const openings = new WeakMap<Element, number>();

/** Keys that do the same once more, such as Next, Undo and +: people press them quickly, and each tap counts. */
export function letRepeat(...selectors: string[]): void {
  repeatable.push(...selectors);
}

/** What the last tap pressed turns into something else only now, as when an answer has come. */
export function changedUnderFinger(): void {
  if (last) last.time = performance.now();
}

/** A sheet or a question has just opened in `layer`: for a moment it takes no tap. */
export function guardOpening(layer: Element): void {
  openings.set(layer, performance.now());
  // The theme lets no key below this class be pressed.
  layer.classList.add('opening');
  setTimeout(() => isOpen(layer, performance.now()), GUARD_MS);
}

/** Whether the layer takes taps that are made at this time; its keys then show it. */
function isOpen(layer: Element, time: number): boolean {
  const open = time - (openings.get(layer) ?? Number.NEGATIVE_INFINITY) >= GUARD_MS;
  if (open) layer.classList.remove('opening');
  return open;
}

function keyAt(target: EventTarget | null): Element | null {
  const pressed = target instanceof Element ? target.closest(`${KEYS}, ${FIELDS}`) : null;
  return pressed?.matches(FIELDS) ? null : pressed;
}

const layerOf = (target: EventTarget | null) => (target instanceof Element ? target.closest(LAYERS) : null);
const mayRepeat = (key: Element | null) => repeatable.some((selector) => key?.closest(selector));

function isOpening({ target, timeStamp }: Event): boolean {
  const layer = target instanceof Element && target.closest('.opening');
  return !!layer && !isOpen(layer, timeStamp);
}

/** Whether this press, if it becomes a tap, is a second one that must do nothing. */
function isSecond(event: MouseEvent): boolean {
  if (!last || event.timeStamp - last.time >= GUARD_MS || straight(last, clientPoint(event)) >= NEAR_PX)
    return false;
  const key = keyAt(event.target);
  // A key that was painted anew is the same one.
  if (last.repeats && mayRepeat(key) && (key === last.key || !last.key?.isConnected)) return false;
  return key !== null || last.key !== null || layerOf(event.target) !== last.layer;
}

/** Watches the page's taps. Called once, before any other script listens: what is held back reaches none of them. */
export function guardSecondTaps(page: Window): void {
  /** The finger that is down, and whether it may still tap. */
  let press: (Omit<LastTap, 'time' | 'x' | 'y'> & { down: PointerEvent; moved: boolean }) | null = null;
  /** The press is kept from the page until it proves to be a drag, a pinch or too late for a second tap. */
  let isHeld = false;
  /** The press was a tap that does nothing: nor do the mouse events that follow it. */
  let isSpent = false;

  function stop(event: Event) {
    event.stopImmediatePropagation();
    if (event.cancelable) event.preventDefault();
  }

  function release() {
    if (!isHeld || !press) return;
    isHeld = false;
    const { down } = press;
    down.target?.dispatchEvent(new PointerEvent(down.type, down));
  }

  const listen = <Name extends keyof WindowEventMap>(
    name: Name,
    listener: (event: WindowEventMap[Name]) => void,
  ) =>
    page.addEventListener(name, (event) => event.isTrusted && listener(event), {
      capture: true,
      passive: false,
    });

  listen('pointerdown', (event) => {
    if (!event.isPrimary) {
      release();
      if (press) press.moved = true;
      return;
    }
    isSpent = false;
    const [key, layer] = [keyAt(event.target), layerOf(event.target)];
    press = { down: event, key, repeats: mayRepeat(key), layer, moved: event.button !== 0 };
    // A drawing hears the second tap also where its first one has opened a card: the two may mean to zoom.
    const isForDrawing = last !== null && !last.key && (!last.layer || last.layer === layer);
    isHeld = !press.moved && !isForDrawing && isSecond(event);
    if (isHeld) event.stopImmediatePropagation();
  });
  listen('pointermove', (event) => {
    if (!press || press.down.pointerId !== event.pointerId) return;
    if (straight(clientPoint(press.down), clientPoint(event)) >= SLOP_PX) {
      press.moved = true;
      release();
    } else if (isHeld) event.stopImmediatePropagation();
  });
  listen('pointercancel', (event) => {
    if (press?.down.pointerId !== event.pointerId) return;
    press = null;
    isHeld = false;
  });
  listen('pointerup', (event) => {
    if (!press || press.down.pointerId !== event.pointerId) return;
    const { down, moved, ...pressed } = press;
    if (!moved) {
      isSpent = isSecond(event) || isOpening(event);
      if (!isSpent) {
        release();
        last = { ...clientPoint(down), ...pressed, time: event.timeStamp };
      } else if (isHeld) event.stopImmediatePropagation();
    }
    press = null;
    isHeld = false;
  });
  for (const name of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    listen(name, (event) => {
      // A click from the keyboard has a `detail` of 0.
      const isFromKeyboard = name === 'click' && event.detail === 0;
      if (!isFromKeyboard && (isSpent || isHeld || isOpening(event))) stop(event);
    });
}
