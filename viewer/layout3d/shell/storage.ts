import { recall, remember } from '../../kit/storage.ts';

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
