// The workbook as it is now, as a file in any of its formats.
import type { GridSheet } from '../../codoc/grid.ts';
import { call, log } from '../base/app.ts';
import { convertedBytes, needServer } from '../base/converter.ts';
import { err, OwnError } from '../base/errors.ts';
import { errOf, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { fileJob } from './file-jobs.ts';
import { withoutUnchanged } from './xlsx/save/unchanged-rows.ts';

function notSaved(failure: unknown): never {
  if (failure instanceof OwnError) throw failure;
  log(`workbook not written: ${failure}`);
  throw err(t('The file could not be saved.'));
}

/** The grid's own sheets, with the cell being edited and the formulas' results in them. Never an empty list. */
async function sheetsNow(): Promise<readonly GridSheet[]> {
  await S.grid?.commit();
  const sheets = S.grid?.sheets() ?? [];
  return sheets.length > 0 ? sheets : notSaved('there are no sheets');
}

/** Always written onto the file as it was opened, or read by `liveBase`: the log of moved lines counts from there. */
export async function sheetXlsx(forPdf: boolean): Promise<Uint8Array> {
  const sheets = await sheetsNow();
  const adapter = S.co?.A;
  const moves = adapter?.kind === 'sheet' ? adapter.lineMoves() : S.grid!.lineMoves();
  // The shared state holds no names: the file's stay as they are.
  const names = S.names && S.grid!.names();
  const workbook = withoutUnchanged({ base: S.baseBytes, sheets, moves, names, forPdf, isLive: !!S.co }, S);
  return fileJob('writeXlsx', workbook).catch(notSaved);
}

async function sheetCsv(): Promise<Uint8Array> {
  const [first] = [...(await sheetsNow())].sort((a, b) => a.order - b.order);
  return fileJob('oedCsv', first, S.csv).catch(notSaved);
}

export function sheetPdfErr(answer: Parameters<typeof errOf>[0]): string {
  const e = errOf(answer, 'the converter on the server did not answer');
  const advice = t('Save or share the workbook as .xlsx instead, or try the PDF again in a minute.');
  return `${t('The PDF of the workbook could not be made: %e', { e })} ${advice}`;
}

/** In "xlsx", "xls", "ods", "csv" or "pdf". */
export async function sheetBytes(format: string): Promise<Uint8Array> {
  // A cell that is still being typed in is a change too.
  if (S.mode === 'edit') await S.grid?.commit();
  if (!S.dirty && !S.co && format === S.ext && S.orig) return S.orig;
  if (format === 'csv') return sheetCsv();
  const isPdf = format === 'pdf';
  const file = await sheetXlsx(isPdf);
  if (format === 'xlsx') return file;
  await needServer();
  const answer = await call(
    'convert',
    { from: 'xlsx', to: format, name: S.name, fit: isPdf ? 1 : 0 },
    { file },
  );
  if (isPdf && !answer.ok) throw err(sheetPdfErr(answer));
  return convertedBytes(answer);
}
