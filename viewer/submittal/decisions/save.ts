// Save: waits for the group's newest marks, writes them into the PDF and replaces the submittal's file.

import { noVerdict } from '../../kit/failure.ts';
import { html } from '../../kit/markup.ts';
import { call } from '../base/app.ts';
import { toast } from '../base/messages.ts';
import { sheet } from '../base/sheet.ts';
import { changeErrText, errText, t } from '../base/texts.ts';
import { gmSettle } from '../marking/group.ts';
import { countText, markedPages } from '../marking/marks.ts';
import { GM, gmCanSave, outdated } from '../marking/state.ts';
import { burnMarked } from '../output/burn.ts';
import { fileName } from '../output/file-names.ts';
import { fetchNewest, isOpen, loadNewest, openInPlace } from '../pages/document.ts';
import { yieldToSave } from '../pages/scheduler.ts';
import { cfg, S } from '../state.ts';
import { begin, buttons, end, logFailure, onProgress, sent } from './decision-sheet.ts';

/** Writes the marks into the submittal's own file. */
export function openSave(): void {
  if (S.busy || !gmCanSave()) return;
  sheet.open({
    kind: 'save',
    view: () => ({
      title: t('Save the marks into the submittal?'),
      sub: countText(S.marks.length, markedPages().length),
      body: html`<p>${t('The marks are drawn into the PDF, and it replaces the current file of the submittal.')}</p>`,
      foot: buttons({ label: 'Save', icon: 'save', look: 'main', run: doSave }),
    }),
  });
}

/** The answer was lost, but the submittal's file tells whether it is the one that was sent. */
async function closeIfSaved(pdf: Uint8Array): Promise<void> {
  const marks = JSON.stringify(S.marks);
  const newest = await fetchNewest();
  const isSaved = newest?.length === pdf.length && newest.every((byte, i) => byte === pdf[i]);
  const isFree = !S.busy && (sheet.now ?? { kind: 'save' }).kind === 'save';
  if (!isSaved || !isFree || JSON.stringify(S.marks) !== marks) return;
  sent();
  await openInPlace(newest);
  toast(t('The marks are saved in the submittal.'), 'ok');
}

const NOTHING = 'Mark the drawing first.';
const OFFLINE = 'Offline — your marks are shared when you are back online';
const LOADING = 'The drawing is still loading — try again in a moment.';

async function doSave(): Promise<void> {
  if (S.busy) return;
  if (!S.marks.length) return sheet.error(t(NOTHING));
  if (!isOpen()) return sheet.error(t(LOADING));

  let failure = 'The marks could not be written into this PDF.';
  yieldToSave(true);
  try {
    begin(t('Preparing the marked PDF…'));
    const settled = await gmSettle();
    // Without the group's word, this file may replace one that a colleague has just saved.
    if (!settled.ok) return end(errText(settled, OFFLINE));
    // Somebody else has saved, and this file lacks their marks: the newest one is on its way.
    if (outdated()) return end(t(LOADING));
    if (!gmCanSave()) return end(t('The group leader saves'));
    // Their authors have just removed them.
    if (!S.marks.length) return end(t(NOTHING));
    const pdf = await burnMarked({ author: cfg.author ?? '' });
    failure = 'The action could not be completed.';
    begin(t('Saving…'));
    const ask = { file_name: fileName(), shared: GM.on ? '1' : '' } as const;
    const answer = await call('save', ask, { pdf }, onProgress);
    if (!answer.ok) {
      end(changeErrText(answer));
      return noVerdict(answer) ? void closeIfSaved(pdf) : undefined;
    }
    sent();
    if (answer.reload) loadNewest();
  } catch (error) {
    logFailure('Save', error);
    end(t(failure));
  } finally {
    yieldToSave(false);
  }
}
