// Numbered letters: which one a window opens, the way to the register, and saving and previewing.
//
// With src=letter a page's address can ask:
//   letter=new              a number just reserved for this person (the default)
//   letter=saved, saved-ar, old, reserved, or an id     a row of the register; the manager signs the samples
//   refuse=get,letter_save  these paths or actions are refused
//   whatsapp=uncertain or unsent, release=void          those outcomes
// Saved letters lie in the sample project's folder Letters, and what was sent in Letters/Sent.
import { PDFDocument } from '@cantoo/pdf-lib';
import type { LetterPayload, OfficeActions, OfficeConfig } from '../../../viewer/office/actions.ts';
import { mapFields, textOf } from '../../../viewer/office/letters/letter.ts';
import { SAMPLE_PROJECT } from '../../sample/office/paths.ts';
import { siteTime } from '../done-list.ts';
import { type Context, type Refusal, refuse, type Service } from '../types.ts';
import { codocOf } from './codoc/room.ts';
import { sharedFrom } from './codoc/service.ts';
import { endSharing } from './codoc/sharing.ts';
import { tellOthers } from './codoc/windows.ts';
import { converting, showPdf } from './conversion.ts';
import { htmlToFile } from './converter/formats.ts';
import { identityOf, type Letter, laidOut } from './letters/letterhead.ts';
import { forbidden, POSTS, QUERIES, savedLetter, standingLetter } from './letters/paths.ts';
import {
  contactsOf,
  letterOf,
  MANAGER_INITIALS,
  reserve,
  rowOf,
  SAMPLE_LETTERS,
} from './letters/register.ts';
import { projectsOf, writeFile } from './store.ts';

function openedLetter({ room, query, person, now }: Context): OfficeConfig {
  const asked = query.get('letter') ?? 'new';
  if (asked !== 'new') {
    const letterId = SAMPLE_LETTERS[asked as keyof typeof SAMPLE_LETTERS] ?? Number(asked);
    const letter = letterOf(room, letterId);
    return { letterId, letterInit: letter && { row: rowOf(room, letter) } };
  }
  const letter = reserve(room, person.name, siteTime(now()).slice(0, 10), query.get('lang') ?? 'en');
  return { letterInit: { kind: 'new', letter: identityOf(letter), fields: letter.details } };
}

export const config = (ctx: Context): OfficeConfig =>
  ctx.query.get('src') === 'letter' && ctx.person.can('write-letters')
    ? { gmInitials: MANAGER_INITIALS, ...openedLetter(ctx) }
    : {};

/** Does the work of a path or an action, unless the person may not or the address asks for trouble. */
async function served<Answer>(name: string, ctx: Context, work: () => Answer | Promise<Answer>) {
  if (!ctx.person.can('write-letters')) return forbidden();
  if (ctx.query.get('refuse')?.split(',').includes(name))
    return refuse(
      'locked',
      'The letters register is locked for maintenance.',
      'سجل الخطابات مغلق للصيانة.',
      423,
    );
  return work();
}

/** The letter as the call's payload would make it; the register is not changed. */
function draftOf(ctx: Context): Letter | Refusal {
  const payload: LetterPayload = JSON.parse(new TextDecoder().decode(ctx.bytes('payload')));
  const letter = standingLetter(ctx, payload.letter_id);
  if ('code' in letter) return letter;
  const { lang, contact_id, project_id } = payload;
  const contact = contactsOf(ctx.room).find(({ cid }) => cid === contact_id);
  if (!contact || !payload.subject)
    return refuse(
      'incomplete',
      'A letter needs a recipient and a subject.',
      'يحتاج الخطاب إلى مرسل إليه وموضوع.',
      400,
    );
  const details = {
    ...letter.details,
    ...mapFields((key) => textOf(payload[key])),
    lang,
    contact_id,
    project_id,
  };
  if (payload.mode === 'document') {
    const { html, css, dir, lang_tag, page } = payload;
    details.to_name = textOf(contact.name || contact.name_ar);
    return {
      ...letter,
      details,
      doc: { html, css, dir, lang: lang_tag, page: page ?? laidOut(letter).page },
    };
  }
  const { sign, template_id, body_html } = payload;
  if (sign && letter.signer !== ctx.person.name) return forbidden();
  return { ...letter, details: { ...details, sign, template_id }, body: body_html };
}

