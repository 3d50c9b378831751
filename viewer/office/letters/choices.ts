// What the server lets this person choose for a letter: to sign it, and its template. A question that nobody answered
// changes neither, and is asked again when it matters.
import { unanswered } from '../../kit/failure.ts';
import { isolated } from '../../kit/texts.ts';
import type { LetterTemplate } from '../actions.ts';
import { err } from '../base/errors.ts';
import { toast } from '../base/page.ts';
import { recordsOf } from '../base/projects.ts';
import { errOf, t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { C, type LetterState, S } from '../state.ts';
import { ltrSetTemplate } from './changes.ts';
import { WHY_LTR_KEY } from './gate.ts';
import { idOf, textOf } from './letter.ts';
import { inOwnLanguage, lGet } from './server.ts';

/** Stands in for the server's list. */
export const usualTemplate = (): LetterTemplate => ({ id: 1, name: t('Varo letterhead'), is_default: true });

export const SIGNATURE_GOES =
  'This letter was signed by its signer — only he can sign it, so saving it here removes the signature.';

async function checkSigner(L: LetterState): Promise<void> {
  const answer = await lGet('sign-check', { letter_id: L.letter.letter_id, ref: L.letter.ref });
  L.signOk = answer.ok && !!answer.can_sign;
  if (unanswered(answer)) {
    L.signChecked = null;
    L.signWhy = t('It could not be checked whether you may sign this letter.');
  } else if (!L.signOk) {
    const reason = answer.ok
      ? inOwnLanguage(answer.reason, answer.reason_ar)
      : errOf(answer, 'Orvel could not do it.');
    const signer = answer.ok && answer.code === 'not_signer' && textOf(answer.signer_name);
    L.signWhy = (reason || t('Orvel could not do it.')) + (signer ? ` (${isolated(signer)})` : '');
    if (L.sign) {
      toast(t(SIGNATURE_GOES), 'warn');
      L.signWarned = true;
    }
    L.sign = false;
  }
  paint();
}

async function loadTemplates(L: LetterState): Promise<void> {
  const answer = await lGet('templates', {});
  if (unanswered(answer)) {
    L.tplAsked = null;
    return;
  }
  const listed = answer.ok ? recordsOf(answer.rows) : [];
  L.tplRows = listed.length > 0 ? listed.map((row) => ({ ...row, id: idOf(row.id) })) : [usualTemplate()];
  const usual = (answer.ok && idOf(answer.default_id)) || 1;
  // A letter that others share keeps its template, also one that this person is not offered.
  const stays = L.tplId > 0 && (S.coInit || L.tplRows.some(({ id }) => id === L.tplId));
  ltrSetTemplate(L, stays ? L.tplId : usual);
  paint();
}

const askSigner = (L: LetterState): Promise<void> => (L.signChecked ??= checkSigner(L));

/** Asks what was not answered yet. An older letter has neither choice. */
export function askChoices(L: LetterState): void {
  if (L.mode === 'document') return;
  if (!C.canLetters) {
    L.signWhy = WHY_LTR_KEY;
    L.sign = false;
    return;
  }
  void askSigner(L);
  L.tplAsked ??= loadTemplates(L);
}

/**
 * A signed letter goes out only when it is known whether this person may sign it. A refusal that could not come earlier
 * stops it once: else the signature would be gone before anybody had read so.
 */
export async function settleSign(L: LetterState): Promise<void> {
  if (L.sign) await L.signChecked;
  if (!L.sign || L.signOk) return;
  await askSigner(L);
  if (L.signOk) return;
  const unknown = 'It could not be checked whether you may sign this letter. Try again, or take Sign off.';
  throw err(t(L.sign ? unknown : SIGNATURE_GOES));
}
