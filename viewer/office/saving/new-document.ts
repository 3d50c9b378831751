// A new document, which the server makes from a template and which opens straight in its editor.
import { call, fetchBytes } from '../base/app.ts';
import { setName } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { extOf } from '../base/names.ts';
import { mayEdit, WHY_KEY } from '../base/reasons.ts';
import { errOf, t, texts } from '../base/texts.ts';
import { paint } from '../events.ts';
import { sheetOpen } from '../sheet/host.ts';
import { C, S } from '../state.ts';
import { newWord, takeLook } from '../word/edit/opening.ts';

/**
 * Asks the app for a template and opens it in the editor that fits `S.kind`: a word document comes
 * as HTML inside the answer, a sheet as an address whose bytes become `S.orig`. The name and
 * extension are settled before anything is painted or opened. Failures are thrown, so the caller
 * has to show them.
 */
const FAILED = 'The new document could not be prepared.';

export async function startNew(): Promise<void> {
  if (!mayEdit()) throw err(t(WHY_KEY), 'nokey');
  const blank = S.kind === 'sheet' ? 'sheet' : 'word';
  // Only these two templates count; another value falls back to the blank document of this kind.
  const kind = C.template === 'letter' || C.template === 'boq' ? C.template : blank;
  const answer = await call('template', { kind, lang: texts.language });
  if (!answer.ok) throw err(errOf(answer, FAILED));
  if (typeof answer.name === 'string' && extOf(answer.name)) setName(answer.name);
  // Without an extension Save would have no format.
  S.ext ||= S.kind === 'sheet' ? 'xlsx' : 'docx';
  paint();
  if (S.kind === 'word') {
    takeLook(answer);
    return newWord(answer.html ?? '');
  }
  if (!answer.url) throw err(t(FAILED));
  S.orig = await fetchBytes(answer.url);
  S.mode = 'edit';
  await sheetOpen();
}