async function save(ctx: Context) {
  const draft = draftOf(ctx);
  if ('code' in draft) return draft;
  const made = await converting(ctx, async () => ({ bytes: await htmlToFile(laidOut(draft), 'doc') }));
  if ('code' in made && made.code !== 'no_converter') return made;
  // It may have been released while its file was made.
  const letter = standingLetter(ctx, draft.id);
  if ('code' in letter) return letter;
  Object.assign(letter, draft, { state: 'saved' });
  const { file_name } = identityOf(letter);
  if ('code' in made)
    return {
      file_name,
      warning: 'The server has no converter now: the register holds the text, but the file was not written.',
      warning_ar: 'محوّل المستندات غير متاح الآن: النص محفوظ في السجل، لكن الملف لم يُكتب.',
    };
  writeFile(ctx, SAMPLE_PROJECT, `Letters/${file_name}`, made.bytes);
  return { file_name };
}

async function showLetter(ctx: Context, letter: Letter | Refusal, title: string) {
  if ('code' in letter) return letter;
  return converting(ctx, async () => {
    const pdf = await htmlToFile(laidOut(letter), 'pdf');
    const pages = (await PDFDocument.load(pdf)).getPageCount();
    showPdf(ctx, `${title}.pdf`, pdf);
    if (pages === 1) return {};
    return {
      pages_warning: `The letter runs over ${pages} pages.`,
      pages_warning_ar: `الخطاب أطول من صفحة واحدة. الصفحات: ${pages}.`,
    };
  });
}

/** Ends the live editing of a letter whose number was released. */
function endLive({ letter_id }: { letter_id: number }, ref: string, ctx: Context): void {
  const doc = sharedFrom(codocOf(ctx.room), { letter_id });
  if (!doc) return;
  const { eid, name } = ctx.person;
  endSharing(doc, { eid, name }, ctx.now(), 'cancelled', ref);
  tellOthers(ctx, doc.id);
}

type Handlers = Record<string, (ask: never, ctx: Context) => object>;
type LetterActions = 'letters' | 'ltr_projects' | 'letter_save' | 'letter_preview' | 'letter_pdf';

export const actions: Service<Pick<OfficeActions, LetterActions>> = {
  letters({ m, path, body }, ctx) {
    const [, name = '', query] = /^letters\/([\w-]+)(?:\?(.*))?$/s.exec(path) ?? [];
    const handlers: Handlers = m === 'POST' ? POSTS : QUERIES;
    if (!Object.hasOwn(handlers, name))
      return refuse('not_found', 'There is no such path.', 'هذا المسار غير موجود.', 404);
    const ask = m === 'POST' ? body : Object.fromEntries(new URLSearchParams(query));
    return served(name, ctx, () => {
      const answer = handlers[name](ask as never, ctx);
      if (name === 'cancel' && 'ref' in answer) endLive(ask as never, answer.ref as string, ctx);
      return answer;
    });
  },
  ltr_projects: (_, ctx) => served('ltr_projects', ctx, () => ({ projects: projectsOf(ctx.room) })),
  letter_save: (_, ctx) => served('letter_save', ctx, () => save(ctx)),
  letter_preview: ({ title }, ctx) =>
    served('letter_preview', ctx, () => showLetter(ctx, draftOf(ctx), title)),
  letter_pdf: ({ letter_id, title }, ctx) =>
    served('letter_pdf', ctx, () => showLetter(ctx, savedLetter(ctx, letter_id), title)),
};
