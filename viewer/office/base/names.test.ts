import { expect, it } from 'vitest';
import { backupName, extOf, safeName } from './names.ts';

it.each([
  ['archive.tar.gz', 'gz'],
  ['Report.PDF', 'pdf'],
  ['ends in a dot.', ''],
  ['seven.letters', ''],
])('the extension of %s is "%s"', (name, ext) => {
  expect(extOf(name)).toBe(ext);
});

it.each([
  ['a/b:c', 'pdf', 'a b c.pdf'],
  ['...', 'docx', 'Untitled.docx'],
  ['../../up\u0000\n.doc', 'odt', ' .. up .odt'],
  ['v1.2.xlsm', 'xlsx', 'v1.2.xlsx'],
  [' a  b. ', '', 'a b'],
])('makes %j safe', (name, ext, safe) => {
  expect(safeName(name, ext)).toBe(safe);
});

it('names a backup by the local time', () => {
  const time = new Date(2026, 11, 20, 18, 7);
  expect(backupName('Book.xlsx', time)).toBe('Book (before edit 2026-12-20 18-07).xlsx');
  expect(backupName('Book', time)).toBe('Book (before edit 2026-12-20 18-07).bin');
});
