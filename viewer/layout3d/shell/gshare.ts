import { S } from '../state.ts';
import { call } from './app.ts';
import { errText, t } from './texts.ts';
import { toast } from './toast.ts';

/** A customer shares a view-only link of this panel's 3D with a customer of theirs; the app asks with whom. */
export async function gshare(): Promise<void> {
  if (!S.cur || !S.panelId) {
    toast(t('Choose a panel first'), 'err');
    return;
  }
  const answer = await call('l3d_gshare', { export_id: S.panelId, task_id: S.task });
  if (!answer.ok) toast(errText(answer, 'Something went wrong. Please try again.'), 'err');
}
