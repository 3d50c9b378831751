// Finds LibreOffice, which converts documents for the stand-in. Plain JavaScript: run.mjs needs it before any package.
import { existsSync, readFileSync, realpathSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';

export const SOFFICE_PACKAGES = ['libreoffice-writer', 'libreoffice-calc'];

/** Holds the id of the process that is installing it: until then it is there only in part. */
export const INSTALLING = join(import.meta.dirname, '../.cache/installing-soffice');

export const isBeingInstalled = () =>
  existsSync(INSTALLING) && existsSync(`/proc/${readFileSync(INSTALLING, 'utf8')}`);

/** Debian packs the word processor and the spreadsheet apart from the program. */
function isWhole(program) {
  const has = (library) => existsSync(join(dirname(realpathSync(program)), library));
  return !has('soffice.bin') || process.platform !== 'linux' || (has('libswlo.so') && has('libsclo.so'));
}

/** The program's path, or the empty text. */
export function findSoffice() {
  const { SOFFICE, PATH = '' } = process.env;
  const folders = [...PATH.split(delimiter), '/Applications/LibreOffice.app/Contents/MacOS'];
  const places = SOFFICE ? [SOFFICE] : folders.map((folder) => join(folder, 'soffice'));
  return isBeingInstalled() ? '' : (places.find((path) => existsSync(path) && isWhole(path)) ?? '');
}
