// What the page's buttons do.

import type { ModelPart } from '../../scene/record.ts';
import { copyText } from '../base/clipboard.ts';
import { closeFind } from '../base/overlays.ts';
import { cardPart } from '../base/parts.ts';
import { capDone, capFit } from '../capture/mode.ts';
import { gshare, shot } from '../capture/share.ts';
import { capShoot } from '../capture/shutter.ts';
import {
  openHidden,
  openRemoved,
  setDoorDevices,
  setDoors,
  setGroup,
  setTags,
  toggleLayers,
} from '../controls/display.ts';
import { openFind } from '../controls/search-box.ts';
import { closeInfo, openInfo } from '../exports/info-sheet.ts';
import { chooseExport, choosePanel, doRequest, loadList, relaunch } from '../loading/export-list.ts';
import { hideCard, loadWires, openBend, openDatasheet, toggleDescription } from '../parts/card.ts';
import { hidePart, unhide, unhideAll } from '../parts/hidden.ts';
import { removePart, restorePart } from '../parts/removed.ts';
import { focusObj, pickFound } from '../parts/selection.ts';
import {
  clearWireFilters,
  findOnDrawing,
  showWiresIn3D,
  toggleWire,
  wirePdf,
} from '../parts/wire-commands.ts';
import { setEdges } from '../stage/edges.ts';
import { fitPanel } from '../stage/framing.ts';
import { measMenu } from '../stage/measuring.ts';
import { setAmps } from '../stage/ratings.ts';
import { flipBg } from '../stage/tools.ts';
import { setView } from '../stage/views.ts';
import { type GroupKey, S } from '../state.ts';

/** What the buttons of one part of the page do, by their `data-act`. */
export type Commands = Readonly<Record<string, (button: HTMLElement) => void>>;

/** The buttons of the header, the message cards and the info sheet. */
const exportCommands: Commands = {
  close: () => window.VaroBridge.close(),
  info: () => openInfo(),
  history: () => openInfo(true),
  'info-close': closeInfo,
  retry: () => S.lastRetry?.(),
  relist: () => void loadList(false),
  relaunch: () => void relaunch(),
  request: () => void doRequest(),
};

/** The tools and views over the stage, and the sheets behind them. */
const stageCommands: Commands = {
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
  unhide: ({ dataset }) => unhide(dataset.node!),
  'unhide-all': unhideAll,
  restore: ({ dataset }) => void restorePart(dataset.rid!),
};

/** For the part whose card is open; without one nothing happens. */
const ofCard = (command: (part: ModelPart, button: HTMLElement) => void) => (button: HTMLElement) => {
  const part = cardPart();
  if (part) command(part, button);
};

/** The buttons of the part card. */
const partCommands: Commands = {
  cardx: () => void hideCard(),
  desc: toggleDescription,
  focus: ofCard(focusObj),
  hide: ofCard(hidePart),
  rmperm: ofCard((part) => void removePart(part)),
  ds: ofCard((part) => void openDatasheet(part)),
  dsp: ofCard((part, { dataset }) => void openDatasheet(part, dataset.i)),
  bend: ofCard((part) => void openBend(part)),
  wires: ofCard((part) => void loadWires(part, true)),
  wdone: ({ dataset }) => void toggleWire(dataset.k!),
  wfclear: ofCard(clearWireFilters),
  wshow: ofCard(showWiresIn3D),
  wpdf: ofCard((part, { dataset }) => wirePdf(part, dataset.k!)),
  wfind: ofCard(findOnDrawing),
};

/** Pictures: the one to share and those for a price request. */
const captureCommands: Commands = {
  shot: () => void shot(),
  'cap-fit': () => capFit(),
  'cap-reset': () => capFit('iso'),
  'cap-shoot': () => void capShoot(),
  'cap-done': capDone,
};

// Every tap on a button of the page. The nearest `data-` attribute around the tap, in this order, says what it does.

type AttributeCommand = (value: string, button: HTMLElement) => void;

const COMMANDS = { ...exportCommands, ...stageCommands, ...partCommands, ...captureCommands };

const ATTRIBUTES: readonly [name: string, command: AttributeCommand][] = [
  ['panel', (id) => choosePanel(Number(id))],
  ['view', setView],
  ['obj', pickFound],
  ['grp', (key) => setGroup(key as GroupKey, S.groups[key as GroupKey] === false)],
  ['task', (id) => chooseExport(Number(id))],
  ['pn', (number) => void copyText(number)],
  [
    'act',
    (act, button) => {
      if (Object.hasOwn(COMMANDS, act)) COMMANDS[act](button);
    },
  ],
];

/** The page's one click handler. */
export function onClick({ target }: MouseEvent): void {
  for (const [name, command] of ATTRIBUTES) {
    const button = (target as Element).closest<HTMLElement>(`[data-${name}]`);
    if (!button) continue;
    command(button.dataset[name]!, button);
    return;
  }
}
