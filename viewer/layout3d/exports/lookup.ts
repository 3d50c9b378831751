// Which export and which panels the page is about.
import { type Export3d, type Panel, S } from '../state.ts';

export const exportsList = (): Export3d[] => S.data?.exports ?? [];

export const findExport = (task: number): Export3d | null =>
  exportsList().find((one) => one.task_id === task) ?? null;

/** The chosen export, or what stands for it until one is chosen. */
export const curExport = (): Export3d | null =>
  findExport(S.task) ?? S.data?.latest ?? exportsList()[0] ?? null;

/** A panel of the chosen export. */
export const panelById = (exportId: number): Panel | null =>
  curExport()?.panels.find((panel) => panel.export_id === exportId) ?? null;

/** The panels that have a chip: customers see only what they can open. */
export const chipPanels = (of: Export3d | null): Panel[] =>
  (of?.panels ?? []).filter((panel) => S.staffUi || panel.state === 'ready');

/** The panels that can be opened. Staff may also try one that is still being prepared or that failed. */
export const viewable = (of: Export3d | null): Panel[] =>
  (of?.panels ?? []).filter((panel) => (S.staffUi ? panel.state !== 'nofiles' : panel.state === 'ready'));

/** The panel to open first: the one that another screen asked for, else the first that is ready. 0 = none. */
export function firstPick(of: Export3d | null): number {
  const panels = viewable(of);
  const asked = panels.find((panel) => panel.export_id === S.focus?.exportId);
  const first = asked ?? panels.find((panel) => panel.state === 'ready') ?? panels[0];
  return first?.export_id ?? 0;
}
