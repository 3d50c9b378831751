// Minimizing the screen to a bubble.
import { call } from '../base/app.ts';
import { backupLocal } from '../marking/draft.ts';
import { gmFlush } from '../marking/group.ts';
import { curPage } from '../pages/view.ts';
import { S } from '../state.ts';

/** Puts the screen away into a bubble; the app opens it again at the same page. */
export function minimizeToBubble(): void {
  if (S.busy) return;
  backupLocal();
  gmFlush();
  // The app counts this page from 2 and reopens one below it.
  call('minimize', { page: curPage() + 1, marks: S.marks.length });
}
