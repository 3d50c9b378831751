// The customer's approval.

import { nothing } from '../../kit/markup.ts';
import { call } from '../base/app.ts';
import { titleOf } from '../base/config.ts';
import { sheet } from '../base/sheet.ts';
import { errText, t } from '../base/texts.ts';
import { cfg, S } from '../state.ts';
import { begin, buttons, decided, end, onProgress, sent } from './decision-sheet.ts';

/** The customer approves the submittal. */
export function openApprove(): void {
  if (S.busy || !cfg.can.approve) return;
  sheet.open({
    kind: 'approve',
    view: () => ({
      title: t('Approve this submittal?'),
      sub: titleOf(cfg),
      body: nothing,
      foot: buttons({ label: 'Approve', icon: 'check', look: 'go', run: doApprove }),
    }),
  });
}

async function doApprove(): Promise<void> {
  if (S.busy) return;
  begin(t('Approving…'));
  const answer = await call('approve', { reason: '' }, null, onProgress);
  if (!answer.ok) return end(errText(answer, 'Could not record your decision.'));
  decided('Approved');
  sent();
}
