// Connects the Wired layer to the screen's events and to the gestures.
import { recallSwitch, rememberSwitch } from '../../kit/storage.ts';
import { ui } from '../base/elements.ts';
import { on } from '../events.ts';
import type { Handlers } from '../gestures/handlers.ts';
import { cfg } from '../state.ts';
import { placeCard, wswCard } from './card.ts';
import { wswBands, wswHit, wswPaintAll } from './layer.ts';
import { ON_KEY, wswAfterBuild, wswPageSeen, wswSet } from './loading.ts';
import { WS } from './state.ts';

const OPEN_KEY = 'varo_orvel_wsw_open';

/** What a tap on a wire does. */
export const wiredHandlers: Pick<Handlers, 'wswHit' | 'wswCard'> = { wswHit, wswCard };

/** Offers the Wired layer to those who may see it, as this device left it. Called once, when the screen has been built. */
export function wswInit(): void {
  if (!cfg.wired) return;
  WS.faint = recallSwitch(OPEN_KEY, false);
  ui.wired.addEventListener('change', ({ target }) => {
    WS.faint = (target as HTMLInputElement).checked;
    rememberSwitch(OPEN_KEY, WS.faint);
    wswPaintAll();
  });
  window.addEventListener('resize', () => placeCard());
  on('built', wswAfterBuild);
  on('zoomed', wswBands);
  on('scrolled', wswPageSeen);
  if (recallSwitch(ON_KEY, false)) wswSet(true);
}
