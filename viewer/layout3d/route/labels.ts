// Where a route's labels stand.
import type { Vector3 } from 'three';
import type { PanelView } from '../../scene/contract.ts';

/** Where a label stands on the stage, pixels. */
interface Place {
  left: number;
  top: number;
  width: number;
}

/** Labels whose tops are nearer than this stand on the same line, pixels. */
const LINE = 24;

/** FROM or TO, pinned to its end of the route. */
export class EndLabel {
  private readonly element = document.createElement('span');
  /** Its text never changes, so it is measured once. */
  private width = 0;

  constructor(stage: HTMLElement, text: string, end: 'from' | 'to') {
    this.element.className = `wr3-end label ${end}`;
    this.element.textContent = text;
    this.element.hidden = true;
    stage.append(this.element);
  }

  /**
   * Follows a point of the world, which it uses up; hidden while the camera doesn't see it. Stands on the other side of the
   * point where the stage ends or the other label is. Answers its place.
   */
  follow(point: Vector3 | null, { cam, renderer }: PanelView, other: Place | null): Place | null {
    const { clientWidth, clientHeight } = renderer.domElement;
    const at = point?.project(cam);
    this.element.hidden = !at || at.z > 1 || Math.abs(at.x) > 1 || Math.abs(at.y) > 1;
    if (!at || this.element.hidden) return null;
    const width = (this.width ||= this.element.offsetWidth);
    const x = ((at.x + 1) / 2) * clientWidth;
    const top = Math.max(2, Math.round(((1 - at.y) / 2) * clientHeight - 24));
    const taken =
      other &&
      Math.abs(top - other.top) < LINE &&
      Math.abs(x + 10 + width / 2 - other.left - other.width / 2) < (width + other.width) / 2;
    const left = Math.round(taken || x + 10 + width > clientWidth ? x - 10 - width : x + 10);
    this.element.style.transform = `translate(${left}px, ${top}px)`;
    return { left, top, width };
  }

  remove(): void {
    this.element.remove();
  }
}
