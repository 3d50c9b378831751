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
/** What may lie over the rest of the page, as the layers of `guardOpening` do. */
const LAYERS = 'dialog, [role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

/** The last tap that counted. */
interface LastTap extends Point {
  time: number;
  /** What it pressed, null on a surface such as a drawing; and whether that key may be pressed again at once. */
  key: Element | null;
  repeats: boolean;
  layer: Element | null;
  /** The drawing that was tapped, until it has had its second tap. */
  drawing: Drawing | null;
}

interface Drawing {
  element: Element;
  /** Whether the drawing hears a finger on this target. */
  isOn(target: EventTarget | null): boolean;
}

let last: LastTap | null = null;
const drawings: Drawing[] = [];
/** Selectors of the keys that do the same once more. */
const repeatable: string[] = [];
/** When each layer opened that took no tap for a moment. */
const openings = new WeakMap<Element, number>();

/**
 * Keys that do the same once more, such as Next, Undo and +: people press them quickly, and each tap counts. They are
 * those with one of these values in this attribute, or with any when none is given: `letRepeat('data-do', 'undo')`.
 */
export function letRepeat(attribute: string, ...values: string[]): void {
  if (values.length === 0) repeatable.push(`[${attribute}]`);
  for (const value of values) repeatable.push(`[${attribute}="${value}"]`);
}

/** A double tap on this drawing zooms, also when the first tap has opened a card where the second one lands. */
export function zoomByDoubleTap(
  element: Element,
  isOn: Drawing['isOn'] = (target) => element.contains(target as Node | null),
): void {
  drawings.push({ element, isOn });
}

/** What lies under the last tap turns into something else only now, as when an answer has come. */
export function changedUnderFinger(): void {
  if (last) last.time = Math.max(last.time, performance.now());
}

/** A sheet or a question has just opened in `layer`: for a moment it takes no tap. */
export function guardOpening(layer: Element): void {
  const openedAt = performance.now();
  openings.set(layer, openedAt);
  // The theme lets no key below this class be pressed.
  layer.classList.add('opening');
  setTimeout(() => openings.get(layer) === openedAt && layer.classList.remove('opening'), GUARD_MS);
}

/** Where and when it was. The page of a frame has a corner and a clock of its own. */
function tapOf(event: MouseEvent): Point & { time: number } {
  let { x, y } = clientPoint(event);
  let view = event.view ?? window;
  const time = event.timeStamp + view.performance.timeOrigin - performance.timeOrigin;
  for (; view !== window && view.frameElement; view = view.parent as typeof view) {
    const { left, top } = view.frameElement.getBoundingClientRect();
    x += left;
    y += top;
  }
  return { x, y, time };
}

/** Not every target is an element, and those of a frame are no `Element` of this page. */
const closest = (target: EventTarget | null, selector: string) =>
  (target as Partial<Element> | null)?.closest?.(selector) ?? null;

function keyAt(target: EventTarget | null): Element | null {
  const pressed = closest(target, `${KEYS}, ${FIELDS}`);
  // A link in a text that is being written is text.
  return closest(pressed, FIELDS) ? null : pressed;
}

/** A tap on the dimmed page beside a sheet is one on the sheet's layer. */
function layerOf(target: EventTarget | null): Element | null {
  let layer = target as Element | null;
  while (layer && !openings.has(layer) && !layer.matches?.(LAYERS)) layer = layer.parentElement;
  return layer;
}

const mayRepeat = (key: Element | null) => repeatable.some((selector) => key?.closest(selector));

/** Whether it was made so soon after its layer opened, though a busy page may hear of it only now. */
function isOpening(event: MouseEvent): boolean {
  const { time } = tapOf(event);
  for (let at = event.target as Element | null; at; at = at.parentElement)
    if (time - (openings.get(at) ?? Number.NEGATIVE_INFINITY) < GUARD_MS) return true;
  return false;
}

function isNearLast(event: MouseEvent): boolean {
  const tap = tapOf(event);
  return last !== null && tap.time - last.time < GUARD_MS && straight(last, tap) < NEAR_PX;
}

/** Whether this press, if it becomes a tap, is a second one that must do nothing. */
function isSecond(event: MouseEvent): boolean {
  if (!last || !isNearLast(event)) return false;
  const key = keyAt(event.target);
  // A key that was painted anew is the same one.
  if (last.repeats && mayRepeat(key) && (key === last.key || !last.key?.isConnected)) return false;
  return key !== null || last.key !== null || layerOf(event.target) !== last.layer;
}

/** The drawing that this press would be the second tap on, if the first had not opened a card there. */
function coveredDrawing(event: MouseEvent): Drawing | null {
  const drawing = isNearLast(event) ? last!.drawing : null;
  return drawing?.isOn(event.target) ? null : drawing;
}

/** The same event once more, from the same moment. */
const copyOf = (event: PointerEvent) =>
  Object.defineProperty(new PointerEvent(event.type, event), 'timeStamp', { value: event.timeStamp });

/**
 * Watches a page's taps: this one's, and those of the frames in it. Called once for each, before any other script
 * listens there: what is held back reaches none of them.
 */
export function guardSecondTaps(page: Window): void {
  /** The finger that is down, and whether it may still tap. */
  let press: (Omit<LastTap, 'time' | 'x' | 'y'> & { down: PointerEvent; moved: boolean }) | null = null;
  /** The press is kept from the page until it proves to be a drag, a pinch or too late for a second tap. */
  let isHeld = false;
  let holding: ReturnType<typeof setTimeout> | undefined;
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
    down.target?.dispatchEvent(copyOf(down));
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
    const { target } = event;
    const key = keyAt(target);
    press = {
      down: event,
      key,
      repeats: mayRepeat(key),
      layer: layerOf(target),
      drawing: drawings.find(({ isOn }) => isOn(target)) ?? null,
      moved: event.button !== 0,
    };
    isHeld = !press.moved && (isSecond(event) || coveredDrawing(event) !== null);
    if (!isHeld) return;
    event.stopImmediatePropagation();
    // A finger that rests is no second tap: it may become a long press.
    clearTimeout(holding);
    holding = setTimeout(release, last!.time + GUARD_MS - tapOf(event).time);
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
      const drawing = coveredDrawing(event);
      isSpent = isSecond(event) || isOpening(event) || drawing !== null;
      if (!isSpent) {
        release();
        last = { ...tapOf(down), ...pressed, time: tapOf(event).time };
      } else if (isHeld) event.stopImmediatePropagation();
      if (drawing && !isOpening(event)) {
        last!.drawing = null;
        for (const one of [down, event]) drawing.element.dispatchEvent(copyOf(one));
      }
    }
    press = null;
    isHeld = false;
  });
  // In a frame the rich-text editor acts on the touch itself: its start closes dialogs, its end presses keys.
  if (page !== window) {
    listen('touchstart', (event) => isHeld && event.stopImmediatePropagation());
    listen('touchend', (event) => isSpent && stop(event));
  }
  for (const name of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    listen(name, (event) => {
      // A click from the keyboard has a `detail` of 0.
      const isFromKeyboard = name === 'click' && event.detail === 0;
      if (!isFromKeyboard && (isSpent || isHeld || isOpening(event))) stop(event);
    });
}
