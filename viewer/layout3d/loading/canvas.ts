import { S } from '../state.ts';

/** Puts an empty canvas in the place of the stage's one: a canvas whose graphics context was lost is not used again. */
export function freshCanvas(): void {
  const fresh = S.canvas!.cloneNode(false) as HTMLCanvasElement;
  S.canvas!.replaceWith(fresh);
  S.canvas = fresh;
}
