// Project folders: looking into them, and the three ways of saving into them.
//
// A page's address can ask: `meanwhile=changed` or `gone` for a colleague who saves or removes the file right after it
// was opened; `refuse=live`, `busy`, `copy_failed`, `no_upload` or `unknown` for that answer to a save ("live" only for
// the opened file, "copy_failed" only when a copy is asked for, "unknown" after the file was written).
import type { FileStamp, FolderPlace, OfficeActions } from '../../../viewer/office/actions.ts';
import { roles } from '../people.ts';
import { type Context, type Refusal, refuse, type Service } from '../types.ts';
import { beginFileSave, editedLive, type LiveFileSave } from './codoc/file-saves.ts';
import { keepAsSaved, openedFile, placeOf } from './opened-file.ts';
import {
  dirOf,
  entriesOf,
  type FolderFile,
  fileAt,
  folderTime,
  hasFolder,
  hold,
  joinPath,
  nameOf,
  projectsOf,
  removeFile,
  stampOf,
  writeFile,
} from './store.ts';

/** What somebody at a computer does with the folders: the start page and tests ask for it, no screen does. */
export interface ComputerActions {
  /** Without bytes the file is removed. */
  folder_put: { ask: { pid: number; path: string }; answer: object; bytes: 'file' };
}

const noBrowsing = () =>
  refuse('forbidden', 'You may not look into project folders.', 'ليست لديك صلاحية عرض مجلدات المشاريع.', 403);
const noFolder = () => refuse('not_found', 'This folder does not exist.', 'هذا المجلد غير موجود.', 404);
const noFile = () => refuse('not_found', 'This file does not exist.', 'هذا الملف غير موجود.', 404);
const copyFailed = () =>
  refuse(
    'copy_failed',
    'The copy of the old file could not be made, so nothing was saved.',
    'تعذّر إنشاء نسخة من الملف القديم، فلم يُحفظ شيء.',
    500,
  );

const isAsked = ({ query }: Context, code: string) => query.get('refuse') === code;

