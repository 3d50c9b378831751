/*
 * Shows the message for a project without a 3D layout. Staff get the state of the request in it,
 * others a plain sentence, and both a button that reads the list again. The content is built from
 * the state once per call, so a changed request shows only after `emptyState` runs again.
 */
import { html, nothing } from '../../kit/markup.ts';
import { msgShow } from '../shell/message.ts';
import { icon, t } from '../shell/texts.ts';
import { S } from '../state.ts';
import { fmtDate } from './dates.ts';
import { failedLine, requestedText, requestKey, taskText, waitingLine } from './request-words.ts';

/** Where the wanted export stands; staff only. */
function request() {
  const own = S.requested;
  const open = S.data?.open;
  // Empty facts drop out, and the task is named only beside at least one that is left.
  const facts = open ? [open.by, fmtDate(open.created_at)].filter(Boolean) : [];
  // The own request and the open one can show together; the last failure and the request key
  // appear only when there is neither.
  return html`${own ? html`<p class="alert go">${requestedText(own)}</p>` : nothing}
    ${
      open
        ? html`${waitingLine(t('Requested from EPLAN — waiting for the robot'), open.status_word)}
          ${facts.length > 0 ? html`<small>${[taskText(open.task_id), ...facts].join(' · ')}</small>` : nothing}`
        : nothing
    }
    ${
      own || open
        ? nothing
        : html`${failedLine()}<p>${t('EPLAN exports the 3D of the latest drawing to the project folder; it then opens here.')}</p>
          ${S.canRequest ? requestKey(t('Request 3D from EPLAN')) : nothing}`
    }`;
}

/** Tells that there is no 3D to show, and for staff what is being done about it. */
export function emptyState(): void {
  msgShow(
    'empty',
    html`<div class="state">${icon('cube', 'big')}<b>${t('No 3D layout for this project yet')}</b>
      ${S.staffUi ? request() : html`<p>${t('Varo has not shared a 3D view of this project yet.')}</p>`}
      <button class="key" data-act="relist">${icon('refresh')}<span class="word">${t('Check again')}</span></button>
    </div>`,
  );
}
