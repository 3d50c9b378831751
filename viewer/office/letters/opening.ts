// Opens a letter in the editor, and asks who may sign it and which templates there are.
import { isolated } from '../../kit/texts.ts';
import type { WordHtml } from '../actions.ts';
import { addWarn } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { say } from '../base/message.ts';
import { toast } from '../base/page.ts';
import { recordsOf } from '../base/projects.ts';
import { sheetOpen } from '../base/sheet.ts';
import { errOf, t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { liveMode } from '../live/join.ts';
import { C, type LetterState, S } from '../state.ts';
import { loHtmlFix } from '../word/edit/converter-html.ts';
import { newWord, takeLook } from '../word/edit/opening.ts';
import { ltrSetTemplate } from './changes.ts';
import { ltrDetails, usualTemplate, WHOLE_DOCUMENT } from './details.ts';
import { directionOf, ltrDirAuto, markAuto, watchLetterless } from './directions.ts';
import { WHY_LTR_KEY } from './gate.ts';
import { freshLetter, idOf, LTR_PAGE1, ltrPlaceholder, ltrSame, textOf } from './letter.ts';
import { type FoundLetter, fetchLetter } from './lookup.ts';
import { LETTER_FONTS, ltrCss, ltrFontCss } from './paper.ts';
import { inOwnLanguage, lGet } from './server.ts';

/** So long after a letter without a body has opened, its details show. */
const DETAILS_MS = 400;

async function checkSigner(L: LetterState): Promise<void> {
  const answer = await lGet('sign-check', { letter_id: L.letter.letter_id, ref: L.letter.ref });
  L.signOk = answer.ok && !!answer.can_sign;
  if (!L.signOk) {
    const reason = answer.ok
      ? inOwnLanguage(answer.reason, answer.reason_ar)
      : errOf(answer, 'Orvel could not do it.');
    const signer = answer.ok && answer.code === 'not_signer' && textOf(answer.signer_name);
    L.signWhy = (reason || t('Orvel could not do it.')) + (signer ? ` (${isolated(signer)})` : '');
    if (L.sign)
      toast(
        t(
          'This letter was signed by its signer — only he can sign it, so saving it here removes the signature.',
        ),
        'warn',
      );
    L.sign = false;
  }
  paint();
}

async function loadTemplates(L: LetterState): Promise<void> {
  const answer = await lGet('templates', {});
  const listed = answer.ok ? recordsOf(answer.rows) : [];
  L.tplRows = listed.length > 0 ? listed.map((row) => ({ ...row, id: idOf(row.id) })) : [usualTemplate()];
  const usual = (answer.ok && idOf(answer.default_id)) || 1;
  // A letter that others share keeps its template, also one that this person is not offered.
  const stays = L.tplId > 0 && (S.coInit || L.tplRows.some(({ id }) => id === L.tplId));
  ltrSetTemplate(L, stays ? L.tplId : usual);
  paint();
}

function ltrAfterOpen(L: LetterState): void {
  if (!C.canLetters) {
    L.signWhy = WHY_LTR_KEY;
    L.sign = false;
    return;
  }
  L.signChecked = checkSigner(L);
  void loadTemplates(L);
}

function openDocument(doc: Partial<WordHtml>): Promise<void> {
  Object.assign(S, { css: '', lang: doc.dir === 'rtl' ? 'ar' : 'en' });
  takeLook(doc);
  addWarn(t(WHOLE_DOCUMENT));
  return newWord(loHtmlFix(textOf(doc.html)), { fonts: LETTER_FONTS, css: (paper) => ltrFontCss() + paper });
}

async function openBody(L: LetterState, given: string): Promise<void> {
  Object.assign(S, { page: LTR_PAGE1, css: '', dir: directionOf(L.lang), lang: L.lang });
  const body = given || ltrPlaceholder(L.lang);
  const options = { fonts: LETTER_FONTS, css: () => ltrCss(L), zones: false, onNewBlock: markAuto };
  await newWord(body, options, S.coInit ? liveMode(S.coInit) : 'edit');
  ltrDirAuto(S.ed!.getBody());
  watchLetterless(S.ed!);
  // Else the marks would count as the person's first change.
  S.ed!.undoManager.reset();
  ltrAfterOpen(L);
  if (L.isNew && ltrSame(body, ltrPlaceholder(L.lang)))
    setTimeout(() => sheetOpen() || ltrDetails(L), DETAILS_MS);
}

export function ltrOpen(found: FoundLetter): Promise<void> {
  const L = freshLetter(found);
  const { ref, file_name } = L.letter;
  Object.assign(S, {
    L,
    ext: 'doc',
    name: file_name || `${ref || 'letter'}.doc`,
    src: { kind: 'letter', ref, live: S.coInit ? true : undefined },
  });
  document.title = t('Letter %s', { s: ref });
  paint();
  return found.doc ? openDocument(found.doc) : openBody(L, textOf(found.body_html));
}

/** Opens the letter that the configuration names. Settles when it can be edited. */
export async function ltrStart(): Promise<void> {
  if (C.guest || !C.canLetters) throw err(t('This needs the security “Varo letters”.'), 'nokey');
  const { kind, letter, row, ...reserved } = C.letterInit ?? {};
  if (kind === 'new' && letter) return ltrOpen({ ...reserved, letter, mode: 'letter', isNew: true });
  say('Opening the letter…');
  return ltrOpen(await fetchLetter(idOf(C.letterId) || idOf(row?.letter_id), row ?? {}));
}
