// The marks for the rejection of a drawing change.

import { html } from '../../kit/markup.ts';
import { call } from '../base/app.ts';
import { titleOf } from '../base/config.ts';
import { sheet } from '../base/sheet.ts';
import { changeErrText, t } from '../base/texts.ts';
import { backup } from '../marking/changes.ts';
import { noteText } from '../output/request-text.ts';
import { isOpen } from '../pages/document.ts';
import { cfg, S } from '../state.ts';
import { buttons, end, logFailure, onProgress, summary, textField, toMarkup } from './decision-sheet.ts';
import { sendPictures } from './page-pictures.ts';

/** Hands the marks to the rejection of a drawing change, which is pressed on a screen of the app. */
export function openReject(): void {
  if (S.busy || !cfg.can.reject) return;
  sheet.open({
    kind: 'reject',
    tall: true,
    focus: S.marks.length ? undefined : 'textarea',
    view: () => ({
      title: t('Marks for the rejection'),
      sub: titleOf(cfg),
      body: html`${
        S.marks.length
          ? summary()
          : html`<p>${t('Draw your marks on the drawing first (Markup), then reject.')}</p>`
      }${textField('note', 'Why do you reject it? (you can also write it in the reject box)', 4000)}${toMarkup('Markup')}`,
      foot: buttons({
        label: 'Use these marks for the rejection',
        icon: 'check',
        look: 'main',
        run: doReject,
      }),
    }),
  });
}

async function doReject(): Promise<void> {
  if (S.busy) return;
  backup();
  if (!S.marks.length) return sheet.error(t('Mark the drawing first.'));
  if (!isOpen()) return sheet.error(t('The drawing is still loading — try again in a moment.'));
  try {
    const ask = { text: S.note.trim(), note: noteText(), marks: S.marks.length };
    const answer = await sendPictures(Math.trunc(Number(cfg.docId)) || 0, ({ slots, ...pictures }) =>
      call('reject', { ...ask, ...pictures }, slots, onProgress),
    );
    end(answer.ok ? '' : changeErrText(answer));
    // The marks stay: until the rejection itself is pressed, they can still be changed.
    if (answer.ok) sheet.close();
  } catch (failure) {
    logFailure('Reject', failure);
    end(t('The marked pages could not be prepared. Try again.'));
  }
}
