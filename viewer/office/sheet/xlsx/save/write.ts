// The save of a workbook: the grid's sheets are written onto the opened file, which then differs only in what was changed.
import type { GridSheet, LineMove, WorkbookNames } from '../../../../codoc/grid.ts';
import { sameName } from '../../formulas/references.ts';
import { renameSheets } from '../../formulas/rewrite.ts';
import { eachCell } from '../../model/cells.ts';
import { openPackage, openXlsx, tabName, type Worksheet, type XlsxFile } from '../file.ts';
import { followSheets, rewriteFormulas } from '../formula-places.ts';
import { moveFile } from '../move.ts';
import { Package } from '../package.ts';
import { withoutPrefixes } from '../read-cell.ts';
import { attr, child, children, decodeText, encodeText, numberAttr, setText } from '../xml.ts';
import { type Side, withData } from './changes.ts';
import { formulaOut, renameColumns } from './formula.ts';
import { dropCalcChain, dropIdleSlicerCaches, dropMacros, dropOrphans, reachableParts } from './parts.ts';
import { pdfDirFix } from './pdf-directions.ts';
import { MAIN, placedChild, RELATIONSHIPS } from './schema.ts';
import { oedSheetOut } from './sheet.ts';
import { validNames } from './sheet-names.ts';
import { StyleList } from './style-list.ts';
import type { RenamedColumn } from './tables.ts';
import { addWorksheet, arrangeTabs, dropListOfTitles } from './tabs.ts';

/**
 * Turns the grid's sheets into the bytes of an xlsx file. `writeXlsx` opens `base`, or builds an
 * empty package, and every later step edits that one `XlsxFile` in place until its package is
 * turned into bytes. The line moves go first, so that the file's rows and columns stand where the
 * grid has them before the sheets are written. `oedWbOut` then settles the sheet names ahead of
 * any cell, because formulas have to mention the names that are saved. Clean-up of parts comes
 * last, when it is known what is still in use.
 */
export interface WorkbookToWrite {
  /** The opened file; without one the workbook is a fresh one. */
  base: Uint8Array | null;
  /**
   * In any order, since they are sorted by `order` on writing; an empty list makes the save throw.
   */
  sheets: readonly GridSheet[];
  /** The lines inserted and deleted since `base` was read. Who does not know them compares by position. */
  moves?: readonly LineMove[];
  /** The defined names and array formulas as the grid has them now; without them the file's stay. */
  names?: WorkbookNames | null;
  /** By index, the file's side of the sheets that come with only some of their rows; see `withoutUnchanged`. */
  known?: Record<string, Side>;
  forPdf?: boolean;
  isLive?: boolean;
}

/**
 * The smallest workbook that can be opened: a root relationship to a workbook part whose `sheets`
 * is empty. `addWorksheet` later supplies a worksheet for each grid sheet.
 */
async function freshFile(): Promise<XlsxFile> {
  const [parts, path] = [new Package(), 'xl/workbook.xml'];
  await parts.ensureDefaultType('xml', 'application/xml');
  await parts.addRelationship('', `${RELATIONSHIPS}/officeDocument`, path);
  parts.put(path, `<workbook xmlns="${MAIN}" xmlns:r="${RELATIONSHIPS}"><sheets/></workbook>`);
  return openPackage(parts);
}

type Respell = (formula: string) => string;

/** Gives a formula the names that its sheets are saved under. Of sheets named alike it means the first. */
function respelling(sheets: readonly GridSheet[], saved: readonly string[]): Respell | undefined {
  // Both lists run in parallel, so `saved[i]` belongs to `sheets[i]`. Undefined tells the callers
  // that no formula needs a new spelling.
  if (sheets.every(({ name }, i) => name === saved[i])) return undefined;
  const newName = (name: string) => {
    const exact = sheets.findIndex((sheet) => sheet.name === name);
    // An exact spelling wins over an earlier sheet that is merely the same by `sameName`.
    // Undefined leaves the name in the formula as it is.
    const i = exact >= 0 ? exact : sheets.findIndex((sheet) => sameName(sheet.name ?? '', name));
    return i >= 0 && saved[i] !== sheets[i].name ? saved[i] : undefined;
  };
  return (formula) => renameSheets(formula, newName);
}

function ownCopy(given: GridSheet, respell: Respell | undefined): GridSheet {
  const sheet = withData(given);
  if (respell)
    eachCell(sheet, (cell, r, c) => {
      // The cell is replaced and not edited, so a cell object shared with the grid keeps its
      // formula.
      if (cell.f) sheet.data![r]![c] = { ...cell, f: respell(cell.f) };
    });
  return sheet;
}

