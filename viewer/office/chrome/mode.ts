// The head's View | Edit switch.
import { haptic } from '../base/app.ts';
import { busyWhy, editWhy } from '../base/reasons.ts';
import { refused } from '../base/run.ts';
import { paint } from '../events.ts';
import { setSheetMode } from '../sheet/host.ts';
import { type Mode, S } from '../state.ts';
import { wordEdit, wordViewMode } from '../word/edit/opening.ts';
import { refitDocx } from '../word/view/zoom.ts';
import { closeFind } from './find-box.ts';

async function setWordMode(mode: Mode): Promise<void> {
  if (mode === 'edit' && !(await wordEdit())) return;
  S.mode = mode;
  closeFind();
  if (mode === 'view') wordViewMode();
  paint();
  refitDocx();
}

export async function setMode(mode: Mode): Promise<void> {
  if (mode === S.mode || !S.ready || refused(mode === 'edit' ? editWhy() : busyWhy())) return;
  haptic();
  await (S.kind === 'word' ? setWordMode(mode) : setSheetMode(mode));
}
