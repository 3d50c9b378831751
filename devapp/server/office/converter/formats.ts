// The conversions that the stand-in's server can do. Each rejects with `Unconvertible` when it has no result.
import { createHash } from 'node:crypto';
import type { PageSetup, WordHtml } from '../../../../viewer/office/actions.ts';
import { forProgram, fromProgram } from './html.ts';
import {
  A4,
  baseFontOf,
  bytesOf,
  dropBlankLists,
  finished,
  fittedToPages,
  openPackage,
  pageOf,
  settleForHtml,
  settleText,
} from './package.ts';
import { type Job, runJob, Unconvertible } from './program.ts';

/** By extension: the filter that writes it. */
const WORD = {
  docx: 'MS Word 2007 XML',
  doc: 'MS Word 97',
  odt: 'writer8',
  rtf: 'Rich Text Format',
  pdf: 'writer_pdf_Export',
};
const CSV = 'Text - txt - csv (StarCalc):44,34,76';
const SHEET = {
  xlsx: 'Calc MS Excel 2007 XML',
  xls: 'MS Excel 97',
  ods: 'calc8',
  csv: CSV,
  pdf: 'calc_pdf_Export',
};

const HTML = 'HTML (StarWriter)';

const isWord = (from: string) => from !== 'pdf' && Object.hasOwn(WORD, from);
const isSheet = (from: string) => from === 'xlsm' || (from !== 'pdf' && Object.hasOwn(SHEET, from));

export function canConvert(from: string, to: string): boolean {
  if (from === 'html') return Object.hasOwn(WORD, to);
  if (isWord(from)) return to === 'html' || Object.hasOwn(WORD, to);
  return isSheet(from) && Object.hasOwn(SHEET, to);
}

/** The latest results: viewing an old format and then editing it begin with the same job. */
const results = new Map<string, Promise<Uint8Array>>();
const KEPT = 24;

function resultOf(job: Job): Promise<Uint8Array> {
  const key = `${job.from} ${job.to} ${createHash('sha256').update(job.bytes).digest('hex')}`;
  const result = results.get(key) ?? runJob(job);
  results.set(key, result);
  result.catch(() => results.delete(key));
  if (results.size > KEPT) results.delete(results.keys().next().value!);
  return result;
}

/**
 * The bytes as the program may have them. It would read what it does not know as plain text and call that a success,
 * and a web page under a document's name with all its links.
 */
async function checked(bytes: Uint8Array, from: string): Promise<Uint8Array> {
  const start = Buffer.from(bytes.subarray(0, 8)).toString('latin1');
  const isOld = /^(doc|rtf|xls)$/.test(from) && /^(\xd0\xcf.\xe0|\{\\rtf)/.test(start);
  if (from === 'csv' || isOld) return bytes;
  if (!start.startsWith('PK')) throw new Unconvertible('It is no document.');
  await openPackage(bytes);
  return bytes;
}

/** A Word document as it reads, for a PDF that others get; null when that is the document itself. */
async function finalDocx(bytes: Uint8Array, from: string): Promise<Uint8Array | null> {
  const docx = from === 'docx' ? await checked(bytes, from) : await convertFile(bytes, from, 'docx');
  const zip = await openPackage(docx);
  return (await settleText(zip, true)) ? bytesOf(zip) : null;
}

/** With `fit` a workbook's PDF has each sheet one page wide. */
export async function convertFile(
  bytes: Uint8Array,
  from: string,
  to: string,
  fit = false,
): Promise<Uint8Array> {
  const filters: Record<string, string> = isWord(from) ? WORD : SHEET;
  if (!canConvert(from, to) || from === 'html' || to === 'html')
    throw new Unconvertible(`No way from ${from} to ${to}.`);
  if (fit && to === 'pdf' && isSheet(from)) {
    const workbook = from === 'xlsx' ? bytes : await convertFile(bytes, from, 'xlsx');
    return convertFile(await fittedToPages(await openPackage(workbook)), 'xlsx', to);
  }
  const final = to === 'pdf' && isWord(from) ? await finalDocx(bytes, from) : null;
  if (final) return resultOf({ bytes: final, from: 'docx', to: `${to}:${filters[to]}` });
  return resultOf({
    bytes: await checked(bytes, from),
    from,
    to: `${to}:${filters[to]}`,
    filter: from === 'csv' ? CSV : undefined,
  });
}

/** A Word document as the editor takes it. Page and font are read from the DOCX, where they are exact. */
export async function wordToHtml(file: Uint8Array, from: string): Promise<WordHtml> {
  const docx = from === 'docx' ? await checked(file, from) : await convertFile(file, from, 'docx');
  const zip = await openPackage(docx);
  await settleForHtml(zip);
  await dropBlankLists(zip);
  const bytes = await bytesOf(zip);
  const written = await resultOf({ bytes, from: 'docx', to: `html:${HTML}:EmbedImages` });
  const { css, ...rest } = fromProgram(new TextDecoder().decode(written));
  const { family, points } = await baseFontOf(zip);
  const font = `body { ${family ? `font-family: "${family}"; ` : ''}font-size: ${points}pt }`;
  return { ...rest, css: `${font}\n${css}`, page: await pageOf(zip) };
}

/** Whole twips; A4's where a value is missing. */
function wholePage(page: Partial<PageSetup> = {}): PageSetup {
  const whole = { ...A4 };
  for (const name of Object.keys(A4) as (keyof PageSetup)[])
    if (Number.isFinite(page[name])) whole[name] = Math.round(page[name]!);
  return whole;
}

/** The editor's HTML as a file in a Word format or as a PDF. */
export async function htmlToFile(
  { html, css = '', dir = 'ltr', lang = '', ...look }: Partial<WordHtml> & { html: string },
  to: string,
): Promise<Uint8Array> {
  const page = wholePage(look.page);
  const bytes = new TextEncoder().encode(forProgram({ html, css, dir, lang, page }));
  const docx = await finished(
    await resultOf({ bytes, from: 'html', to: `docx:${WORD.docx}`, filter: HTML }),
    page,
  );
  return to === 'docx' ? docx : convertFile(docx, 'docx', to);
}
