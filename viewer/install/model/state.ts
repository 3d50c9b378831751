// What the 3D pane knows.
import type { ItemView } from './view.ts';

export const D3 = {
  V: null as ItemView | null,
  /** The pane is in sight. */
  shown: false,
  /** A model is loaded and painted; a load is running. */
  ready: false,
  loading: false,
  /** The 3D export whose model is loaded or loading; 0 = none. */
  exportId: 0,

  /** The other parts are faded: Show all is off. */
  solo: true,
  doors: true,
  /** The surface that the camera was last put on, with "i" for a door's inside; null = frame again. */
  frameSf: null as string | null,
  /** The key of the item painted last. */
  lastK: '',

  /** Node ids: the current item's, those on its surface, and the other installed items'. */
  cur: new Set<string>(),
  same: new Set<string>(),
  done: new Set<string>(),
  /** `done` as one text, to tell whether it changed. */
  doneSig: '',
};
