// Reads the list of exports, opens what the user chooses from it, and requests a new export.

import { noVerdict } from '../../kit/failure.ts';
import { call } from '../base/app.ts';
import { progress, showError } from '../base/overlays.ts';
import { changeErrText, errText, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { paintHeader, paintPanels } from '../exports/header.ts';
import { closeInfo, paintInfo } from '../exports/info-sheet.ts';
import { awaitsUpdate, takeList } from '../exports/list-update.ts';
import { curExport, findExport, firstPick, panelById, viewable } from '../exports/lookup.ts';
import { normList } from '../exports/normalise.ts';
import { emptyState, requestedText } from '../exports/request-status.ts';
import { S } from '../state.ts';
import { build, showFirst, showPanel } from './panel.ts';
import { freshCanvas } from './view.ts';

/** From one look at the list to the next, while something is awaited. */
const POLL_MS = 15_000;

/**
 * Reads the project's exports and opens what there is to open. Quietly: a model on the stage stays, and a failure
 * shows nothing.
 */
export async function loadList(quiet: boolean): Promise<void> {
  clearTimeout(S.poll);
  if (!quiet) progress(t('Loading the 3D layout…'));
  const seq = S.loadSeq;
  const answer = await call('l3d_list', {});
  // An export that was chosen meanwhile has taken the stage over.
  const ownsStage = !quiet && seq === S.loadSeq;
  if (answer.ok) {
    const { arrived, focusMissing } = takeList(S, normList(answer, S.opened), viewable);
    if (arrived) toast(t('3D layout ready'), 'ok');
    if (focusMissing) toast(t('The 3D of this panel is not available.'), 'err');
    paintPanels();
    paintHeader();
    paintInfo();
    openWhatIsThere(!ownsStage && !arrived);
  } else if (ownsStage) {
    showError(errText(answer, 'The 3D layout could not be loaded.'), () => void loadList(false));
  }
  schedulePoll();
}

function openWhatIsThere(quiet: boolean): void {
  const chosen = curExport();
  const panels = viewable(chosen);
  if (panels.length === 0) {
    if (!S.cur) emptyState();
  } else if (!panels.some((panel) => panel.export_id === S.panelId)) {
    if (!quiet || !S.cur) showPanel(firstPick(chosen));
  } else if (!quiet && !S.cur && S.msgKind === 'progress') showPanel(S.panelId);
}

/** Looks at the list again in a while, when something is awaited. A hidden page waits until it is shown. */
function schedulePoll(): void {
  clearTimeout(S.poll);
  if (!S.data || S.devGlb || !awaitsUpdate(S, curExport(), Date.now())) return;
  S.poll = window.setTimeout(() => {
    if (document.hidden) S.pollDue = true;
    else void loadList(true);
  }, POLL_MS);
}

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

function paintWhereAsked(): void {
  if (S.msgKind === 'empty') emptyState();
  paintInfo();
}

/** Asks for a new 3D export of the project; one request at a time. */
export async function doRequest(): Promise<void> {
  if (S.reqBusy || !S.canRequest) return;
  S.reqBusy = true;
  paintWhereAsked();
  const answer = await call('l3d_request', { note: '' });
  S.reqBusy = false;
  if (answer.ok) {
    const task = Math.trunc(Number(answer.task_id)) || 0;
    S.requested = { task_id: task, created: answer.created !== false };
    toast(requestedText(S.requested), 'ok');
  } else toast(changeErrText(answer, 'The 3D could not be requested.'), 'err');
  paintWhereAsked();
  // The list also tells of a request whose answer got lost.
  if (answer.ok || noVerdict(answer)) void loadList(true);
}

/** Makes the view anew after its graphics context was lost, from the model's bytes where they are still at hand. */
export async function relaunch(): Promise<void> {
  const { cur, panelId } = S;
  const panel = panelById(panelId);
  S.view?.dispose();
  S.view = null;
  S.cur = null;
  freshCanvas();
  if (cur && panel && cur.exportId === panelId) await build(++S.loadSeq, cur.ab, panel, cur.sha);
  else if (panel) await showPanel(panelId);
  else await loadList(false);
}
