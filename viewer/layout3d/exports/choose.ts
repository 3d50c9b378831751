import { showFirst, showPanel } from '../loading/panel.ts';
import { S } from '../state.ts';
import { closeInfo } from './info.ts';
import { schedulePoll } from './load.ts';
import { curExport, findExport } from './lookup.ts';

/** Opens a panel from its chip. The chosen one opens again only when it failed. */
export function choosePanel(exportId: number): void {
  if (exportId !== S.panelId || S.msgKind === 'err') showPanel(exportId);
}

/** Chooses an export of the history: the sheet closes, and the first panel of another one opens. */
export function chooseExport(task: number): void {
  closeInfo();
  if (task === curExport()?.task_id || !findExport(task)) return;
  S.task = task;
  showFirst();
  schedulePoll();
}
