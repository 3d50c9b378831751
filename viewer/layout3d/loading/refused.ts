import type { BridgeResult } from '../../bridge/contract.ts';
import type { Layout3dActions } from '../actions.ts';
import { emit } from '../events.ts';
import { showError } from '../shell/message.ts';
import { errText, t, texts } from '../shell/texts.ts';
import { S } from '../state.ts';

const SLOW = ['converting', 'timeout'];
const GONE = ['not_in_project', 'no_3d'];

/** Tells why the app gave no model; where the panel is gone, the list is read again. */
export function glbError(
  answer: BridgeResult<Layout3dActions['l3d_glb']['answer']>,
  retry: () => void,
): void {
  const { code = '', error_ar } = answer.ok ? {} : answer;
  const ownWords = SLOW.includes(code) && !(texts.language === 'ar' && error_ar);
  const text = ownWords
    ? t('The 3D is taking too long to prepare — try again later.')
    : errText(answer, 'The 3D of this panel could not be opened.');
  showError(text, retry, S.staffUi ? answer.detail : '');
  if (GONE.includes(code)) emit('panelGone');
}
