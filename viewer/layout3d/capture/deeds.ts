import type { Deeds } from '../shell/input/deeds.ts';
import { capFit } from './layer.ts';
import { capDone } from './mode.ts';
import { shot } from './share.ts';
import { capShoot } from './shoot.ts';

/** Pictures: the one to share and those for a price request. */
export const captureDeeds: Deeds = {
  shot: () => void shot(),
  'cap-fit': () => capFit(),
  'cap-reset': () => capFit('iso'),
  'cap-shoot': () => void capShoot(),
  'cap-done': capDone,
};
