import { S } from '../state.ts';

/** Has the new model's edge lines drawn, once the model itself was seen. */
export function drawEdges(): void {
  const { cur, view } = S;
  setTimeout(() => {
    if (S.edges && S.cur === cur && S.view === view) view?.setEdges(true);
  }, 30);
}
