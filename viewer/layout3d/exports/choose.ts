import { showPanel } from '../loading/panel.ts';
import { tell } from '../moments.ts';
import { paintHeader } from '../shell/header.ts';
import { S } from '../state.ts';
import { paintPanels } from './chips.ts';
import { emptyState } from './empty.ts';
import { closeInfo, paintInfo } from './info.ts';
import { schedulePoll } from './load.ts';
import { curExport, findExport, firstPick } from './lookup.ts';

/** Opens a panel from its chip. The chosen one opens again only when it failed. */
export function choosePanel(exportId: number): void {
  if (exportId !== S.panelId || S.msgKind === 'err') showPanel(exportId);
}

/** Chooses an export of the history: the sheet closes, and the first panel of another one opens. */
export function chooseExport(task: number): void {
  closeInfo();
  if (task === curExport()?.task_id || !findExport(task)) return;
  S.task = task;
  S.panelId = 0;
  paintPanels();
  paintHeader();
  paintInfo();
  const first = firstPick(curExport());
  if (first) showPanel(first);
  else {
    // Whatever is still being loaded belongs to the other export.
    S.loadSeq++;
    tell('opening');
    S.cur = null;
    S.view?.clear();
    emptyState();
  }
  schedulePoll();
}
