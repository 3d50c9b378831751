// Moves the ranges that a part's elements apply to: merges, rules, links, filters, notes and their kin.
import { parseRange } from '../formulas/addresses.ts';
import { translateFormula } from '../formulas/rewrite.ts';
import { areaOf, union } from '../model/ranges.ts';
import { rewriteBelow } from './formula-places.ts';
import type { Shift } from './shift.ts';
import { attr, child, children, type Element, numberAttr, removeElement, setText } from './xml.ts';

/** The attribute that holds an element's range, where it is not `ref` or `sqref`. */
const OTHER_ATTRIBUTE: Record<string, string> = { cellWatch: 'r', inputCells: 'r' };
/** Their ranges are not cells of this sheet, or only say what was selected. */
const PASSED_OVER = ['dataConsolidate', 'sheetViews', 'selection'];
/** What stays when its last child has gone. */
const MAY_BE_EMPTY = ['commentList', 'autoFilter'];
const RULES = ['conditionalFormatting', 'dataValidation'];

function cornerOf(list: string): [r: number, c: number] {
  const ranges = list.split(/\s+/).flatMap((address) => parseRange(address) ?? []);
  const all = ranges.length > 0 ? ranges.reduce(union) : null;
  return all ? [all.row[0], all.column[0]] : [0, 0];
}

/** A rule's formulas are written for its top left cell: when that goes, they are written for the next. */
function rebase(rule: Element, old: string, moved: string, shift: Shift): void {
  const [[r, c], [newR, newC]] = [cornerOf(old), cornerOf(moved)];
  const [rows, columns] = [shift.origin('r', newR) - r, shift.origin('c', newC) - c];
  if (rows || columns) rewriteBelow(rule, (formula) => translateFormula(formula, rows, columns));
}

/** A filter counts its columns from its own first. */
function moveFilterColumns(filter: Element, old: string, moved: string, shift: Shift): void {
  const [first, newFirst] = [cornerOf(old)[1], cornerOf(moved)[1]];
  for (const element of children(filter, 'filterColumn')) {
    const column = shift.line('c', first + (numberAttr(element, 'colId') ?? 0));
    if (column === null) removeElement(element);
    else element.setAttribute('colId', column - newFirst);
  }
}

/** Answers whether something of the element's own range is left. */
function moveOwnRange(element: Element, shift: Shift): boolean {
  const { localName } = element;
  const name = OTHER_ATTRIBUTE[localName] ?? (element.hasAttribute('ref') ? 'ref' : 'sqref');
  // Newer rules and sparklines hold it in an element.
  const holder = child(element, 'sqref');
  const old = holder?.textContent ?? attr(element, name);
  if (!old) return true;
  const moved = shift.ranges(old);
  const merge = localName === 'mergeCell' && parseRange(moved);
  if (!moved || (merge && areaOf(merge) === 1)) return false;
  if (holder) setText(holder, moved);
  else element.setAttribute(name, moved);
  if (RULES.includes(localName)) rebase(element, old, moved, shift);
  if (localName === 'autoFilter') moveFilterColumns(element, old, moved, shift);
  return true;
}

/** Takes out the children that `stays` refuses and mends the count. Answers whether the parent has a reason to stay. */
export function keepChildren(parent: Element, stays: (element: Element) => boolean): boolean {
  const gone = new Set<unknown>(parent.children.filter((element) => !stays(element)));
  if (gone.size === 0) return true;
  parent.childNodes = parent.childNodes.filter((node) => !gone.has(node));
  const left = parent.children;
  if (parent.hasAttribute('count')) parent.setAttribute('count', left.length);
  if (parent.localName === 'sparklineGroup') return !!child(parent, 'sparklines');
  return left.length > 0 || MAY_BE_EMPTY.includes(parent.localName);
}

/** Moves all ranges below `parent`, and removes what has lost its whole range, then an emptied parent. */
export function moveRanges(parent: Element, shift: Shift): boolean {
  return keepChildren(
    parent,
    (element) =>
      PASSED_OVER.includes(element.localName) || (moveOwnRange(element, shift) && moveRanges(element, shift)),
  );
}