/** Why nothing can be written at this place now. */
function whyNotWritable({ pid, dir, name }: FolderPlace, ctx: Context): Refusal | null {
  if (!ctx.person.can('upload') || isAsked(ctx, 'no_upload'))
    return refuse(
      'no_upload',
      'You may not upload to project folders.',
      'ليست لديك صلاحية الرفع إلى مجلدات المشاريع.',
      403,
    );
  if (!hasFolder(ctx.room, pid, dir)) return noFolder();
  if (/^[. ]*$|[\\/:*?"<>|\p{Cc}]/u.test(name) || hasFolder(ctx.room, pid, joinPath(dir, name)))
    return refuse('bad_name', 'A file cannot have this name.', 'لا يمكن استخدام هذا الاسم لملف.', 400);
  if (isAsked(ctx, 'busy'))
    return refuse(
      'busy',
      'Somebody else is saving this file now. Try again in a moment.',
      'يحفظ شخص آخر هذا الملف الآن. حاول مرة أخرى بعد لحظات.',
      409,
    );
  return null;
}

/** The answer to a save that was written. */
const verdict = <Answer>(ctx: Context, answer: Answer): Answer | Refusal =>
  isAsked(ctx, 'unknown')
    ? refuse(
        'unknown',
        'No answer came, so it is not known whether the file was saved. Look into the folder before you save again.',
        'لم يصل أي ردّ، فلا يُعرف هل حُفظ الملف. تحقّق من المجلد قبل أن تحفظ مرة أخرى.',
        0,
      )
    : answer;

/** Copies a file under a name that is free in its folder, and answers that name. */
function backUp(ctx: Context, pid: number, old: OldFile, wanted: string): string {
  const pathOf = (name: string) => joinPath(dirOf(old.path), name);
  let name = wanted;
  for (let n = 2; fileAt(ctx.room, pid, pathOf(name)); n++) name = wanted.replace(/(\.\w+)?$/, ` (${n})$1`);
  writeFile(ctx, pid, pathOf(name), old.content);
  return name;
}

function backupName(name: string, { query, now }: Context): string {
  const words = query.get('lang') === 'ar' ? 'قبل التعديل' : 'before edit';
  return name.replace(/(\.\w+)?$/, ` (${words} ${folderTime(now()).slice(0, 16).replace(':', '-')})$1`);
}

type OldFile = FolderFile & { content: Uint8Array; stamp: FileStamp };

/** Runs `save` with the file that lies at a place, and lets no other save come between. */
async function withOldFile<Answer>(
  place: FolderPlace,
  ctx: Context,
  save: (old?: OldFile) => Answer,
): Promise<Answer> {
  const at = () => fileAt(ctx.room, place.pid, joinPath(place.dir, place.name));
  const file = at();
  if (!file) return save();
  const content = await file.bytes();
  if (at() !== file) return withOldFile(place, ctx, save);
  return save({ ...file, content, stamp: { size: content.length, modified: file.modified } });
}

function isOpenedFile({ pid, dir, name }: FolderPlace, ctx: Context): boolean {
  const opened = placeOf(ctx);
  return opened.pid === pid && opened.path === joinPath(dir, name);
}

/** What a colleague does to the file that was just opened. */
export async function actMeanwhile(ctx: Context): Promise<void> {
  const { pid, path } = placeOf(ctx);
  const bytes = openedFile(ctx)?.bytes;
  if (ctx.query.get('meanwhile') === 'changed' && bytes) writeFile(ctx, pid, path, bytes);
  if (ctx.query.get('meanwhile') === 'gone') removeFile(ctx.room, pid, path);
}

/** The save in one call. Without `live` the stamp that came with the call must be the file's. */
function saveFile(ask: OfficeActions['app_save']['ask'], ctx: Context, live: LiveFileSave | null) {
  const bytes = ctx.bytes('file');
  const known: FileStamp | null = live ? live.known : ask.stamp ? JSON.parse(ask.stamp) : null;
  return withOldFile(ask, ctx, (old) => {
    const changed =
      !!old && !!known && (known.size !== old.stamp.size || known.modified !== old.stamp.modified);
    if (old && !ask.replace) {
      if (!known) return refuse('exists', 'A file of this name exists already.', 'يوجد ملف بهذا الاسم.', 409);
      if (changed)
        return {
          ...refuse('changed', 'The file was changed after you opened it.', 'تغيّر الملف بعد أن فتحته.', 409),
          now: old.stamp,
        };
    }
    if (old && ask.keep_copy && isAsked(ctx, 'copy_failed')) return copyFailed();
    const backup = old && ask.keep_copy ? backUp(ctx, ask.pid, old, backupName(ask.name, ctx)) : undefined;
    const { path, modified } = writeFile(ctx, ask.pid, joinPath(ask.dir, ask.name), bytes);
    const name = nameOf(path);
    if (ask.keepwork) keepAsSaved(ctx, { name, bytes });
    const stamp = { size: bytes.length, modified };
    return verdict(ctx, {
      saved: true,
      name,
      dir: ask.dir,
      rel: path,
      stamp,
      replaced: !!old,
      changed_over: changed,
      backup,
      codoc: live?.record(stamp),
    });
  });
}

type FolderActions =
  'folder_read' | 'projects' | 'folder_list' | 'stamp' | 'app_save' | 'upload' | 'mail_to_folder';

export const actions: Service<Pick<OfficeActions, FolderActions> & ComputerActions> = {
  projects: (_, { person, room }) =>
    person.can('browse-folders') ? { projects: projectsOf(room) } : noBrowsing(),

  folder_list({ pid, path }, { person, room }) {
    if (!person.can('browse-folders')) return noBrowsing();
    return hasFolder(room, pid, path) ? { entries: entriesOf(room, pid, path) } : noFolder();
  },

  async stamp({ pid, dir, name }, { person, room }) {
    if (!person.can('browse-folders')) return noBrowsing();
    const file = fileAt(room, pid, joinPath(dir, name));
    return file ? { ...(await stampOf(file)), gone: false } : { size: 0, modified: '', gone: true };
  },

  async app_save(ask, ctx) {
    const refusal = whyNotWritable(ask, ctx);
    if (refusal) return refusal;
    if (isAsked(ctx, 'live') && isOpenedFile(ask, ctx)) return editedLive(roles.engineer.name);
    const live = beginFileSave(ask, ctx);
    if (live && 'code' in live) return live;
    try {
      return await saveFile(ask, ctx, live);
    } finally {
      live?.end();
    }
  },

  upload(ask, ctx) {
    const refusal =
      whyNotWritable(ask, ctx) ?? (ask.bak ? whyNotWritable({ ...ask, name: ask.bak }, ctx) : null);
    if (refusal) return refusal;
    const bytes = ctx.bytes('file');
    return withOldFile(ask, ctx, (old) => {
      if (old && !ask.overwrite) return { exists: true };
      if (old && ask.bak) {
        if (isAsked(ctx, 'copy_failed')) return copyFailed();
        backUp(ctx, ask.pid, old, ask.bak);
      }
      writeFile(ctx, ask.pid, joinPath(ask.dir, ask.name), bytes);
      if (ask.keep) keepAsSaved(ctx, { name: ask.name, bytes });
      return verdict(ctx, {});
    });
  },

  mail_to_folder(ask, ctx) {
    const refusal = whyNotWritable(ask, ctx);
    if (refusal) return refusal;
    const attachment = ctx.query.get('src') === 'mail' && openedFile(ctx);
    if (!attachment) return noFile();
    const path = joinPath(ask.dir, ask.name);
    if (fileAt(ctx.room, ask.pid, path) && !ask.overwrite) return { exists: true };
    return verdict(ctx, { name: nameOf(writeFile(ctx, ask.pid, path, attachment.bytes).path) });
  },

  folder_put({ pid, path }, ctx) {
    if (!hasFolder(ctx.room, pid, '')) return noFolder();
    if (ctx.brought('file')) writeFile(ctx, pid, path, ctx.bytes('file'));
    else removeFile(ctx.room, pid, path);
    return {};
  },

  async folder_read({ pid, path }, ctx) {
    const file = fileAt(ctx.room, pid, path);
    return file ? { url: hold(ctx, await file.bytes()) } : noFile();
  },
};
