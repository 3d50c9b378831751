import { on } from '../events.ts';
import type { Hands } from '../gestures/hands.ts';
import { sheet } from '../shell/sheet.ts';
import { changed, removeMark, restoreMarks, selectMark } from './changes.ts';
import { eraseAt } from './erase.ts';
import { followRound, gmStart } from './group.ts';
import { fitSight } from './in-sight.ts';
import { cancelDrag, endDrag, moveDrag, prepDrag } from './move.ts';
import { paintMarked, paintPage } from './paint.ts';
import { clearDraw, endDraw, moveDraw, placeAt } from './place.ts';
import { rnPick } from './renumber.ts';
import { openMarkSheet } from './sheets/mark.ts';
import { mvBtn } from './visibility.ts';

/** What the hands on the reading area do to marks. */
export const markingHands: Omit<Hands, 'closePopups' | 'wswHit' | 'wswCard'> = {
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
