/*
 * Ties the action names of the part card's buttons to the functions that carry them out. Most
 * entries go through `ofCard`, which hands the part of the open card to the function, together
 * with the pressed button. Details of a single row, such as which wire is meant, travel in the
 * button's data attributes.
 */
import type { ModelPart } from '../../scene/record.ts';
import type { Deeds } from '../shell/input/deeds.ts';
import { openBend, openDatasheet } from './card/ask.ts';
import { hideCard } from './card/hide.ts';
import { cardPart } from './current.ts';
import { hidePart } from './hidden.ts';
import { removePart } from './removed.ts';
import { focusObj } from './select.ts';
import { clearWireFilters, findOnDrawing, showWiresIn3D, wirePdf } from './wires/deeds.ts';
import { toggleWire } from './wires/mark.ts';
import { loadWires } from './wires/read.ts';

/** For the part whose card is open; without one nothing happens. */
const ofCard = (deed: (part: ModelPart, button: HTMLElement) => void) => (button: HTMLElement) => {
  // Looked up at each press, not when the table is built, because the open card changes. It is
  // also null when the model on the stage has no part with the card's id.
  const part = cardPart();
  if (part) deed(part, button);
};

/** The buttons of the part card. */
export const partDeeds: Deeds = {
  cardx: () => void hideCard(),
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
