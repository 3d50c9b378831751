// Labels laid over the canvas, moved to their parts after every frame. They take no taps, so no drag of the view ends
// on them.
import type { ModelPart } from '../../scene/record.ts';
import { isHid } from '../parts/shown.ts';
import { el } from '../shell/elements.ts';
import { S } from '../state.ts';

/** No more of one kind; beyond that nobody could read them. */
const MOST = 400;

export interface PartLabel {
  element: HTMLElement;
  part: ModelPart;
}

/** Fills a layer with new labels for parts that have something to say, and shows it unless a message covers the stage. */
export function fillLayer(
  layer: 'labels' | 'amps',
  texts: Iterable<readonly [part: ModelPart | null | undefined, text: string]>,
): PartLabel[] {
  const labels: PartLabel[] = [];
  for (const [part, text] of texts) {
    if (labels.length === MOST) break;
    if (!part?.meshes.length || !text) continue;
    const element = document.createElement('span');
    element.className = layer === 'amps' ? 'float-tag amps' : 'float-tag';
    element.textContent = text;
    labels.push({ element, part });
  }
  el(layer).replaceChildren(...labels.map(({ element }) => element));
  el(layer).hidden = labels.length === 0 || S.msgKind !== null;
  return labels;
}

/** The part is drawn now: neither hidden nor removed, and some of it is visible. */
export const isDrawn = (part: ModelPart): boolean =>
  !isHid(part.id) && part.meshes.some((mesh) => mesh.visible);

/** Moves the labels to their parts, `below` px under the centre. One whose part is out of sight goes. */
export function placeLabels(labels: readonly PartLabel[], below = 0): void {
  if (!labels.length || !S.view) return;
  const { clientWidth: width, clientHeight: height } = el('stage');
  for (const { element, part } of labels) {
    const { x, y, behind } = S.view.screen(part, width, height);
    const gone = behind || x < 0 || x > width || y < 0 || y > height || !isDrawn(part);
    if (element.hidden !== gone) element.hidden = gone;
    if (!gone)
      element.style.transform = `translate(${Math.round(x)}px, ${Math.round(y + below)}px) translate(-50%, -50%)`;
  }
}
