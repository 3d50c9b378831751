// Finds the letter that the app names: in the configuration itself, or in the server's register.
import type { Contact, LetterIdentity, LetterProject, LetterRow, WordHtml } from '../actions.ts';
import { err } from '../base/errors.ts';
import { errOf, t, texts } from '../base/texts.ts';
import { idOf, type KnownLetter, ltrDateText, textOf } from './letter.ts';
import { lGet } from './server.ts';
import { storedOf } from './stored.ts';

/** A letter with its body, or with the whole document of an older one. */
export interface FoundLetter extends KnownLetter {
  body_html?: string;
  doc?: Partial<WordHtml>;
}

type Row = Partial<LetterRow>;

const NOT_OPENED = 'Could not open this file.';

const projectOf = (row: Row): LetterProject | undefined =>
  idOf(row.project_id)
    ? { id: idOf(row.project_id), project_no: row.project_no, name: row.project_name }
    : undefined;

const contactOf = (row: Row): Contact | undefined =>
  idOf(row.contact_id) ? { cid: idOf(row.contact_id), name: row.to_name } : undefined;

const identityOf = (letter_id: number, row: Row, otherSigner = ''): LetterIdentity => ({
  letter_id,
  ref: textOf(row.ref),
  file_name: textOf(row.file_name),
  date_text: ltrDateText(row.date),
  signer_name: textOf(row.signer_name || otherSigner),
  initials: textOf(row.signer),
});

const fieldsOf = ({ subject, sub_subject, attn, your_ref, contact_id, project_id }: Row) => ({
  subject,
  sub_subject,
  attn,
  your_ref,
  contact_id,
  project_id,
});

/** A letter that was reserved elsewhere and never saved: its row is all there is. */
const fromRow = (id: number, row: Row): FoundLetter => ({
  letter: identityOf(id, row, row.signer),
  mode: 'letter',
  isNew: true,
  fields: { ...fieldsOf(row), to_name: row.to_name, lang: texts.language },
  project: projectOf(row),
  contact: contactOf(row),
  stored: '',
});

/** `row` is what the app's list showed of the letter; what the server says now comes first. */
export async function fetchLetter(letter_id: number, row: Row): Promise<FoundLetter> {
  if (letter_id <= 0) throw err(t(NOT_OPENED));
  const answer = await lGet('get', { letter_id });
  if (!answer.ok && answer.code === 'no_file') return fromRow(letter_id, row);
  if (!answer.ok) throw err(errOf(answer, NOT_OPENED));
  const { letter, site, fields, body_html } = answer;
  const merged: Row = {
    ...row,
    ...Object.fromEntries(Object.entries(letter ?? {}).filter(([, value]) => value)),
  };
  const known = {
    letter: identityOf(letter_id, merged, site?.signer_name),
    project: projectOf(row) ?? projectOf(merged),
    contact: contactOf(row) ?? contactOf(merged),
  };
  if (answer.edit_mode === 'letter' && fields)
    return {
      ...known,
      mode: 'letter',
      isNew: !!letter?.no_file,
      fields,
      body_html,
      stored: storedOf(answer),
    };
  const doc = await lGet('html', { letter_id });
  if (!doc.ok) throw err(errOf(doc, NOT_OPENED));
  const lang = site?.lang || (doc.dir === 'rtl' ? 'ar' : 'en');
  return { ...known, mode: 'document', isNew: false, fields: { ...fieldsOf(merged), lang }, doc };
}
