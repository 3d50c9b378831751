// The file behind a live workbook that this screen has joined. A save writes onto it, so that what no grid shows stays.
import type { SheetAdapter } from '../../codoc/engine.ts';
import type { Sequenced, SheetOp } from '../../codoc/records.ts';
import { call, fetchBytes, log } from '../base/app.ts';
import { convertedBytes } from '../base/converter.ts';
import { cdPost } from '../base/live-server.ts';
import { baseOf } from '../base/names.ts';
import { type FolderSource, type LiveDoc, S } from '../state.ts';
import { fileJob } from './file-jobs.ts';

/** So many ops of the file itself tell where those after it were meant. */
const EARLIER = 100;

/**
 * All that was done after a revision, and some ops before, as far as the grid shows them; undefined when the server does not have
 * them any more. Rejects when it did not tell, also because it was busy: what moved meanwhile would be written to the wrong lines.
 */
async function opsSince(
  co: LiveDoc,
  rev: number,
  earlier = EARLIER,
): Promise<Sequenced<SheetOp>[] | undefined> {
  const { id, S: session } = co;
  const from = Math.max(0, rev - earlier);
  const answer = await cdPost('sync', { id, client: session.client, rev: from, ops: '[]', caret: '' });
  if (!answer.ok) throw new Error('the moved lines were not told');
  // Younger news came before it.
  if (answer.rev! < session.rev) return opsSince(co, rev, earlier);
  // It may still have the others.
  if (!answer.ops && earlier > 0) return opsSince(co, rev, 0);
  return (answer.ops as Sequenced<SheetOp>[] | undefined)?.filter((op) => op.rev <= session.rev);
}

async function readBase(co: LiveDoc, { pid, rel }: FolderSource): Promise<void> {
  const { stamp } = S;
  const { savedRev } = co;
  const answer = await call('folder_read', { pid, path: rel, work: 1 });
  if (!answer.ok) return;
  const file = await fetchBytes(answer.url);
  S.orig = file;
  if (S.ext === 'csv') {
    S.csv = (await fileJob('readCsv', file, baseOf(S.name))).dialect;
    return;
  }
  const from = S.ext === 'xls' || S.ext === 'ods' ? S.ext : undefined;
  const base = from
    ? await convertedBytes(await call('convert', { from, to: 'xlsx', name: S.name }, { file }))
    : file;
  // Onto a file that cannot be read, as one with a password, nothing could ever be saved.
  const { mended = base } = await fileJob('readXlsx', base, from);
  const adapter = co.A as SheetAdapter;
  // Lines may have moved before this screen joined. A file that is not the one last saved is compared as it lies.
  if (file.length === stamp?.size) adapter.baseRead(savedRev, await opsSince(co, savedRev));
  else adapter.baseRead(co.S.rev);
  S.baseBytes = mended;
}

/** The live workbook and its place, while its file was not read. */
function withoutBase(): { co: LiveDoc; src: FolderSource } | null {
  const { co, src } = S;
  return co?.A.kind === 'sheet' && src.kind === 'folder' && !S.baseBytes && !S.csv ? { co, src } : null;
}

/** What a file in this format lacks because the live workbook's own cannot be read: an English text, '' for nothing. */
export async function liveLoss(format: string): Promise<string> {
  await liveBase();
  if (!withoutBase() || format === 'pdf' || (format === 'csv') !== (S.ext === 'csv')) return '';
  return format === 'csv'
    ? 'The file could not be read from its folder, so the new one has commas between the cells and is in UTF-8, whatever it had before.'
    : 'The file could not be read from its folder, so the new one loses data validation, conditional formats, page setup, headers and footers, frozen rows, links, names, pictures and charts.';
}

/** Reads it for a workbook that has none yet. Without it, a save writes the workbook afresh. */
export async function liveBase(): Promise<void> {
  const live = withoutBase();
  if (!live) return;
  const { co, src } = live;
  await readBase(co, src).catch((failure) => log(`the workbook's file was not read: ${failure}`));
}
