// What the Word bar's buttons and the File menu's Page setup do.
import { changedUnderFinger } from '../../kit/second-taps.ts';
import { remember } from '../../kit/storage.ts';
import { run } from '../base/run.ts';
import { S } from '../state.ts';
import { pageDialog } from '../word/edit/page-setup.ts';
import { findGo } from '../word/view/find.ts';
import { closeFind, openFind } from '../word/view/find-box.ts';
import { renderDocx } from '../word/view/view.ts';
import { fitDocx, zoomAtCentre } from '../word/view/zoom.ts';

/**
 * Zooming in and out use one factor, so the two steps undo each other: from 1, `zin` asks for 1.2,
 * and `zout` from there asks for 1 again.
 */
const ZOOM_STEP = 1.2;

async function switchLayout(): Promise<void> {
  S.wv = S.wv === 'read' ? 'pages' : 'read';
  // Set and remembered before the render, so the new layout stands in S even when renderDocx
  // throws.
  remember('oed_wv', S.wv);
  closeFind();
  await renderDocx();
  // "Reading" is "Pages" now.
  changedUnderFinger();
}

export const WORD_COMMANDS = {
  zin: () => zoomAtCentre(S.z * ZOOM_STEP),
  zout: () => zoomAtCentre(S.z / ZOOM_STEP),
  fit: fitDocx,
  layout: () => run('Opening the document…', switchLayout),
  find: openFind,
  fnext: () => findGo(S.fi + 1),
  fprev: () => findGo(S.fi - 1),
  fclose: closeFind,
  page: pageDialog,
};
