// The letters register of a room: its numbers, and what it keeps of each letter.
import type { LetterDetails, LetterRow, WordHtml } from '../../../../viewer/office/actions.ts';
import { freshLetter, ltrSignDefault } from '../../../../viewer/office/letters/letter.ts';
import { BODIES, CONTACTS, type ContactCard } from '../../../sample/office/letters.ts';
import { SAMPLE_PROJECT } from '../../../sample/office/paths.ts';
import { roles } from '../../people.ts';
import { inSample } from '../../project.ts';
import type { Room } from '../../types.ts';
import { projectsOf } from '../store.ts';
import { identityOf, initialsOf, type Letter, laidOut, refOf } from './letterhead.ts';

/**
 * Keeps one array of letters for a room, begun with four samples and lengthened by `reserve`.
 * Samples and new letters both start in blankLetter, which takes the default fields from the
 * viewer's freshLetter. letterOf hands out the stored object itself, so a caller that changes its
 * state changes the register. Nothing here takes a letter out of the array, and the ids depend on
 * that.
 */
export const MANAGER_INITIALS = initialsOf(roles.manager.name);

/** The ids of the letters that every register starts with. */
export const SAMPLE_LETTERS = { old: 1, saved: 2, 'saved-ar': 3, reserved: 4 };

/**
 * The samples take 409 to 412, so the first `reserve` in an untouched register gives 413.
 */
const FIRST_NUMBER = 409;

export const contactsOf = (room: Room): ContactCard[] => inSample(room, CONTACTS);

function blankLetter(id: number, number: number, signer: string, date: string, lang: string): Letter {
  // These four values are all that identityOf needs, so the ref and file name exist before the
  // rest of the letter does.
  const head = { id, number, signer, date };
  const { f, ...blank } = freshLetter({
    letter: identityOf(head),
    mode: 'letter',
    isNew: true,
    fields: { lang },
  });
  const sign_title = ltrSignDefault(blank.letter, blank.lang, MANAGER_INITIALS);
  // The values after `...f` replace those of freshLetter. With `sign` at 0, laidOut draws no
  // signature.
  const details: LetterDetails = {
    ...f,
    sign_title,
    lang,
    contact_id: 0,
    project_id: 0,
    template_id: 0,
    sign: 0,
  };
  return { ...head, state: 'reserved', details, body: '' };
}

function firstLetters(room: Room): Letter[] {
  const contacts = contactsOf(room);
  function sample(id: number, lang: 'en' | 'ar', contact: ContactCard, more: Partial<LetterDetails>): Letter {
    // Id 2 gets number 409 + 2 - 1 = 410 and the date 2026-11-02. The written "0" before the id
    // allows only ids of one digit.
    const letter = blankLetter(id, FIRST_NUMBER + id - 1, roles.manager.name, `2026-11-0${id}`, lang);
    const { cid, name, name_ar, lines, fax, tel } = contact;
    const to = { contact_id: cid, to_name: name || name_ar, to_lines: lines, fax, tel };
    // Later sources win: the contact's fields first, then the template, then the sample's own
    // details.
    Object.assign(letter.details, to, { template_id: 1 }, inSample(room, more));
    return { ...letter, state: 'saved', body: BODIES[lang] };
  }
  const old = sample(1, 'en', contacts[2], { subject: 'Routine tests of the main board' });
  // Laid out once and kept as the letter's `doc`. Template 2 goes only into this copy; the letter
  // in the register keeps template_id 1.
  const doc: WordHtml = laidOut({ ...old, details: { ...old.details, template_id: 2 } });
  // Shared by letters 2 and 3. Letter 3 spreads it before its own `attn` and `project_id`, so that
  // those two win.
  const delivery = {
    project_id: SAMPLE_PROJECT,
    attn: 'Eng. Nabil Aziz',
    your_ref: 'PO-7731',
    sign: 1,
  } as const;
  return [
    { ...old, doc },
    sample(2, 'en', contacts[0], {
      subject: 'Delivery of the main board',
      attachments: 'Test reports (4 pages)',
      ...delivery,
    }),
    sample(3, 'ar', contacts[1], {
      subject: 'تسليم لوحة التوزيع الرئيسية',
      ...delivery,
      attn: 'م. نبيل عزيز',
      project_id: 127,
    }),
    {
      ...sample(4, 'en', contacts[3], { subject: 'Spare parts list', project_id: 96 }),
      state: 'reserved',
      body: '',
    },
  ];
}

/** Released letters stay in it, but no longer hold their number. */
const lettersOf = (room: Room) => room.part('letters', () => firstLetters(room));

/**
 * The id may come as text. One that is no number becomes NaN, which equals no id.
 */
export const letterOf = (room: Room, id: unknown): Letter | undefined =>
  lettersOf(room).find((letter) => letter.id === Number(id));

/** A new letter under the lowest number that is free. */
export function reserve(room: Room, signer: string, date: string, lang: string): Letter {
  const letters = lettersOf(room);
  let number = FIRST_NUMBER;
  // Only released letters give up their number. If 412 is released, the next letter takes 412
  // again, and the released one still shows the same ref.
  while (letters.some((letter) => letter.number === number && letter.state !== 'released')) number++;
  // The id comes from the length of the array, so it stays unique only while letters are never
  // removed.
  const letter = blankLetter(letters.length + 1, number, signer, date, lang);
  letters.push(letter);
  return letter;
}

export function rowOf(room: Room, letter: Letter): LetterRow {
  const { to_name, subject, sub_subject, attn, your_ref, contact_id, project_id } = letter.details;
  // A letter whose project is not in the room still gets a row, with empty project fields.
  const project = projectsOf(room).find(({ id }) => id === project_id);
  return {
    letter_id: letter.id,
    ref: refOf(letter),
    file_name: identityOf(letter).file_name,
    date: `${letter.date} 00:00:00`,
    signer_name: letter.signer,
    signer: initialsOf(letter.signer),
    project_no: project?.no ?? '',
    project_name: project?.name ?? '',
    ...{ to_name, subject, sub_subject, attn, your_ref, contact_id, project_id },
  };
}
