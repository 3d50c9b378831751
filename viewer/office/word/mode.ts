// View and Edit of a Word document.
import { paint } from '../events.ts';
import { type Mode, S } from '../state.ts';
import { wordEdit, wordViewMode } from './edit/opening.ts';
import { closeFind } from './view/find-box.ts';
import { refitDocx } from './view/zoom.ts';

/** The mode stays when the editor does not open; the person was told. */
export async function setWordMode(mode: Mode): Promise<void> {
  if (mode === 'edit' && !(await wordEdit())) return;
  S.mode = mode;
  closeFind();
  if (mode === 'view') wordViewMode();
  paint();
  refitDocx();
}
