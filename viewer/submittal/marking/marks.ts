// The marks of the open document: reading the list, and making a mark for it.
import type { Box } from '../../kit/geometry.ts';
import { rectToPdf } from '../../marks/geometry.ts';
import { newMarkId, utcSecond } from '../../marks/new-mark.ts';
import { inOrder, numbersOf, pagesOf } from '../../marks/numbers.ts';
import type { MarkKind, MarkTool, TeamMark } from '../../marks/record.ts';
import { t } from '../base/texts.ts';
import { labelOf } from '../pages/pdf-pages.ts';
import { cfg, S, type ViewerPage } from '../state.ts';

/** A page whose places are known. */
export type ReadPage = ViewerPage & { vp: NonNullable<ViewerPage['vp']> };
export const isRead = (page: ViewerPage | null | undefined): page is ReadPage => !!page?.vp;

/** Renumber marks are made as pins. */
type NewTool = Exclude<MarkTool, 'renum'>;

const KINDS: Record<NewTool, MarkKind> = {
  pin: 'comment',
  box: 'highlight',
  ink: 'ink',
  text: 'text_box',
};

const NAMES: Record<MarkTool, string> = {
  pin: 'Comment',
  box: 'Box',
  ink: 'Freehand',
  text: 'Text',
  renum: '',
};

/** A mark that is not in the list yet. The rectangle is in page units; `extra` goes over the usual fields. */
export function newMark(page: ReadPage, tool: NewTool, rect: Box, extra: Partial<TeamMark> = {}): TeamMark {
  return {
    id: newMarkId(),
    page: page.n,
    page_label: labelOf(page.n),
    tool,
    kind: KINDS[tool],
    color: S.color,
    width: 2,
    text: '',
    rect: rectToPdf(page.vp, ...rect),
    points: [],
    author: cfg.author ?? '',
    created: utcSecond(),
    ...extra,
  };
}

export const markById = (id: string): TeamMark | undefined => S.marks.find((mark) => mark.id === id);

/** A text box without words is nothing that others, or a later day, should find. */
export const isEmptyText = ({ tool, text }: TeamMark): boolean => tool === 'text' && !text.trim();

/** Number of each mark by its id, the marks in number order, and the pages that hold marks. Hidden ones count. */
export const numbers = (): Map<string, number> => numbersOf(S.marks);
export const sortedMarks = (): TeamMark[] => inOrder(S.marks);
export const markedPages = (): number[] => pagesOf(S.marks);

/** The name of a mark's tool for people; '' for a tool without one. */
export const toolName = (tool: MarkTool): string => t(NAMES[tool]);

/** "3 marks on 2 pages". */
export function countText(marks: number, pages: number): string {
  if (marks === 1) return t('1 mark on 1 page');
  return t(pages === 1 ? '%n marks on 1 page' : '%n marks on %p pages', { n: marks, p: pages });
}
