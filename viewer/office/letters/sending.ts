// Sending the saved letter by e-mail or WhatsApp. The server attaches its own file: so a colleague may have written something
// that it lacks even while the message was typed.

import { html, nothing } from '../../kit/markup.ts';
import { randomText } from '../../kit/random-text.ts';
import { ltr } from '../../kit/texts.ts';
import { ask } from '../base/ask.ts';
import { err } from '../base/errors.ts';
import { toast } from '../base/page.ts';
import { run } from '../base/run.ts';
import { t, texts } from '../base/texts.ts';
import { type LetterState, S } from '../state.ts';
import { required } from './details.ts';
import { ltrOff } from './gate.ts';
import { withSubject } from './letter.ts';
import { lPost, notDone } from './server.ts';

type Mail = Record<'to' | 'cc' | 'subject' | 'message' | 'attach', string>;

const SUBJECT_LENGTH = 250;

/** Lets the server tell a request that came twice from a second Send. */
const mailReference = (letterId: number) => `ltr${letterId}-${Date.now().toString(36)}${randomText(4)}`;

/** A colleague's save may have taken the signature off while the signer was away. */
const ofSignature = ({ sign, signOk }: LetterState) =>
  signOk && !sign && S.co?.savedByOther
    ? html`<p>${t('The saved letter has no signature — to sign it, turn on Sign and save it.')}</p>`
    : nothing;

function askMail(L: LetterState): Promise<Mail | false> {
  const subject = withSubject(`Varo letter ${L.letter.ref}`, L).slice(0, SUBJECT_LENGTH);
  // Not of the type "email": some web views rewrite such a field when it holds several addresses.
  const addresses = (key: string, example: string) =>
    html`<input data-f=${key} dir="ltr" inputmode="email" autocapitalize="off" spellcheck="false" maxlength="600" placeholder=${example}>`;
  return ask<Mail>({
    title: t('Email the saved letter'),
    body: html`${ofSignature(L)}<label class="field">${required('To')}${addresses('to', 'a@example.com; b@example.com')}</label>
      <label class="field">${t('Cc')}${addresses('cc', '')}</label>
      <label class="field">${t('Subject')}<input data-f="subject" dir="auto" maxlength=${SUBJECT_LENGTH} value=${subject}></label>
      <label class="field">${t('Message')}<textarea data-f="message" dir="auto" rows="4" maxlength="10000"></textarea></label>
      <label class="field">${t('Attach')}<select data-f="attach">
        <option value="pdf">${t('A PDF copy')}</option>
        <option value="doc">${t('The file as it is (.doc)')}</option>
      </select></label>`,
    yes: 'Send',
    yesTip: 'Send the e-mail now',
    check: ({ to }) => (to.trim() ? t(ltrOff('email')) : t('Type at least one e-mail address.')),
  });
}

export async function ltrEmail(L: LetterState): Promise<void> {
  const mail = await askMail(L);
  if (!mail) return;
  const { letter_id } = L.letter;
  const to = mail.to.trim();
  await run('Sending…', async () => {
    const answer = await lPost('send-email', {
      letter_id,
      to,
      cc: mail.cc.trim(),
      subject: mail.subject.trim(),
      message: mail.message,
      lang: texts.language,
      attach: mail.attach === 'doc' ? 'doc' : 'pdf',
      reference: mailReference(letter_id),
    });
    if (!answer.ok)
      throw notDone(
        answer,
        'No answer came back — the e-mail may have been sent. Check before sending it again.',
        'The e-mail could not be sent.',
      );
    const reached = (Array.isArray(answer.to) && answer.to.join(', ')) || to;
    toast(t('The letter was e-mailed to %t.', { t: ltr(reached) }), 'ok');
  });
}

const isMobileNumber = (typed: string) => /\d{6}/.test(typed.replace(/[\s()+-]/g, ''));

export async function ltrWhatsApp(L: LetterState): Promise<void> {
  const typed = await ask<{ to: string }>({
    title: t('Send the letter by WhatsApp'),
    body: html`${ofSignature(L)}<label class="field">${required('Mobile number')}<input type="tel" data-f="to" dir="ltr" maxlength="40" placeholder="9665…"></label>
      <p class="note">${t('The PDF of the saved letter is sent through the company WhatsApp and filed on the project status.')}</p>`,
    yes: 'Send',
    yesTip: 'Send the letter’s PDF to this number now',
    check: ({ to }) => (isMobileNumber(to) ? t(ltrOff('wa')) : t('Type a valid mobile number.')),
  });
  if (!typed) return;
  const to = typed.to.trim();
  await run('Sending…', async () => {
    const answer = await lPost('whatsapp', { letter_id: L.letter.letter_id, to });
    const perhaps = 'No answer came back — it may have been sent. Check WhatsApp before sending it again.';
    if ('uncertain' in answer && answer.uncertain) throw err(t(perhaps));
    if (!answer.ok || answer.sent === false)
      throw notDone(answer, perhaps, 'The letter could not be sent by WhatsApp.');
    toast(t('The letter was sent by WhatsApp to %t.', { t: ltr(to) }), 'ok');
  });
}
