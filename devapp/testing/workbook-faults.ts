// Looks through an XLSX file for what makes the strictest spreadsheet program refuse or repair it. It shares no code
// with the save, but for the XML parser.
import { posix } from 'node:path';
import { type Element, parseXML } from '@borgar/simple-xml';
import JSZip from 'jszip';

/**
 * Maps a parent's local name to the order its children must have. A parent or child that is not
 * listed here passes, so a name missing from these lists hides a wrong order.
 */
const ORDERS: Record<string, string> = {
  workbook:
    'fileVersion workbookPr bookViews sheets externalReferences definedNames calcPr pivotCaches extLst',
  worksheet: `sheetPr dimension sheetViews sheetFormatPr cols sheetData sheetProtection autoFilter sortState mergeCells phoneticPr conditionalFormatting dataValidations hyperlinks printOptions pageMargins pageSetup headerFooter rowBreaks colBreaks ignoredErrors drawing legacyDrawing tableParts extLst`,
  styleSheet: 'numFmts fonts fills borders cellStyleXfs cellXfs cellStyles dxfs tableStyles colors extLst',
  sheetPr: 'tabColor outlinePr pageSetUpPr',
  sheetView: 'pane selection',
  c: 'f v is',
  xf: 'alignment protection',
  border: 'left right top bottom diagonal',
  comments: 'authors commentList',
};
const NEVER_EMPTY = [
  'cols',
  'mergeCells',
  'hyperlinks',
  'definedNames',
  'sheets',
  'dataValidations',
  'tableParts',
];
/**
 * Their `count` must equal the number of child elements; an element without the attribute passes.
 */
const COUNTED = [
  'numFmts',
  'fonts',
  'fills',
  'borders',
  'cellXfs',
  'mergeCells',
  'tableColumns',
  'tableParts',
];

/**
 * What is missing reads as '', which Number turns into 0. The checks below rely on that for
 * attributes that may be left out, such as `activeTab`.
 */
const get = (element: Element | undefined, name: string) => element?.getAttribute(name) ?? '';
const below = (element: Element | undefined): Element[] =>
  element ? [element, ...element.children.flatMap(below)] : [];
const named = (element: Element | undefined, name: string) =>
  below(element).filter((one) => one.localName === name);
/**
 * Strict: equal neighbours fail, and so does NaN beside another number.
 */
const ascends = (numbers: number[]) => numbers.every((number, i) => i === 0 || number > numbers[i - 1]);
/**
 * Ignores case, so sheets named Prices and PRICES count as the same.
 */
const isUnique = (texts: string[]) => new Set(texts.map((text) => text.toLowerCase())).size === texts.length;

/**
 * Row and column count from 1, the letters being read in base 26: AB12 gives 1 × 26 + 2, so [12,
 * 28]. A text without an address gives [NaN, 0].
 */
function placeOf(address: string): [row: number, column: number] {
  const [, letters = '', digits] = /([A-Z]+)(\d+)/.exec(address) ?? [];
  return [Number(digits), [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0)];
}

/** The texts of a file's parts by their paths. */
export async function partsOf(bytes: Uint8Array): Promise<Record<string, string>> {
  const entries = Object.values((await JSZip.loadAsync(bytes)).files).filter(({ dir }) => !dir);
  return Object.fromEntries(
    await Promise.all(entries.map(async (one) => [one.name, await one.async('string')])),
  );
}

function* elementFaults(element: Element): Generator<string> {
  const { localName: name, children } = element;
  const places = children
    .map((one) => ORDERS[name]?.split(' ').indexOf(one.localName) ?? -1)
    .filter((at) => at >= 0);
  // Equal positions pass, since an element such as conditionalFormatting may repeat. The first one
  // is compared with undefined, which is false.
  if (places.some((at, i) => at < places[i - 1])) yield `${name} is out of order`;
  if (NEVER_EMPTY.includes(name) && children.length === 0) yield `${name} is empty`;
  if (COUNTED.includes(name) && get(element, 'count') && Number(get(element, 'count')) !== children.length)
    yield `${name} is miscounted`;
  if (['sheetData', 'row'].includes(name)) {
    const addresses = children.map((one) => get(one, 'r')).filter(Boolean);
    // Rows go by their number and cells by the column of their address: A1, C1, B1 give 1, 3, 2,
    // which is a fault.
    if (!ascends(addresses.map((r) => (name === 'row' ? placeOf(r)[1] : Number(r)))))
      yield `${name} does not ascend`;
  }
  // The half lets a span of one column ascend: 2 to 2 gives 2 and 2.5. A next span from 3 keeps
  // rising, but one that starts at 2 again does not.
  if (name === 'cols' && !ascends(children.flatMap((col) => [+get(col, 'min'), +get(col, 'max') + 0.5])))
    yield 'columns overlap';
  if (name === 'commentList' && !isUnique(children.map((one) => get(one, 'ref'))))
    yield 'a cell has two notes';
  if (name === 'tableColumns' && !isUnique(children.map((one) => get(one, 'name'))))
    yield 'columns are named alike';
  if (name === 'mergeCells') {
    const cells = children.flatMap((merge) => {
      const corners = get(merge, 'ref').split(':').map(placeOf);
      const [[top, left], [bottom, right]] = [corners[0], corners.at(-1)!];
      const width = right - left + 1;
      // Lists each cell of the merge, so an overlap shows as a repeated key. B2:C3 is 2 wide and
      // gives 2_2, 2_3, 3_2 and 3_3.
      return Array.from(
        { length: (bottom - top + 1) * width },
        (_, i) => `${top + Math.floor(i / width)}_${left + (i % width)}`,
      );
    });
    if (!isUnique(cells)) yield 'merges overlap';
  }
}

