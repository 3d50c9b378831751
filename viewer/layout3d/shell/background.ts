import { S } from '../state.ts';
import { el } from './elements.ts';

/** Gives the stage its light or dark ground; the view paints the same behind the model. */
export function applyBg(): void {
  const { classList } = el('stage');
  classList.toggle('bg-dark', S.bg === 'dark');
  classList.toggle('bg-light', S.bg !== 'dark');
}
