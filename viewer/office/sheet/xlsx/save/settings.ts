// Writes what a worksheet has beside its cells: merges, columns, frozen panes and the tab's colour. Each function
// answers whether it changed anything.
import type { GridSheet, SheetSettings } from '../../../../codoc/grid.ts';
import { cellName, MAX_COLUMNS, parseRange, rangeName } from '../../formulas/addresses.ts';
import { frozenCounts } from '../../model/moves.ts';
import { overlaps, rangeOfMerge } from '../../model/ranges.ts';
import { oedColorOut } from '../../model/style.ts';
import { keepChildren } from '../move-ranges.ts';
import { columnSpans } from '../read-sheet.ts';
import {
  appendElement,
  attr,
  child,
  children,
  cloneElement,
  createElement,
  type Element,
  flagAttr,
  numberAttr,
  printXml,
  removeElement,
} from '../xml.ts';
import { isFromSharedState, keysOfBoth, mergesOnlyIn } from './changes.ts';
import { placedChild, setAttributes } from './schema.ts';

const hundredths = (value: number) => Math.round(value * 100) / 100;
/** Pixels as characters and as points. The caps are the format's own. */
const columnWidth = (pixels: number) => Math.min(255, Math.max(0.5, hundredths((pixels - 5) / 7)));
/**
 * Twenty pixels make 15 points, and from 546 pixels on the cap of 409.5 holds. There is no lower
 * bound as for columns, so `rowChanges` passes no zero in.
 */
export const rowHeight = (pixels: number): number => Math.min(409.5, hundredths(pixels * 0.75));

/**
 * The two agree by `columnWidth`: (64 - 5) / 7 is 8.43 when rounded.
 */
const USUAL_COLUMN = { pixels: 64, width: 8.43 };

/** The lines whose entries differ, each with the grid's; undefined where that has none. */
export function changedLines(
  sheet: GridSheet,
  old: GridSheet,
  map: Exclude<keyof SheetSettings, 'merge' | 'borderInfo'>,
): [line: number, value: number | undefined][] {
  // A missing map counts as empty. The entries are compared as text, so 1 and '1' are no change,
  // while an entry that was taken away comes out as undefined.
  const [now = {}, before = {}] = [sheet.config?.[map], old.config?.[map]];
  return [...keysOfBoth(now, before)]
    .filter((line) => String(now[line]) !== String(before[line]))
    .map((line) => [Number(line), now[line]]);
}

/**
 * A list that is left without merges goes as a whole.
 */
function dropMerges(root: Element, goes: (ref: string) => boolean): void {
  const list = child(root, 'mergeCells');
  if (list && !keepChildren(list, (element) => !goes(attr(element, 'ref')))) removeElement(list);
}

/**
 * Has to run before the file's side is compared with the grid: where it answers true,
 * `oedSheetOut` reads the worksheet again.
 */
export function undoMerges(root: Element, sheet: GridSheet, old: GridSheet): boolean {
  const gone = new Set(mergesOnlyIn(old, sheet).map((merge) => rangeName(rangeOfMerge(merge))));
  // Brings a reference to the spelling that `rangeName` gives, as the names in `gone` have it. One
  // that cannot be parsed is compared as it stands.
  const plain = (ref: string) => (parseRange(ref) ? rangeName(parseRange(ref)!) : ref);
  if (gone.size > 0) dropMerges(root, (ref) => gone.has(plain(ref)));
  return gone.size > 0;
}

export function addMerges(root: Element, sheet: GridSheet, old: GridSheet): boolean {
  const ranges = mergesOnlyIn(sheet, old).map(rangeOfMerge);
  if (ranges.length === 0) return false;
  // The file may have merges that the grid does not show, and no two may overlap.
  const shown = new Set(Object.values(sheet.config?.merge ?? {}).map((one) => rangeName(rangeOfMerge(one))));
  // A range that the grid shows is kept without a test, and so is a reference that cannot be
  // parsed. With A1:B2 new, a B2:C3 that the grid does not show is dropped.
  dropMerges(root, (ref) => {
    const range = shown.has(ref) && ref.includes(':') ? null : parseRange(ref);
    return !!range && ranges.some((one) => overlaps(one, range));
  });
  // Fetched only now, since `dropMerges` may have removed the list that was there.
  const list = placedChild(root, 'mergeCells');
  for (const range of ranges) appendElement(list, 'mergeCell', { ref: rangeName(range) });
  list.setAttribute('count', list.children.length);
  return true;
}

/** One `col` for each run of columns that are alike. */
function setColumns(root: Element, columns: (Element | undefined)[]): void {
  // The old lists can go first because `columns` still holds their elements. A new list is made
  // with the first `col`, so a sheet without columns gets no empty one.
  for (const list of children(root, 'cols')) removeElement(list);
  let run: { element: Element; text: string; last: number } | undefined;
  columns.forEach((column, c) => {
    if (!column) return;
    const text = printXml(column);
    // A gap or another text ends the run. If columns 0 to 2 and 4 are alike and 3 is undefined,
    // this gives a `col` from 1 to 3 and one from 5 to 5.
    if (run?.last !== c - 1 || run.text !== text) {
      const element = appendElement(placedChild(root, 'cols'), 'col', { min: c + 1, max: c + 1 });
      for (const { fullName, value } of column.attributes) element.setAttribute(fullName, value);
      run = { element, text, last: c };
    }
    run.last = c;
    run.element.setAttribute('max', c + 1);
  });
}

