// Device tags that float on the devices and can be tapped like them.
import type { ModelPart } from '../../scene/record.ts';
import { taggedDevices } from '../parts/current.ts';
import { S } from '../state.ts';
import { fillLayer, isDrawn, type PartLabel, placeLabels } from './labels.ts';
import { frameAmps } from './ratings.ts';

let labels: readonly PartLabel[] = [];

/** Makes the tags of the model on the stage anew, none while they are switched off. */
export function buildLabels(): void {
  labels = fillLayer('labels', S.tags ? taggedDevices().map((part) => [part, part.tag]) : []);
  markLabels();
  frameLabels();
}

/** Lights the tag of the selected part. */
export function markLabels(): void {
  for (const { element, part } of labels) element.ariaCurrent = part.id === S.view?.sel ? 'true' : null;
}

/** Moves the tags, then the ratings, to their parts as the camera sees them now. */
export function frameLabels(): void {
  placeLabels(labels);
  frameAmps();
}

/** A finger may miss a tag by so much, px. */
const NEAR = 4;

/** The part whose tag lies under that point of the page; of several the one on top. */
export function labelHit(x: number, y: number): ModelPart | null {
  const hit = labels.findLast(({ element }) => {
    if (element.hidden) return false;
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return x >= left - NEAR && x <= right + NEAR && y >= top - NEAR && y <= bottom + NEAR;
  });
  return hit?.part ?? null;
}

/** The devices whose tags are switched on and can be seen, wherever the camera looks. */
export const shownTags = (): ModelPart[] => labels.map(({ part }) => part).filter(isDrawn);