/** A cut takes along the names that point into it, which the log of lines does not tell. */
function writeNames({ root, tabs }: XlsxFile, { names }: WorkbookNames, respell: Respell | undefined): void {
  const formulas = new Map(names.map(({ name, sheet, formula }) => [`${sheet}!${name}`, formula]));
  for (const element of children(child(root, 'definedNames'), 'definedName')) {
    const scope = numberAttr(element, 'localSheetId');
    // `localSheetId` is a position among all tabs, not only worksheets, and is read here before
    // `arrangeTabs` runs. A name without it gets null, so its key reads like `null!Total` and
    // matches a grid name whose `sheet` is null.
    const sheet = scope === undefined ? null : tabs[scope]?.worksheet?.index;
    const given = formulas.get(`${sheet}!${decodeText(attr(element, 'name'))}`);
    const formula = given && (respell?.(given) ?? given);
    // Prefixes and a leading `=` are left out of the comparison, so a name that differs only in
    // these keeps the file's text. So does one that the grid lacks or has empty.
    if (formula && formula !== withoutPrefixes(element.textContent.trim()).replace(/^=/, ''))
      setText(element, formulaOut(formula));
  }
}

function followColumns(file: XlsxFile, renamed: readonly RenamedColumn[]): Promise<void> {
  const newName = (table: string, column: string) =>
    renamed.find((one) => sameName(one.table, table) && sameName(one.from, column))?.to;
  return rewriteFormulas(file, (formula) => renameColumns(formula, newName));
}

async function oedWbOut(
  file: XlsxFile,
  styles: StyleList,
  { sheets: given, names, known, isLive }: WorkbookToWrite,
): Promise<void> {
  // Sorted as a copy, to leave the caller's list alone; equal or missing orders keep the given
  // sequence. From here on one index fits `sheets`, `saved` and `worksheets`.
  const sheets = [...given].sort((a, b) => (a.order || 0) - (b.order || 0));
  const others = file.tabs.filter((tab) => !tab.worksheet).map(({ element }) => tabName(element));
  const before = file.worksheets.map(({ tab }) => tabName(tab));
  const saved = validNames(
    sheets.map(({ name }) => name),
    others,
    before,
  );
  const respell = respelling(sheets, saved);
  // Null for a worksheet of the file that the grid no longer has.
  const savedName = (index: string) => saved[sheets.findIndex((sheet) => sheet.index === index)] ?? null;
  await followSheets(file, new Map(file.worksheets.map(({ index }) => [index, savedName(index)])));
  if (names) writeNames(file, names, respell);

  const worksheets: Worksheet[] = [];
  const renamed: RenamedColumn[] = [];
  for (const [i, sheet] of sheets.entries()) {
    const worksheet =
      file.worksheets.find((one) => one.index === sheet.index && !worksheets.includes(one)) ??
      (await addWorksheet(file, sheet));
    worksheets.push(worksheet);
    if (tabName(worksheet.tab) !== saved[i]) worksheet.tab.setAttribute('name', encodeText(saved[i]));
    const arrays = names?.arrays.filter((array) => array.sheet === sheet.index).map(({ range }) => range);
    const old = known?.[sheet.index];
    renamed.push(...(await oedSheetOut(worksheet, ownCopy(sheet, respell), arrays, styles, old, isLive)));
  }
  // Waits for all sheets, since a formula on one may name a table column on another.
  if (renamed.length > 0) await followColumns(file, renamed);

  const isShorter = worksheets.length < file.worksheets.length;
  // The last sheet with status 1 is active: statuses 0, 1, 1 give index 2. With none,
  // `lastIndexOf` gives -1, which becomes the first sheet.
  const active = worksheets[Math.max(0, sheets.map(({ status }) => status).lastIndexOf(1))];
  const rearranged = await arrangeTabs(file, worksheets, active, await dropMacros(file));
  if (isShorter) await dropIdleSlicerCaches(file);
  // Sheet names may not contain a slash, so the joined texts are equal only if the names and their
  // order are.
  if (rearranged || saved.join('/') !== before.join('/')) await dropListOfTitles(file);
  await dropCalcChain(file);
  // Makes the program that opens the file recalculate every formula, so results stored before the
  // change do not linger.
  placedChild(file.root, 'calcPr').setAttribute('fullCalcOnLoad', 1);
  file.package.touch(file.path);
}

export async function writeXlsx(workbook: WorkbookToWrite): Promise<Uint8Array> {
  if (workbook.sheets.length === 0) throw new Error('there are no sheets to write');
  const file = workbook.base ? await openXlsx(workbook.base) : await freshFile();
  // Taken before anything changes, so that `dropOrphans` can set what was reachable on opening
  // against what is left after the save.
  const reachable = await reachableParts(file.package);
  await moveFile(file, workbook.moves ?? []);
  const styles = await StyleList.of(file);
  await oedWbOut(file, styles, workbook);
  if (workbook.forPdf) {
    pdfDirFix(file, styles);
    styles.fixDates();
  }
  await dropOrphans(file.package, reachable);
  return file.package.bytes();
}
