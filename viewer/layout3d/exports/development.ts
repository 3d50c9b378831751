import { showPanel } from '../loading/panel.ts';
import { paintHeader } from '../shell/header.ts';
import { S } from '../state.ts';
import { paintPanels } from './chips.ts';
import { paintInfo } from './info.ts';
import { normList } from './normalise.ts';

/** The panel's name: the file of the address without its ending. */
export function nameOf(address: string): string {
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
