import type { ModelPart } from '../../scene/record.ts';
import { onUserMove } from '../loading/hooks.ts';
import { t } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { markLabels } from '../stage/tags.ts';
import { S } from '../state.ts';
import { revealGroup } from './hidden.ts';

/** Makes sure that a wanted part can be seen. */
export function reveal(part: ModelPart): void {
  if (!S.view?.isVisible(part)) revealGroup(part);
}

/** Marks several parts together and frames them from where the camera stands. */
export function highlight(parts: readonly ModelPart[]): void {
  parts.forEach(reveal);
  S.view?.selectSet(parts.map(({ id }) => id));
  S.view?.view(null, { meshes: parts.flatMap(({ meshes }) => meshes) });
  onUserMove();
  markLabels();
  toast(t('%n parts highlighted', { n: parts.length }), 'ok');
}
