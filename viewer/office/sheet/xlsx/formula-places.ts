// Every place of a file that holds a formula: cells, rules, names, tables, charts and controls. A part is written again
// only when one of its formulas changes.
import { sameName } from '../formulas/references.ts';
import { dropSheet, renameSheets } from '../formulas/rewrite.ts';
import { lostTableParts } from '../model/names.ts';
import { optionalXml, tabName, touchWorksheet, type Worksheet, type XlsxFile } from './file.ts';
import { tablesOf } from './read.ts';
import { parseRow, type Row, sharesFormulas, spellOutShared } from './rows.ts';
import {
  attr,
  child,
  children,
  descendants,
  type Element,
  numberAttr,
  parseXml,
  printXml,
  relationshipId,
  setText,
} from './xml.ts';

/** A formula's new text. `home` is the name of the sheet that it belongs to. */
export type Rewrite = (formula: string, home: string | null) => string;

const FORMULA_ELEMENTS = new Set([
  'f',
  'formula',
  'formula1',
  'formula2',
  'calculatedColumnFormula',
  'totalsRowFormula',
]);
const FORMULA_ATTRIBUTES: Record<string, string[]> = {
  cfvo: ['val'],
  sp: ['textlink'],
  formControlPr: ['fmlaLink', 'fmlaRange'],
  controlPr: ['linkedCell', 'listFillRange'],
};
const VML_FORMULA = /<(\w+:Fmla(?:Link|Range))>[^<]*<\/\1>/g;

function rewriteText(element: Element, rewrite: (text: string) => string): boolean {
  const [old, text] = [element.textContent, rewrite(element.textContent)];
  if (text !== old) setText(element, text);
  return text !== old;
}

export function rewriteAttribute(element: Element, name: string, rewrite: (text: string) => string): boolean {
  const old = attr(element, name);
  const text = old && rewrite(old);
  if (text !== old) element.setAttribute(name, text);
  return text !== old;
}

/** Answers whether a formula in the element or below it has changed. */
export function rewriteBelow(element: Element, rewrite: (formula: string) => string): boolean {
  const inner = element.children;
  const changes = [
    inner.length === 0 && FORMULA_ELEMENTS.has(element.localName) && rewriteText(element, rewrite),
    ...(FORMULA_ATTRIBUTES[element.localName] ?? []).map((name) => rewriteAttribute(element, name, rewrite)),
    ...inner.map((one) => rewriteBelow(one, rewrite)),
  ];
  return changes.includes(true);
}

const hasFormula = ({ text }: Row) => /[<:]f[\s>]/.test(text);

/** Shared formulas are spelt out, since each of their cells may fare differently. */
function rewriteRows(
  worksheet: Worksheet,
  rewrite: (formula: string) => string,
  prefixedOnly: boolean,
): boolean {
  const mayChange = (row: Row) => hasFormula(row) && (!prefixedOnly || /[![]/.test(row.text));
  const rows = worksheet.rows.map((row) => ({ ...row }));
  if (rows.some((row) => sharesFormulas(row) && mayChange(row))) spellOutShared(rows);
  let changed = false;
  for (const row of rows.filter(mayChange)) {
    const { element } = parseRow(row);
    if (!rewriteBelow(element, rewrite)) continue;
    row.text = printXml(element);
    changed = true;
  }
  if (changed) worksheet.rows = rows;
  return changed;
}

/** Changes a part that the cells can do without; `change` answers whether it did. */
export async function changePart(
  file: XlsxFile,
  path: string,
  change: (root: Element) => boolean,
): Promise<void> {
  const root = await optionalXml(file.package, path);
  if (root && change(root)) file.package.touch(path);
}

/** The old drawings of notes and controls are seldom sound XML, so they are changed as text. */
export async function changeVml({ file, path }: Worksheet, change: (text: string) => string): Promise<void> {
  for (const part of await file.package.related(path, 'vmlDrawing')) {
    const old = await file.package.text(part);
    const text = change(old);
    if (text !== old) file.package.put(part, text);
  }
}

/** Changes the ranges that pivot tables take their data from, where they lie in this workbook. */
export async function changePivotSources(
  file: XlsxFile,
  change: (source: Element) => boolean,
): Promise<void> {
  for (const path of await file.package.related(file.path, 'pivotCacheDefinition'))
    await changePart(file, path, (root) =>
      ['worksheetSource', 'rangeSet']
        .flatMap((name) => descendants(child(root, 'cacheSource'), name))
        .map((source) => !relationshipId(source) && change(source))
        .includes(true),
    );
}

/** `moved` are the worksheets whose formulas may change even where they name no sheet and no table. */
export async function rewriteFormulas(
  file: XlsxFile,
  rewrite: Rewrite,
  moved: readonly Worksheet[] = [],
): Promise<void> {
  for (const worksheet of file.worksheets) {
    const home = tabName(worksheet.tab);
    const here = (formula: string) => rewrite(formula, home);
    const changes = [
      rewriteRows(worksheet, here, !moved.includes(worksheet)),
      rewriteBelow(worksheet.root, here),
    ];
    if (changes.includes(true)) touchWorksheet(worksheet);
    for (const kind of ['table', 'drawing', 'ctrlProp'])
      for (const path of await file.package.related(worksheet.path, kind))
        await changePart(file, path, (root) => rewriteBelow(root, here));
    await changeVml(worksheet, (text) =>
      text.replace(VML_FORMULA, (old) => {
        const element = parseXml(old);
        return rewriteText(element, here) ? printXml(element) : old;
      }),
    );
  }
  for (const element of children(child(file.root, 'definedNames'), 'definedName')) {
    const scope = file.tabs[numberAttr(element, 'localSheetId') ?? -1];
    const home = scope ? tabName(scope.element) : null;
    if (rewriteText(element, (formula) => rewrite(formula, home))) file.package.touch(file.path);
  }
  for (const path of file.package.paths().filter((one) => /\/charts\/chart[^/]*\.xml$/i.test(one)))
    await changePart(file, path, (root) => rewriteBelow(root, (formula) => rewrite(formula, null)));
}

/**
 * Makes all that names a sheet follow its new name, or break where that is null. `names` goes by the sheets' index.
 * The tabs must still have their old names: renaming and removing them is the caller's.
 */
export async function followSheets(file: XlsxFile, names: ReadonlyMap<string, string | null>): Promise<void> {
  const changes = file.worksheets.flatMap(({ index, tab }) => {
    const [from, to] = [tabName(tab), names.get(index)];
    return to === undefined || to === from ? [] : [{ from, to }];
  });
  if (changes.length === 0) return;
  const newName = (name: string) => changes.find(({ from }) => sameName(from, name))?.to ?? undefined;
  const tabs = file.tabs.map(({ element }) => tabName(element));
  const tables = await tablesOf(file);
  const breakLost = lostTableParts(
    tables,
    tables.filter(({ sheet }) => names.get(sheet) !== null),
  );
  const rewrite = (formula: string) => {
    let left = tabs;
    for (const { from, to } of changes) {
      if (to !== null) continue;
      formula = dropSheet(formula, from, left);
      left = left.filter((name) => name !== from);
    }
    return breakLost(renameSheets(formula, newName));
  };
  await rewriteFormulas(file, rewrite);
  await changePivotSources(file, (source) =>
    rewriteAttribute(source, 'sheet', (name) => newName(name) ?? name),
  );
  for (const worksheet of file.worksheets)
    for (const link of children(child(worksheet.root, 'hyperlinks'), 'hyperlink'))
      if (!relationshipId(link) && rewriteAttribute(link, 'location', rewrite)) touchWorksheet(worksheet);
}
