// Why a letter's action cannot be used now.
import { busyWhy, liveWhy, mayEdit, waitWhy } from '../base/reasons.ts';
import { isAhead } from '../saving/live.ts';
import { C, type LetterState, S } from '../state.ts';

export type LetterAction =
  'save' | 'preview' | 'pdf' | 'email' | 'wa' | 'details' | 'sign' | 'share' | 'release';

export const WHY_LTR_KEY =
  'This needs the security “Varo letters” — someone who has it saves, prints and sends the letter.';
export const WHY_LTR_GONE = 'The letter number was released — this letter is gone.';
const WHY_LTR_SAVEKEY = 'Saving a letter needs the security “Varo letters” — someone who has it saves it.';
const WHY_LTR_FIRST = 'Save the letter first.';
const WHY_LTR_PERHAPS =
  'This letter may have been saved — look for it in the letters list before you release its number.';
const WHY_LTR_SAVED = 'This letter is saved — its number stays with it and cannot be released.';

/** These act on the file that the server has. */
const OF_SAVED_FILE: LetterAction[] = ['pdf', 'email', 'wa'];

function shareOff({ mode }: LetterState): string {
  if (!mayEdit()) return 'Sharing live needs the security “Documents (Word / Excel)”.';
  return mode === 'letter' ? '' : 'Only letters made with the website’s template can be shared live.';
}

/** Whether the letter's file lacks something: a change, also of a colleague, or the signature that a colleague's save took off. */
export function ltrUnsaved({ sign, signOk }: LetterState): boolean {
  const { co } = S;
  return S.dirty || (co !== null && (isAhead(co) || (sign && signOk && co.savedByOther)));
}

/** The first reason that applies, or '' when there is none. */
export function ltrOff(action: LetterAction): string {
  const { L } = S;
  if (!L) return '';
  if (!S.ready || action === 'details') return waitWhy();
  if (S.busy) return busyWhy();
  // Where nobody could tell whether this person may sign, the letter's signature can still be taken off.
  if (action === 'sign') return L.signOk || (L.sign && L.signWhy) ? '' : L.signWhy || 'Checking…';
  if (L.cancelled) return WHY_LTR_GONE;
  if (action === 'share') return shareOff(L);
  if (action === 'save' && liveWhy()) return liveWhy();
  if (!C.canLetters) return action === 'save' ? WHY_LTR_SAVEKEY : WHY_LTR_KEY;
  if (OF_SAVED_FILE.includes(action) && (!L.saved || ltrUnsaved(L))) return WHY_LTR_FIRST;
  if (action === 'email' && !C.canMail)
    return 'E-mailing a letter needs the security “Send e-mails from the viewer”.';
  if (action === 'wa' && !C.canWa) return 'Sending by WhatsApp needs the security “Send WhatsApp”.';
  if (action !== 'release') return '';
  if (L.saved) return WHY_LTR_SAVED;
  return L.doubt === 'saved' ? WHY_LTR_PERHAPS : '';
}
