// The head's View | Edit switch.
import { haptic } from '../base/app.ts';
import { isLive } from '../base/document.ts';
import { busyWhy, editWhy } from '../base/reasons.ts';
import { refused } from '../base/run.ts';
import { setSheetMode } from '../sheet/host.ts';
import { type Mode, S } from '../state.ts';
import { setWordMode } from '../word/mode.ts';

export async function setMode(mode: Mode): Promise<void> {
  if (mode === S.mode || !S.ready || isLive() || refused(mode === 'edit' ? editWhy() : busyWhy())) return;
  haptic();
  await (S.kind === 'word' ? setWordMode(mode) : setSheetMode(mode));
}
