// From the opened file's bytes to the grid's sheets, with the warnings that go with the file.
import type { GridSheet, WorkbookNames } from '../../codoc/grid.ts';
import { call, fetchBytes, log } from '../base/app.ts';
import { TooLarge } from '../base/archive.ts';
import { needView } from '../base/converter.ts';
import { addWarn } from '../base/document.ts';
import { err, OwnError } from '../base/errors.ts';
import { say } from '../base/message.ts';
import { baseOf } from '../base/names.ts';
import { errOf, t, texts } from '../base/texts.ts';
import { S } from '../state.ts';
import { fileJob } from './file-jobs.ts';
import type { ReadWorkbook } from './xlsx/read.ts';

/**
 * Always throws, so `.catch(unreadable)` leaves the type of the awaited result as it was. An
 * OwnError passes through untouched and unlogged, since it brings its own text.
 */
function unreadable(failure: unknown): never {
  if (failure instanceof OwnError) throw failure;
  log(`workbook not read: ${failure}`);
  if (failure instanceof TooLarge)
    throw err(t('This workbook is too large to open here. Open it with another app.'), 'read');
  // Only the wording of the failure is tested, so "Encrypted" and "password" both lead here, in
  // upper or lower case.
  if (/password|encrypt/i.test(String(failure)))
    throw err(t('This workbook is password-protected — open it with another app.'), 'read');
  throw err(t('This spreadsheet could not be read. Open it with another app.'), 'read');
}

/**
 * An answer that is not ok ends here with the server's reason put in for %e; otherwise the result
 * is fetched from the answer's url.
 */
async function convertedToXlsx(file: Uint8Array): Promise<Uint8Array> {
  await needView();
  say('Converting the file…');
  const answer = await call('convert', { from: S.ext, to: 'xlsx', name: S.name }, { file });
  if (!answer.ok) throw err(t('The workbook could not be read: %e', { e: errOf(answer) }));
  return fetchBytes(answer.url);
}

function warnOf({ losses, keeps }: ReadWorkbook): void {
  if (S.ext === 'xlsm') addWarn(t('Macros cannot be kept — the workbook is saved as .xlsx.'));
  // In an .xlsm, losses of just `macros` leave this list empty, so the second warning is not
  // given; in other formats macros stay in it.
  const words = losses.filter((word) => word !== 'macros' || S.ext !== 'xlsm').map((word) => t(word));
  if (words.length > 0)
    addWarn(
      t('This workbook has %w — the editor cannot keep them; saving drops them. Keep a copy when you save.', {
        w: texts.listed(words),
      }),
    );
  if (keeps) addWarn(t('Pictures, data validation and conditional formatting are kept but not shown here.'));
}

/** Reads `S.orig`, and notes what a save needs of it. Rejects with the text for the failure view. */
export async function sheetLoad(): Promise<{ sheets: GridSheet[]; names: WorkbookNames | null }> {
  const file = S.orig!;
  if (S.ext === 'csv') {
    const { sheet, dialect } = await fileJob('readCsv', file, baseOf(S.name)).catch(unreadable);
    // A CSV file sets this and leaves S.baseBytes alone; liveBase takes either one as a sign that
    // the file was read.
    S.csv = dialect;
    addWarn(t('Only the first sheet is saved in a CSV file.'));
    return { sheets: [sheet], names: null };
  }
  const from = S.ext === 'xls' || S.ext === 'ods' ? S.ext : undefined;
  // The conversion stands outside unreadable(), so its own message reaches the caller unchanged.
  const bytes = from ? await convertedToXlsx(file) : file;
  const workbook = await fileJob('readXlsx', bytes, from).catch(unreadable);
  // Reached only after a successful read. For .xls and .ods these are the converted bytes, or the
  // mended ones, and not S.orig.
  S.baseBytes = workbook.mended ?? bytes;
  warnOf(workbook);
  return workbook;
}
