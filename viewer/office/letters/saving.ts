// Saving a letter, and seeing it as a PDF before and after.
import { noVerdict } from '../../kit/failure.ts';
import { localTime } from '../../kit/local-time.ts';
import { ltr } from '../../kit/texts.ts';
import type { LetterPayload } from '../actions.ts';
import { call, u8 } from '../base/app.ts';
import { bridgeDirty, setDirty } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { toast } from '../base/page.ts';
import { run } from '../base/run.ts';
import { errOf, t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { allSent } from '../saving/live.ts';
import { type LetterState, S } from '../state.ts';
import { edClean, edHtml } from '../word/edit/content.ts';
import { settleSign, usualTemplate } from './choices.ts';
import { ltrDetails } from './details.ts';
import { ltrResolveDirs } from './directions.ts';
import { ltrCheck, ltrTitle, mapFields, textOf } from './letter.ts';
import { ltrCoSave } from './live.ts';
import { inOwnLanguage, lGet, notDone } from './server.ts';
import { forgetStored, mayReplace, readStored } from './stored.ts';

/** A preview's warning waits so long, while the app's viewer leaves the screen. */
const WARNING_MS = 400;

const NOT_CONVERTED = 'The letter could not be converted.';

function ltrPayload(L: LetterState): LetterPayload {
  const { mode, contact_id, project_id, lang } = L;
  const shared = {
    letter_id: L.letter.letter_id,
    ref: L.letter.ref,
    mode,
    contact_id,
    project_id,
    lang,
    source: project_id ? ('project' as const) : ('tools' as const),
    ...mapFields((key) => L.f[key].trim()),
  };
  if (mode === 'document')
    return { ...shared, mode, html: edHtml(), css: S.css, page: S.page, dir: S.dir, lang_tag: S.lang };
  const sign = L.sign && L.signOk ? 1 : 0;
  return { ...shared, mode, body_html: ltrResolveDirs(edHtml(), lang), template_id: L.tplId, sign };
}

/** The letter as it is now, and how many changes it holds. */
async function take(L: LetterState): Promise<{ payload: Uint8Array; edits: number }> {
  await settleSign(L);
  // The list of templates never came: from now on the usual one is its own.
  if (L.isNew && !L.tplAsked) L.tplId ||= usualTemplate().id;
  return { payload: u8(JSON.stringify(ltrPayload(L))), edits: S.edits };
}

/** Tells what is missing and opens the details to enter it; false when nothing is. */
function incomplete(L: LetterState): boolean {
  const missing = ltrCheck(L);
  if (!missing) return false;
  toast(t(missing), 'err');
  ltrDetails(L);
  return true;
}

/** Nobody knows whether the letter has a file now: its number is treated as if it had, until the register tells. */
async function doubtSave(L: LetterState): Promise<void> {
  L.doubt = 'saved';
  // The app warns when the screen is closed, as with a letter that is saved.
  setDirty(true);
  const answer = await lGet('get', { letter_id: L.letter.letter_id });
  if (answer.ok && !answer.letter?.no_file) Object.assign(L, { saved: true, isNew: false });
  paint();
}

/** Answers the revision of a live letter that was saved. */
async function ltrSaveCall(L: LetterState): Promise<number> {
  const rev = S.co ? await allSent(S.co) : 0;
  const { payload, edits } = await take(L);
  const answer = await call('letter_save', { name: S.name }, { payload });
  if (answer.ok || noVerdict(answer)) forgetStored(L);
  if (noVerdict(answer) && !L.saved) void doubtSave(L);
  if (!answer.ok)
    throw notDone(
      answer,
      'No answer came back — the letter may have been saved. Open it from the letters list before saving again.',
      'The file could not be saved.',
    );
  if (!S.co) void readStored(L);
  Object.assign(L, { saved: true, isNew: false, signWarned: false });
  if (answer.file_name) S.name = L.letter.file_name = textOf(answer.file_name);
  // What was typed while the save ran is not in the file.
  if (S.edits === edits) {
    edClean();
    setDirty(false);
    S.savedAt = localTime();
  }
  bridgeDirty();
  const saved = t('Saved — %f is in the Letters folder and the register.', { f: ltr(S.name) });
  const warning = inOwnLanguage(answer.warning, answer.warning_ar);
  toast(warning ? `${saved} ${warning}` : saved, warning ? 'warn' : 'ok');
  return rev;
}

export async function ltrSave(L: LetterState): Promise<void> {
  if (incomplete(L)) return;
  const { co } = S;
  await run('Saving…', async () => {
    if (co) await ltrCoSave(L, co, () => ltrSaveCall(L));
    else if (await mayReplace(L)) await ltrSaveCall(L);
  });
}

export async function ltrPreview(L: LetterState): Promise<void> {
  if (incomplete(L)) return;
  await run('Preparing the PDF…', async () => {
    const { payload } = await take(L);
    const answer = await call('letter_preview', { title: ltrTitle(L) }, { payload });
    if (!answer.ok) throw err(errOf(answer, NOT_CONVERTED));
    const warning =
      inOwnLanguage(answer.pages_warning, answer.pages_warning_ar) ||
      inOwnLanguage(answer.warning, answer.warning_ar);
    if (warning) setTimeout(toast, WARNING_MS, warning, 'warn');
  });
}

export async function ltrPdf(L: LetterState): Promise<void> {
  await run('Preparing the PDF…', async () => {
    const answer = await call('letter_pdf', { letter_id: L.letter.letter_id, title: ltrTitle(L) });
    if (!answer.ok) throw err(errOf(answer, NOT_CONVERTED));
  });
}
