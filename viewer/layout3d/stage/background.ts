import { applyBg } from '../shell/background.ts';
import { lsSet } from '../shell/storage.ts';
import { S } from '../state.ts';
import { paintTools } from './tools.ts';

/** Turns the stage dark or light, and remembers it on this device. */
export function flipBg(): void {
  S.bg = S.bg === 'dark' ? 'light' : 'dark';
  lsSet('varo_l3d_bg', S.bg);
  applyBg();
  S.view?.setBg(S.bg);
  paintTools();
}
