import type { Theme } from '../../kit/start.ts';
import { S } from '../state.ts';
import { lsGet } from './storage.ts';

/** Sets the switches that this device remembers; the theme decides the background until somebody has chosen one. */
export function recallSwitches(theme: Theme): void {
  const bg = lsGet('varo_l3d_bg');
  S.bg = bg === 'light' || bg === 'dark' ? bg : theme;
  S.doorDevs = lsGet('varo_l3d_doordevs') !== '0';
  S.edges = lsGet('varo_l3d_edges') !== '0';
  S.amps = lsGet('varo_l3d_amps') === '1';
}
