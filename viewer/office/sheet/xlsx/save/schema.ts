// What the standard fixes for the parts that a save writes: the order of elements, namespaces and content types.
import type { Worksheet, XlsxFile } from '../file.ts';
import { type Element, ensureChild } from '../xml.ts';

export const words = (text: string): string[] => text.trim().split(/\s+/);

/** The strictest programs refuse a part whose elements stand in another order. */
export const ORDER = {
  workbook: words(`fileVersion fileSharing workbookPr workbookProtection bookViews sheets functionGroups
    externalReferences definedNames calcPr oleSize customWorkbookViews pivotCaches smartTagPr smartTagTypes
    webPublishing fileRecoveryPr webPublishObjects extLst`),
  worksheet: words(`sheetPr dimension sheetViews sheetFormatPr cols sheetData sheetCalcPr sheetProtection
    protectedRanges scenarios autoFilter sortState dataConsolidate customSheetViews mergeCells phoneticPr
    conditionalFormatting dataValidations hyperlinks printOptions pageMargins pageSetup headerFooter rowBreaks colBreaks
    customProperties cellWatches ignoredErrors smartTags drawing legacyDrawing legacyDrawingHF drawingHF picture
    oleObjects AlternateContent controls webPublishItems tableParts extLst`),
  styleSheet: words(
    'numFmts fonts fills borders cellStyleXfs cellXfs cellStyles dxfs tableStyles colors extLst',
  ),
  sheetPr: words('tabColor outlinePr pageSetUpPr'),
  sheetView: words('pane selection pivotSelection extLst'),
  comments: words('authors commentList extLst'),
  border: words('start left end right top bottom diagonal vertical horizontal'),
  font: words(
    'b i strike condense extend outline shadow u vertAlign sz color name rFont family charset scheme',
  ),
};

/** The child of that name, made at its place when it is missing. */
export const placedChild = (parent: Element, name: string): Element =>
  ensureChild(parent, name, ORDER[parent.localName as keyof typeof ORDER] ?? [name]);

/** An undefined value takes the attribute away. */
export function setAttributes(element: Element, values: Record<string, string | number | undefined>): void {
  for (const [name, value] of Object.entries(values)) {
    if (value === undefined) element.removeAttribute(name);
    else element.setAttribute(name, value);
  }
}

export const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
export const RELATIONSHIPS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const STRICT_RELATIONSHIPS = 'http://purl.oclc.org/ooxml/officeDocument/relationships';

export const contentType = (kind: string): string =>
  `application/vnd.openxmlformats-officedocument.spreadsheetml.${kind}+xml`;

export const isStrict = ({ root }: XlsxFile): boolean => !!root.namespaceURI?.includes('purl.oclc.org');
const relationshipsOf = (file: XlsxFile) => (isStrict(file) ? STRICT_RELATIONSHIPS : RELATIONSHIPS);
export const relationshipType = (file: XlsxFile, kind: string): string => `${relationshipsOf(file)}/${kind}`;

/** Gives an element its `r:id`, and declares the prefix where the part has none. */
export function setRelationshipId(file: XlsxFile, element: Element, id: string): void {
  const prefix = element.lookupPrefix(relationshipsOf(file));
  if (!prefix) element.setAttribute('xmlns:r', relationshipsOf(file));
  element.setAttribute(`${prefix ?? 'r'}:id`, id);
}

/** A path that no part has, in the workbook's folder. */
export const freePathIn = (file: XlsxFile, pattern: string): string =>
  file.package.freePath(file.path.replace(/[^/]*$/, pattern));

/** Adds a part with its content type and its relationship from `owner`. */
export async function addPart(
  file: XlsxFile,
  owner: string,
  part: { kind: string; path: string; root: string; content: string },
): Promise<string> {
  const { kind, path, root, content } = part;
  file.package.put(path, `<${root} xmlns="${file.root.namespaceURI ?? MAIN}">${content}</${root}>`);
  await file.package.setContentType(path, contentType(kind));
  return file.package.addRelationship(owner, relationshipType(file, kind), path);
}

/** Ends the relationships that `goes` picks. The parts that nothing leads to then go at the end of the save. */
export async function unrelate(
  { package: parts }: XlsxFile,
  { path }: Pick<Worksheet, 'path'>,
  goes: (relationship: Worksheet['relationships'][number]) => boolean,
): Promise<void> {
  for (const one of await parts.relationships(path)) if (goes(one)) parts.removeRelationship(path, one);
}
