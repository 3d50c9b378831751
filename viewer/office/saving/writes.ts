// The three ways in which a file gets into a project folder, each with the questions that its answers lead to. They
// answer what was written, null when the person said no, and reject with the server's refusal.
import type { BridgeFailure } from '../../bridge/contract.ts';
import type { LiveSaveRecord } from '../../codoc/service.ts';
import { noVerdict } from '../../kit/failure.ts';
import type { FileStamp, FolderPlace } from '../actions.ts';
import { call } from '../base/app.ts';
import { err } from '../base/errors.ts';
import { backupName } from '../base/names.ts';
import { errOfChange } from '../base/texts.ts';
import { S } from '../state.ts';
import type { Taken } from './bytes.ts';
import { askExisting, askLive, askReplace } from './questions.ts';
import { stampOf } from './stamps.ts';

/** The file as the server wrote it. */
export interface Written extends FolderPlace {
  stamp?: FileStamp;
  /** The name of the copy that was kept. */
  backup?: string;
  /** The save of a live document, as everybody sees it. */
  codoc?: LiveSaveRecord;
}

export interface SaveOptions extends FolderPlace {
  plabel: string;
  /** What the folder's file is expected to be; null for a new one. */
  stamp: FileStamp | null;
  /** Keep a copy of the file as it was. */
  keep: boolean;
  /** Write over a changed or existing file. */
  replace?: boolean;
  /** The written file becomes the document's own. */
  own: boolean;
  /** The person would rather save under another name. */
  onCopy(): void;
}

const flag = (on: boolean | undefined) => (on ? 1 : 0);

export const relOf = ({ dir, name }: FolderPlace): string => (dir ? `${dir}/${name}` : name);

const given = (text: unknown, fallback: string) => (typeof text === 'string' && text ? text : fallback);

const refusal = (answer: Omit<BridgeFailure, 'ok'> & { ok: boolean }): Error =>
  err(errOfChange(answer, 'The file could not be saved.'), noVerdict(answer) ? 'unsure' : '');

/** The server's save in one call, which itself compares, keeps the copy and writes. */
export async function appSaveAsk(options: SaveOptions, taken: Taken): Promise<Written | null> {
  const { pid, dir, name, plabel, stamp, keep, replace, own } = options;
  const answer = await call(
    'app_save',
    {
      pid,
      dir,
      name,
      plabel,
      stamp: stamp ? JSON.stringify(stamp) : '',
      keep_copy: flag(keep),
      replace: flag(replace),
      keepwork: flag(own),
      ...taken.live,
    },
    { file: taken.bytes },
  );
  if (answer.ok && answer.saved) {
    const place = {
      pid,
      dir: typeof answer.dir === 'string' ? answer.dir : dir,
      name: given(answer.name, name),
    };
    return { ...place, stamp: answer.stamp, backup: given(answer.backup, ''), codoc: answer.codoc };
  }
  const code = answer.ok ? '' : answer.code;
  if (code === 'changed' && !replace) {
    const now = stampOf(answer.now ?? {});
    if (now.size === S.sent) {
      // An earlier save did arrive, and only its answer was lost.
      S.sent = null;
      return appSaveAsk({ ...options, stamp: now, keep: true }, taken);
    }
    const backup = { name: backupName(name), ticked: true };
    const choice = await askReplace({ changedAt: now.modified, backup });
    return choice && appSaveAsk({ ...options, ...choice, replace: true }, taken);
  }
  if (code === 'exists' && !replace)
    return (await askExisting(name)) ? appSaveAsk({ ...options, replace: true }, taken) : null;
  if (code !== 'live' || taken.live) {
    // The server tells everybody of a live document's save, also of one whose answer was lost.
    if (taken.live) S.co?.S.schedule(0);
    throw refusal(answer);
  }
  if (await askLive(name, given(answer.by, ''), options.onCopy))
    void call('open_live', { pid, path: relOf(options), name, how: 'join' });
  return null;
}

/** The app's own upload over the document's file; `bak` names the copy to keep, '' for none. */
export async function putOver(place: FolderPlace, bak: string, bytes: Uint8Array): Promise<Written> {
  const answer = await call('upload', { ...place, overwrite: 1, bak, keep: 1 }, { file: bytes });
  if (!answer.ok || answer.exists) throw refusal(answer);
  return place;
}

/** Writes without overwriting, and when the name is taken once more after a question. */
async function askingIfTaken(
  place: FolderPlace,
  write: (overwrite: 0 | 1) => Promise<{ ok: boolean; exists?: boolean; name?: string }>,
): Promise<Written | null> {
  let answer = await write(0);
  if (answer.ok && answer.exists) {
    if (!(await askExisting(place.name))) return null;
    answer = await write(1);
  }
  if (!answer.ok || answer.exists) throw refusal(answer);
  return { ...place, name: given(answer.name, place.name) };
}

/** The app's own upload of a new file. */
export const putWithAsk = (place: FolderPlace, bytes: Uint8Array, own: boolean): Promise<Written | null> =>
  askingIfTaken(place, (overwrite) =>
    call('upload', { ...place, overwrite, keep: flag(own) }, { file: bytes }),
  );

/** The server copies the untouched attachment from the mail. */
export const putMail = (place: FolderPlace): Promise<Written | null> =>
  askingIfTaken(place, (overwrite) => call('mail_to_folder', { ...place, overwrite }));
