// What the Back key closes, in which order.

import { closeColor, closeMenu } from '../bars/screen.ts';
import { sheet } from '../base/sheet.ts';
import { closeFind, F } from '../find/find.ts';
import { selectMark } from '../marking/changes.ts';
import { gmFlush } from '../marking/group.ts';
import { setMarkup, setTool } from '../marking/tools.ts';
import { bars, S } from '../state.ts';
import { wswCardClose } from '../wired/card.ts';
import { WS } from '../wired/state.ts';

/** What Back closes, topmost first: whether it is open, and how it closes. */
const ORDER: [open: () => boolean, close: () => void][] = [
  [() => bars.menu, closeMenu],
  [() => bars.colour, closeColor],
  // A busy sheet stays, and the app stays on the screen with it.
  [() => sheet.now !== null, () => sheet.close()],
  [() => WS.card !== null, wswCardClose],
  [() => F.open, closeFind],
  [() => S.markup && S.tool !== 'none', () => setTool('none', true)],
  [() => S.markup, () => setMarkup(false)],
  [() => S.sel !== '', () => selectMark('')],
];

/** Closes the topmost open thing. False when nothing is open and the app may leave the screen. */
export function backStep(): boolean {
  const topmost = ORDER.find(([open]) => open());
  if (topmost) topmost[1]();
  else gmFlush();
  return topmost !== undefined;
}
