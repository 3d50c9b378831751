// How a request for a 3D export stands, and the empty page that tells it when there is no export yet.
import { html, nothing } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import { fmtDate } from '../base/dates.ts';
import { msgShow } from '../base/overlays.ts';
import { icon, t } from '../base/texts.ts';
import { S } from '../state.ts';

/** A task's number, read from left to right in any sentence. */
const number = (task: number) => `\u200e${task}`;

/** What the page tells right after it asked for a new 3D export. */
export function requestedText({ task_id, created }: NonNullable<typeof S.requested>): string {
  return created
    ? t('Requested — EPLAN will export the 3D (task #%s)', { s: number(task_id) })
    : t('A 3D is already requested for this project (task #%s).', { s: number(task_id) });
}

const taskText = (task: number): string => t('Task #%s', { s: number(task) });

/** Why the last request for a 3D came to nothing, while no other one is open. */
export function failedLine() {
  const failed = S.data?.open ? null : S.data?.last_failed;
  return failed
    ? html`<p class="alert stop">${t('The last request failed: %s', { s: isolated(failed.error) })}</p>`
    : nothing;
}

/** Something is on its way; `facts` follow its words where they are known. */
export const waitingLine = (text: string, ...facts: string[]) =>
  html`<p class="alert wait">${icon('clock')}<span>${[text, ...facts.filter(Boolean).map(isolated)].join(' · ')}</span></p>`;

export const requestButton = (text: string) =>
  html`<button class="key main" data-act="request" ?disabled=${S.reqBusy}>${icon('send')}<span class="word">${
    S.reqBusy ? t('Requesting…') : text
  }</span></button>`;

/** Where the wanted export stands; staff only. */
function requestState() {
  const own = S.requested;
  const open = S.data?.open;
  const facts = open ? [open.by, fmtDate(open.created_at)].filter(Boolean) : [];
  return html`${own ? html`<p class="alert go">${requestedText(own)}</p>` : nothing}
    ${
      open
        ? html`${waitingLine(t('Requested from EPLAN — waiting for the robot'), open.status_word)}
          ${facts.length > 0 ? html`<small>${[taskText(open.task_id), ...facts.map(isolated)].join(' · ')}</small>` : nothing}`
        : nothing
    }
    ${
      own || open
        ? nothing
        : html`${failedLine()}<p>${t('EPLAN exports the 3D of the latest drawing to the project folder; it then opens here.')}</p>
          ${S.canRequest ? requestButton(t('Request 3D from EPLAN')) : nothing}`
    }`;
}

/** Tells that there is no 3D to show, and for staff what is being done about it. */
export function emptyState(): void {
  msgShow(
    'empty',
    html`<div class="state">${icon('cube', 'big')}<b>${t('No 3D layout for this project yet')}</b>
      ${S.staffUi ? requestState() : html`<p>${t('Varo has not shared a 3D view of this project yet.')}</p>`}
      <button class="key" data-act="relist">${icon('refresh')}<span class="word">${t('Check again')}</span></button>
    </div>`,
  );
}
