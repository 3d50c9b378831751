import type { Vector3 } from 'three';
import type { PanelView } from '../../scene/contract.ts';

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

  /** Follows a point of the world, which it uses up; hidden while the camera doesn't see it. */
  follow(point: Vector3 | null, { cam, renderer }: PanelView): void {
    const { clientWidth, clientHeight } = renderer.domElement;
    const at = point?.project(cam);
    this.element.hidden = !at || at.z > 1 || Math.abs(at.x) > 1 || Math.abs(at.y) > 1;
    if (!at || this.element.hidden) return;
    this.width ||= this.element.offsetWidth;
    const x = ((at.x + 1) / 2) * clientWidth;
    // On the other side of the point where the stage ends.
    const left = Math.round(x + 10 + this.width > clientWidth ? x - 10 - this.width : x + 10);
    const top = Math.round(((1 - at.y) / 2) * clientHeight - 24);
    this.element.style.transform = `translate(${left}px, ${top}px)`;
  }

  remove(): void {
    this.element.remove();
  }
}