/**
 * Spreads the spans of the file into one entry for each column, changes single entries, and lets
 * `setColumns` join them again.
 */
export function writeColumns(root: Element, sheet: GridSheet, old: GridSheet): boolean {
  const [widths, hidden] = [changedLines(sheet, old, 'columnlen'), changedLines(sheet, old, 'colhidden')];
  if (widths.length + hidden.length === 0) return false;
  const columns: (Element | undefined)[] = [];
  for (const { first, last, element } of columnSpans(root)) {
    // The position must not be part of the text by which `setColumns` finds equal columns, nor
    // overwrite the new `min` and `max` when it copies the attributes.
    setAttributes(element, { min: undefined, max: undefined });
    for (let c = first; c <= last; c++) columns[c] = element;
  }
  // A default width of 0 also falls back to 8.43.
  const usual = numberAttr(child(root, 'sheetFormatPr'), 'defaultColWidth') || USUAL_COLUMN.width;
  const change = (c: number, values: Parameters<typeof setAttributes>[1]) => {
    if (c >= MAX_COLUMNS) return;
    // All columns of a span share one element, so a change without the copy would reach its
    // neighbours.
    const column = columns[c] ? cloneElement(columns[c]) : createElement(root, 'col');
    setAttributes(column, values);
    // Asked before the width is filled in: a column that has lost its last attribute is left out
    // altogether.
    columns[c] = column.hasAttributes() ? column : undefined;
    // A `col` without a width is a column without one.
    if (!column.hasAttribute('width')) column.setAttribute('width', usual);
  };
  // A column in both lists passes through `change` twice, and the second pass builds on the result
  // of the first.
  for (const [c, value] of hidden) change(c, { hidden: value === undefined ? undefined : 1 });
  for (const [c, pixels] of widths) {
    const width = pixels === undefined ? undefined : columnWidth(pixels);
    change(c, { width, customWidth: width && 1, bestFit: undefined });
  }
  setColumns(root, columns);
  return true;
}

/** For a sheet that is new to the file. */
export function writeDefaultWidth(root: Element, { defaultColWidth = USUAL_COLUMN.pixels }: GridSheet): void {
  if (Math.abs(defaultColWidth - USUAL_COLUMN.pixels) > 1)
    placedChild(root, 'sheetFormatPr').setAttribute('defaultColWidth', columnWidth(defaultColWidth));
}

/**
 * Makes the view where there is none, in front of whatever the list holds.
 */
export function firstView(root: Element): Element {
  const views = placedChild(root, 'sheetViews');
  return (
    child(views, 'sheetView') ??
    views.insertBefore(createElement(views, 'sheetView', { workbookViewId: 0 }), views.firstElementChild)
  );
}

/**
 * Does not go through `firstView`, so that asking adds nothing to the part.
 */
export const isRightToLeft = (root: Element): boolean =>
  flagAttr(child(child(root, 'sheetViews'), 'sheetView'), 'rightToLeft');

export function writeFrozen(root: Element, sheet: GridSheet, old: GridSheet): boolean {
  const [{ r, c }, before] = [frozenCounts(sheet.frozen), frozenCounts(old.frozen)];
  // A sheet from the shared state that says nothing of frozen lines leaves the file's panes alone.
  if ((r === before.r && c === before.c) || (!sheet.frozen && isFromSharedState(sheet))) return false;
  const view = firstView(root);
  // Takes away the old pane with its selections, which is all that unfreezing needs.
  keepChildren(view, ({ localName }) => localName === 'extLst');
  // Frozen lines are counted from the first that shows, and the page layout view has none.
  view.removeAttribute('topLeftCell');
  if (!r && !c) return true;
  if (attr(view, 'view') === 'pageLayout') view.removeAttribute('view');
  // Names the pane that scrolls both ways: rows alone give bottomLeft, columns alone topRight,
  // both bottomRight.
  const pane = `${r ? 'bottom' : 'top'}${c ? 'Right' : 'Left'}`;
  // The counts serve as the address of the first cell that is not frozen: one row and two columns
  // give C2. A count of 0 takes its split attribute away.
  setAttributes(placedChild(view, 'pane'), {
    xSplit: c || undefined,
    ySplit: r || undefined,
    topLeftCell: cellName(r, c),
    activePane: pane,
    state: 'frozen',
  });
  placedChild(view, 'selection').setAttribute('pane', pane);
  return true;
}

export function writeTabColour(root: Element, sheet: GridSheet, old: GridSheet): boolean {
  const rgb = oedColorOut(sheet.color);
  if (rgb === oedColorOut(old.color)) return false;
  // The old element goes first, so that no theme or tint of it stays beside the new `rgb`.
  removeElement(child(child(root, 'sheetPr'), 'tabColor'));
  if (rgb) placedChild(placedChild(root, 'sheetPr'), 'tabColor').setAttribute('rgb', rgb);
  return true;
}
