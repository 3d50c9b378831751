// A worksheet as a sheet of the grid. Saving compares the grid with this picture, so it decides what counts as changed.
import type { BorderEntry, Frozen, GridCell, GridSheet, Link, Merge, Range } from '../../../codoc/grid.ts';
import { TooLarge } from '../../base/archive.ts';
import { MAX_COLUMNS, MAX_ROWS, parseRange } from '../formulas/addresses.ts';
import { areaOf, heightOf, keyOf, placeOfKey, rangeOf, widthOf } from '../model/ranges.ts';
import { oedColorIn, type Theme } from './colours.ts';
import { tabName, type Worksheet } from './file.ts';
import { oedCellIn, type ShownStyle, shownStyle } from './read-cell.ts';
import { type FileCell, readRow } from './read-row.ts';
import { SharedFormulas, sharesFormulas } from './rows.ts';
import { plainText, readText } from './strings.ts';
import { isPlain, oedRcCell, type Style } from './styles.ts';
import { attr, child, children, type Element, flagAttr, numberAttr, relationshipId } from './xml.ts';

/** The most empty cells of a sheet that take the format of their row or column. */
const OED_RC_MAX = 200_000;
/** The most cells of a sheet that get a merge marker. Merges beyond it are not shown, and stay in the file. */
const MOST_MERGED = 500_000;
/** More cells than a phone has memory for. */
export const MOST_CELLS = 2_000_000;

/** A width in characters and a height in points as pixels. The caps are the format's own. */
const columnPixels = (width: number): number => Math.max(4, Math.round(Math.min(width, 255) * 7 + 5));
const rowPixels = (points: number): number => Math.max(4, Math.round((Math.min(points, 409.5) * 4) / 3));

/** How many rows and columns the grid offers for so many used ones. */
export const offeredRows = (used: number): number => Math.min(Math.max(used + 40, 100), MAX_ROWS);
export const offeredColumns = (used: number): number => Math.min(Math.max(used + 8, 26), MAX_COLUMNS);

/** Of a sheet that names none: in characters and in points. */
const USUAL_WIDTH = 8.43;
const USUAL_HEIGHT = 15;

/** Each `col` element with its first and last column, from 0. */
export function columnSpans(root: Element): { first: number; last: number; element: Element }[] {
  return children(root, 'cols')
    .flatMap((list) => children(list, 'col'))
    .map((element) => {
      const min = Math.max(1, Math.floor(numberAttr(element, 'min') ?? 1));
      return { first: min - 1, last: Math.min(numberAttr(element, 'max') ?? min, MAX_COLUMNS) - 1, element };
    });
}

/** The links that lead out of the workbook, by "r_c" of their first cell. Addresses are as written: none is safe. */
function linksOf({ root, relationships }: Worksheet): Record<string, Link> {
  const addresses = new Map(relationships.map(({ id, element }) => [id, attr(element, 'Target')]));
  const links: Record<string, Link> = {};
  for (const element of children(child(root, 'hyperlinks'), 'hyperlink')) {
    const range = parseRange(attr(element, 'ref'));
    const [address, place] = [addresses.get(relationshipId(element)), attr(element, 'location')];
    if (!range || !address) continue;
    const linkAddress = place && !address.includes('#') ? `${address}#${place}` : address;
    links[keyOf(range.row[0], range.column[0])] = { linkType: 'external', linkAddress, linkTooltip: '' };
  }
  return links;
}

function frozenOf(root: Element): Frozen | undefined {
  const pane = child(child(child(root, 'sheetViews'), 'sheetView'), 'pane');
  const split = (name: string, most: number) =>
    Math.min(Math.max(0, Math.floor(numberAttr(pane, name) ?? 0)), most);
  const [xs, ys] = [split('xSplit', MAX_COLUMNS), split('ySplit', MAX_ROWS)];
  if (!attr(pane, 'state').startsWith('frozen') || !(xs || ys)) return undefined;
  return {
    type: xs && ys ? 'rangeBoth' : ys ? 'rangeRow' : 'rangeColumn',
    range: { row_focus: Math.max(0, ys - 1), column_focus: Math.max(0, xs - 1) },
  };
}

