// How the steps that can be undone or redone give way to what other people change: nobody takes back a colleague's work.
import type { GridCell, LineMove, SheetSettings } from '../../../codoc/grid.ts';
import { cellAt, eachCell } from './cells.ts';
import { type BookEdit, type EditOf, tabOf } from './edits.ts';
import { shiftOver, type Tabs } from './formula-updates.ts';
import { crossed, type Step } from './history.ts';
import { movedFormats } from './line-formats.ts';
import { movedConfig, movedFilters, movedFrozen, movedLinks, movedPlace, movedRange } from './moves.ts';
import { movedNames, type Rewrite, rewrittenNames } from './names.ts';
import { keyOf } from './ranges.ts';
import type { Workbook } from './workbook.ts';

type Tab = Pick<EditOf<'tab'>, 'name' | 'order' | 'color' | 'hide'>;

/** What is new by somebody else's edit: only the settings and the parts of the tab that it changed. */
export type News =
  | ({ kind: 'lines' } & LineMove)
  | { kind: 'cells'; sheet: string; places: [r: number, c: number][] }
  | { kind: 'settings'; sheet: string; config: SheetSettings }
  | { kind: 'tab'; sheet: string; tab: Partial<Tab> }
  | { kind: 'remove'; sheet: string };

/** The members of the second record that differ from the first's; undefined for one that it lacks. */
function changedIn<T extends object>(before: T, after: T): Partial<T> {
  const keys = [...Object.keys(before), ...Object.keys(after)] as (keyof T)[];
  return Object.fromEntries(
    keys.flatMap((key) => (before[key] === after[key] ? [] : [[key, after[key]]])),
  ) as Partial<T>;
}

/** Asked before the edit is made. Null when there is nothing that an undo could take back. */
export function newsOf(book: Pick<Workbook, 'sheet'>, edit: BookEdit): News | null {
  if (edit.kind === 'names' || edit.kind === 'add') return null;
  const sheet = book.sheet(edit.sheet);
  if (!sheet) return null;
  if (edit.kind === 'cells') {
    // A formula's new result is nobody's writing.
    const written = edit.cells.filter(({ r, c, v }) => !v?.f || v.f !== cellAt(sheet, r, c)?.f);
    return { kind: 'cells', sheet: edit.sheet, places: written.map(({ r, c }) => [r, c]) };
  }
  if (edit.kind === 'settings')
    return {
      kind: 'settings',
      sheet: edit.sheet,
      config: changedIn(sheet.config ?? {}, edit.config ?? sheet.config ?? {}),
    };
  if (edit.kind === 'tab') {
    const [{ kind: _k, sheet: _s, ...before }, { kind, sheet: index, ...after }] = [tabOf(sheet), edit];
    return { kind, sheet: index, tab: changedIn<Tab>(before, after) };
  }
  return edit;
}

function rewrittenCell(cell: GridCell, home: string, rewrite: Rewrite): GridCell {
  return cell.f ? { ...cell, f: rewrite(cell.f, home) } : cell;
}

/**
 * Nobody else rewrites the formulas that only the history holds. They and the names are told as they read once the whole
 * step is taken: `last` is the move as it reads then.
 */
function movedEdit(edit: BookEdit, move: LineMove, last: LineMove, tabs: Tabs): BookEdit {
  const rewrite = shiftOver([last], tabs);
  if (edit.kind === 'names') return { ...edit, names: movedNames(rewrittenNames(edit.names, rewrite), last) };
  const here = edit.sheet === move.sheet;
  if (edit.kind === 'cells') {
    const cells = edit.cells.flatMap(({ r, c, v }) => {
      const place = here ? movedPlace(r, c, move) : [r, c];
      return place ? [{ r: place[0], c: place[1], v: v && rewrittenCell(v, edit.sheet, rewrite) }] : [];
    });
    return { ...edit, cells };
  }
  if (edit.kind === 'add') {
    const celldata: { r: number; c: number; v: GridCell }[] = [];
    eachCell(edit.record, (cell, r, c) =>
      celldata.push({ r, c, v: rewrittenCell(cell, edit.sheet, rewrite) }),
    );
    return { ...edit, record: { ...edit.record, data: [], celldata } };
  }
  if (edit.kind !== 'settings' || !here) return edit;
  return {
    ...edit,
    config: edit.config && movedConfig(edit.config, move),
    hyperlink: edit.hyperlink && movedLinks(edit.hyperlink, move),
    frozen: edit.frozen && movedFrozen(edit.frozen, move),
    formats: edit.formats && movedFormats(edit.formats, move),
    filters: edit.filters && movedFilters(edit.filters, move),
  };
}

