// The changes of a letter's details that reach further than one field.
import { unanswered } from '../../kit/failure.ts';
import type { Contact } from '../actions.ts';
import { setDirty } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { run } from '../base/run.ts';
import { t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { C, type LetterState, S } from '../state.ts';
import { applyPage } from '../word/edit/paper.ts';
import { directionOf, ltrDirAuto } from './directions.ts';
import { contactName, idOf, LTR_PAGE1, ltrPlaceholder, ltrSame, ltrSignDefault, textOf } from './letter.ts';
import { lGet } from './server.ts';

/** After every change of a detail. */
export function ltrChanged(): void {
  setDirty(true);
  paint();
}

/**
 * The signature title and the body follow only while they are what the old language started with, and not when another
 * person in a live letter changed the language: then they come from there.
 */
export function ltrSetLang(L: LetterState, lang: LetterState['lang'], own = true): void {
  const old = L.lang;
  if (lang === old) return;
  L.lang = lang;
  S.lang = lang;
  S.dir = directionOf(lang);
  if (own && !L.signTouched && L.f.sign_title === ltrSignDefault(L.letter, old, C.gmInitials))
    L.f.sign_title = ltrSignDefault(L.letter, lang, C.gmInitials);
  if (!S.ed) return;
  const body = S.ed.getBody();
  if (own && ltrSame(S.ed.getContent(), ltrPlaceholder(old))) {
    S.ed.setContent(ltrPlaceholder(lang), { no_selection: true });
    ltrDirAuto(body);
    S.ed.undoManager.reset();
    S.ed.nodeChanged();
  }
  Object.assign(body, { dir: S.dir, lang });
  applyPage();
}

export function ltrSetTemplate(L: LetterState, id: number): void {
  const page = L.tplRows?.find((row) => row.id === id)?.page;
  L.tplId = id;
  L.page = page?.w ? { ...LTR_PAGE1, ...page } : LTR_PAGE1;
  applyPage();
}

/** An older letter's address stands in its document; any other takes the contact's. */
export async function ltrApplyContact(L: LetterState, contact: Contact): Promise<void> {
  await run('Loading…', async () => {
    const cid = idOf(contact.cid);
    if (L.mode === 'letter') {
      const answer = await lGet('contact', { cid });
      if (unanswered(answer))
        throw err(t('The contact’s address did not come, so the recipient stays as it was.'));
      const block = (answer.ok && answer.contact) || {};
      L.f.to_name = textOf(block.name) || contactName(contact);
      L.f.to_lines = textOf(block.lines);
      L.f.fax = textOf(block.fax);
      L.f.tel = textOf(block.tel);
    }
    L.contact_id = cid;
    L.contactName = contactName(contact);
    ltrChanged();
  });
}
