// Putting a filter on a list, and the dialog that chooses the values of one of its columns.
import type { ListFilter, Range } from '../../../../codoc/grid.ts';
import { html, live, nothing } from '../../../../kit/markup.ts';
import { isolated, ltr } from '../../../../kit/texts.ts';
import { t } from '../../../base/texts.ts';
import { columnName } from '../../formulas/addresses.ts';
import { cellAt } from '../../model/cells.ts';
import {
  chooseValues,
  clearFileFilters,
  type FilterValue,
  filterValues,
  newFilter,
  withChoice,
} from '../../model/commands/filter.ts';
import { sortRows } from '../../model/commands/sort.ts';
import { Refusal, type Target } from '../../model/commands/target.ts';
import { shownText } from '../../model/display-text.ts';
import { filtersOf, isAtWork, isFiltering, isOfFile } from '../../model/filters.ts';
import { movedPlace } from '../../model/moves.ts';
import { areaOf, contains, holds, overlaps, rangeOf } from '../../model/ranges.ts';
import { mayChange, perform } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { openDialog } from './dialog.ts';
import { barIcon } from './icons.ts';

/** So many values are listed at first, and as many more whenever the end comes near. */
const BATCH = 100;

/** A filter stays as it is when one of its cells is selected, and one of the file when any part of its list is. */
export function startFilter(target: Target): void {
  const { book, sheet, ranges } = target;
  const old = book.filter(sheet.index);
  if (old && areaOf(ranges[0]) === 1 && contains(old.range, ranges[0])) return;
  const hasOne = (range: Range) => sheet.filters?.some((filter) => overlaps(filter.range, range));
  if (hasOne(ranges[0])) return;
  const filter = newFilter(target);
  if (hasOne(filter.range)) throw new Refusal('Part of this list has a filter already.');
  book.setFilter(sheet.index, filter);
}

/** The filter on the active cell's list, else the sheet's first. */
export function nearestFilter({ book, selection: { active } }: Grid): ListFilter | undefined {
  const filters = filtersOf(book, book.active);
  return filters.find(({ range }) => holds(range, active.r, active.c)) ?? filters[0];
}

/** False when the sheet has only filters of the file that hide nothing. */
export const isClearable = ({ book }: Grid): boolean =>
  !!book.filter(book.active.index) || !!book.active.filters?.some(isAtWork);

/** Only the buttons of the file's filters are left, or with none of them at work not even those. */
export function clearFilter(grid: Grid): void {
  const { book, selection } = grid;
  const sheet = book.active;
  const isMadeHere = !!book.filter(sheet.index);
  if (isMadeHere) book.setFilter(sheet.index, null);
  if (sheet.filters?.some(isAtWork) || (!isMadeHere && sheet.filters?.length))
    perform(grid, () => clearFileFilters(sheet, selection.active));
}

const chosenIn = (values: readonly FilterValue[]) =>
  values.filter(({ chosen }) => chosen).map(({ text }) => text);

const labelOf = ({ text }: FilterValue) => text || t('(Empty)');

/** With a search, only ticked values that it finds are let through. */
export function openFilterDialog(grid: Grid, filter: ListFilter, column: number): void {
  const { book } = grid;
  const sheet = book.active;
  // To choose anew in a filter of the file is an edit.
  if (isOfFile(filter) && !mayChange(grid)) return;
  const header = filter.range.row[0];
  const known = book.lineMoves().length;
  const name = shownText(cellAt(sheet, header, column));
  const values = filterValues(sheet, filter, column);
  const before = chosenIn(values);
  let found = values;
  let listed = BATCH;

  /** Where the column's header is now: others may have moved it meanwhile. */
  function headerNow(): [r: number, c: number] {
    let place: [number, number] | null = [header, column];
    for (const move of book.lineMoves().slice(known))
      if (place && move.sheet === sheet.index) place = movedPlace(...place, move);
    if (!place) throw new Refusal('Somebody has deleted this column.');
    return place;
  }

  function choose(texts: string[] | null): void {
    const [, c] = headerNow();
    if (isOfFile(filter)) {
      const current = sheet.filters?.find(({ table }) => table === filter.table);
      if (current) book.apply(chooseValues(sheet, current, c, texts), 'person');
      return;
    }
    const now = book.filter(sheet.index);
    if (now) book.setFilter(sheet.index, withChoice(sheet, now, c, texts));
  }

  function body({ paint, close }: { paint(): void; close(): void }) {
    const sortKey = (descending: boolean, label: string) => {
      const sort = () => {
        close();
        perform(grid, (target) => {
          const [r, c] = headerNow();
          return sortRows({ ...target, ranges: [rangeOf(r, c)] }, { descending, column: c, header: true });
        });
      };
      return html`<button class="key icon-only" aria-label=${label} title=${label} @click=${sort}>${barIcon(descending ? 'arrow-down-z-a' : 'arrow-down-a-z')}</button>`;
    };
    const onSearch = ({ target }: Event) => {
      const words = (target as HTMLInputElement).value.trim().toLowerCase();
      found = values.filter((value) => labelOf(value).toLowerCase().includes(words));
      listed = BATCH;
      paint();
    };
    const onScroll = ({ target }: Event) => {
      const { scrollTop, scrollHeight, clientHeight } = target as HTMLElement;
      if (listed >= found.length || scrollHeight - scrollTop > 4 * clientHeight) return;
      listed += BATCH;
      paint();
    };
    const tick = (label: string, count: number, some: FilterValue[]) => {
      const isOn = some.every(({ chosen }) => chosen);
      const toggle = () => {
        for (const value of some) value.chosen = !isOn;
        paint();
      };
      return html`<label class="tick"><input type="checkbox" .checked=${live(isOn)} @change=${toggle}
        .indeterminate=${live(!isOn && some.some(({ chosen }) => chosen))}><bdi>${label}</bdi><small>${count}</small></label>`;
    };
    const rows = found.reduce((sum, { count }) => sum + count, 0);
    return html`<div class="filter-head">
        <input class="search" placeholder=${t('Search')} aria-label=${t('Search')} dir="auto" autocomplete="off" @input=${onSearch}>
        ${grid.editable ? [sortKey(false, t('Sort A → Z')), sortKey(true, t('Sort Z → A'))] : nothing}
      </div>
      <div class="filter-values" @scroll=${onScroll}>
        ${found.length > 0 ? tick(found.length < values.length ? t('All that were found') : t('All'), rows, found) : html`<p>${t('Nothing was found.')}</p>`}
        ${found.slice(0, listed).map((value) => tick(labelOf(value), value.count, [value]))}
      </div>`;
  }

  openDialog(grid, {
    title: name
      ? t('Filter: %n', { n: isolated(name) })
      : t('Filter: column %c', { c: ltr(columnName(column)) }),
    body,
    submit() {
      const texts = chosenIn(found);
      if (texts.length === 0) throw new Refusal('Tick at least one value.');
      if (isOfFile(filter) && texts.join('\n') === before.join('\n')) return;
      choose(texts.length === values.length ? null : texts);
    },
    other: isFiltering(filter, column) && { label: t('Show all'), run: () => choose(null) },
  });
}
