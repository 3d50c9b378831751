import { fitPanel } from '../loading/hooks.ts';
import { gshare } from '../shell/gshare.ts';
import type { Deeds } from '../shell/input/deeds.ts';
import { measMenu } from './measuring.ts';

/** The tools and views over the stage. */
export const stageDeeds: Deeds = {
  fit: fitPanel,
  gshare: () => void gshare(),
  meas: measMenu,
};
