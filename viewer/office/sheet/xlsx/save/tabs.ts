// A workbook's list of sheets: new ones, their order, and all that counts them by position.
import type { GridSheet } from '../../../../codoc/grid.ts';
import {
  openWorksheet,
  optionalXml,
  type Tab,
  touchWorksheet,
  type Worksheet,
  type XlsxFile,
} from '../file.ts';
import { keepChildren } from '../move-ranges.ts';
import { isHidden } from '../read-sheet.ts';
import {
  appendElement,
  attr,
  child,
  children,
  type Element,
  flagAttr,
  numberAttr,
  relationshipId,
  removeElement,
} from '../xml.ts';
import { addPart, freePathIn, placedChild, setAttributes, setRelationshipId, unrelate } from './schema.ts';
import { firstView, writeDefaultWidth } from './settings.ts';

/**
 * Goes into the part as text, without `placedChild`, so its elements must already stand in the
 * order of `ORDER.worksheet`.
 */
const EMPTY_WORKSHEET = `<dimension ref="A1"/><sheetViews><sheetView workbookViewId="0"/></sheetViews>
<sheetFormatPr defaultRowHeight="15"/><sheetData/>
<pageMargins left="0.7" right="0.7" top="0.75" bottom="0.75" header="0.3" footer="0.3"/>`;

/** An empty worksheet for the sheet, at the end. */
export async function addWorksheet(file: XlsxFile, sheet: GridSheet): Promise<Worksheet> {
  const path = freePathIn(file, 'worksheets/sheet#.xml');
  const id = await addPart(file, file.path, {
    kind: 'worksheet',
    path,
    root: 'worksheet',
    content: EMPTY_WORKSHEET,
  });
  // One above the highest in use, so gaps are not filled: 1 and 5 give 6, and a file without
  // sheets starts at 1.
  const sheetId = Math.max(0, ...file.tabs.map(({ element }) => numberAttr(element, 'sheetId') ?? 0)) + 1;
  const element = appendElement(placedChild(file.root, 'sheets'), 'sheet', { name: '', sheetId });
  setRelationshipId(file, element, id);
  const worksheet = await openWorksheet(file, element, path, sheet.index);
  writeDefaultWidth(worksheet.root, sheet);
  touchWorksheet(worksheet);
  // Both lists need the worksheet, since `arrangeTabs` looks up the tab of each worksheet it is
  // given and relies on finding one.
  file.tabs.push({ element, worksheet });
  file.worksheets.push(worksheet);
  return worksheet;
}

/** The document's properties list the sheets by name; a program writes the list anew. */
export async function dropListOfTitles({ package: parts }: XlsxFile): Promise<void> {
  // The empty path asks for the relationships of the package itself.
  for (const { kind, target } of await parts.relationships('')) {
    const root = /^extended-?properties$/.test(kind) ? await optionalXml(parts, target) : undefined;
    if (!root || !child(root, 'TitlesOfParts')) continue;
    // Both go together, because the heading pairs count the entries of the titles.
    for (const name of ['HeadingPairs', 'TitlesOfParts']) removeElement(child(root, name));
    parts.touch(target);
  }
}

/** With several tabs selected, what is typed in another program goes into all of them. */
async function selectOnly(file: XlsxFile, active: Tab): Promise<void> {
  const relationships = await file.package.relationships(file.path);
  for (const tab of file.tabs) {
    // A tab without a worksheet, such as a chart sheet, is reached through its relationship
    // instead.
    const path = relationships.find(({ id }) => id === relationshipId(tab.element))?.target;
    const root = tab.worksheet?.root ?? (await optionalXml(file.package, path));
    // A part whose flag is already right is not touched.
    if (!root || flagAttr(child(child(root, 'sheetViews'), 'sheetView'), 'tabSelected') === (tab === active))
      continue;
    setAttributes(firstView(root), { tabSelected: tab === active ? 1 : undefined });
    if (tab.worksheet) touchWorksheet(tab.worksheet);
    else file.package.touch(path!);
  }
}

const WINDOW = { visibility: 'visible', xWindow: 0, yWindow: 0, windowWidth: 20000, windowHeight: 12000 };

