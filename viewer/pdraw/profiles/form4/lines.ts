// The priced lines that are sections or space doors: which they are, and how many units each stands for.
import type { LayoutNote } from '../../base/layout.ts';
import type { ModelLine, PanelModel } from '../../base/model.ts';
import { int, isObj, num, own, str } from '../../base/values.ts';
import { MOST_UNITS, unitsTaken } from '../../model/normalize.ts';
import type { Definitions } from './constants.ts';

export type FlatLine = Omit<ModelLine, 'role' | 'auto' | 'desc'>;

/** The model's lines. A model from elsewhere may lack them: its enclosures and other lines stand in. */
export function f4Lines(model: Pick<PanelModel, 'enclosures' | 'misc'> & Partial<PanelModel>): FlatLine[] {
  if (model.lines) return model.lines;
  const enclosures = model.enclosures.map(({ w, h, d, text, ...line }) => ({
    ...line,
    parent: 0,
    width: w,
    height: h,
    depth: d,
    function: text,
  }));
  return [...enclosures, ...model.misc.map(({ line }) => line)].map((line) => ({
    line_id: int(line.line_id),
    def_id: int(line.def_id),
    qty: Math.max(1, int(line.qty)),
    section: Math.max(1, int(line.section)),
    parent: int(line.parent),
    w: num(line.width),
    h: num(line.height),
    d: num(line.depth),
    name: str(line.name),
    fn: str(line.function),
  }));
}

export function hasDef(definitions: Definitions | undefined, id: number): boolean {
  if (Array.isArray(definitions)) return definitions.some((listed) => int(listed) === id);
  return isObj(definitions) && own(definitions, str(id)) != null;
}

/** The width or height that a table gives a definition; 0 for none. */
export function listedSize(definitions: Definitions | undefined, id: number): number {
  return isObj(definitions) ? Math.max(0, num(own(definitions, str(id)))) : 0;
}

/** 1 to `count`, but no more than a drawing can bear. */
export function unitNumbers(count: number): number[] {
  return Array.from({ length: Math.min(Math.max(1, count), MOST_UNITS) }, (_, index) => index + 1);
}

/** One entry for each unit of the lines, as many as a drawing can bear. When some are left out, notes say so. */
export function forUnits<Line extends FlatLine, Entry>(
  lines: readonly Line[],
  notes: LayoutNote[] | undefined,
  entryOf: (line: Line, unit: number) => Entry,
): Entry[] {
  const entries: Entry[] = [];
  for (const line of lines) {
    const count = unitsTaken(line, entries.length, notes);
    for (let unit = 1; unit <= count; unit++) entries.push(entryOf(line, unit));
  }
  return entries;
}

/** The group that a line or a part belongs to. */
export function sectionNumber({ section }: { section: number }): number {
  return Math.max(1, section);
}
