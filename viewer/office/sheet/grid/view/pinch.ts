// Two fingers zoom the sheet. While they move, the picture is only stretched; it is painted anew when they lift.
import { clamp, clientPoint, midpoint, type Point, straight } from '../../../../kit/geometry.ts';

export const clampZoom = (zoom: number): number => clamp(Math.round(zoom * 100) / 100 || 1, 0.3, 3);

export interface Pinched {
  /** Takes the touches, and stays as it is. */
  element: HTMLElement;
  scroller: HTMLElement;
  zoom(): number;
  started(): void;
  /** What lay at `from` is to lie at `to`; both in the window's coordinates. */
  ended(zoom: number, from: Point, to: Point): void;
}

function fingersOf({ touches }: TouchEvent): { middle: Point; distance: number } {
  const [a, b] = [touches[0], touches[1]].map(clientPoint);
  return { middle: midpoint(a, b), distance: straight(a, b) || 1 };
}

export function lsPinch(view: Pinched, signal: AbortSignal): void {
  const { element, scroller } = view;
  let finish: (() => void) | null = null;

  function start(event: TouchEvent): void {
    const first = fingersOf(event);
    const { left, top } = element.getBoundingClientRect();
    const { scrollLeft, scrollTop } = scroller;
    const startZoom = view.zoom();
    let [zoom, middle] = [startZoom, first.middle];

    const move = (moved: TouchEvent) => {
      if (moved.touches.length < 2) return;
      if (moved.cancelable) moved.preventDefault();
      const now = fingersOf(moved);
      [zoom, middle] = [clampZoom((startZoom * now.distance) / first.distance), now.middle];
      const ratio = zoom / startZoom;
      // The sheet's first row and column do not come away from the view's edge.
      const x = Math.min(middle.x - left - (first.middle.x - left) * ratio, scrollLeft * ratio);
      const y = Math.min(middle.y - top - (first.middle.y - top) * ratio, scrollTop * ratio);
      scroller.style.transform = `translate(${x}px, ${y}px) scale(${ratio})`;
    };
    element.addEventListener('touchmove', move, { passive: false, signal });
    scroller.classList.add('pinched');
    view.started();
    finish = () => {
      finish = null;
      element.removeEventListener('touchmove', move);
      scroller.classList.remove('pinched');
      scroller.style.transform = '';
      view.ended(zoom, first.middle, middle);
    };
  }

  const onFingers = (event: TouchEvent) => {
    const isPinch =
      event.touches.length >= 2 && [...event.touches].every(({ target }) => element.contains(target as Node));
    if (!isPinch) return finish?.();
    if (event.type === 'touchstart' && event.cancelable) event.preventDefault();
    if (!finish) start(event);
  };
  for (const type of ['touchstart', 'touchend', 'touchcancel'] as const)
    element.addEventListener(type, onFingers, { passive: false, signal });
}
