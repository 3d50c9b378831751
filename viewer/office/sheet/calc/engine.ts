// The formula engine: the only file that imports it. It is used below its documented surface, so its version is pinned.
import {
  CellValueType,
  type ICellData,
  LocaleType,
  Univer,
  UniverInstanceType,
  type Workbook,
} from '@univerjs/core';
import {
  type ArrayValueObject,
  type BaseReferenceObject,
  type BaseValueObject,
  ErrorType,
  ErrorValueObject,
  type FunctionVariantType,
  ICalculateFormulaService,
  type IFormulaDatasetConfig,
  IFormulaRuntimeService,
  IFunctionService,
  NumberValueObject,
  UniverFormulaEnginePlugin,
} from '@univerjs/engine-formula';
import type { Value } from '../model/cells.ts';
import { rangeOf } from '../model/ranges.ts';
import {
  type BookContents,
  type Content,
  eachContent,
  type HiddenRows,
  isFormula,
  type Spot,
  valueIn,
} from './contents.ts';
import type { Formula } from './dependents.ts';
import { cellInLine } from './plain-formula.ts';

/**
 * The workbook's id in the engine. The due formulas and the hidden rows are filed under the same
 * id, so that a run finds both.
 */
const UNIT = 'b';
const FAILED = '#VALUE!';
/** The parser's own: they are in no list of functions. */
const BUILT_IN = ['LET', 'LAMBDA'];

/**
 * A boolean goes in as a number with its type beside it: TRUE becomes v 1 with type BOOLEAN.
 * Without a value only the formula is left, or an empty cell.
 */
function engineCell(content: Content): ICellData {
  const v = valueIn(content);
  const cell: ICellData = isFormula(content) ? { f: content.f } : {};
  if (v === undefined) return cell;
  cell.v = typeof v === 'boolean' ? Number(v) : v;
  if (typeof v === 'string') cell.t = CellValueType.STRING;
  else cell.t = typeof v === 'number' ? CellValueType.NUMBER : CellValueType.BOOLEAN;
  return cell;
}

function plainValue(result: BaseValueObject): Value {
  const value = result.getValue();
  // Infinity and NaN become an error, since a cell cannot show them. Adding 0 turns -0 into 0.
  if (typeof value === 'number') return Number.isFinite(value) ? value + 0 : '#NUM!';
  return result.isLambda() ? '#CALC!' : value;
}

/**
 * The test for a reference comes first: only what is not a reference may be asked whether it is an
 * array.
 */
const isMany = (result: FunctionVariantType): result is BaseReferenceObject | ArrayValueObject =>
  result.isReferenceObject() || (result as BaseValueObject).isArray();

/** The value at a place of an array formula's range: a single row or column is repeated. */
function elementOf(result: FunctionVariantType, r: number, c: number): BaseValueObject {
  if (!isMany(result)) return result as BaseValueObject;
  const [rows, columns] = [result.getRowCount(), result.getColumnCount()];
  // A result of 1 row and 3 columns over a range of 4 rows gives each row the same three values; a
  // fourth column is past its end and gets #N/A.
  const [row, column] = [rows === 1 ? 0 : r, columns === 1 ? 0 : c];
  if (row >= rows || column >= columns) return ErrorValueObject.create(ErrorType.NA);
  if (!result.isReferenceObject())
    return (result as ArrayValueObject).getValueOrDefault(row, column) ?? NumberValueObject.create(0);
  // A reference counts its cells from the corner of the sheet, not from its own, so its start is
  // added to the offset.
  const { startRow, startColumn } = result.getRangePosition();
  return (result as BaseReferenceObject).getCellByPosition(startRow + row, startColumn + column);
}

/** What a plain formula shows of many values: of a range the cell in its line, of an array the first. */
function singleValue(result: FunctionVariantType, spot: Spot): BaseValueObject {
  if (!result.isReferenceObject()) return elementOf(result, 0, 0);
  const { startRow, startColumn, endRow, endColumn } = (result as BaseReferenceObject).getRangePosition();
  // For a formula in D5, B2:B10 gives B5. In D12 no cell of the range is in line, which makes
  // #VALUE!.
  const cell = cellInLine(rangeOf(startRow, startColumn, endRow, endColumn), spot);
  if (!cell) return ErrorValueObject.create(ErrorType.VALUE);
  return elementOf(result, cell.row[0] - startRow, cell.column[0] - startColumn);
}

/**
 * Runs must not overlap: each one puts its own `take` in place, and the engine calls whichever is
 * there when a result arrives. Cells and hidden rows have to be set before the run that should see
 * them.
 */
export class Engine {
  private readonly univer = new Univer({ locale: LocaleType.EN_US, locales: { [LocaleType.EN_US]: {} } });
  private readonly book: Workbook;
  private readonly service: ICalculateFormulaService;
  private readonly functions: IFunctionService;
  private rowData: IFormulaDatasetConfig['rowData'];
  /** Turns the result of the formula at a place into that cell's one value. */
  private take: (spot: Spot, result: FunctionVariantType) => BaseValueObject = () =>
    NumberValueObject.create(0);

