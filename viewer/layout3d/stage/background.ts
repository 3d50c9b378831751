import { el } from '../shell/elements.ts';
import { lsSet } from '../shell/storage.ts';
import { S } from '../state.ts';
import { paintTools } from './tools.ts';

/** Gives the stage its light or dark ground; the view paints the same behind the model. */
export function applyBg(): void {
  const { classList } = el('stage');
  classList.toggle('bg-dark', S.bg === 'dark');
  classList.toggle('bg-light', S.bg !== 'dark');
}

/** Turns the stage dark or light, and remembers it on this device. */
export function flipBg(): void {
  S.bg = S.bg === 'dark' ? 'light' : 'dark';
  lsSet('varo_l3d_bg', S.bg);
  applyBg();
  S.view?.setBg(S.bg);
  paintTools();
}
