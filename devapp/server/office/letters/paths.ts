// The server's paths below "letters/": reading the register, sending a letter, releasing a number.
import type { LetterPosts, LetterQueries } from '../../../../viewer/office/actions.ts';
import { TEMPLATES } from '../../../sample/office/letters.ts';
import { SAMPLE_PROJECT } from '../../../sample/office/paths.ts';
import { inSample } from '../../project.ts';
import { type Context, type Refusal, refuse, type Service } from '../../types.ts';
import { converting } from '../conversion.ts';
import { htmlToFile } from '../converter/formats.ts';
import { writeFile } from '../store.ts';
import { identityOf, type Letter, laidOut, refOf } from './letterhead.ts';
import { contactsOf, letterOf, rowOf } from './register.ts';

/**
 * Answers the letter requests, each with a result or a Refusal. Except in cancel, a letter id
 * first goes through standingLetter or savedLetter, and callers tell a Refusal from a Letter by
 * its `code`, a property that Letter lacks. A saved letter can then be read as fields, laid out as
 * HTML, or sent, where both sending posts share one function that converts it and writes the
 * files. Cancelling changes the state of the stored letter, which is what hides it from the other
 * paths.
 */
export const forbidden = (): Refusal =>
  refuse(
    'forbidden',
    'You lack the right to do this with letters.',
    'ليست لديك صلاحية هذا الإجراء على الخطابات.',
    403,
  );

const noLetter = () =>
  refuse('not_found', 'This letter is not in the register.', 'هذا الخطاب غير موجود في السجل.', 404);

/** A letter whose number was neither released nor cancelled. */
export function standingLetter({ room }: Context, id: unknown): Letter | Refusal {
  const letter = letterOf(room, id);
  // An unknown id, a released letter and a void one all get the same not_found answer.
  return letter?.state === 'reserved' || letter?.state === 'saved' ? letter : noLetter();
}

/**
 * Narrows standingLetter further: its refusal is passed on as it is, and a letter that is still
 * reserved answers no_file.
 */
export function savedLetter(ctx: Context, id: unknown): Letter | Refusal {
  const letter = standingLetter(ctx, id);
  if ('code' in letter || letter.state === 'saved') return letter;
  return refuse('no_file', 'This letter has no file yet.', 'ليس لهذا الخطاب ملف بعد.', 404);
}

export const QUERIES: Service<LetterQueries> = {
  get({ letter_id }, ctx) {
    const letter = savedLetter(ctx, letter_id);
    if ('code' in letter) return letter;
    const known = {
      letter: rowOf(ctx.room, letter),
      site: { signer_name: letter.signer, lang: letter.details.lang },
    };
    // An older letter is edited as one whole document, because laidOut answers its `doc` and
    // ignores its fields and body.
    if (letter.doc) return { ...known, edit_mode: 'document' };
    return { ...known, edit_mode: 'letter', fields: letter.details, body_html: letter.body };
  },

  html({ letter_id }, ctx) {
    const letter = savedLetter(ctx, letter_id);
    return 'code' in letter ? letter : laidOut(letter);
  },

  'sign-check'({ letter_id }, ctx) {
    // A reserved letter passes here too, so signing can be checked before the letter has been
    // saved.
    const letter = standingLetter(ctx, letter_id);
    if ('code' in letter) return letter;
    if (letter.signer === ctx.person.name) return { can_sign: true };
    return {
      can_sign: false,
      code: 'not_signer',
      signer_name: letter.signer,
      reason: 'Only the letter’s signer can sign it.',
      reason_ar: 'لا يوقّع الخطاب إلا موقّعه.',
    };
  },

  templates: (_, { room }) => ({ rows: inSample(room, TEMPLATES), default_id: 1 }),

  // An empty `q` matches every contact. The search text joins the id and both names, so digits
  // find a contact by its id. Lines, fax and telephone are left out of the rows; `contact` answers
  // them for one card.
  contacts: ({ q = '' }, { room }) => ({
    rows: contactsOf(room)
      .filter(({ cid, name, name_ar }) => `${cid} ${name} ${name_ar}`.toLowerCase().includes(q.toLowerCase()))
      .map(({ lines, fax, tel, ...row }) => row),
  }),

  contact({ cid }, { room }) {
    const card = contactsOf(room).find((one) => one.cid === Number(cid));
    if (!card) return refuse('not_found', 'There is no such contact.', 'جهة الاتصال هذه غير موجودة.', 404);
    return { contact: { name: card.name || card.name_ar, lines: card.lines, fax: card.fax, tel: card.tel } };
  },
};