/** Gathers a sheet's cells and settings. */
class SheetReader {
  /** By row and column, with holes; null where the file has a cell that shows nothing. */
  readonly cells: (GridCell | null)[][] = [];
  readonly config = {
    merge: {} as Record<string, Merge>,
    borderInfo: [] as BorderEntry[],
    rowlen: {} as Record<string, number>,
    columnlen: {} as Record<string, number>,
    rowhidden: {} as Record<string, number>,
    colhidden: {} as Record<string, number>,
  };
  readonly blanks: [r: number, c: number][] = [];
  readonly links: Record<string, Link>;
  readonly arrays: Range[] = [];
  usedRows = 0;
  usedColumns = 0;

  readonly #worksheet: Worksheet;
  readonly #theme: Theme;
  readonly #shown: ShownStyle[] = [];
  readonly #formats: GridCell[] = [];
  /** What the grid's new cells start from. */
  readonly formats: { r: Record<number, GridCell>; c: Record<number, GridCell> } = { r: {}, c: {} };
  /** The numbers of the styles that whole rows and columns have. */
  readonly #rowStyles = new Map<number, number>();
  readonly #columnStyles = new Map<number, number>();

  constructor(worksheet: Worksheet, theme: Theme) {
    this.#worksheet = worksheet;
    this.#theme = theme;
    this.links = linksOf(worksheet);
    this.#readColumns();
    this.#readRows();
    this.#readNotes();
    this.#spreadLineStyles();
    this.#readMerges();
    for (const [r, style] of this.#rowStyles) this.formats.r[r] = this.#formatOf(style);
    for (const [c, style] of this.#columnStyles) this.formats.c[c] = this.#formatOf(style);
  }

  get hasFormats(): boolean {
    return this.#rowStyles.size + this.#columnStyles.size > 0;
  }

  /** One record for all the lines of a style: often those are thousands. */
  #formatOf(number: number): GridCell {
    const { look, style, format } = this.#style(number);
    return (this.#formats[number] ??= { ...look, ...(style.format && { ct: { fa: format, t: 'n' } }) });
  }

  #show(style: Style): ShownStyle {
    return shownStyle(style, this.#theme, this.#worksheet.file.date1904);
  }

  #style(number: number): ShownStyle {
    const { styles } = this.#worksheet.file;
    const known = styles[number] ? number : 0;
    return (this.#shown[known] ??= this.#show(styles[known] ?? {}));
  }

  #put(r: number, c: number, cell: GridCell | undefined): void {
    (this.cells[r] ??= [])[c] = cell ?? null;
    if (!cell) return;
    if (r >= this.usedRows) this.usedRows = r + 1;
    if (c >= this.usedColumns) this.usedColumns = c + 1;
  }

  #putBorders(r: number, c: number, { borders }: ShownStyle): void {
    if (borders)
      this.config.borderInfo.push({ rangeType: 'cell', value: { row_index: r, col_index: c, ...borders } });
  }

