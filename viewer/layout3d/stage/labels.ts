// Labels laid over the canvas, moved to their parts after every frame. They take no taps, so no drag of the view ends
// on them.
import type { ModelPart } from '../../scene/record.ts';
import { el } from '../base/elements.ts';
import { partById, taggedDevices } from '../base/parts.ts';
import { isHid } from '../base/visibility.ts';
import { S } from '../state.ts';
import { readable } from './label-overlap.ts';

/** No more of one kind; beyond that nobody could read them. */
const MOST = 400;

export interface PartLabel {
  element: HTMLElement;
  part: ModelPart;
  /** The diagonal of the part's box, m. */
  partSize: number;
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
    labels.push({ element, part, partSize: S.view?.size(part).length() ?? 0 });
  }
  el(layer).replaceChildren(...labels.map(({ element }) => element));
  el(layer).hidden = labels.length === 0 || S.msgKind !== null;
  return labels;
}

/** The part is drawn now: neither hidden nor removed, and some of it is visible. */
const isDrawn = (part: ModelPart): boolean => !isHid(part.id) && part.meshes.some((mesh) => mesh.visible);

/** A label in sight, and the middle of its place on the stage, px. */
interface PlacedLabel extends PartLabel {
  x: number;
  y: number;
}

/** Finds the labels' places, `below` px under their parts' centres. One whose part is out of sight goes. */
function inSight(labels: readonly PartLabel[], below = 0): PlacedLabel[] {
  const { view } = S;
  if (!labels.length || !view) return [];
  const { clientWidth: width, clientHeight: height } = el('stage');
  return labels.flatMap((label) => {
    const { element, part } = label;
    const { x, y, behind } = view.screen(part, width, height);
    const gone = behind || x < 0 || x > width || y < 0 || y > height || !isDrawn(part);
    if (element.hidden !== gone) element.hidden = gone;
    return gone ? [] : { ...label, x: Math.round(x), y: Math.round(y + below) };
  });
}

/**
 * Moves the labels to their places and hides those that another would cover: half of "400 A" reads "40". The selected
 * part keeps its labels, then the larger one.
 */
function placeLabels(labels: PlacedLabel[]): void {
  const selected = ({ part }: PartLabel) => Number(part.id === S.view?.sel);
  labels.sort((a, b) => selected(b) - selected(a) || b.partSize - a.partSize);
  // All sizes are read before anything is written, so that the page is laid out once at most.
  const shown = readable(
    labels.map(({ element, part, x, y }) => ({
      owner: part.id,
      x,
      y,
      width: element.offsetWidth,
      height: element.offsetHeight,
    })),
  );
  for (const { element, part, x, y } of labels) {
    element.classList.toggle('covered', !shown.has(part.id));
    element.style.transform = `translate(${x}px, ${y}px) translate(-50%, -50%)`;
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
  frameLabels();
}

/** Takes the ratings off the stage. Tags that they covered show again. */
export function clearAmps(): void {
  ratings = fillLayer('amps', []);
  frameLabels();
}

/** A label's height, px: any higher, a rating would cut the foot off its tag and make -Q1 read -O1. */
const UNDER_TAG = 18;

/** The ratings in sight, at their parts as the camera sees them now. */
const frameAmps = (): PlacedLabel[] => inSight(ratings, S.tags ? UNDER_TAG : 0);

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
  placeLabels([...inSight(tags), ...frameAmps()]);
}

/** A finger may miss a tag by so much, px. */
const NEAR = 4;

/** The part whose tag lies under that point of the page; of several the one on top. */
export function labelHit(x: number, y: number): ModelPart | null {
  const hit = tags.findLast(({ element }) => {
    if (element.hidden || element.classList.contains('covered')) return false;
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return x >= left - NEAR && x <= right + NEAR && y >= top - NEAR && y <= bottom + NEAR;
  });
  return hit?.part ?? null;
}

/** The devices whose tags are switched on and can be seen, wherever the camera looks. */
export const shownTags = (): ModelPart[] => tags.map(({ part }) => part).filter(isDrawn);