  constructor(contents: BookContents) {
    const sheets = contents.sheets.map(({ index: id, name, row, column, rows }) => {
      const cellData: Record<number, Record<number, ICellData>> = {};
      eachContent(rows, (content, r, c) => {
        (cellData[r] ??= {})[c] = engineCell(content);
      });
      return [id, { id, name, rowCount: row, columnCount: column, cellData }] as const;
    });
    this.univer.registerPlugin(UniverFormulaEnginePlugin);
    this.book = this.univer.createUnit(UniverInstanceType.UNIVER_SHEET, {
      id: UNIT,
      sheetOrder: sheets.map(([id]) => id),
      sheets: Object.fromEntries(sheets),
    });
    const injector = this.univer.__getInjector();
    this.service = injector.get(ICalculateFormulaService);
    this.functions = injector.get(IFunctionService);

    // Left alone, the engine spills many values over a formula's neighbours. A file's formulas fill only their own cells.
    const runtime = injector.get(IFormulaRuntimeService);
    // Bound before the method is replaced, or the replacement would end up calling itself.
    const store = runtime.setRuntimeData.bind(runtime);
    runtime.setRuntimeData = (result) =>
      store(
        this.take(
          { sheet: runtime.currentSubUnitId, r: runtime.currentRow, c: runtime.currentColumn },
          result,
        ),
      );
  }

  knows(name: string): boolean {
    return BUILT_IN.includes(name) || this.functions.hasExecutor(name);
  }

  /**
   * The sheet grows to hold the cell: row index 1000 in a sheet of 1000 rows makes it 1001.
   * Clearing a cell does not shrink it.
   */
  set({ sheet, r, c }: Spot, content: Content): void {
    const worksheet = this.book.getSheetBySheetId(sheet)!;
    if (r >= worksheet.getRowCount()) worksheet.setRowCount(r + 1);
    if (c >= worksheet.getColumnCount()) worksheet.setColumnCount(c + 1);
    if (content === undefined) worksheet.getCellMatrix().realDeleteValue(r, c);
    else worksheet.getCellMatrix().setValue(r, c, engineCell(content));
  }

  /**
   * Takes the place of all rows told before. Of two entries for one row the later wins, so a row
   * in both lists counts as filtered: hidden 3 and 4 with filtered 4 leaves only 3 as hidden by
   * hand.
   */
  hide(rows: HiddenRows): void {
    const sheets = Object.entries(rows).map(([sheet, { hidden, filtered }]) => [
      sheet,
      Object.fromEntries([
        ...hidden.map((r) => [r, { hd: 1 }]),
        ...filtered.map((r) => [r, { hd: 1, filtered: true }]),
      ]),
    ]);
    this.rowData = { [UNIT]: Object.fromEntries(sheets) };
  }

  /** Computes the formulas in the order in which they need each other; all other cells count as constants. */
  async compute(formulas: readonly Formula[]): Promise<Map<Formula, Value>> {
    try {
      return await this.execute(formulas);
    } catch {
      // The new text stays on the formula object, so later runs of it give the error without
      // throwing. If the second run throws too, the caller gets the exception.
      const throwing = new Set(await this.throwingAmong(formulas));
      for (const formula of throwing) formula.text = `=${FAILED}`;
      return this.execute(formulas);
    }
  }

  /** One formula that makes the engine throw ends the whole run: it is found by halving. */
  private async throwingAmong(formulas: readonly Formula[]): Promise<readonly Formula[]> {
    // Expects a list that has just thrown, so a single formula left is the culprit. One bad
    // formula among 8 takes six more runs: two each of 4, 2 and 1.
    if (formulas.length === 1) return formulas;
    const found: Formula[] = [];
    const middle = formulas.length >> 1;
    // One half after the other, because runs share `take`.
    for (const half of [formulas.slice(0, middle), formulas.slice(middle)])
      await this.execute(half).catch(async () => found.push(...(await this.throwingAmong(half))));
    return found;
  }

  private async execute(formulas: readonly Formula[]): Promise<Map<Formula, Value>> {
    const values = new Map<Formula, Value>();
    if (formulas.length === 0) return values;
    // By sheet, row and column, as the engine wants it. The formula object travels beside its
    // text, so that `take` can get from a place back to it.
    const due: Record<string, Record<number, Record<number, { f: string; formula: Formula }>>> = {};
    for (const formula of formulas)
      ((due[formula.sheet] ??= {})[formula.r] ??= {})[formula.c] = { f: formula.text, formula };

    const arrays = new Map<Formula['array'], FunctionVariantType>();
    this.take = (spot, result) => {
      const { formula } = due[spot.sheet][spot.r][spot.c];
      const { array } = formula;
      // For an array over B2:B4, B3 has the offsets 1 and 0 and takes that element of B2's result,
      // not of its own. This works because the text of a further cell refers to the first, which
      // is therefore computed before it. A plain formula has no offsets and goes to `singleValue`.
      const [r, c] = array ? [spot.r - array.row[0], spot.c - array.column[0]] : [];
      if (r === 0 && c === 0) arrays.set(array, result);
      let value = array ? elementOf(arrays.get(array) ?? result, r!, c!) : singleValue(result, spot);
      // A formula that refers to an empty cell shows 0, not nothing.
      if (value.isNull()) value = NumberValueObject.create(0);
      values.set(formula, plainValue(value));
      // What is returned is what the engine stores, so formulas later in the same run read the one
      // value that the cell shows.
      return value;
    };
    await this.service.execute({
      formulaData: { [UNIT]: due },
      forceCalculate: true,
      rowData: this.rowData,
      dirtyRanges: [],
      arrayFormulaCellData: {},
      arrayFormulaRange: {},
      dirtyNameMap: {},
      dirtyDefinedNameMap: {},
      dirtyUnitFeatureMap: {},
      dirtyUnitOtherFormulaMap: {},
    });
    // The engine passes over formulas that go round in a circle.
    for (const formula of formulas) if (!values.has(formula)) values.set(formula, formula.v ?? 0);
    return values;
  }

  dispose(): void {
    this.univer.dispose();
  }
}
