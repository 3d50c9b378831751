/*
 * Maps the `data-act` names of the stage's buttons to their deeds, for the page's click handler,
 * which merges this table with others and passes in the tapped button. The switches read `S` at
 * the moment of the tap and hand on the opposite value, so no button keeps a state of its own.
 */
import { unhide, unhideAll } from '../parts/hidden.ts';
import { restorePart } from '../parts/removed.ts';
import { gshare } from '../shell/gshare.ts';
import type { Deeds } from '../shell/input/deeds.ts';
import { closeFind } from '../shell/over-stage.ts';
import { S } from '../state.ts';
import { flipBg } from './background.ts';
import { setEdges } from './edges.ts';
import { measMenu } from './measuring.ts';
import { openFind, openHidden, openRemoved, toggleLayers } from './open.ts';
import { setAmps } from './read-ratings.ts';
import { paintLayers } from './sheet.ts';
import { setDoorDevices, setDoors } from './shown.ts';
import { buildLabels } from './tags.ts';
import { fitPanel } from './whole.ts';

function setTags(on: boolean): void {
  // Set before the two calls below: they get no argument, so the new state reaches them only
  // through `S`.
  S.tags = on;
  buildLabels();
  paintLayers();
}

/** The tools and views over the stage, and the sheets behind them. */
export const stageDeeds: Deeds = {
  fit: fitPanel,
  find: openFind,
  'find-close': () => void closeFind(),
  layers: toggleLayers,
  bg: flipBg,
  gshare: () => void gshare(),
  meas: measMenu,
  doors: () => setDoors(!S.doors),
  doordevs: () => setDoorDevices(!S.doorDevs),
  tags: () => setTags(!S.tags),
  amps: () => setAmps(!S.amps),
  edges: () => setEdges(!S.edges),
  hidden: openHidden,
  removed: openRemoved,
  // The button must carry the part's id in `data-node`, as the rows of hidden parts do.
  unhide: ({ dataset }) => unhide(dataset.node!),
  'unhide-all': unhideAll,
  restore: ({ dataset }) => void restorePart(dataset.rid!),
};