function* workbookFaults(roots: Element[]): Generator<string> {
  const [workbook, styles] = ['workbook', 'styleSheet'].map((name) =>
    roots.find((one) => one.localName === name),
  );
  const sheets = named(workbook, 'sheet');
  for (const key of ['name', 'sheetId'])
    if (!isUnique(sheets.map((one) => get(one, key)))) yield `two sheets have one ${key}`;
  // A name without `localSheetId` reads as sheet 0 and passes as long as there is a sheet.
  for (const name of named(workbook, 'definedName'))
    if (!sheets[Number(get(name, 'localSheetId'))]) yield 'a name belongs to no sheet';
  const active = sheets[Number(get(named(workbook, 'workbookView')[0], 'activeTab'))];
  if (!active || /hidden/i.test(get(active, 'state'))) yield 'the active sheet does not show';
  if (roots.filter((root) => /^(1|true)$/.test(get(named(root, 'sheetView')[0], 'tabSelected'))).length > 1)
    yield 'several sheets are selected';
  const list = (name: string) => styles?.children.find((one) => one.localName === name)?.children ?? [];
  // An id that is left out counts as 0, so a cell format needs at least one font, fill and border
  // to exist.
  for (const xf of list('cellXfs'))
    for (const part of ['font', 'fill', 'border'])
      if (Number(get(xf, `${part}Id`)) >= list(`${part}s`).length) yield `a style has no ${part}`;
  // Without any `cellXfs`, cells of style 0 or of no style still pass.
  const count = Math.max(1, list('cellXfs').length);
  for (const root of roots.filter((one) => one.localName === 'worksheet'))
    if (named(root, 'c').some((cell) => Number(get(cell, 's')) >= count)) yield 'a cell has no style';
}

/**
 * Answers an empty list if nothing is wrong. It checks the list of types, walks the relationships
 * from the package down, looks for parts the walk did not reach, and ends with the workbook as a
 * whole. Paths are in lower case throughout, so parts, types and targets match whatever their
 * case.
 */
export async function faultsOf(bytes: Uint8Array): Promise<string[]> {
  const parts = new Map(
    Object.entries(await partsOf(bytes)).map(([path, text]) => [path.toLowerCase(), text]),
  );
  const roots = new Map<string, Element>();
  for (const [path, text] of parts)
    if (/\.(xml|rels)$/.test(path) && !text.includes('\0'))
      roots.set(path, parseXML(text.replace(/^\ufeff/, '')).root!);
  const faults: string[] = [];
  const types = roots.get('[content_types].xml');
  const overridden = named(types, 'Override').map((one) => get(one, 'PartName').slice(1).toLowerCase());
  const extensions = named(types, 'Default').map((one) => get(one, 'Extension').toLowerCase());
  for (const path of overridden) if (!parts.has(path)) faults.push(`${path} has a type but is missing`);
  if (!isUnique(overridden)) faults.push('a part has two types');

  // The empty path is the package itself, whose list is _rels/.rels. A Set also hands out what is
  // added during the loop, so the walk runs until no new part turns up and visits each once, even
  // if links form a circle.
  const reached = new Set(['']);
  for (const path of reached) {
    const list = path.replace(/[^/]*$/, '_rels/$&.rels');
    const relationships = named(roots.get(list), 'Relationship');
    const targets = relationships
      .filter((one) => get(one, 'TargetMode') !== 'External')
      .map((one) => posix.resolve('/', posix.dirname(path), get(one, 'Target')).slice(1).toLowerCase());
    for (const target of targets)
      if (parts.has(target)) reached.add(target);
      else faults.push(`${path} leads to the missing ${target}`);
    if (parts.has(list)) reached.add(list);
    // External relationships count here, though not among the targets, because elements refer to
    // them by id too.
    const ids = relationships.map((one) => get(one, 'Id'));
    if (!isUnique(ids)) faults.push(`${list} has an id twice`);
    for (const element of below(roots.get(path))) {
      for (const fault of elementFaults(element)) faults.push(`${path}: ${fault}`);
      for (const { prefix, localName, value, namespaceURI } of element.attributes)
        if (
          prefix &&
          localName === 'id' &&
          (!namespaceURI || (/relationships$/.test(namespaceURI) && value && !ids.includes(value)))
        )
          faults.push(`${path}: ${element.localName} leads nowhere`);
    }
    const notes = targets
      .flatMap((target) => named(roots.get(target), 'comment'))
      .map((one) => placeOf(get(one, 'ref')));
    const drawings = targets
      .flatMap((target) => (target.endsWith('.vml') ? (parts.get(target) ?? '') : []))
      .join();
    // The drawings count from 0 and addresses from 1: a note in B3 is [3, 2], and its box has Row
    // 2 and Column 1. Both lists are then sorted as text, so their order in the files does not
    // matter.
    const boxes = [...drawings.matchAll(/:Row>(\d+)<[^<]*<\w+:Column>(\d+)/g)].map(([, r, c]) => [
      +r + 1,
      +c + 1,
    ]);
    if (notes.sort().join(' ') !== boxes.sort().join(' '))
      faults.push(`${path}: notes and their boxes differ`);
  }
  for (const path of parts.keys()) {
    if (path === '[content_types].xml') continue;
    if (!reached.has(path)) faults.push(`nothing leads to ${path}`);
    // For these parts a default type for the extension is not enough: each needs an Override.
    const needsOwn = /^(workbook|worksheet|styleSheet|comments|table)$/.test(
      roots.get(path)?.localName ?? '',
    );
    if (!overridden.includes(path) && (needsOwn || !extensions.includes(path.split('.').at(-1)!)))
      faults.push(`${path} has no type`);
  }
  return [...new Set([...faults, ...workbookFaults([...roots.values()])])];
}