  #isStyled(number: number): boolean {
    const style = number ? this.#worksheet.file.styles[number] : undefined;
    return !!style && !isPlain(style);
  }

  #readColumns(): void {
    for (const { first, last, element } of columnSpans(this.#worksheet.root)) {
      const [width, style = 0] = [numberAttr(element, 'width'), numberAttr(element, 'style')];
      const [hidden, styled] = [flagAttr(element, 'hidden'), this.#isStyled(style)];
      for (let c = first; c <= last; c++) {
        if (width !== undefined) this.config.columnlen[c] = columnPixels(width);
        if (hidden) this.config.colhidden[c] = 0;
        if (styled) this.#columnStyles.set(c, style);
      }
    }
  }

  #readRows(): void {
    const { rows, file } = this.#worksheet;
    const shared = new SharedFormulas();
    // The cell that defines a shared formula may come after those that use it.
    const early = new Map(rows.filter(sharesFormulas).map((row) => [row, readRow(row)]));
    for (const [{ r }, { cells }] of early)
      for (const { c, formula } of cells)
        if (formula?.type === 'shared' && formula.text) shared.define(formula.id, formula.text, r, c);
    const hasLinks = Object.keys(this.links).length > 0;
    let count = 0;
    for (const row of rows) {
      const { r } = row;
      if (r >= MAX_ROWS) break;
      const { element, cells } = early.get(row) ?? readRow(row);
      count += cells.length;
      if (count > MOST_CELLS) throw new TooLarge(`a worksheet has more than ${MOST_CELLS} cells`);
      this.#readRowSettings(r, element);
      for (const cell of cells) {
        const { c, formula } = cell;
        if (c >= MAX_COLUMNS) continue;
        const shown = this.#style(cell.style);
        if (formula?.type === 'shared') formula.text ||= shared.at(formula.id, r, c);
        if (formula?.type === 'array') this.arrays.push(parseRange(formula.ref) ?? rangeOf(r, c));
        this.#put(
          r,
          c,
          oedCellIn(cell, shown, file, hasLinks ? this.links[keyOf(r, c)]?.linkAddress : undefined),
        );
        this.#putBorders(r, c, shown);
        const ofLine = this.#rowStyles.get(r) ?? this.#columnStyles.get(c);
        if (!this.cells[r][c] && ofLine !== undefined && ofLine !== cell.style) this.blanks.push([r, c]);
      }
    }
  }

  #readRowSettings(r: number, element: Element): void {
    const [height = 0, style = 0] = [numberAttr(element, 'ht'), numberAttr(element, 's')];
    if (height > 0) this.config.rowlen[r] = rowPixels(height);
    if (flagAttr(element, 'hidden')) this.config.rowhidden[r] = 0;
    if (flagAttr(element, 'customFormat') && this.#isStyled(style)) this.#rowStyles.set(r, style);
  }

  /** Notes and links may stand where the file has no cell; such a spot has the style of its row or column. */
  #readNotes(): void {
    const { comments, file } = this.#worksheet;
    const addCell = (r: number, c: number, link?: string) => {
      if (this.cells[r]?.[c] !== undefined) return;
      const style = this.#rowStyles.get(r) ?? this.#columnStyles.get(c) ?? 0;
      const cell: FileCell = { c, style, type: '', value: undefined, formula: undefined };
      this.#put(r, c, oedCellIn(cell, this.#style(style), file, link));
      this.#putBorders(r, c, this.#style(style));
    };
    for (const [key, { linkAddress }] of Object.entries(this.links)) addCell(...placeOfKey(key), linkAddress);
    for (const comment of children(child(comments?.root, 'commentList'), 'comment')) {
      const [range, text] = [parseRange(attr(comment, 'ref')), child(comment, 'text')];
      const value = text ? plainText(readText(text)) : '';
      if (!range || !value) continue;
      const [r, c] = [range.row[0], range.column[0]];
      const ps = { left: null, top: null, width: null, height: null, value, isshow: false };
      addCell(r, c);
      this.#put(r, c, { ...this.cells[r][c], ps });
    }
  }

  /** The format of a whole row or column shows on the empty cells of the used range too. */
  #spreadLineStyles(): void {
    const { usedRows, usedColumns } = this;
    const crossings = new Map<string, ShownStyle>();
    const styleAt = (ofRow: number | undefined, ofColumn: number | undefined) => {
      if (!ofRow || !ofColumn) return this.#style(ofRow ?? ofColumn ?? 0);
      const key = keyOf(ofRow, ofColumn);
      if (!crossings.has(key))
        crossings.set(key, this.#show(oedRcCell(this.#style(ofRow).style, this.#style(ofColumn).style)));
      return crossings.get(key)!;
    };
    const shows = ({ empty, borders }: ShownStyle) => !!(empty || borders);
    const offered = Array.from({ length: offeredColumns(usedColumns) }, (_, c) => c);
    const inStyledRow = offered.filter((c) => c < usedColumns || this.#columnStyles.has(c));
    const inPlainRow = offered.filter(
      (c) => this.#columnStyles.has(c) && shows(styleAt(undefined, this.#columnStyles.get(c))),
    );
    let count = 0;
    for (let r = 0; r < offeredRows(usedRows); r++) {
      const ofRow = this.#rowStyles.get(r);
      if (!ofRow && r >= usedRows) continue;
      for (const c of ofRow ? inStyledRow : inPlainRow) {
        const shown = styleAt(ofRow, this.#columnStyles.get(c));
        if (this.cells[r]?.[c] !== undefined || !shows(shown)) continue;
        this.#put(r, c, shown.empty);
        this.#putBorders(r, c, shown);
        if (++count === OED_RC_MAX) return;
      }
    }
  }

  #isMerged({ row, column }: Range): boolean {
    for (let r = row[0]; r <= row[1]; r++)
      for (let c = column[0]; c <= column[1]; c++) if (this.cells[r]?.[c]?.mc) return true;
    return false;
  }

  /** Of merges that overlap, the first holds. */
  #readMerges(): void {
    let room = MOST_MERGED;
    for (const element of children(child(this.#worksheet.root, 'mergeCells'), 'mergeCell')) {
      const range = parseRange(attr(element, 'ref'));
      if (!range || areaOf(range) > room) continue;
      room -= areaOf(range);
      if (this.#isMerged(range)) continue;
      const [r, c] = [range.row[0], range.column[0]];
      const merge = { r, c, rs: heightOf(range), cs: widthOf(range) };
      const [first, covered] = [{ ...this.cells[r]?.[c], mc: merge }, { mc: { r, c } }];
      this.config.merge[keyOf(r, c)] = merge;
      for (let row = r; row <= range.row[1]; row++)
        for (let column = c; column <= range.column[1]; column++) this.#put(row, column, covered);
      this.#put(r, c, first);
    }
  }
}

export const isHidden = (tab: Element): boolean => ['hidden', 'veryHidden'].includes(attr(tab, 'state'));

/** Reads the worksheet as it is now. `arrays` receives the ranges of its array formulas. */
export function oedWsIn(
  worksheet: Worksheet,
  theme: Theme,
  order: number,
  active: boolean,
  arrays: Range[] = [],
): GridSheet {
  const { root, tab, index } = worksheet;
  const reader = new SheetReader(worksheet, theme);
  const celldata: NonNullable<GridSheet['celldata']> = [];
  reader.cells.forEach((row, r) => {
    row.forEach((v, c) => {
      if (v) celldata.push({ r, c, v });
    });
  });
  const [row, column] = [offeredRows(reader.usedRows), offeredColumns(reader.usedColumns)];
  // Some programs write a million empty cells.
  const blanks = reader.blanks.filter(([r, c]) => r < row && c < column && !reader.cells[r][c]);
  for (const range of reader.arrays) arrays.push(range);
  const defaults = child(root, 'sheetFormatPr');
  const color = oedColorIn(child(child(root, 'sheetPr'), 'tabColor'), theme);
  const frozen = frozenOf(root);
  return {
    name: tabName(tab) || `Sheet${order + 1}`,
    index,
    order,
    status: active ? 1 : 0,
    row,
    column,
    defaultColWidth: columnPixels(numberAttr(defaults, 'defaultColWidth') || USUAL_WIDTH),
    defaultRowHeight: rowPixels(numberAttr(defaults, 'defaultRowHeight') || USUAL_HEIGHT),
    celldata,
    calcChain: celldata.filter(({ v }) => v.f).map(({ r, c }) => ({ r, c, index })),
    config: reader.config,
    hyperlink: reader.links,
    ...(reader.hasFormats && { formats: reader.formats, blanks }),
    ...(color && { color }),
    ...(isHidden(tab) && { hide: 1 }),
    ...(frozen && { frozen }),
  };
}
