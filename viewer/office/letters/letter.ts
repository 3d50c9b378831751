// The record of a letter: how it is made, what it starts with, and what it must hold before it is saved.
import type {
  Contact,
  LetterDetails,
  LetterField,
  LetterIdentity,
  LetterProject,
  PageSetup,
} from '../actions.ts';
import type { LetterState } from '../state.ts';

type Language = LetterState['lang'];

/** The register's fields with their greatest lengths. */
export const LTR_LIM: Record<LetterField, number> = {
  to_name: 200,
  to_lines: 600,
  fax: 60,
  tel: 60,
  attn: 200,
  your_ref: 200,
  subject: 500,
  sub_subject: 500,
  attachments: 500,
  sign_title: 200,
};

export const LTR_FIELDS = Object.keys(LTR_LIM) as LetterField[];

/** The page of the usual letterhead. */
export const LTR_PAGE1: PageSetup = {
  w: 11906,
  h: 16838,
  top: 3291,
  right: 1555,
  bottom: 818,
  left: 1411,
  header: 576,
  footer: 293,
};

/** An id from outside; 0 for anything else. */
export const idOf = (value: unknown): number => Number.parseInt(String(value), 10) || 0;

export const textOf = (value: unknown): string => String(value ?? '');

export const mapFields = (textFor: (key: LetterField) => string) =>
  Object.fromEntries(LTR_FIELDS.map((key) => [key, textFor(key)])) as Record<LetterField, string>;

export const contactName = ({ name, name_ar }: Contact): string => textOf(name || name_ar);

export function ltrProjLabel(project: LetterProject | undefined): string {
  if (!project || !idOf(project.id)) return '';
  return [project.project_no, project.name || `#${project.id}`].filter(Boolean).join(' — ');
}

/** What is known of a letter when it opens. */
export interface KnownLetter {
  letter: LetterIdentity;
  mode: LetterState['mode'];
  isNew: boolean;
  fields?: Partial<LetterDetails>;
  project?: LetterProject;
  contact?: Contact;
  stored?: string | null;
}

export function freshLetter({ letter, mode, isNew, project, contact, ...known }: KnownLetter): LetterState {
  const fields = known.fields ?? {};
  const project_id = idOf(fields.project_id) || idOf(project?.id);
  return {
    letter: {
      letter_id: idOf(letter.letter_id),
      ref: textOf(letter.ref),
      file_name: textOf(letter.file_name),
      date_text: textOf(letter.date_text),
      signer_name: textOf(letter.signer_name),
      initials: textOf(letter.initials),
    },
    mode,
    f: mapFields((key) => textOf(fields[key])),
    lang: fields.lang === 'ar' ? 'ar' : 'en',
    contact_id: idOf(fields.contact_id) || idOf(contact?.cid),
    contactName: contact ? contactName(contact) : textOf(fields.to_name),
    project_id,
    projLabel: ltrProjLabel(idOf(project?.id) === project_id ? project : { id: project_id }),
    tplId: idOf(fields.template_id),
    tplRows: null,
    tplAsked: null,
    page: LTR_PAGE1,
    sign: Number(fields.sign) > 0,
    signOk: false,
    signWhy: '',
    signChecked: null,
    signWarned: false,
    signTouched: false,
    stored: known.stored ?? null,
    saved: !isNew,
    isNew,
    cancelled: false,
    doubt: null,
  };
}

/** "2026-10-04" as the register writes it: "4.10.2026". */
export function ltrDateText(date: unknown): string {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)/.exec(textOf(date)) ?? [];
  return year ? `${Number(day)}.${Number(month)}.${year}` : textOf(date);
}

/** A text, and after a dash the letter's subject when it has one. */
export const withSubject = (text: string, { f }: LetterState): string =>
  f.subject.trim() ? `${text} — ${f.subject.trim()}` : text;

export const ltrTitle = (L: LetterState): string => withSubject(L.letter.ref, L);

const COURTESIES = {
  en: ['Dear Sir,', 'Yours faithfully,'],
  ar: ['تحية طيبة وبعد،', 'وتفضلوا بقبول فائق الاحترام،'],
};

/** The body that a new letter starts with. */
export function ltrPlaceholder(lang: Language): string {
  const [greeting, closing] = COURTESIES[lang];
  return [greeting, '&nbsp;', '……………………', '&nbsp;', closing].map((line) => `<p>${line}</p>`).join('');
}

/** Blanks do not count, nor the automatic direction that the editor gives every paragraph. */
export function ltrSame(one: string, other: string): boolean {
  const bare = (body: string) => body.replace(/ dir="auto"|&nbsp;|\s/g, '');
  return bare(one) === bare(other);
}

/** The line under the signature, unless another is typed. */
export function ltrSignDefault(signer: LetterIdentity, lang: Language, managerInitials = ''): string {
  if (!managerInitials || signer.initials.toUpperCase() !== managerInitials.toUpperCase())
    return signer.signer_name;
  return lang === 'ar' ? 'المدير العام' : 'General Manager';
}

/** What is missing before a save or a preview, in English; '' when nothing is. */
export function ltrCheck({ f, contact_id }: LetterState): string {
  if (!f.subject.trim()) return 'Enter the subject.';
  // So the register marks cancelled letters.
  if (/^\s*void\s*-/i.test(f.subject)) return 'A subject cannot start with “VOID -”.';
  return contact_id ? '' : 'Choose the recipient from the Orvel contacts.';
}
