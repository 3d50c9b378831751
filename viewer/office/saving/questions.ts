// What the person is asked before a file in a folder is replaced.
import { html, nothing } from '../../kit/markup.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { ask, confirmBox } from '../base/ask.ts';
import { t } from '../base/texts.ts';

interface Replacing {
  /** The file's name, when the question has to say which file is replaced. */
  name?: string;
  /** When somebody else changed the file. */
  changedAt?: string;
  /** The offer to keep a copy under this name. */
  backup?: Backup;
}

interface Backup {
  name: string;
  ticked: boolean;
}

const warning = (text: string) => html`<p class="alert wait">⚠ <span>${text}</span></p>`;

const copyBox = (backup?: Backup) =>
  backup
    ? html`<label class="tick"><input type="checkbox" data-f="keep" ?checked=${backup.ticked}>
        <span>${t('Keep a copy of the file as it was: %f', { f: isolated(backup.name) })}</span></label>`
    : nothing;

/** Null for Cancel, else whether a copy is to be kept. */
export async function askReplace({ name, changedAt, backup }: Replacing): Promise<{ keep: boolean } | null> {
  const changed = changedAt !== undefined;
  const sentence = name && t('Replace “%f” in the project folder with your changes?', { f: isolated(name) });
  const lost =
    'This file was changed in the folder after you opened it (%a). Replacing it loses those changes.';
  const answer = await ask({
    title: t('Save'),
    body: html`${sentence ? html`<p>${sentence}</p>` : nothing}${changed ? warning(t(lost, { a: ltr(changedAt) })) : nothing}${copyBox(backup)}`,
    yes: 'Replace',
    danger: changed,
  });
  return answer ? { keep: answer.keep === true } : null;
}

/** What the file loses, an English text, is to be known before it is saved so. The answer is as above. */
export async function askLosing(loss: string, backup?: Backup): Promise<{ keep: boolean } | null> {
  const body = html`${warning(t(loss))}${copyBox(backup)}`;
  const answer = await ask({ title: t('Save'), body, yes: 'Save', danger: true });
  return answer ? { keep: answer.keep === true } : null;
}

export const askExisting = (name: string): Promise<boolean> =>
  confirmBox(
    t('Replace'),
    t('“%f” already exists in this folder. Replace it?', { f: isolated(name) }),
    'Replace',
    true,
  );

/** The file is being edited live: true to open that document. `onCopy` runs when a copy is asked for instead. */
export async function askLive(name: string, by: string, onCopy: () => void): Promise<boolean> {
  const text = t(
    '“%f” is being edited live by %o now. Saving this editor would put a different copy over the live document’s file. Open the live document and copy your changes into it, or save this editor under another name.',
    { f: isolated(name), o: by },
  );
  const answer = await ask({
    title: t('Live document'),
    body: warning(text),
    no: 'Save as a copy',
    noTip: 'Save this editor under another name — the live document is not touched',
    yes: 'Open the live document',
    yesTip: 'Open the live document of this file — this editor stays open so you can copy your changes',
    onNo: onCopy,
  });
  return answer !== false;
}