/** Further views stay, since the worksheets' views count them. */
function writeViews({ root, tabs }: XlsxFile, active: Tab): void {
  const list = placedChild(root, 'bookViews');
  // Comes before the loop, so that there is at least one view to carry the active tab.
  setAttributes(placedChild(list, 'workbookView'), WINDOW);
  // `activeTab` is a position in the new list, so `file.tabs` must be arranged by now.
  for (const view of children(list, 'workbookView'))
    setAttributes(view, { firstSheet: 0, activeTab: tabs.indexOf(active) });
  // These views name their sheet by its id and not by position, so only those whose sheet is gone
  // need another.
  for (const view of children(child(root, 'customWorkbookViews'), 'customWorkbookView'))
    if (!tabs.some(({ element }) => attr(element, 'sheetId') === attr(view, 'activeSheetId')))
      view.setAttribute('activeSheetId', attr(active.element, 'sheetId'));
}

/**
 * A name's `localSheetId` is a position in the list of sheets. When the second of three tabs is
 * dropped, scope 2 becomes 1, and the names with scope 1 go. Names without a scope stay as they
 * are.
 */
function renumberNames({ root, tabs }: XlsxFile, before: readonly Tab[]): void {
  const list = child(root, 'definedNames');
  const stays = (name: Element) => {
    const scope = numberAttr(name, 'localSheetId');
    // A scope beyond the old list finds no tab either, and its name is dropped too.
    const place = scope === undefined ? 0 : tabs.indexOf(before[scope]);
    if (scope !== undefined) name.setAttribute('localSheetId', place);
    return place >= 0;
  };
  if (list && !keepChildren(list, stays)) removeElement(list);
}

/**
 * Leaves these worksheets in this order, and of the other tabs those that are not `dropped`: a chart sheet keeps its
 * place among them. Answers whether the list has changed.
 */
export async function arrangeTabs(
  file: XlsxFile,
  worksheets: readonly Worksheet[],
  shown: Worksheet,
  dropped: readonly Tab[],
): Promise<boolean> {
  // `file.tabs` is replaced below and not changed in place, so this keeps the old order for all
  // that follows.
  const before = file.tabs;
  const tabOf = (worksheet: Worksheet) => before.find((tab) => tab.worksheet === worksheet)!;
  const stays = (tab: Tab) => (tab.worksheet ? worksheets.includes(tab.worksheet) : !dropped.includes(tab));
  const queue = worksheets.map(tabOf);
  // Each place of a remaining worksheet takes the next one of the queue. From S1, Chart, S2 and
  // the wanted order S2, S1 comes S2, Chart, S1. This needs every worksheet to have its tab, and
  // none to be given twice.
  file.tabs = before.filter(stays).map((tab) => (tab.worksheet ? queue.shift()! : tab));
  file.worksheets = [...worksheets];

  // All elements are taken out and those that remain are put back in their new order. The ones
  // removed can still be asked for their relationship.
  for (const { element } of before) removeElement(element);
  placedChild(file.root, 'sheets').append(file.tabs.map(({ element }) => element));
  const gone = before.filter((tab) => !stays(tab)).map(({ element }) => relationshipId(element));
  await unrelate(file, file, ({ id }) => gone.includes(id));
  renumberNames(file, before);

  // The active tab should be visible: if `shown` is hidden, the first visible tab takes its place,
  // and `shown` itself serves only when there is none.
  const active = [tabOf(shown), ...file.tabs].find(({ element }) => !isHidden(element)) ?? tabOf(shown);
  // Read before `writeViews` overwrites it, and looked up in the old list, which it counts.
  const wasActive =
    before[numberAttr(child(child(file.root, 'bookViews'), 'workbookView'), 'activeTab') ?? 0];
  if (active !== wasActive) await selectOnly(file, active);
  writeViews(file, active);
  // A dropped tab at the end counts as well, since nothing stands at its place any more. A sheet
  // that `addWorksheet` has just put at the end is in both lists, so it alone is no change here.
  return before.some((tab, i) => tab !== file.tabs[i]);
}
