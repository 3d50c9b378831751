// An opened XLSX file: its package, with the parts that reading, moving and patching all work on.
import { isEncrypted, TooLarge } from '../../base/archive.ts';
import { oedTheme, type Theme } from './colours.ts';
import { Package, type Relationship } from './package.ts';
import { cutRows, type Row } from './rows.ts';
import { type FileText, readSharedStrings } from './strings.ts';
import { readStyles, type Style } from './styles.ts';
import {
  attr,
  child,
  children,
  decodeText,
  type Element,
  flagAttr,
  openTag,
  parseXml,
  printXml,
  relationshipId,
} from './xml.ts';

export interface XlsxFile {
  package: Package;
  /** The workbook part. */
  path: string;
  root: Element;
  /** All tabs in the file's order: chart sheets too, which count in `activeTab` and `localSheetId`. */
  tabs: Tab[];
  /** The tabs that the grid shows. */
  worksheets: Worksheet[];
  theme: Theme;
  stylesPath: string | undefined;
  styles: Style[];
  strings: FileText[];
  date1904: boolean;
}

export interface Tab {
  /** Its `sheet` element in the workbook part. */
  element: Element;
  worksheet: Worksheet | undefined;
}

export interface Worksheet {
  file: XlsxFile;
  /** The `index` of its grid sheet. */
  index: string;
  /** Its `sheet` element in the workbook part, which has its name and state. */
  tab: Element;
  path: string;
  /** The worksheet without its rows. Who changes either calls `touchWorksheet`. */
  root: Element;
  /** Ascending. */
  rows: Row[];
  /** As they were when the file was opened. */
  relationships: Relationship[];
  /** The part with its notes. */
  comments: { path: string; root: Element } | undefined;
}

export const tabName = (tab: Element): string => decodeText(attr(tab, 'name'));

/** Has the worksheet's `root` and `rows` written to the file, as they are by then. */
export function touchWorksheet(worksheet: Worksheet): void {
  const withRows = (element: Element) =>
    element.localName === 'sheetData' && element.parentNode === worksheet.root
      ? `${openTag(element)}${worksheet.rows.map(({ text }) => text).join('')}</${element.fullName}>`
      : undefined;
  worksheet.file.package.put(worksheet.path, () => printXml(worksheet.root, withRows));
}

/** The root of a part that the cells can be shown without; nothing when it is missing or damaged. */
export async function optionalXml(parts: Package, path: string | undefined): Promise<Element | undefined> {
  try {
    return path ? await parts.xml(path) : undefined;
  } catch (failure) {
    if (failure instanceof TooLarge) throw failure;
    return undefined;
  }
}

export async function openWorksheet(
  file: XlsxFile,
  tab: Element,
  path: string,
  index: string,
): Promise<Worksheet> {
  const { shell, rows } = cutRows(await file.package.text(path));
  const [commentsPath] = await file.package.related(path, 'comments');
  const comments = await optionalXml(file.package, commentsPath);
  return {
    file,
    index,
    tab,
    path,
    root: parseXml(shell),
    rows,
    relationships: await file.package.relationships(path),
    comments: comments && { path: commentsPath, root: comments },
  };
}

async function openTabs(file: XlsxFile): Promise<void> {
  const relationships = new Map((await file.package.relationships(file.path)).map((one) => [one.id, one]));
  const taken = new Set<string>();
  let missing = false;
  for (const element of children(child(file.root, 'sheets'), 'sheet')) {
    const { kind, target = '' } = relationships.get(relationshipId(element)) ?? {};
    let index = `x${attr(element, 'sheetId')}`;
    if (taken.has(index)) index += `_${file.tabs.length}`;
    taken.add(index);
    const found = file.package.has(target);
    const worksheet =
      found && kind === 'worksheet' ? await openWorksheet(file, element, target, index) : undefined;
    missing ||= !found;
    file.tabs.push({ element, worksheet });
    if (worksheet) file.worksheets.push(worksheet);
  }
  if (missing && file.worksheets.length === 0) throw new Error('the worksheets are missing');
}

/** Opens the workbook that a package holds. */
export async function openPackage(parts: Package): Promise<XlsxFile> {
  const [path = 'xl/workbook.xml'] = await parts.related('', 'officeDocument');
  const root = await parts.xml(path);
  if (root.localName !== 'workbook') throw new Error('the package holds no workbook');
  const partOf = async (kind: string): Promise<string | undefined> =>
    [...(await parts.related(path, kind)), `xl/${kind}.xml`].find((one) => parts.has(one));
  const [stylesPath, stringsPath] = [await partOf('styles'), await partOf('sharedStrings')];
  const styles = await optionalXml(parts, stylesPath);
  const file: XlsxFile = {
    package: parts,
    path,
    root,
    tabs: [],
    worksheets: [],
    theme: oedTheme(await optionalXml(parts, await partOf('theme')), styles),
    stylesPath,
    styles: readStyles(styles),
    strings: stringsPath ? readSharedStrings(await parts.text(stringsPath)) : [],
    date1904: flagAttr(child(root, 'workbookPr'), 'date1904'),
  };
  await openTabs(file);
  return file;
}

/** Rejects with `TooLarge`, or with a message that says "encrypted" for a file with a password. */
export async function openXlsx(bytes: Uint8Array): Promise<XlsxFile> {
  if (isEncrypted(bytes)) throw new Error('the workbook is encrypted');
  return openPackage(await Package.open(bytes));
}
