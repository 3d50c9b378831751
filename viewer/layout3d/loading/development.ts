// Outside the app: a model named in the page's address.

import { paintHeader, paintPanels } from '../exports/header.ts';
import { paintInfo } from '../exports/info-sheet.ts';
import { normList } from '../exports/normalise.ts';
import { S } from '../state.ts';
import { showPanel } from './panel.ts';

/** The panel's name: the file of the address without its ending. */
function nameOf(address: string): string {
  const file = address.split('?')[0].split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(file).replace(/\.glb$/i, '') || 'Panel';
  } catch {
    return file;
  }
}

/** Outside the app: opens the model that the page's address names, without asking for any list. */
export function openDevelopment(): void {
  const panels = [{ export_id: 1, panel: nameOf(S.devGlb) }];
  S.data = normList({ latest: { task_id: 1, panels } }, S.opened);
  S.task = 1;
  paintPanels();
  paintHeader();
  paintInfo();
  void showPanel(1);
}
