// The server's list made whole: every text a text, every number a number, nothing that cannot be opened.
import type { ListedExport, ListedPanel } from '../actions.ts';
import type { Export3d, ExportList, Panel } from '../state.ts';

const text = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

const count = (value: unknown): number => {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
};

const whole = (value: unknown): number => Math.trunc(count(value));

const record = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The list says for a while that a panel is being prepared whose model this page has already opened. */
export type Opened = Readonly<Record<number, 1>>;

/** The state kept for a listed panel. */
function l3dState(panel: Partial<ListedPanel>, opened: Opened): string {
  const state = text(panel.state) || 'ready';
  const beingPrepared = state === 'pending' || state === 'working';
  return beingPrepared && opened[whole(panel.export_id)] ? 'ready' : state;
}

function normPanel(panel: Partial<ListedPanel>, opened: Opened): Panel {
  return {
    export_id: whole(panel.export_id),
    panel: text(panel.panel),
    layout_space: text(panel.layout_space),
    orvel_id: whole(panel.orvel_id),
    state: l3dState(panel, opened),
    nodes: count(panel.nodes),
    size: count(panel.size),
    gz_size: count(panel.gz_size),
    sha: text(panel.sha),
    converted_at: text(panel.converted_at),
    error: text(panel.error),
  };
}

export function normExport(given: Partial<ListedExport>, opened: Opened): Export3d {
  const panels: unknown[] = Array.isArray(given.panels) ? given.panels : [];
  return {
    task_id: whole(given.task_id),
    at: text(given.at),
    revision: text(given.revision),
    saved_utc: text(given.saved_utc),
    by: text(given.by),
    panels: panels
      .filter(record)
      .map((panel) => normPanel(panel, opened))
      .filter((panel) => panel.export_id > 0),
  };
}

/** The answer of `l3d_list` as the page keeps it; the latest export is always among the exports. */
export function normList(answer: object, opened: Opened): ExportList {
  const { exports: listed, latest, open, last_failed: failed } = answer as Record<string, unknown>;
  const exports = (Array.isArray(listed) ? listed : [])
    .filter(record)
    .map((given) => normExport(given, opened));
  const newest = record(latest) ? normExport(latest, opened) : null;
  const known = newest && exports.find((other) => other.task_id === newest.task_id);
  if (newest && !known) exports.unshift(newest);
  return {
    exports,
    latest: known ?? newest,
    open: record(open)
      ? {
          task_id: whole(open.task_id),
          status: text(open.status),
          status_word: text(open.status_word),
          created_at: text(open.created_at),
          by: text(open.by),
        }
      : null,
    last_failed: record(failed)
      ? { task_id: whole(failed.task_id), error: text(failed.error), at: text(failed.at) }
      : null,
  };
}
