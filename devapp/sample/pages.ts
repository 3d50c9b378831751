// The pages of the drawing set as the app's server knows them: what is drawn on each, and its words with their places.
import type { PageWord } from '../../viewer/workshop/record.ts';
import { isTag } from '../../viewer/workshop/tags.ts';
import type { Project } from './description.ts';
import { boxOf, type Page, type TextMark, widthOf } from './drawings/pen.ts';
import { drawPage, type PlannedPage, planSet } from './drawings/plan.ts';

export interface SetPage {
  /** The page in the PDF, from 1. */
  pp: number;
  planned: PlannedPage;
  drawing: Page;
  words: PageWord[];
  /** Each style is a font, "|" and the print size in points. */
  styles: string[];
}

/** Points per millimetre. */
export const POINTS = 72 / 25.4;

/** Every page of a project's drawing set. */
export function setPages(project: Project): SetPage[] {
  const plan = planSet(project);
  return plan.map((planned, i) => {
    const drawing = drawPage(project, plan, i);
    return { pp: i + 1, planned, drawing, ...readWords(drawing) };
  });
}

function readWords({ marks, w, h }: Page): Pick<SetPage, 'words' | 'styles'> {
  const styles: string[] = [];
  const words = marks.flatMap((mark) => {
    if (mark.is !== 'text') return [];
    const style = `${mark.bold ? 'Helvetica-Bold' : 'Helvetica'}|${(mark.size * POINTS).toFixed(1)}`;
    if (!styles.includes(style)) styles.push(style);
    return wordsOf(mark).map((word): PageWord => {
      const [x, y, wide, high] = boxOf(word).map((mm, i) => Math.round((mm / (i % 2 ? h : w)) * 10_000));
      return [word.text, x, y, wide, high, styles.indexOf(style)];
    });
  });
  return { words, styles };
}

/** Cuts a text at its blanks. Arabic text stays whole: nothing is looked for in it. */
function wordsOf(mark: TextMark): TextMark[] {
  const { text, size, bold, turn, line } = mark;
  if (line.runs.some((run) => run.font === 'arabic')) return [mark];
  return [...text.matchAll(/\S+/g)].map(({ 0: word, index }) => {
    const along = widthOf(text.slice(0, index), size, bold);
    return {
      ...mark,
      ...(turn ? { y: mark.y - along } : { x: mark.x + along }),
      text: word,
      line: { runs: [], width: widthOf(word, 1000, bold) },
    };
  });
}

/** The boxes [x, y, w, h] in which a page prints a tag, the biggest print first. */
export function tagBoxes({ words, styles }: SetPage, tag: string): number[][] {
  const sizeOf = (word: PageWord) => Number(styles[word[5]!].split('|')[1]);
  return words
    .filter(([text]) => isTag(text, tag))
    .sort((a, b) => sizeOf(b) - sizeOf(a))
    .map(([, x, y, w, h]) => [x, y, w, h]);
}
