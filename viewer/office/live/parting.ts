// The two ways out of a live document: its owner ends the sharing for everyone, a member leaves it.
import { confirmBox } from '../base/ask.ts';
import { bridgeDirty } from '../base/document.ts';
import { toast } from '../base/page.ts';
import { run } from '../base/run.ts';
import { documentName, t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { S } from '../state.ts';
import { lock } from './notices.ts';
import { cdChange } from './requests.ts';

interface Shared {
  id: number;
  name: string;
}

/** The outcome can be read for so long before the screen closes. */
const CLOSE_MS = 1200;

export async function endSharing({ id, name }: Shared): Promise<void> {
  const question = t(
    'End the sharing of “%f”? Nobody can change it live any more; the history and versions stay.',
    { f: documentName(name) },
  );
  if (!(await confirmBox(t('End sharing'), question, 'End sharing', true))) return;
  if (!(await run('Saving…', () => cdChange('end', { id })))) return;
  toast(t('The sharing has ended.'), 'ok');
  if (!S.co) return;
  S.co.ended = true;
  lock(S.co, true);
  paint();
}

export async function leave({ id, name }: Shared): Promise<void> {
  const question = t('Leave “%f”? You will no longer see it.', { f: documentName(name) });
  if (!(await confirmBox(t('Leave'), question, 'Leave', true))) return;
  if (!(await run('Saving…', () => cdChange('leave', { id })))) return;
  toast(t('You left the document.'), 'ok');
  if (S.co) {
    S.co.S.stop();
    S.co.gone = true;
    lock(S.co, true);
  }
  bridgeDirty();
  paint();
  setTimeout(() => window.VaroBridge.close(), CLOSE_MS);
}
