// The Word / Excel screen: its start configuration, and the way to its actions, which the files of office/ answer.
//
// Its address can ask:
//   doc=offer-ar            a sample by its short name (sample/office/paths.ts); the English offer unless given
//   file=Offers/A.docx      any file of a project's folder, with pid=121 for another project than the sample
//   src=mail, src=phone     that file as an e-mail attachment, or as a file on the phone
//   src=new                 a new document: template=word (the default), letter, sheet or boq
//   src=letter              a numbered letter; see office/letters.ts
//   src=live                a document that several people edit at once; see office/codoc.ts
//   mode=edit, warn=TEXT    Edit at once; a warning at the start
//   app_save=off            an app without the save in one call
//   mail_direct=off         a server that cannot copy attachments by itself
//   stamp=off               no stamp in the configuration
//   broken=stamp,send-email the server does these actions and paths, but the connection breaks before its answer
//   converter=off           see office/conversion.ts; meanwhile= and refuse= in office/folders.ts, phone= in office/phone.ts
// Managers and engineers may do everything here (WhatsApp only managers), technicians may only look, and a customer is a guest.
import type { OfficeConfig } from '../../viewer/office/actions.ts';
import { actMeanwhile } from './office/folders.ts';
import { openFile, placeOf } from './office/opened-file.ts';
import { dirOf, fileAt, heldFile, hold, labelOf, nameOf, stampOf } from './office/store.ts';
import { inSample } from './project.ts';
import { connectionBroke } from './troubles.ts';
import type { Context, ServiceFile } from './types.ts';

/** A file of office/ joins by itself with its `actions`; what its `config` gives is added to the screen's. */
const parts = Object.values(
  import.meta.glob<ServiceFile>(['./office/*.ts', '!./office/*.test.ts'], { eager: true }),
);

function newDocument({ query }: Context): OfficeConfig {
  const template = query.get('template') ?? 'word';
  const isSheet = template === 'sheet' || template === 'boq';
  return {
    src: 'new',
    template,
    kind: isSheet ? 'sheet' : 'word',
    name: isSheet ? 'workbook.xlsx' : 'document.docx',
  };
}

async function fileDocument(ctx: Context): Promise<OfficeConfig> {
  const { room, query } = ctx;
  const src = query.get('src') ?? 'folder';
  const { pid, path } = placeOf(ctx);
  const opened = await openFile(ctx);
  const url = opened && hold(ctx, opened.bytes);
  const [, base, ending = ''] = /^(.*?)(\.\w+)?$/s.exec(nameOf(path))!;
  // Only a name from outside the folders can hold any sign.
  const foreignName = inSample(room, { name: base }).name + ending;
  if (src === 'phone') return { src, url, name: foreignName };
  const project = { projectId: pid, projectLabel: labelOf(room, pid) };
  if (src === 'mail') return { src, url, name: foreignName, ...project };
  const file = fileAt(room, pid, path);
  const stamp = file && query.get('stamp') !== 'off' ? await stampOf(file) : undefined;
  await actMeanwhile(ctx);
  return { src, url, name: nameOf(path), ...project, dir: dirOf(path), rel: path, stamp };
}

async function documentOf(ctx: Context): Promise<OfficeConfig> {
  const src = ctx.query.get('src');
  if (src === 'letter' || src === 'live') return { src };
  return src === 'new' ? newDocument(ctx) : fileDocument(ctx);
}

export async function config(ctx: Context): Promise<OfficeConfig> {
  const { query, person } = ctx;
  const own: OfficeConfig = {
    ...(await documentOf(ctx)),
    mode: query.get('mode') ?? undefined,
    warn: query.get('warn') ?? undefined,
    me: { eid: person.eid, name: person.name },
    guest: !person.staff,
    canEdit: person.can('edit-documents'),
    canView: person.can('view-documents'),
    canFolder: person.can('upload'),
    canBrowse: person.can('browse-folders'),
    canLetters: person.can('write-letters'),
    canMail: person.can('mail-letters'),
    canWa: person.can('whatsapp-letters'),
    appSave: query.get('app_save') !== 'off',
    mailDirect: query.get('mail_direct') !== 'off',
  };
  return Object.assign(own, ...(await Promise.all(parts.map((part) => part.config?.(ctx)))));
}

type Serve = NonNullable<ServiceFile['actions']>[string];

/** `broken` names an action, or the server's path that `letters` or `codoc` carries. */
const breakable =
  (action: string, serve: Serve): Serve =>
  async (ask, ctx) => {
    const answer = await serve(ask, ctx);
    const name = ask.m ? ask.path.split(/[/?]/)[1] : action;
    return ctx.query.get('broken')?.split(',').includes(name) ? connectionBroke() : answer;
  };

export const actions: ServiceFile['actions'] = Object.fromEntries(
  parts.flatMap((part) =>
    Object.entries(part.actions ?? {}).map(([action, serve]) => [action, breakable(action, serve)]),
  ),
);

export const files: ServiceFile['files'] = { doc: (key, { room }) => heldFile(room, key) };

export const ownScreenOnly = true;
