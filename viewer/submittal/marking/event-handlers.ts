// Connects marking to the screen's events and to the gestures.

import { sheet } from '../base/sheet.ts';
import { on } from '../events.ts';
import type { Handlers } from '../gestures/handlers.ts';
import { changed, removeMark, restoreMarks, selectMark } from './changes.ts';
import { cancelDrag, endDrag, eraseAt, moveDrag, prepDrag } from './dragging.ts';
import { followRound, gmStart } from './group.ts';
import { markUnder } from './hit.ts';
import { fitSight } from './keep-in-sight.ts';
import { openMarkSheet } from './mark-sheet.ts';
import { clearDraw, endDraw, moveDraw, placeAt } from './new-marks.ts';
import { paintMarked, paintPage } from './paint.ts';
import { rnPick } from './renumber.ts';
import { mvBtn } from './visibility-button.ts';

/** The gestures' handlers for marks. */
export const markingHandlers: Omit<Handlers, 'closePopups' | 'wswHit' | 'wswCard'> = {
  markUnder,
  prepDrag,
  moveDrag,
  endDrag,
  cancelDrag,
  moveDraw,
  endDraw,
  clearDraw,
  placeAt,
  rnPick,
  eraseAt,
  removeMark,
  changed,
  selectMark,
  openMarkSheet,
};

/** Lets the marks follow the document and the screen. Called once, when the screen has been built. */
export function bindMarking(): void {
  on('closed', followRound);
  on('shown', () => {
    restoreMarks();
    gmStart();
  });
  on('pageRead', (page) => paintPage(page));
  on('zoomed', () => {
    paintMarked();
    fitSight();
  });
  on('busyChanged', () => {
    paintMarked();
    sheet.paint();
  });
  on('countsChanged', () => {
    sheet.paint();
    mvBtn();
  });
  mvBtn();
}
