/*
 * Pins down the rules that decide what may be done with a letter and what its texts become,
 * without a server or an editor. The gate reads the shared S and C, so each of its cases fills
 * both anew before asking. The other rules are called directly with small inputs. Where a rule
 * answers with a reason, an empty text means that nothing stands in the way.
 */
import { expect, it } from 'vitest';
import type { OfficeConfig } from '../actions.ts';
import { C, freshState, type LetterState, type LiveDoc, type OfficeState, S } from '../state.ts';
import { ltrStrongDir, turnedStyle } from './directions.ts';
import { type LetterAction, ltrOff } from './gate.ts';
import { freshLetter, ltrCheck, ltrDateText, ltrPlaceholder, ltrSame, ltrSignDefault } from './letter.ts';

/**
 * The lower-case initials matter: the last test compares them with 'SH'.
 */
const letter = {
  letter_id: 7,
  ref: 'VG/7',
  file_name: '',
  date_text: '',
  signer_name: 'Sami H',
  initials: 'sh',
};

/** In a live document that was saved at revision 6. */
const live = ({ rev = 6, ...co }: Partial<LiveDoc> & { rev?: number }): Partial<OfficeState> => ({
  co: { S: { role: 'edit', rev }, savedRev: 6, ...co } as LiveDoc,
});

// Each case gives the action, then what differs in the screen, the letter and the configuration,
// then a part of the reason. Cases with two obstacles fix which one is told: a cancelled letter
// without the permission "is gone". In a live document saved at revision 6, revision 7 blocks the
// e-mail; once the sharing has ended, 7 passes and 8 does not.
it.each<[LetterAction, Partial<OfficeState>, Partial<LetterState>, OfficeConfig, string]>([
  ['details', { ready: false }, {}, {}, 'Wait until'],
  ['details', { busy: true }, { cancelled: true }, {}, ''],
  ['sign', { busy: true }, { signOk: true }, {}, 'still working'],
  ['sign', {}, {}, {}, 'Checking…'],
  ['sign', {}, { signWhy: 'Not yours' }, {}, 'Not yours'],
  ['save', { busy: true }, { cancelled: true }, {}, 'still working'],
  ['save', {}, { cancelled: true }, { canLetters: false }, 'is gone'],
  ['save', {}, {}, { canLetters: false }, 'Saving a letter needs'],
  ['preview', { dirty: true }, { saved: false }, {}, ''],
  ['pdf', {}, { saved: false }, {}, 'Save the letter first'],
  ['email', { dirty: true }, {}, { canMail: false }, 'Save the letter first'],
  ['email', {}, {}, { canMail: false }, 'Send e-mails'],
  ['wa', {}, {}, { canWa: false }, 'Send WhatsApp'],
  ['wa', {}, {}, {}, ''],
  ['email', live({ rev: 7 }), {}, {}, 'Save the letter first'],
  ['wa', live({ rev: 2, savedRev: 0 }), {}, {}, 'Save the letter first'],
  ['pdf', live({ rev: 1, savedRev: 0 }), {}, {}, ''],
  ['email', live({ rev: 7, ended: true }), {}, {}, ''],
  ['email', live({ rev: 8, ended: true }), {}, {}, 'Save the letter first'],
  ['email', live({ savedByOther: true }), { sign: true, signOk: true }, {}, 'Save the letter first'],
  ['email', live({ savedByOther: true }), { sign: true }, {}, ''],
  ['email', live({}), { sign: true, signOk: true }, {}, ''],
  ['release', {}, {}, {}, 'cannot be released'],
  ['release', { dirty: true }, { saved: false }, {}, ''],
  ['share', {}, { cancelled: true }, {}, 'is gone'],
  ['share', {}, {}, { canEdit: false }, 'Sharing live needs'],
  ['share', {}, { mode: 'document' }, {}, 'Only letters made with'],
  ['share', {}, {}, { canLetters: false }, ''],
  ['save', { co: { S: { role: 'view' } } as LiveDoc }, {}, { canLetters: false }, 'can follow this document'],
])('%s with %j, %j, %j: "%s"', (action, screen, own, config, reason) => {
  const L = { ...freshLetter({ letter, mode: 'letter', isNew: false }), ...own };
  // The case's own fields come last, so it can take back even ready. The fresh state removes what
  // the case before had set.
  Object.assign(S, freshState(), { ready: true, L }, screen);
  // C lives on between cases, so every permission used here is granted again before the case takes
  // one away.
  Object.assign(C, { canLetters: true, canMail: true, canWa: true, canEdit: true }, config);
  // Any text contains the empty string, so an expected '' needs the pattern that matches nothing
  // but an empty reason.
  expect(ltrOff(action)).toMatch(reason || /^$/);
});

// Spaces around the subject do not count, nor does the case of "void -". 'VOID spaces' lacks the
// dash and gets as far as the missing contact; 'Avoid - delays' only contains the words, so it
// passes.
it.each([
  ['  ', 0, 'Enter the subject.'],
  ['  void - offer', 5, 'A subject cannot start with “VOID -”.'],
  ['VOID spaces', 0, 'Choose the recipient from the Orvel contacts.'],
  ['Avoid - delays', 5, ''],
])('checks the subject "%s" with contact %i', (subject, contact_id, missing) => {
  const fields = { subject, contact_id };
  expect(ltrCheck(freshLetter({ letter, mode: 'letter', isNew: true, fields }))).toBe(missing);
});

it('finds the direction of the first letter, and turns a paragraph without overruling it', () => {
  // Digits and signs are skipped: in the first text the Arabic letter comes before the A, and the
  // last has no letter and so no direction.
  expect(['12 لوحة A', '(MDB) لوحة', '12. - 4'].map(ltrStrongDir)).toEqual(['rtl', 'ltr', '']);
  // Without an alignment of its own the paragraph gets one that fits the direction; the centred
  // one keeps its own.
  expect(turnedStyle('', 'ltr')).toBe('direction:ltr;text-align:left');
  expect(turnedStyle('text-align: center;', 'rtl')).toBe('text-align: center;direction:rtl');
});

it('writes dates, knows the starting text and the usual signature title', () => {
  // The time and leading zeros go; a text that is no date stays as it is.
  expect(['2026-10-04 09:00', 'soon', null].map(ltrDateText)).toEqual(['4.10.2026', 'soon', '']);
  const start = ltrPlaceholder('en');
  // Line breaks, a dir attribute and the spelling of a hard space make no difference, but one
  // changed word does.
  expect(ltrSame(start.replaceAll('<p>', '\n<p dir="auto">').replace('&nbsp;', '\u00a0'), start)).toBe(true);
  expect(ltrSame(start.replace('Sir', 'Sam'), start)).toBe(false);
  const titles = ['SH', 'LF', undefined].map((initials) => ltrSignDefault(letter, 'en', initials));
  expect(titles).toEqual(['General Manager', 'Sami H', 'Sami H']);
});
