// Labels laid over the canvas, moved to their parts after every frame. They take no taps, so no drag of the view ends
// on them.
import type { ModelPart } from '../../scene/record.ts';
import { el } from '../base/elements.ts';
import { partById, taggedDevices } from '../base/parts.ts';
import { isHid } from '../base/visibility.ts';
import { S } from '../state.ts';

/** No more of one kind; beyond that nobody could read them. */
const MOST = 400;

export interface PartLabel {
  element: HTMLElement;
  part: ModelPart;
}

/** Fills a layer with new labels for parts that have something to say, and shows it unless a message covers the stage. */
function fillLayer(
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
const isDrawn = (part: ModelPart): boolean => !isHid(part.id) && part.meshes.some((mesh) => mesh.visible);

/** Moves the labels to their parts, `below` px under the centre. One whose part is out of sight goes. */
function placeLabels(labels: readonly PartLabel[], below = 0): void {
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

// The breakers' rated currents, floating on them.

let ratings: readonly PartLabel[] = [];

/** A rating as its label reads; '' = no label. */
const ampLabel = (rating: { t?: string; a?: number } | null): string =>
  rating?.t || (rating?.a ? `${rating.a} A` : '');

/** Makes the labels of the panel on the stage anew, none while they are switched off or unknown. */
export function buildAmps(): void {
  const known = S.amps && S.cur ? S.ampsData[S.cur.exportId]?.items : undefined;
  ratings = fillLayer(
    'amps',
    Object.entries(known ?? {}).map(([id, rating]) => [partById(id), ampLabel(rating)]),
  );
  frameAmps();
}

/** Under a part's tag there is room for its rating, px. */
const UNDER_TAG = 13;

/** Moves the ratings to their parts as the camera sees them now. */
const frameAmps = (): void => placeLabels(ratings, S.tags ? UNDER_TAG : 0);

// Device tags that float on the devices and can be tapped like them.

let tags: readonly PartLabel[] = [];

/** Makes the tags of the model on the stage anew, none while they are switched off. */
export function buildLabels(): void {
  tags = fillLayer('labels', S.tags ? taggedDevices().map((part) => [part, part.tag]) : []);
  markLabels();
  frameLabels();
}

/** Lights the tag of the selected part. */
export function markLabels(): void {
  for (const { element, part } of tags) element.ariaCurrent = part.id === S.view?.sel ? 'true' : null;
}

/** Moves the tags, then the ratings, to their parts as the camera sees them now. */
export function frameLabels(): void {
  placeLabels(tags);
  frameAmps();
}

/** A finger may miss a tag by so much, px. */
const NEAR = 4;

/** The part whose tag lies under that point of the page; of several the one on top. */
export function labelHit(x: number, y: number): ModelPart | null {
  const hit = tags.findLast(({ element }) => {
    if (element.hidden) return false;
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return x >= left - NEAR && x <= right + NEAR && y >= top - NEAR && y <= bottom + NEAR;
  });
  return hit?.part ?? null;
}

/** The devices whose tags are switched on and can be seen, wherever the camera looks. */
export const shownTags = (): ModelPart[] => tags.map(({ part }) => part).filter(isDrawn);
