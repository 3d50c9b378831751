// The texts of a workbook: shared strings, inline strings and notes all have this form.
import { child, children, decodeText, type Element, parseXml } from './xml.ts';

/** Plain text, or runs of which at least one has a font of its own. */
export type FileText = string | { text: string; font: Element | undefined }[];

const textOf = (parent: Element) => decodeText(child(parent, 't')?.textContent ?? '');

export const plainText = (text: FileText): string =>
  typeof text === 'string' ? text : text.map((run) => run.text).join('');

/** Of an `si`, `is` or `text` element. */
export function readText(element: Element): FileText {
  const runs = children(element, 'r').map((run) => ({ text: textOf(run), font: child(run, 'rPr') }));
  if (textOf(element)) runs.unshift({ text: textOf(element), font: undefined });
  return runs.some(({ font }) => font) ? runs : plainText(runs);
}

/** An entry that is one text without entities needs no parser, and most are. */
const ENTRY =
  /<si><t(?: xml:space="preserve")?>([^<&\r]*)<\/t><\/si>|<((?:[\w.-]{1,40}:)?si)(?:\s[^<>]*?)?(?:\/>|>[\s\S]*?(?:<\/\2\s*>|$))/g;

export function readSharedStrings(part: string): FileText[] {
  return Array.from(part.matchAll(ENTRY), ([entry, simple]) =>
    simple === undefined ? readText(parseXml(entry)) : decodeText(simple),
  );
}
