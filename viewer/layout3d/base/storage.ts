// What this device remembers of the page.
import type { Theme } from '../../kit/start.ts';
import { recall, remember } from '../../kit/storage.ts';
import { S } from '../state.ts';

/** What this device remembers of the page, with the values that are kept. */
type Kept = {
  /** Stage background; without it the theme decides. */
  varo_l3d_bg: 'light' | 'dark';
  /** On unless "0". */
  varo_l3d_doordevs: '0' | '1';
  varo_l3d_edges: '0' | '1';
  /** On only with "1". */
  varo_l3d_amps: '0' | '1';
  /** The first-use hint was shown. */
  varo_l3d_hint: '1';
};

/** The text kept under the key, or null; also null when the web view blocks its store. */
export const lsGet: (key: keyof Kept) => string | null = recall;

/** Keeps the text where the web view allows it. */
export const lsSet: <Key extends keyof Kept>(key: Key, text: Kept[Key]) => void = remember;

/** Sets the switches that this device remembers; the theme decides the background until somebody has chosen one. */
export function recallSwitches(theme: Theme): void {
  const bg = lsGet('varo_l3d_bg');
  S.bg = bg === 'light' || bg === 'dark' ? bg : theme;
  S.doorDevs = lsGet('varo_l3d_doordevs') !== '0';
  S.edges = lsGet('varo_l3d_edges') !== '0';
  S.amps = lsGet('varo_l3d_amps') === '1';
}
