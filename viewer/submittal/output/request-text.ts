// The marks in words, for people who read a request without its pictures.
import type { TeamMark } from '../../marks/record.ts';
import { t } from '../base/texts.ts';
import { numbers, sortedMarks, toolName } from '../marking/marks.ts';
import { labelOf } from '../pages/pdf-pages.ts';
import { S } from '../state.ts';

const labelOfMark = (mark: TeamMark) => mark.page_label || labelOf(mark.page);

function lines(marks: readonly TeamMark[], number: ReadonlyMap<string, number>): string[] {
  return marks.map((mark) => {
    const text = mark.text.replace(/\s+/g, ' ').trim();
    const line = `${number.get(mark.id)}. ${toolName(mark.tool)} — ${t('Page')} ${labelOfMark(mark)}`;
    return text ? `${line}: ${text}` : line;
  });
}

/** A text of at most so many characters; a longer one ends in "…". */
const cut = (text: string, most: number) => (text.length > most ? `${text.slice(0, most - 2)}…` : text);

const withList = (words: string, heading: string, list: string[]) =>
  [words.trim(), list.length ? [heading, ...list].join('\n') : ''].filter(Boolean).join('\n\n');

/** Why the customer declines: their words and the marks. */
export function sbmkReason(
  words: string,
  marks: readonly TeamMark[],
  number: ReadonlyMap<string, number>,
  heading = t('Marks on the PDF (see the marked copy):'),
): string {
  return cut(withList(words, heading, lines(marks, number)), 3000);
}

/** What the engineer reads: the note and the marks. */
export function noteText(): string {
  return cut(withList(S.note, t('Marks on the drawing:'), lines(sortedMarks(), numbers())), 4000);
}

/** A mark as a request lists it beside its page's picture. */
export const markMeta = (mark: TeamMark) => ({
  page: mark.page,
  page_label: labelOfMark(mark),
  kind: mark.kind,
  text: mark.text || '',
  rect: mark.rect,
  author: mark.author || '',
  created: mark.created || '',
});