/** Nothing leaves this computer: the message and its attachment go into the folder Letters/Sent. Null when done. */
function send(ctx: Context, letter: Letter, format: string, key: string, message: string) {
  return converting(ctx, async () => {
    // The conversion comes before the key is recorded. If it fails, the key stays unused and the
    // same sending can be tried again.
    const attachment = await htmlToFile(laidOut(letter), format);
    const sent = ctx.room.part('sent letters', () => new Set<string>());
    // A key that was already sent counts as done and writes nothing. No await may come between
    // this check and the `add` below, or two overlapping requests with one key could both write.
    if (sent.has(key)) return null;
    // `add` returns the set, so its size is a running number over all sendings of the room. The
    // first sending, of letter VG/26/0410, gets the path "Letters/Sent/1 VG-26-0410", and sending
    // that letter again under another key gets a new number instead of replacing files.
    const path = `Letters/Sent/${sent.add(key).size} ${identityOf(letter).file_name.replace(/\.doc$/, '')}`;
    writeFile(ctx, SAMPLE_PROJECT, `${path}.txt`, new TextEncoder().encode(message));
    writeFile(ctx, SAMPLE_PROJECT, `${path}.${format}`, attachment);
    return null;
  });
}

/**
 * Splits at semicolons, Latin and Arabic commas and white space. The filter drops empty pieces, so
 * a blank field gives an empty list.
 */
const addressesIn = (typed: string) => typed.split(/[;,،\s]+/).filter(Boolean);

export const POSTS: Service<LetterPosts> = {
  async 'send-email'({ letter_id, cc, subject, message, attach, reference, ...mail }, ctx) {
    if (!ctx.person.can('mail-letters')) return forbidden();
    const letter = savedLetter(ctx, letter_id);
    if ('code' in letter) return letter;
    // At least one receiver is required here, while Cc may be empty; every address in both must
    // pass the pattern.
    const to = addressesIn(mail.to);
    if (
      to.length === 0 ||
      ![...to, ...addressesIn(cc)].every((address) => /^[^@]+@[^@]+\.[^@]+$/.test(address))
    )
      return refuse(
        'bad_address',
        'One of the e-mail addresses is not valid.',
        'أحد عناوين البريد الإلكتروني غير صالح.',
        400,
      );
    const text = `To: ${to.join(', ')}\nCc: ${cc}\nSubject: ${subject}\n\n${message}`;
    // Null from `send` means done, also for a `reference` that was sent before, so a repeated
    // request gets the same answer as the first. Any `attach` other than 'doc' sends a PDF.
    return (await send(ctx, letter, attach === 'doc' ? 'doc' : 'pdf', reference, text)) ?? { to };
  },

  async whatsapp({ letter_id, to }, ctx) {
    if (!ctx.person.can('whatsapp-letters')) return forbidden();
    const letter = savedLetter(ctx, letter_id);
    if ('code' in letter) return letter;
    // The page's address picks the outcome. 'unsent' returns before anything is written, but
    // 'uncertain' still writes both files.
    const outcome = ctx.query.get('whatsapp');
    if (outcome === 'unsent') return { sent: false };
    // A fresh key each time makes every call a new sending, unlike e-mail, where the caller's
    // reference stops repeats.
    const refusal = await send(ctx, letter, 'pdf', crypto.randomUUID(), `WhatsApp to ${to}`);
    return refusal ?? (outcome === 'uncertain' ? { uncertain: true } : { sent: true });
  },

  cancel({ letter_id }, { room, query }) {
    // Looked up without standingLetter, because a letter that is already released or void must get
    // its ref back and not a not_found.
    const letter = letterOf(room, letter_id);
    if (!letter) return noLetter();
    if (letter.state === 'saved')
      return refuse('saved', 'A saved letter keeps its number.', 'الخطاب المحفوظ يحتفظ برقمه.', 409);
    if (letter.state !== 'reserved') return { ref: refOf(letter), already_void: true };
    // This changes the register's own object. 'released' lets `reserve` give the number out again;
    // 'void' keeps it taken.
    letter.state = query.get('release') === 'void' ? 'void' : 'released';
    return { ref: refOf(letter), freed: letter.state === 'released' };
  },
};
