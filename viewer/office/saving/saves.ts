// Save, Save as a new name, and Save to a project folder.
import { localTime } from '../../kit/local-time.ts';
import { html } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import type { FolderPlace } from '../actions.ts';
import { ask } from '../base/ask.ts';
import { bridgeDirty, locText, setDirty, setName } from '../base/document.ts';
import { OwnError } from '../base/errors.ts';
import { edUsed, mailDirect, ownFmt, saveFmt } from '../base/formats.ts';
import { backupName, baseOf } from '../base/names.ts';
import { toast } from '../base/page.ts';
import { folderWhy, liveWhy, saveWhy, WHY_FOLDER } from '../base/reasons.ts';
import { refused, run } from '../base/run.ts';
import { t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { liveLoss } from '../sheet/live-base.ts';
import { C, type FolderSource, S } from '../state.ts';
import { edClean } from '../word/edit/content.ts';
import { type Taken, takeBytes } from './bytes.ts';
import { type Choice, fileFields, fileName, fileWhy } from './file-fields.ts';
import { allSent, seeOwnSave } from './live.ts';
import { picker } from './picker.ts';
import { askReplace, mayLose } from './questions.ts';
import { changedMeanwhile, doubtWritten, takeStamp } from './stamps.ts';
import { appSaveAsk, putMail, putOver, putWithAsk, relOf, type Written } from './writes.ts';

const keyOf = ({ pid, dir, name }: FolderPlace) => [pid, dir, name].join('|');

/** On a fresh turn: the save that asked has to end first. */
const onCopy = () => void setTimeout(S.src.kind === 'folder' ? saveAsName : saveToFolder);

/** The document is the written file from now on. It stays changed when the person went on typing meanwhile. */
function saved(file: Written, plabel: string, { bytes, edits }: Taken): void {
  const { pid, dir, name, codoc } = file;
  const { co } = S;
  S.src = { kind: 'folder', pid, plabel, dir, name, rel: relOf(file), live: co ? true : undefined };
  setName(name);
  if (co && codoc) co.name = name;
  S.orig = bytes;
  if (S.ext === 'docx' && !edUsed()) S.docxBytes = bytes;
  S.okKey = keyOf(file);
  if (S.edits === edits) {
    edClean();
    setDirty(false);
    S.savedAt = localTime();
  }
  bridgeDirty();
  // Somebody else may have saved since; then the stamp is that of their file.
  if (!co || !codoc || seeOwnSave(co, codoc)) takeStamp(file.stamp, bytes.length);
  paint();
}

function tellSaved(quiet: boolean, { backup }: Written): void {
  const done = quiet ? t('Saved %t', { t: localTime() }) : t('Saved to the project folder.');
  toast(backup ? `${done} ${t('Copy: %f', { f: isolated(backup) })}` : done, 'ok');
}

/** Settles like `writing` a file in place of the document's own. */
async function replacing<File>(writing: Promise<File>, { bytes }: Taken): Promise<File> {
  try {
    return await writing;
  } catch (failure) {
    if (failure instanceof OwnError && failure.code === 'unsure') void doubtWritten(bytes.length);
    throw failure;
  }
}

/** Save where the server compares the stamps. Only the first Save of a file asks, unless it could do harm. */
async function saveNow({ pid, dir, name, plabel }: FolderSource, again: boolean): Promise<void> {
  if (S.co) await allSent(S.co);
  const loss = await liveLoss(S.ext);
  // Without a stamp the server cannot tell whether somebody else changed the file. It knows that of a live document.
  const canCompare = () => !!(S.stamp || S.co);
  // Who has joined a live document never saw what of its file the editor cannot keep.
  const backup = S.orig || S.co ? { name: backupName(name), ticked: true } : undefined;
  const quiet = again && !loss && canCompare();
  const choice = quiet ? { keep: false } : await askReplace({ name, loss, backup });
  if (!choice) return;
  const taken = await takeBytes(S.ext, true);
  const place = { pid, dir, name, plabel };
  const options = { ...place, ...choice, stamp: S.stamp, replace: !canCompare(), own: true, onCopy };
  const file = await replacing(appSaveAsk(options, taken), taken);
  if (!file) return;
  saved(file, plabel, taken);
  tellSaved(quiet, file);
}

/** Save by the app's upload, where the screen compares the stamps. */
async function saveOld({ pid, dir, name, plabel }: FolderSource, again: boolean): Promise<void> {
  const { changedAt, sure } = await changedMeanwhile();
  const isUntouched = sure && changedAt === undefined;
  const quiet = again && isUntouched;
  const copy = { name: backupName(name), ticked: true };
  const backup = isUntouched && !S.orig ? undefined : copy;
  const choice = quiet ? { keep: false } : await askReplace({ name, changedAt, backup });
  if (!choice) return;
  const taken = await takeBytes(S.ext, true);
  const file = await replacing(putOver({ pid, dir, name }, choice.keep ? copy.name : '', taken.bytes), taken);
  saved(file, plabel, taken);
  tellSaved(quiet, file);
}

/** Replaces the folder file that the document is. */
async function doSave(src: FolderSource): Promise<void> {
  if (refused(saveWhy())) return;
  if (saveFmt() !== S.ext) {
    toast(t('Macros cannot be kept — the workbook is saved as .xlsx.'), 'warn');
    return saveAsName();
  }
  await run('Saving…', () => (C.appSave ? saveNow : saveOld)(src, S.okKey === keyOf(src)));
}

async function saveTo({ pid, plabel, dir, name: typed, fmt }: Choice): Promise<void> {
  const place = { pid, dir, name: fileName(typed, fmt) };
  const own = ownFmt(fmt);
  if (own && refused(liveWhy())) return;
  await run(fmt === 'pdf' ? 'Preparing the PDF…' : 'Saving…', async () => {
    if (!(await mayLose(fmt))) return;
    const taken = await takeBytes(fmt, own);
    let file: Written | null;
    if (mailDirect(fmt)) file = await putMail(place);
    else if (C.appSave)
      file = await appSaveAsk({ ...place, plabel, stamp: null, keep: false, own, onCopy }, taken);
    else file = await putWithAsk(place, taken.bytes, own);
    if (!file) return;
    if (own) saved(file, plabel, taken);
    toast(t('Saved as %f.', { f: isolated(file.name) }), 'ok');
  });
}

export async function saveAsName(): Promise<void> {
  const { src } = S;
  if (src.kind !== 'folder' || refused(C.canFolder ? '' : WHY_FOLDER)) return;
  const isOwnName = (name: string, fmt: string) =>
    fileName(name, fmt).toLowerCase() === src.name.toLowerCase();
  const answer = await ask<{ name: string; fmt: string }>({
    title: t('Save as a new name…'),
    body: html`${fileFields(baseOf(S.name), saveFmt())}<p class="note">${t('Into the same folder:')} 📁 <bdi>${locText().text}</bdi></p>`,
    yes: 'Save',
    check: ({ name, fmt }) =>
      fileWhy(name, fmt) ||
      (isOwnName(name, fmt) ? t('That is the name it has now — use Save, or type another name.') : ''),
  });
  if (answer) await saveTo({ ...src, ...answer });
}

export async function saveToFolder(): Promise<void> {
  if (refused(folderWhy())) return;
  const first = { pid: 0, plabel: '', dir: '', ...S.src, name: baseOf(S.name), fmt: saveFmt() };
  const choice = await picker(t('Save to a project folder…'), first);
  if (choice) await saveTo(choice);
}

/** Save as the head's button and the keyboard mean it, for any document but a letter. */
export async function saveDocument(): Promise<void> {
  if (S.src.kind === 'folder') await doSave(S.src);
  else if (S.src.kind === 'new' || !refused(saveWhy())) await saveToFolder();
}
