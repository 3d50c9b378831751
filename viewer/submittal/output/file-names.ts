// The names of the files that the screen sends.
import { cfg } from '../state.ts';

/** A name that every file system takes, 120 characters at most before the extension (".pdf"). */
export function safeFileName(title: string, extension: string): string {
  const name = title
    // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what is looked for
    .replace(/[\\/:*?"<>|\u0000-\u001f]+/g, ' ')
    .replace(/[\s.]+$/, '')
    .replace(/\s+/g, ' ')
    .trim();
  return (name || 'document').slice(0, 120).trim() + extension;
}

/** The document's name without ".pdf". */
export const baseName = (): string => (cfg.name || cfg.title || 'document').replace(/\.pdf$/i, '');

/** File names of the plain and of the marked document. */
export const fileName = (): string => safeFileName(baseName(), '.pdf');
export const markedName = (): string => safeFileName(`${baseName()} (marked)`, '.pdf');
