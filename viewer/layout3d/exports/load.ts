import { showPanel } from '../loading/panel.ts';
import { call } from '../shell/app.ts';
import { paintHeader } from '../shell/header.ts';
import { progress, showError } from '../shell/message.ts';
import { errText, t } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { S } from '../state.ts';
import { paintPanels } from './chips.ts';
import { emptyState } from './empty.ts';
import { paintInfo } from './info.ts';
import { curExport, firstPick, viewable } from './lookup.ts';
import { awaitsNews, takeList } from './news.ts';
import { normList } from './normalise.ts';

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
export function schedulePoll(): void {
  clearTimeout(S.poll);
  if (!S.data || S.devGlb || !awaitsNews(S, curExport(), Date.now())) return;
  S.poll = window.setTimeout(() => {
    if (document.hidden) S.pollDue = true;
    else void loadList(true);
  }, POLL_MS);
}
