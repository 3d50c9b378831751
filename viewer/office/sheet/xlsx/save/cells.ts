// Writes the changed cells and the changed heights into a worksheet's rows. Every other row keeps its text.
import type { GridCell, Range } from '../../../../codoc/grid.ts';
import { cellName, parseRange, rangeName } from '../../formulas/addresses.ts';
import { formatOf } from '../../model/cells.ts';
import { holds, rangeOf, union } from '../../model/ranges.ts';
import type { Worksheet } from '../file.ts';
import { daysFrom1904 } from '../number-formats.ts';
import { columnSpans } from '../read-sheet.ts';
import { parseRow, type Row, spellOutShared } from '../rows.ts';
import { fontIn, oedRcCell } from '../styles.ts';
import { attr, child, createElement, type Element, flagAttr, numberAttr, printXml } from '../xml.ts';
import { borderOut, fillOut, oedAlignOut, oedFontOut } from './cell-style.ts';
import type { ChangedCell } from './changes.ts';
import { formulaOut } from './formula.ts';
import { isStrict, setAttributes } from './schema.ts';
import { oedBorderSig, oedSig } from './signature.ts';
import type { StyleChange, StyleList } from './style-list.ts';
import { oedValueOut, setFormula } from './value.ts';

export interface RowChange {
  cells: ChangedCell[];
  attributes: Record<string, string | number | undefined>;
}

/**
 * The changes that need another style; the remaining ones concern the cell's content. `#restyle`
 * uses these names as keys of `wanted`.
 */
const STYLE_PARTS = ['font', 'fill', 'align', 'fmt', 'borders'] as const;

/**
 * Works on one worksheet and changes its rows in place. Styles are only referred to by number
 * here: `StyleList` makes the new ones, and the cells get the numbers it returns.
 */
export class RowWriter {
  readonly #worksheet: Worksheet;
  readonly #styles: StyleList;
  readonly #tables: readonly { name: string; range: Range }[];
  /**
   * By column from 0. Columns that the file does not describe have no entry.
   */
  readonly #columnStyles: number[] = [];
  /** The style that a change makes of another: a formatted column has a few for thousands of cells. */
  readonly #restyled = new Map<string, number>();
  /**
   * The range around the cells added by this writer, undefined until there is one.
   */
  #written: Range | undefined;

  constructor(worksheet: Worksheet, styles: StyleList, tables: readonly { name: string; range: Range }[]) {
    this.#worksheet = worksheet;
    this.#styles = styles;
    this.#tables = tables;
    for (const { first, last, element } of columnSpans(worksheet.root))
      for (let c = first; c <= last; c++) this.#columnStyles[c] = numberAttr(element, 'style') ?? 0;
  }

