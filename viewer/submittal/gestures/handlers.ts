// What the gestures call in the folders above them.
import type { Box } from '../../kit/geometry.ts';
import type { ViewerPage } from '../state.ts';
import type { Drag, Draw, Erase, OneFinger, Pan, Place } from './state.ts';

/** `main.ts` puts these together from marking and the Wired layer, once, at start. */
export interface Handlers {
  /** Every press closes the open menu and the colour pop-up. */
  closePopups(): void;

  /** The mark that a press means with the tool in hand, and the handle of the selected one that it holds; '' for none. */
  markUnder(page: ViewerPage | null, event: PointerEvent): Pick<OneFinger, 'mid' | 'hdl'>;
  /** Tells whether this press may move or resize the selected mark, and prepares it. */
  prepDrag(gesture: Drag, event: PointerEvent): boolean;
  moveDrag(gesture: Drag, event: PointerEvent): void;
  endDrag(gesture: Drag): void;
  /** The mark goes back to where it was. */
  cancelDrag(gesture: Drag): void;

  moveDraw(gesture: Draw, event: PointerEvent): void;
  endDraw(gesture: Draw): void;
  /** The stroke is dropped. */
  clearDraw(gesture: Draw): void;

  /** Puts a comment or a text at the tap. */
  placeAt(gesture: Place, event: PointerEvent): void;
  /** Asks for the new number of the printed one at the tap. */
  rnPick(gesture: Pan, event: PointerEvent): void;

  /** Takes the eraser to a client position. What it crosses goes, once it is more than a tap. */
  eraseAt(gesture: Erase, x: number, y: number): void;
  removeMark(id: string): void;
  /** Saves what an eraser stroke removed. */
  changed(structural: boolean): void;

  /** Selects a mark; '' selects none. */
  selectMark(id: string): void;
  openMarkSheet(id: string, isNew: boolean): void;

  /** The wires under a tap, or null. */
  wswHit(gesture: OneFinger, event: PointerEvent): WiresHit | null;
  wswCard(page: WiresHit['P'], keys: string[], about: WiresHit['about']): void;
}

export interface WiresHit {
  /** The page's entry in the Wired layer; it only travels from one function of that layer to the other. */
  P: object;
  ks: string[];
  /** Where the wires and the finger are, in px of the window. */
  about: { wire: Box; tap: Box };
}
