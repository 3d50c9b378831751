// Opens a letter in the editor.
import type { WordHtml } from '../actions.ts';
import { addWarn } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { say } from '../base/message.ts';
import { sheetOpen } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { liveMode } from '../live/join.ts';
import { C, type LetterState, S } from '../state.ts';
import { loHtmlFix } from '../word/edit/converter-html.ts';
import { newWord, takeLook } from '../word/edit/opening.ts';
import { askChoices } from './choices.ts';
import { ltrDetails, WHOLE_DOCUMENT } from './details.ts';
import { directionOf, ltrDirAuto, markAuto, watchLetterless } from './directions.ts';
import { freshLetter, idOf, LTR_PAGE1, ltrPlaceholder, ltrSame, textOf } from './letter.ts';
import { type FoundLetter, fetchLetter } from './lookup.ts';
import { LETTER_FONTS, ltrCss, ltrFontCss } from './paper.ts';

/** So long after a letter without a body has opened, its details show. */
const DETAILS_MS = 400;

/**
 * The language comes from the document's direction alone: 'rtl' gives 'ar', while 'ltr' or a
 * missing direction gives 'en'.
 */
function openDocument(doc: Partial<WordHtml>): Promise<void> {
  Object.assign(S, { css: '', lang: doc.dir === 'rtl' ? 'ar' : 'en' });
  takeLook(doc);
  addWarn(t(WHOLE_DOCUMENT));
  // Here the editor keeps the style that it passes in as paper and gets only the letter fonts in
  // front of it; openBody replaces that style with ltrCss.
  return newWord(loHtmlFix(textOf(doc.html)), { fonts: LETTER_FONTS, css: (paper) => ltrFontCss() + paper });
}

/**
 * An empty body is replaced by the placeholder of the letter's language, so the editor does not
 * start blank.
 */
async function openBody(L: LetterState, given: string): Promise<void> {
  Object.assign(S, { page: LTR_PAGE1, css: '', dir: directionOf(L.lang), lang: L.lang });
  const body = given || ltrPlaceholder(L.lang);
  const options = { fonts: LETTER_FONTS, css: () => ltrCss(L), zones: false, onNewBlock: markAuto };
  // The steps below use S.ed, so they have to wait until newWord has settled.
  await newWord(body, options, S.coInit ? liveMode(S.coInit) : 'edit');
  ltrDirAuto(S.ed!.getBody());
  watchLetterless(S.ed!);
  // Else the marks would count as the person's first change.
  S.ed!.undoManager.reset();
  // Not awaited: the letter can be edited while the choices are still being asked for, and a save
  // waits for the signature's check itself.
  askChoices(L);
  // Holds for a new letter that came without a body, or with one equal to the placeholder. A sheet
  // that is open when the time is up keeps the details away.
  if (L.isNew && ltrSame(body, ltrPlaceholder(L.lang)))
    setTimeout(() => sheetOpen() || ltrDetails(L), DETAILS_MS);
}

export function ltrOpen(found: FoundLetter): Promise<void> {
  const L = freshLetter(found);
  const { ref, file_name } = L.letter;
  // The shared state is filled before paint and before either way of opening, as both read it.
  // Without a file name, the ref 'VG/7' gives the name 'VG/7.doc'.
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
  // What is left after kind, letter and row are taken out goes into the new letter's state as it
  // is. Without a configuration all three are undefined, and the fetch below is tried.
  const { kind, letter, row, ...reserved } = C.letterInit ?? {};
  if (kind === 'new' && letter) return ltrOpen({ ...reserved, letter, mode: 'letter', isNew: true });
  say('Opening the letter…');
  // The configured id goes first; the row's id counts only when idOf finds none there.
  return ltrOpen(await fetchLetter(idOf(C.letterId) || idOf(row?.letter_id), row ?? {}));
}
