// The customer's approval.

import { html, nothing } from '../../kit/markup.ts';
import { call } from '../base/app.ts';
import { titleOf } from '../base/config.ts';
import { sheet } from '../base/sheet.ts';
import { changeErrText, t } from '../base/texts.ts';
import { cfg, S } from '../state.ts';
import { begin, buttons, decided, end, onProgress, sent, summary } from './decision-sheet.ts';

/** An approval carries no marks, and afterwards nothing is left of them. */
const marksAreLost = () =>
  html`${summary()}<p class="alert wait">${t('Approving clears your marks and does not send them. Share the PDF first if somebody needs them.')}</p>`;

/** The customer approves the submittal. */
export function openApprove(): void {
  if (S.busy || !cfg.can.approve) return;
  sheet.open({
    kind: 'approve',
    view: () => ({
      title: t('Approve this submittal?'),
      sub: titleOf(cfg),
      body: S.marks.length ? marksAreLost() : nothing,
      foot: buttons({ label: 'Approve', icon: 'check', look: 'go', run: doApprove }),
    }),
  });
}

async function doApprove(): Promise<void> {
  if (S.busy) return;
  begin(t('Approving…'));
  const answer = await call('approve', { reason: '' }, null, onProgress);
  if (!answer.ok) return end(changeErrText(answer, 'Could not record your decision.'));
  decided('Approved');
  sent();
}