  write(changes: Map<number, RowChange>): void {
    const { rows, root } = this.#worksheet;
    // Changing the cell that holds a shared formula's text would leave the others without it, so
    // each gets its own text before any row is parsed. Changed row attributes alone do not call
    // for this.
    if ([...changes.values()].some(({ cells }) => cells.length > 0)) spellOutShared(rows);
    const byNumber = new Map(rows.map((row) => [row.r, row]));
    for (const [r, change] of changes) {
      // A row that the file lacks starts as an empty element; `parseRow` gives it its number.
      const row = byNumber.get(r) ?? { r, text: printXml(createElement(root, 'row')) };
      if (!byNumber.has(r)) rows.push(row);
      this.#writeRow(row, change);
    }
    // New rows were added at the end, but a worksheet needs its rows in ascending order.
    rows.sort((a, b) => a.r - b.r);
    // Some readers look no further than the stated dimension.
    const dimension = child(root, 'dimension');
    const stated = parseRange(attr(dimension, 'ref'));
    // The dimension only grows, by the cells that were added. A sheet that states none is not
    // given one.
    if (stated && this.#written) dimension!.setAttribute('ref', rangeName(union(stated, this.#written)));
  }

  #writeRow(row: Row, change: RowChange): void {
    const { element, cells } = parseRow(row);
    const byColumn = new Map(cells.map((cell) => [cell.c, cell.element]));
    // Has to come before the cells: `#newCell` reads the row's style from this element.
    setAttributes(element, change.attributes);
    for (const changed of change.cells) {
      if (!byColumn.has(changed.c)) byColumn.set(changed.c, this.#newCell(element, changed));
      this.#writeCell(byColumn.get(changed.c)!, changed);
    }
    // More columns than parsed cells means that some were added. They are not in the tree yet, so
    // the children are rebuilt with the cells by column and anything else after them. `spans` goes
    // because it may no longer cover the row.
    if (byColumn.size > cells.length) {
      const others = element.children.filter(({ localName }) => localName !== 'c');
      element.removeAttribute('spans');
      element.childNodes = [...[...byColumn].sort(([a], [b]) => a - b).map(([, cell]) => cell), ...others];
    }
    row.text = printXml(element);
  }

  /** An empty spot has the style of its row and its column. */
  #newCell(row: Element, { r, c }: ChangedCell): Element {
    const styles = this.#styles;
    // A row's style counts only with `customFormat`. With row style 5 and column style 3 the cell
    // gets their crossing, or 5 if there is none; without the flag it gets 3, and with neither no
    // `s` at all.
    const [ofRow, ofColumn] = [flagAttr(row, 'customFormat') && numberAttr(row, 's'), this.#columnStyles[c]];
    const crossing = ofRow && ofColumn && oedRcCell(styles.style(ofRow), styles.style(ofColumn));
    const s = crossing ? styles.changed(ofRow, crossing) : ofRow || ofColumn || undefined;
    this.#written = union(this.#written ?? rangeOf(r, c), rangeOf(r, c));
    return createElement(row, 'c', { r: cellName(r, c), s });
  }

  #writeCell(element: Element, change: ChangedCell): void {
    const { file } = this.#worksheet;
    const { r, c, cell, old, parts } = change;
    // A cell without `s` has style 0.
    const before = numberAttr(element, 's') ?? 0;
    // The grid does not know the format of a rich text or a boolean, which a number in their place would get.
    if (parts.has('val') && typeof cell?.v === 'number' && old?.ct)
      if (formatOf(cell) !== (this.#styles.style(before).format ?? 'General')) parts.add('fmt');
    const after = this.#restyle(before, change);
    if (after !== before) element.setAttribute('s', after);

    const daysOf = (style: number) =>
      file.date1904 ? daysFrom1904(this.#styles.style(style).format ?? '') : 0;
    // A link in an empty cell shows its address, which is the cell's text from now on.
    const isBareLink = parts.has('link') && !child(element, 'v') && !child(element, 'is');
    // In a file that counts from 1904 the stored number depends on whether the format is a date. A
    // mere change of format can therefore require the value to be written again.
    const isOtherDay = typeof cell?.v === 'number' && daysOf(before) !== daysOf(after);
    // When only the look has changed, the file's formula and value stay untouched.
    if (!parts.has('f') && !parts.has('val') && !isBareLink && !isOtherDay) return;
    // A formula that stays while its result changes is left as the file has it; only the value
    // below is renewed.
    if (parts.has('f') || !cell?.f) {
      const table = this.#tables.find(({ range }) => holds(range, r, c));
      setFormula(element, formulaOut(cell?.f ?? '', table?.name), change.array);
    }
    oedValueOut(element, cell, file, daysOf(after));
  }

  #restyle(number: number, change: ChangedCell): number {
    const parts = STYLE_PARTS.filter((part) => change.parts.has(part));
    if (parts.length === 0) return number;
    const wanted = {
      ...oedSig(change.cell),
      fmt: formatOf(change.cell),
      borders: oedBorderSig(change.borders),
    };
    // Holds all that `#styleChange` depends on: the old style, the changed parts with their new
    // look, and the two facts that `#font` asks about, whether the cell is gone and whether it had
    // a font name. Anything more that is read there must be added here, or cells would share a
    // wrong style.
    const key = [number, !change.cell, !change.old?.ff, ...parts.map((part) => part + wanted[part])].join(
      '\n',
    );
    if (!this.#restyled.has(key))
      this.#restyled.set(key, this.#styles.changed(number, this.#styleChange(number, change)));
    return this.#restyled.get(key)!;
  }

  #styleChange(number: number, { cell, old, parts, borders }: ChangedCell): StyleChange {
    const { file } = this.#worksheet;
    const { root } = this.#styles;
    const base = this.#styles.style(number);
    const change: StyleChange = {};
    // The elements of the old style serve as the base, from which each function takes over what
    // the grid cannot show.
    if (parts.has('font')) change.font = this.#font(cell, old, base.font);
    if (parts.has('fill')) change.fill = fillOut(root, cell?.bg, base.fill, file.theme);
    if (parts.has('align')) change.alignment = oedAlignOut(root, cell ?? {}, base.alignment);
    if (parts.has('fmt')) change.format = formatOf(cell);
    if (parts.has('borders'))
      change.border = borderOut(root, borders, base.border, file.theme, isStrict(file));
    return change;
  }

  /** A cell that had a font in the grid and has none now was cleared of it: it gets the workbook's. */
  #font(cell: GridCell | undefined, old: GridCell | undefined, base: Element | undefined): Element {
    const { theme } = this.#worksheet.file;
    const usual = this.#styles.style(0).font;
    if (!cell && usual) return usual;
    // A cell for which the grid never had a font name keeps its style's: made bold, a cell in
    // Arial 10 stays Arial 10. Calibri 11 steps in only where the font states no name or size.
    const { ff = 'Calibri', fs = 11 } = fontIn(old?.ff ? usual : base, theme);
    return oedFontOut(createElement(this.#styles.root, 'font'), cell ?? {}, base, theme, { ff, fs });
  }
}
