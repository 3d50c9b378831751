// What the person is asked before a file in a folder is replaced.
import { html, nothing } from '../../kit/markup.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { ask, confirmBox } from '../base/ask.ts';
import { t } from '../base/texts.ts';
import { liveLoss } from '../sheet/live-base.ts';
import { S } from '../state.ts';

interface Replacing {
  /** The file's name, when the question has to say which file is replaced. */
  name?: string;
  /** When somebody else changed the file. */
  changedAt?: string;
  /** What the new file lacks, an English text; '' for nothing. */
  loss?: string;
  /** The offer to keep a copy under this name. */
  backup?: { name: string; ticked: boolean };
}

const warning = (text: string) => html`<p class="alert wait">⚠ <span>${text}</span></p>`;

/** Null for Cancel, else whether a copy is to be kept. */
export async function askReplace({
  name,
  changedAt,
  loss,
  backup,
}: Replacing): Promise<{ keep: boolean } | null> {
  const changed = changedAt !== undefined;
  const sentence = name && t('Replace “%f” in the project folder with your changes?', { f: isolated(name) });
  const lost =
    'This file was changed in the folder after you opened it (%a). Replacing it loses those changes.';
  const box =
    backup &&
    html`<label class="tick"><input type="checkbox" data-f="keep" ?checked=${backup.ticked}>
      <span>${t('Keep a copy of the file as it was: %f', { f: isolated(backup.name) })}</span></label>`;
  const answer = await ask({
    title: t('Save'),
    body: html`${sentence ? html`<p>${sentence}</p>` : nothing}
      ${changed ? warning(t(lost, { a: ltr(changedAt) })) : nothing}
      ${loss ? warning(t(loss)) : nothing}${box ?? nothing}`,
    yes: 'Replace',
    danger: changed || !!loss,
  });
  return answer ? { keep: answer.keep === true } : null;
}

/** Whether a new file is to be made in this format, also when it lacks something. */
export async function mayLose(format: string): Promise<boolean> {
  const loss = await liveLoss(format);
  return !loss || confirmBox(isolated(S.name), t(loss), 'OK', true);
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
