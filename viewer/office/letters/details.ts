// The Letter details sheet: recipient, project, signing, the register's fields and the template.
import { html, live, noChange, nothing, type TemplateResult } from '../../kit/markup.ts';
import type { LetterField, LetterTemplate } from '../actions.ts';
import { sign, tip } from '../base/buttons.ts';
import { liveWhy } from '../base/reasons.ts';
import { closeSheet, type OpenSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import type { LetterState } from '../state.ts';
import { ltrApplyContact, ltrChanged, ltrSetLang, ltrSetTemplate } from './changes.ts';
import { askChoices, usualTemplate } from './choices.ts';
import { ltrContactPick } from './contacts.ts';
import { ltrOff, WHY_LTR_GONE } from './gate.ts';
import { idOf, LTR_LIM, ltrProjLabel } from './letter.ts';
import { ltrProjectPick } from './projects.ts';

/**
 * Builds the Letter details sheet from a LetterState and writes what is entered straight back into
 * it, so closing has nothing left to store. Handlers made by `storing` change L and then call
 * ltrChanged, which marks the document dirty and repaints. Recipient and project are picked in
 * sheets of their own, after which ltrDetails opens this one again. The last opened sheet is kept
 * in the module, so that paintDetails can refresh it from outside.
 */
export const WHOLE_DOCUMENT =
  'This letter was not made with the website’s template — you edit the whole document, its letterhead included. It is saved back as a Word 97-2003 .doc only when you save.';
export const SIGN_MEANS = 'Put my signature above the signature title (in the .doc and the PDF)';
export const DETAILS_TIP = 'Show the letter’s details — recipient, project, subject, references, template';
const CLOSE_TIP = 'Close the letter details — what you typed stays in the letter';

/**
 * The Record type makes a new LetterField fail to compile until it has a label here.
 */
const LABELS: Record<LetterField, string> = {
  to_name: 'To — Name',
  to_lines: 'Address lines',
  fax: 'Fax',
  tel: 'Tel.',
  attn: 'Attn',
  your_ref: 'Your Ref',
  subject: 'Subject',
  sub_subject: 'Sub-subject',
  attachments: 'Attachments',
  sign_title: 'Signature title',
};

/**
 * The star is a mark and enforces nothing: ltrCheck is what refuses a letter without a subject or
 * a contact id.
 */
export const required = (label: string): TemplateResult =>
  html`<span>${t(label)} <span class="must">*</span></span>`;

const warning = (text: string) => html`<p class="alert wait">⚠ <span>${t(text)}</span></p>`;

/** A handler that stores what a control holds now. */
const storing = (store: (control: HTMLInputElement) => void) => (event: Event) => {
  // Stored first, because ltrChanged sets off a repaint that has to find the new value in L.
  store(event.target as HTMLInputElement);
  ltrChanged();
};

/** Why nothing can be entered; '' when it can. */
const lockedWhy = (L: LetterState): string => (L.cancelled ? WHY_LTR_GONE : liveWhy());

/**
 * freshLetter turns missing parts of the identity into empty strings, so a letter without a
 * signer's name falls through to the initials.
 */
function fixedLine({ letter }: LetterState): TemplateResult {
  return html`<div class="fixed" title=${t('Fixed when the number was reserved')}>🔒<p>
    <span>${t('Our Ref')} <bdi dir="ltr"><b>${letter.ref}</b></bdi></span>
    <span>${t('Date')} <bdi dir="ltr">${letter.date_text}</bdi></span>
    <span>${t('Signer')} <bdi>${letter.signer_name || letter.initials}</bdi></span>
    <span>${t('File')} <bdi dir="ltr">${letter.file_name}</bdi></span>
  </p></div>`;
}

/**
 * Leaving the picker gives null and changes nothing, but the details open again either way.
 * ltrApplyContact calls ltrChanged itself, after the address has come; chooseProject writes to L
 * directly and has to call it on its own.
 */
async function chooseRecipient(L: LetterState): Promise<void> {
  const contact = await ltrContactPick();
  if (contact) await ltrApplyContact(L, contact);
  ltrDetails(L);
}

async function chooseProject(L: LetterState): Promise<void> {
  const project = await ltrProjectPick();
  if (project) {
    L.project_id = idOf(project.id);
    L.projLabel = ltrProjLabel(project);
    ltrChanged();
  }
  ltrDetails(L);
}

function recipientAndProject(L: LetterState): TemplateResult {
  // The reason goes into the tooltip only; what disables these buttons is the fieldset around them
  // in ltrDetails.
  const change = (name: string, what: string, choose: typeof chooseProject) =>
    html`<button class="key slim" data-change=${name} title=${tip(what, lockedWhy(L))} @click=${() => choose(L)}>${t('Change')}</button>`;
  // Id 0 means that no contact is chosen. Contact 42 without a name shows as #42, and with neither
  // name nor id a dash stands there.
  const number = L.contact_id ? `#${L.contact_id}` : '';
  return html`<div class="entry">
      <span class="what"><small>${required('Recipient')}</small><b><bdi>${L.contactName || number || '—'}</bdi></b> <span class="note"><bdi dir="ltr">${number}</bdi></span></span>
      ${change('recipient', 'Choose the recipient from the Orvel contacts', chooseRecipient)}
    </div>
    <div class="entry">
      <span class="what"><small>${t('Project')}</small><b><bdi>${(L.project_id && L.projLabel) || t('No project')}</bdi></b></span>
      ${change('project', 'Choose the letter’s project (optional)', chooseProject)}
    </div>`;
}

function signBox(L: LetterState): TemplateResult {
  // ltrOff looks at S.L and not at the L given here, so both must be the same letter.
  const why = ltrOff('sign');
  const onChange = storing(({ checked }) => {
    // A tick counts only with signOk. When the check went unanswered, a signature that was already
    // on can be taken off, but not put back: `sign` becomes false, and ltrOff then gives signWhy
    // as the reason that locks the box.
    L.sign = checked && L.signOk;
  });
  return html`<label class="tick">
      <input type="checkbox" data-f="sign" .checked=${live(L.sign)} ?disabled=${why !== ''} @change=${onChange}>
      <span>${sign('✍')} <b>${t('Sign')}</b> — ${t(SIGN_MEANS)}</span>
    </label>${why ? html`<p class="note">${t(why)}</p>` : nothing}`;
}

function field(L: LetterState, key: LetterField): TemplateResult {
  const onInput = storing(({ value }) => {
    L.f[key] = value;
    // Set even when the typed title equals the usual one, so that ltrSetLang no longer swaps it
    // with the language.
    if (key === 'sign_title') L.signTouched = true;
  });
  // Another person's text waits until this person has left the field.
  const isTypedIn = document.activeElement?.matches(`#sheet [data-f="${key}"]`);
  const text = isTypedIn ? noChange : live(L.f[key]);
  const example = key === 'attachments' ? t('e.g. Delivery schedule (2 pages)') : nothing;
  const control =
    key === 'to_lines'
      ? html`<textarea rows="3" data-f=${key} dir="auto" maxlength=${LTR_LIM[key]} .value=${text} @input=${onInput}></textarea>`
      : html`<input data-f=${key} dir=${key === 'fax' || key === 'tel' ? 'ltr' : 'auto'} maxlength=${LTR_LIM[key]} placeholder=${example} autocomplete="off" .value=${text} @input=${onInput}>`;
  return html`<label class="field">${key === 'subject' ? required(LABELS[key]) : t(LABELS[key])}${control}</label>`;
}

function languageChoice(L: LetterState): TemplateResult {
  const onChange = storing(({ value }) => ltrSetLang(L, value === 'ar' ? 'ar' : 'en'));
  return html`<label class="field">${t('Language')}<select data-f="lang" @change=${onChange}>
    <option value="en" .selected=${live(L.lang === 'en')}>${t('English')}</option>
    <option value="ar" .selected=${live(L.lang === 'ar')}>${t('Arabic')}</option>
  </select></label>`;
}

function templateChoice(L: LetterState): TemplateResult {
  // Copied, so that the push below does not add to L.tplRows. Before the list has come, template 1
  // stands in unless L names a higher one: with tplId 7 the rows start empty, #7 is added, and the
  // select stays disabled because it has a single row.
  const rows = [...(L.tplRows ?? (L.tplId > 1 ? [] : [usualTemplate()]))];
  // A shared letter may have one that this person is not offered, and the list may not have come.
  if (L.tplId && !rows.some(({ id }) => id === L.tplId))
    rows.push({ id: L.tplId, name: `#${L.tplId}`, is_default: false });
  // idOf gives 0 for a value that is no number, and template 1 is then taken.
  const onChange = storing(({ value }) => ltrSetTemplate(L, idOf(value) || 1));
  const option = ({ id, name, is_default }: LetterTemplate) =>
    html`<option value=${id} .selected=${live(id === L.tplId)}>${is_default ? `${name} — ${t('default')}` : name}</option>`;
  return html`<label class="field">${t('Template')}
    <select data-f="template" ?disabled=${rows.length < 2} @change=${onChange}>${rows.map(option)}</select>
  </label>`;
}

function fields(L: LetterState): TemplateResult {
  const references = html`${field(L, 'subject')}${field(L, 'sub_subject')}
    <div class="two">${field(L, 'attn')}${field(L, 'your_ref')}</div>`;
  // Such a letter gets no signing, language or template here, just as askChoices returns without
  // asking the server about it.
  if (L.mode === 'document') return html`${references}${warning(WHOLE_DOCUMENT)}`;
  return html`${signBox(L)}
    <div class="two lead">${field(L, 'to_name')}${languageChoice(L)}</div>
    ${field(L, 'to_lines')}
    <div class="two">${field(L, 'fax')}${field(L, 'tel')}</div>
    ${references}${field(L, 'attachments')}${field(L, 'sign_title')}${templateChoice(L)}`;
}

/**
 * Undefined until the details are first opened, which makes an earlier paintDetails do nothing.
 * Each opening replaces it.
 */
let sheet: OpenSheet | undefined;

export const paintDetails = (): void => sheet?.paint();

export function ltrDetails(L: LetterState): void {
  // Opening again repeats only the questions that went unanswered, since those set signChecked or
  // tplAsked back to null.
  askChoices(L);
  // The content is a function, so the lock is worked out anew at a repaint. A reason disables all
  // controls in the fieldset; Close stands outside it and still works.
  sheet = openSheet(
    () => html`${sheetHead(t('Letter details'), '✎', CLOSE_TIP)}
      <div class="sb2"><fieldset class="form" ?disabled=${lockedWhy(L) !== ''}>
        ${fixedLine(L)}${recipientAndProject(L)}${fields(L)}${lockedWhy(L) ? warning(lockedWhy(L)) : nothing}
      </fieldset></div>
      <div class="dacts spare"><button class="key main" data-yes title=${t(CLOSE_TIP)} @click=${() => closeSheet(true)}>${t('Close')}</button></div>`,
    'full',
  );
}
