// The formats in which the document can leave the screen, and which of them the server has to make.
import { C, S } from '../state.ts';
import { OED } from './components.ts';

type Format = readonly [extension: string, label: string];

const WORD: readonly Format[] = [
  ['docx', 'Word document (.docx)'],
  ['doc', 'Word 97–2003 (.doc)'],
  ['odt', 'OpenDocument text (.odt)'],
  ['rtf', 'Rich text (.rtf)'],
  ['pdf', 'PDF (.pdf)'],
];

const WORKBOOK: readonly Format[] = [
  ['xlsx', 'Workbook (.xlsx)'],
  ['xls', 'Excel 97–2003 (.xls)'],
  ['ods', 'OpenDocument sheet (.ods)'],
  ['csv', 'CSV, first sheet (.csv)'],
  ['pdf', 'PDF (.pdf)'],
];

export const formats = (): readonly Format[] => (S.kind === 'sheet' ? WORKBOOK : WORD);

/** The format that Save writes: the file's own, but macros cannot be kept. */
export const saveFmt = (): string => (S.ext === 'xlsm' ? 'xlsx' : S.ext);

/** The editor holds the document. */
export const edUsed = (): boolean => S.ed !== null && S.edChanged;

/** The server can copy the untouched attachment by itself. */
export const mailDirect = (format: string): boolean =>
  !!C.mailDirect && S.src.kind === 'mail' && format === S.ext && !S.dirty && !edUsed();

/** Making this format needs the server's converter. */
export function fmtServer(format: string): boolean {
  if (mailDirect(format)) return false;
  if (S.kind === 'sheet') return ['xls', 'ods', 'pdf'].includes(format);
  return edUsed() || !(format === S.ext || (format === 'docx' && S.docxBytes));
}

/** A file in this format is the document itself afterwards, not only a copy. */
export function ownFmt(format: string): boolean {
  if (S.src.kind === 'letter') return false;
  if (S.kind !== 'sheet') return OED.word.includes(format);
  return ['xlsx', 'xls', 'ods'].includes(format) || (format === 'csv' && S.ext === 'csv');
}
