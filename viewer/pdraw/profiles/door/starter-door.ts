// Which door devices a starter really has, read from its material list or, failing that, from its text.
import type { PanelPart } from '../../base/model.ts';
import { str } from '../../base/values.ts';
import { anyOf, word, wordEnd, wordStart } from '../../model/text-patterns.ts';

export interface StarterDoorSet {
  /** The hand-off-auto selector. */
  sel: boolean;
  /** The green and the red push button. */
  start: boolean;
  stop: boolean;
  /** The green run lamp and the red overload lamp. */
  run: boolean;
  ol: boolean;
}

export type StarterDevice = keyof StarterDoorSet;

/** A material list of this many rows may have been cut short, so what it lacks proves nothing. */
const CUT_SHORT_FROM = 24;

const ROW = {
  emergency: anyOf('EMERGENCY', 'MUSHROOM'),
  selector: anyOf('SELECTOR', word('S\\.?SW', 'H-?O-?A')),
  meterSelector: anyOf('7[\\s-]*POS', 'VOLT', 'AMMETER'),
  button: anyOf('PUSH^BUTTON', word('P\\.?B')),
  stop: anyOf(word('RED', '1~NC')),
  start: anyOf(word('GREEN', '1~NO')),
  lamp: anyOf(word('LED', 'LAMPS?'), 'PILOT', 'INDICATOR LIGHT'),
  red: anyOf(word('RED')),
  green: anyOf(word('GREEN')),
};

const BUTTON = `\\s+(?:PUSH|${wordEnd('P\\.?\\s*B')})`;
const START_STOP = `(?:START|ON)\\s*[-/]\\s*(?:STOP|OFF)${BUTTON}`;

const TEXT: Record<StarterDevice, RegExp> = {
  sel: anyOf('SELECTOR', word('S\\.SW'), 'HAND\\s*/\\s*OFF'),
  start: anyOf(`GREEN(?:\\s*/\\s*RED)?${BUTTON}`, START_STOP),
  stop: anyOf(`RED${BUTTON}`, START_STOP),
  run: anyOf('GREEN\\s+LAMP', wordStart('ON\\s+LAMP')),
  ol: anyOf('RED\\s+LAMP', word('TRIP')),
};

function deviceOfRow(desc: string): StarterDevice | null {
  if (ROW.emergency.test(desc)) return null;
  if (ROW.selector.test(desc)) return ROW.meterSelector.test(desc) ? null : 'sel';
  if (ROW.button.test(desc)) return ROW.stop.test(desc) ? 'stop' : ROW.start.test(desc) ? 'start' : null;
  if (ROW.lamp.test(desc)) return ROW.red.test(desc) ? 'ol' : ROW.green.test(desc) ? 'run' : null;
  return null;
}

const doorSet = (has: (device: StarterDevice) => boolean): StarterDoorSet => ({
  sel: has('sel'),
  start: has('start'),
  stop: has('stop'),
  run: has('run'),
  ol: has('ol'),
});

/** A starter of which nothing tells more is a motor starter with all five devices. */
export function starterDoor(part: Partial<Pick<PanelPart, 'mto' | 'acc' | 'text'>>): StarterDoorSet {
  const ownRows = part.mto?.rows ?? [];
  if (ownRows.length > 0 && ownRows.length < CUT_SHORT_FROM) {
    const rows = [...ownRows, ...(part.acc ?? []).flatMap((accessory) => accessory.mto?.rows ?? [])];
    const listed = new Set(rows.map((row) => deviceOfRow(str(row.desc))));
    return doorSet((device) => listed.has(device));
  }
  const text = str(part.text);
  return doorSet(TEXT.sel.test(text) ? (device) => TEXT[device].test(text) : () => true);
}
