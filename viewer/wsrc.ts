// The script that publishes the source strip as `window.VaroSrc`.
import { sourceStrip, type VaroSrc } from './wsrc/strip.ts';

declare global {
  interface Window {
    VaroSrc: VaroSrc;
  }
}

window.VaroSrc = sourceStrip;
