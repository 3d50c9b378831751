import { html, nothing } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import { icon, t } from '../shell/texts.ts';
import { S } from '../state.ts';

/** A task's number, read from left to right in any sentence. */
const number = (task: number) => `\u200e${task}`;

/** What the page tells right after it asked for a new 3D export. */
export function requestedText({ task_id, created }: NonNullable<typeof S.requested>): string {
  return created
    ? t('Requested — EPLAN will export the 3D (task #%s)', { s: number(task_id) })
    : t('A 3D is already requested for this project (task #%s).', { s: number(task_id) });
}

export const taskText = (task: number): string => t('Task #%s', { s: number(task) });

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

export const requestKey = (text: string) =>
  html`<button class="key main" data-act="request" ?disabled=${S.reqBusy}>${icon('send')}<span class="word">${
    S.reqBusy ? t('Requesting…') : text
  }</span></button>`;
