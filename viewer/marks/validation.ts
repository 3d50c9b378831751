// Checks marks that come from outside, and fills in what they lack.
import type { TeamMark } from './record.ts';

const TOOLS = new Set(['pin', 'box', 'ink', 'text', 'renum']);

const isNumber = (value: unknown) => typeof value === 'number' && Number.isFinite(value);

const isPoint = (value: unknown): value is [number, number] =>
  Array.isArray(value) && isNumber(value[0]) && isNumber(value[1]);

const text = (value: unknown) => (typeof value === 'string' ? value : '');

/** Whether a mark from the device's store or from the server can stand in a document of so many pages. */
function validMark(value: unknown, pageCount: number): boolean {
  const { id, tool, page, rect } = (value ?? {}) as Partial<TeamMark>;
  return (
    typeof id === 'string' &&
    TOOLS.has(tool as string) &&
    Number.isInteger(page) &&
    page! >= 1 &&
    page! <= pageCount &&
    Array.isArray(rect) &&
    rect.length === 4 &&
    rect.every(isNumber)
  );
}

/** The valid marks of a list from outside, each with every field that drawing relies on. The others are left out. */
export function readMarks(values: unknown, pageCount: number): TeamMark[] {
  if (!Array.isArray(values)) return [];
  return values.filter((value) => validMark(value, pageCount)).map(completed);
}

/** A mark from outside with every field that drawing relies on. */
export function completed(mark: TeamMark): TeamMark {
  return {
    ...mark,
    page_label: text(mark.page_label),
    color: text(mark.color),
    text: text(mark.text),
    points: Array.isArray(mark.points) ? mark.points.filter(isPoint) : [],
    created: text(mark.created),
    author: text(mark.author),
  };
}
