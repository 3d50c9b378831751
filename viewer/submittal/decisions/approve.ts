import { nothing } from '../../kit/markup.ts';
import { titleOf } from '../shell/config.ts';
import { sheet } from '../shell/sheet.ts';
import { errText, t } from '../shell/texts.ts';
import { cfg, S } from '../state.ts';
import { keys } from './parts.ts';
import { begin, call, decided, end, onProgress, sent } from './work.ts';

/** The customer approves the submittal. */
export function openApprove(): void {
  if (S.busy || !cfg.can.approve) return;
  sheet.open({
    kind: 'approve',
    view: () => ({
      title: t('Approve this submittal?'),
      sub: titleOf(cfg),
      body: nothing,
      foot: keys({ label: 'Approve', icon: 'check', look: 'go', run: doApprove }),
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
