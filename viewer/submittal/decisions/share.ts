// Sharing the document, or opening it in another app.
import { call } from '../base/app.ts';
import { toast } from '../base/messages.ts';
import { setBusy } from '../base/sheet.ts';
import { changeErrText, errText, t } from '../base/texts.ts';
import { burnOrPictures } from '../output/burn.ts';
import { fileName, markedName } from '../output/file-names.ts';
import { isOpen } from '../pages/document.ts';
import { fileBytes } from '../pages/pdf-pages.ts';
import { cfg, S } from '../state.ts';
import { logFailure } from './decision-sheet.ts';

const FAILED = {
  share: 'The file could not be shared.',
  whatsapp: 'The file could not be sent.',
  open: 'The file could not be opened.',
};

const FAILED_MS = 4500;

/** Hands the document to the phone, with the marks in it when there are any. */
export async function doShare(action: keyof typeof FAILED = 'share'): Promise<void> {
  // While another action is running, or when `cfg.can` does not allow this one, the tap is dropped
  // without a message.
  if (S.busy || !cfg.can[action]) return;
  const marked = S.marks.length > 0;
  // Bytes or an opened document are enough to hand over a plain file. With marks the document must
  // also be open, because they are written into it first.
  if (!(S.bytes ?? S.doc) || (marked && !isOpen()))
    return toast(t('The PDF is still loading — try again in a moment.'), 'err');
  let wrong = '';
  setBusy(true);
  toast(t('Preparing…'), 'busy');
  try {
    const pdf = marked ? await burnOrPictures({ author: cfg.author ?? '' }) : null;
    const answer = await call(
      action,
      { name: pdf ? markedName() : fileName() },
      { pdf: pdf ?? (await fileBytes()) },
    );
    // Cancelling counts as no error, so `wrong` stays empty. If burning gave null, the file went
    // out without its marks and under its plain name, so the user is told even though the call
    // succeeded.
    if (!answer.ok)
      wrong =
        answer.code === 'cancelled'
          ? ''
          : (action === 'open' ? errText : changeErrText)(answer, FAILED[action]);
    else if (marked && !pdf) wrong = t('The marks could not be written into this PDF.');
  } catch (failure) {
    logFailure(action, failure);
    wrong = t(FAILED[action]);
  }
  // Reached after a failure too, since the catch keeps it; otherwise the screen would stay busy.
  setBusy(false);
  toast(wrong, 'err', FAILED_MS);
}