/** The record with the news in it; a member that was taken away goes. */
function withNews<T extends object>(record: T, news: Partial<T>): T {
  const merged = { ...record, ...news };
  for (const key in news) if (news[key] === undefined) delete merged[key];
  return merged;
}

/**
 * An edit that undoes something, and the news, each as it reads after the other. The edit is null when nothing is left of
 * it; both are when it would take the news back with what it deletes, or cannot be told any more. `last` are the news
 * after the whole step.
 */
function pass(edit: BookEdit, news: News, last: News, tabs: Tabs): [BookEdit | null, News] | null {
  if (news.kind === 'lines') {
    if (edit.kind !== 'lines') return [movedEdit(edit, news, last as LineMove, tabs), news];
    const both = crossed(edit, news);
    return both && [both[0], { kind: 'lines', ...both[1] }];
  }
  if (edit.kind === 'names' || edit.sheet !== news.sheet) return [edit, news];
  if (news.kind === 'remove') return [edit.kind === 'add' ? edit : null, news];
  if (edit.kind === 'remove') return null;
  if (edit.kind === 'lines') {
    if (news.kind === 'settings') return [edit, { ...news, config: movedConfig(news.config, edit) }];
    if (news.kind === 'tab') return [edit, news];
    const places = news.places.map(([r, c]) => movedPlace(r, c, edit));
    return places.includes(null)
      ? null
      : [edit, { ...news, places: places.filter((place) => place !== null) }];
  }
  if (edit.kind === 'cells' && news.kind === 'cells') {
    const written = new Set(news.places.map(([r, c]) => keyOf(r, c)));
    const cells = edit.cells.filter(({ r, c }) => !written.has(keyOf(r, c)));
    return [cells.length > 0 ? { ...edit, cells } : null, news];
  }
  if (edit.kind === 'settings' && edit.config && news.kind === 'settings')
    return [{ ...edit, config: withNews(edit.config, news.config) }, news];
  if (edit.kind === 'tab' && news.kind === 'tab') return [withNews<EditOf<'tab'>>(edit, news.tab), news];
  return [edit, news];
}

function afterLines(news: News, edit: BookEdit): News {
  const both = news.kind === 'lines' && edit.kind === 'lines' && crossed(edit, news);
  return both ? { kind: 'lines', ...both[1] } : news;
}

/**
 * A list of steps (the next one last) after somebody else's edit. A step that must not be taken any more goes, with all
 * behind it. So does one with nothing left in it, alone.
 */
export function stepsAfter(steps: readonly Step[], made: News, tabsNow: Tabs): Step[] {
  const tabs = new Map(tabsNow);
  const kept: Step[] = [];
  let news = made;
  for (const step of [...steps].reverse()) {
    const { place } = step;
    const isMoved = place?.range && news.kind === 'lines' && place.sheet === news.sheet;
    const range = isMoved ? movedRange(place.range!, news as LineMove) : place?.range;
    const last = step.edits.reduce((told, edit) => afterLines(told, edit), news);
    const edits: BookEdit[] = [];
    for (const edit of step.edits) {
      if (edit.kind === 'tab') tabs.set(edit.sheet, edit.name);
      const both = pass(edit, news, last, tabs);
      if (!both) return kept;
      if (both[0]) edits.push(both[0]);
      news = both[1];
    }
    if (edits.length > 0) kept.unshift({ edits, place: place && { ...place, range: range ?? null } });
  }
  return kept;
}
