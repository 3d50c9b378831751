// File names, and the times that go into them.
import { localDate, localTime } from '../../kit/local-time.ts';
import { t } from './texts.ts';

const EXTENSION = /\.([a-z0-9]{1,6})$/i;

/** The local date and time as a file name can hold them: YYYY-MM-DD HH-MM. */
const stampStr = (now = new Date()): string => `${localDate(now)} ${localTime(now).replace(':', '-')}`;

export const extOf = (name: string): string => EXTENSION.exec(name)?.[1].toLowerCase() ?? '';

export const baseOf = (name: string): string => name.replace(EXTENSION, '');

/** The name of the copy that is kept of a replaced file. */
export const backupName = (name: string, now = new Date()): string =>
  `${baseOf(name)} (${t('before edit')} ${stampStr(now)}).${extOf(name) || 'bin'}`;

/** A name that every file system takes; `ext` replaces its extension. */
export function safeName(name: string, ext = ''): string {
  const safe =
    name
      // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
      .replace(/[\\/:*?"<>|\u0000-\u001f]+/g, ' ')
      .replace(/\s+/g, ' ')
      .trim()
      .replace(/^\.+|\.+$/g, '') || t('Untitled');
  return ext ? `${baseOf(safe)}.${ext}` : safe;
}
