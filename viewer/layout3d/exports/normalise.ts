// The server's list made whole: every text a text, every number a number, nothing that cannot be opened.
import { isRecord, numberOf, recordsOf, textOf } from '../../kit/json-values.ts';
import type { ListedExport, ListedPanel } from '../actions.ts';
import type { Export3d, ExportList, Panel } from '../state.ts';

const whole = (value: unknown): number => Math.trunc(numberOf(value));

/** The list says for a while that a panel is being prepared whose model this page has already opened. */
export type Opened = Readonly<Record<number, 1>>;

/** The state kept for a listed panel. */
function l3dState(panel: Partial<ListedPanel>, opened: Opened): string {
  const state = textOf(panel.state) || 'ready';
  const beingPrepared = state === 'pending' || state === 'working';
  return beingPrepared && opened[whole(panel.export_id)] ? 'ready' : state;
}

function normPanel(panel: Partial<ListedPanel>, opened: Opened): Panel {
  return {
    export_id: whole(panel.export_id),
    panel: textOf(panel.panel),
    layout_space: textOf(panel.layout_space),
    orvel_id: whole(panel.orvel_id),
    state: l3dState(panel, opened),
    nodes: numberOf(panel.nodes),
    size: numberOf(panel.size),
    gz_size: numberOf(panel.gz_size),
    sha: textOf(panel.sha),
    converted_at: textOf(panel.converted_at),
    error: textOf(panel.error),
  };
}

export function normExport(given: Partial<ListedExport>, opened: Opened): Export3d {
  return {
    task_id: whole(given.task_id),
    at: textOf(given.at),
    revision: textOf(given.revision),
    saved_utc: textOf(given.saved_utc),
    by: textOf(given.by),
    panels: recordsOf(given.panels)
      .map((panel) => normPanel(panel, opened))
      .filter((panel) => panel.export_id > 0),
  };
}

/** The answer of `l3d_list` as the page keeps it; the latest export is always among the exports. */
export function normList(answer: object, opened: Opened): ExportList {
  const { exports: listed, latest, open, last_failed: failed } = answer as Record<string, unknown>;
  const exports = recordsOf(listed).map((given) => normExport(given, opened));
  const newest = isRecord(latest) ? normExport(latest, opened) : null;
  const known = newest && exports.find((other) => other.task_id === newest.task_id);
  if (newest && !known) exports.unshift(newest);
  return {
    exports,
    latest: known ?? newest,
    open: isRecord(open)
      ? {
          task_id: whole(open.task_id),
          status: textOf(open.status),
          status_word: textOf(open.status_word),
          created_at: textOf(open.created_at),
          by: textOf(open.by),
        }
      : null,
    last_failed: isRecord(failed)
      ? { task_id: whole(failed.task_id), error: textOf(failed.error), at: textOf(failed.at) }
      : null,
  };
}
