// The parts that a save takes out of a file: macros, the order of calculation, and all that nothing leads to any more.
import { optionalXml, type Tab, type XlsxFile } from '../file.ts';
import { keepChildren } from '../move-ranges.ts';
import type { Package } from '../package.ts';
import { attr, child, children, descendants, flagAttr, relationshipId, removeElement } from '../xml.ts';
import { contentType, unrelate } from './schema.ts';

const CONTENT_TYPES = '[Content_Types].xml';

/** The paths that relationships lead to, in lower case. A list that cannot be read leads nowhere. */
export async function reachableParts(parts: Package): Promise<Set<string>> {
  const found = new Set(['']);
  for (const path of found)
    for (const { target, external } of await parts.relationships(path).catch(() => []))
      if (!external) found.add(target.toLowerCase());
  return found;
}

/** Parts that were loose in the opened file are not the save's to remove. */
export async function dropOrphans(parts: Package, before: ReadonlySet<string>): Promise<void> {
  const now = await reachableParts(parts);
  for (const path of before) if (!now.has(path)) await parts.remove(path);
}

/** It lists the formula cells by address, and a program builds it anew. */
export const dropCalcChain = (file: XlsxFile): Promise<void> =>
  unrelate(file, file, ({ kind }) => kind === 'calcchain');

/** Makes the file a plain workbook. Answers the tabs that hold macros, which have to go too. */
export async function dropMacros(file: XlsxFile): Promise<Tab[]> {
  const parts = file.package;
  await unrelate(file, file, ({ kind }) => kind === 'vbaproject');
  const types = await optionalXml(parts, CONTENT_TYPES);
  const overrides = new Map(
    children(types, 'Override').map((one) => [
      attr(one, 'PartName').slice(1).toLowerCase(),
      attr(one, 'ContentType'),
    ]),
  );
  if (overrides.get(file.path.toLowerCase()) === contentType('sheet.main')) return [];
  await parts.setContentType(file.path, contentType('sheet.main'));
  const needsDefault = (path: string) =>
    /\.bin$/i.test(path) && !/vbaProject/i.test(path) && !overrides.has(path.toLowerCase());
  if (!parts.paths().some(needsDefault))
    removeElement(children(types, 'Default').find((one) => /vbaProject/i.test(attr(one, 'ContentType'))));
  const names = child(file.root, 'definedNames');
  if (
    names &&
    !keepChildren(names, (name) => !['xlm', 'function', 'vbProcedure'].some((flag) => flagAttr(name, flag)))
  )
    removeElement(names);
  const sheets = (await parts.relationships(file.path)).filter(({ kind }) => kind.endsWith('macrosheet'));
  return file.tabs.filter(({ element }) => sheets.some(({ id }) => id === relationshipId(element)));
}

/** After sheets were removed: the caches of their slicers and timelines go, and the others forget their pivot tables. */
export async function dropIdleSlicerCaches(file: XlsxFile): Promise<void> {
  const parts = file.package;
  const used = new Set<string>();
  for (const { path } of file.worksheets)
    for (const kind of ['slicer', 'timeline'])
      for (const part of await parts.related(path, kind))
        for (const one of children(await optionalXml(parts, part), kind)) used.add(attr(one, 'cache'));
  const tabIds = file.tabs.map(({ element }) => attr(element, 'sheetId'));
  for (const relationship of await parts.relationships(file.path)) {
    const root =
      /^(slicer|timeline)cache$/.test(relationship.kind) && (await optionalXml(parts, relationship.target));
    if (!root) continue;
    const [name, pivots] = [attr(root, 'name'), child(root, 'pivotTables')];
    if (used.has(name)) {
      if (!pivots || pivots.children.every((one) => tabIds.includes(attr(one, 'tabId')))) continue;
      if (!keepChildren(pivots, (one) => tabIds.includes(attr(one, 'tabId')))) removeElement(pivots);
      parts.touch(relationship.target);
      continue;
    }
    parts.removeRelationship(file.path, relationship);
    let entry = [
      ...['slicerCache', 'timelineCacheRef']
        .flatMap((one) => descendants(file.root, one))
        .filter((one) => relationshipId(one) === relationship.id),
      ...descendants(file.root, 'definedName').filter((one) => attr(one, 'name') === name),
    ];
    // An emptied list goes with its entry.
    while (entry.length > 0) {
      const parents = entry.flatMap(({ parentNode }) => parentNode ?? []);
      entry.forEach(removeElement);
      entry = parents.filter((parent) => parent.children.length === 0);
    }
  }
}
