// The ways out of the screen: the share sheet, the phone's downloads, another app, the PDF preview.
import { call, u8 } from '../base/app.ts';
import { needServer } from '../base/converter.ts';
import { hasNoFile } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { edUsed, saveFmt } from '../base/formats.ts';
import { safeName } from '../base/names.ts';
import { toast } from '../base/page.ts';
import { fmtWhy } from '../base/reasons.ts';
import { refused, run } from '../base/run.ts';
import { errOf, errOfChange, t } from '../base/texts.ts';
import { sheetPdfErr, sheetXlsx } from '../sheet/bytes.ts';
import { liveBase } from '../sheet/live-base.ts';
import { S } from '../state.ts';
import { wordLook } from '../word/edit/bytes.ts';
import { edHtml } from '../word/edit/content.ts';
import { takeBytes } from './bytes.ts';
import { mayLose } from './questions.ts';

/**
 * Hands the document to the share sheet, the phone's downloads or another app, or has a PDF made
 * of it. `handOver` is the common path: it refuses, asks about losses, takes the bytes and sends
 * them, in that order. `openWith` uses it only for a document without a file and otherwise sends
 * just the name. The PDF preview picks its own source. Nothing here marks the document as saved.
 */
const NO_APP = 'No app on this phone opens this file.';

/** Hands the document as it is now to the app, and answers what the app said; false when that failed. */
async function handOver(
  action: 'share' | 'phone' | 'openwith',
  format: string,
  label: string,
  failed: string,
) {
  if (refused(fmtWhy(format))) return false;
  return run(label, async () => {
    // Declining gives the same false as a refusal, so the caller stays silent.
    if (!(await mayLose(format))) return false;
    const { bytes } = await takeBytes(format, false);
    const answer = await call(action, { name: safeName(S.name, format) }, { file: bytes });
    if (!answer.ok) throw err((action === 'openwith' ? errOf : errOfChange)(answer, failed));
    return answer as { message?: string };
  });
}

export async function shareAs(format: string): Promise<void> {
  const label = format === 'pdf' ? 'Preparing the PDF…' : 'Preparing the file…';
  await handOver('share', format, label, 'The file could not be shared.');
}

export async function toPhone(): Promise<void> {
  const answer = await handOver('phone', saveFmt(), 'Saving…', 'The file could not be saved on the phone.');
  // False means that the reason was shown or the person declined; only a real answer may be
  // reported as saved.
  if (answer) toast(answer.message || t('Saved on the phone (Downloads).'), 'ok');
}

export async function openWith(): Promise<void> {
  if (hasNoFile()) {
    // From the failure view: the template never came, so there is nothing to hand over.
    if (!S.ready) return toast(t('The new document could not be prepared.'), 'err');
    await handOver('openwith', saveFmt(), 'Preparing the file…', NO_APP);
    return;
  }
  if (S.dirty) toast(t('The file as it was last saved — your unsaved changes are not in it.'), 'warn');
  const answer = await call('openwith', { name: S.name });
  if (!answer.ok) toast(errOf(answer, NO_APP), 'err');
}

async function askForPdf() {
  const { name, ext } = S;
  await liveBase();
  const file = S.orig ?? undefined;
  // With a grid the workbook is built anew and goes as `xlsx`, whatever `ext` says; without one
  // the file goes as it came, under its own extension.
  if (S.kind === 'sheet')
    return S.grid
      ? call('pdf', { from: 'xlsx', name, fit: 1 }, { file: await sheetXlsx(true) })
      : call('pdf', { from: ext, name, fit: 1 }, { file });
  // Once the editor was used, its HTML is the source, as the file would lack the edits.
  return edUsed()
    ? call('pdf', { from: 'html', name, ...wordLook() }, { html: u8(edHtml()) })
    : call('pdf', { from: ext, name }, { file });
}

export async function pdfPreview(): Promise<void> {
  if (refused(fmtWhy('pdf'))) return;
  await run('Preparing the PDF…', async () => {
    // Awaited first, so that no workbook or HTML is built when this throws.
    await needServer();
    const answer = await askForPdf();
    if (!answer.ok)
      throw err(S.kind === 'sheet' ? sheetPdfErr(answer) : errOf(answer, 'The PDF could not be made.'));
  });
}
