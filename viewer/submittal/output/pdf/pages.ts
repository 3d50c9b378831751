// The pages of an open file, and how something is added to one: a drawing over its content, and annotations. Pages may
// share their lists and resources with others, so each gets a copy of its own before it is added to.
import type { PDFDict, PDFObject, PDFRawStream, PDFRef } from '@cantoo/pdf-lib';
import { type Box, boxOf } from '../../../kit/geometry.ts';
import { imbalanceOf } from './content.ts';
import type { PdfFile } from './file.ts';
import { entry, listOf, numbersAt, Tokens, unpack } from './syntax.ts';

export interface PdfPage {
  file: PdfFile;
  dict: PDFDict;
  /** The page and the nodes above it, nearest first: it inherits resources and boxes from them. */
  lineage: PDFDict[];
}

/** The pages in their order. As for readers, a page is any node without children, whatever its type says. */
export function pagesOf(file: PdfFile): PdfPage[] {
  const { writer, context, catalog } = file;
  const below = (node: PDFObject | undefined, above: PDFDict[]): PdfPage[] => {
    const dict = context.lookup(node);
    if (!(dict instanceof writer.PDFDict) || above.includes(dict)) return [];
    const lineage = [dict, ...above];
    const kids = entry(writer, dict, 'Kids');
    if (!kids || entry(writer, dict, 'Type') === writer.PDFName.Page) return [{ file, dict, lineage }];
    return listOf(writer, kids).flatMap((kid) => below(kid, lineage));
  };
  return below(entry(writer, catalog, 'Pages'), []);
}

function boxAt({ writer }: PdfFile, dict: PDFDict, key: string): Box | undefined {
  const [x1, y1, x2, y2] = numbersAt(writer, dict, key);
  return y2 === undefined ? undefined : boxOf(x1, y1, x2, y2);
}

/** Readers take a page without one for US Letter. */
export const mediaBoxOf = ({ file, lineage }: PdfPage): Box =>
  lineage.map((dict) => boxAt(file, dict, 'MediaBox')).find(Boolean) ?? [0, 0, 612, 792];

/** Draws forms over all that the page draws, in the page's own coordinates. */
export function drawOver(page: PdfPage, added: readonly PDFRef[]): void {
  const { writer, context } = page.file;
  const { PDFDict, PDFName } = writer;
  const nearest = (values: unknown[]) =>
    values.find((value) => value instanceof PDFDict)?.clone() ?? context.obj({});
  const inherited = page.lineage.map((dict) => entry(writer, dict, 'Resources'));
  const resources = nearest(inherited);
  // Some readers look further up for a kind of resource that the page lacks; the new entry must not hide that.
  const forms = nearest(inherited.map((dict) => entry(writer, dict, 'XObject')));
  const calls = added.map((form) => {
    const name = forms.uniqueKey('Mark');
    forms.set(name, form);
    return `${name} Do`;
  });
  resources.set(PDFName.XObject, forms);
  page.dict.set(PDFName.Resources, resources);

  const { opening, streams, closing } = balancedContent(page);
  const stream = (operators: string) => context.register(context.stream(`\n${operators}\n`));
  // `n` ends a path that was begun and never painted.
  const contents = [stream(`q ${opening}`), ...streams, stream(`${closing} n Q ${calls.join(' ')}`)];
  page.dict.set(PDFName.Contents, context.obj(contents));
}

const SPACE = 32;
const NEW_LINE = 10;

/** The page's content streams, with the operators before and after them that leave the drawing state as it was. */
function balancedContent({ file, dict }: PdfPage): {
  opening: string;
  streams: PDFObject[];
  closing: string;
} {
  const { writer, context } = file;
  const listed = entry(writer, dict, 'Contents');
  const streams = listOf(
    writer,
    listed instanceof writer.PDFArray ? listed : dict.get(writer.PDFName.Contents),
  ).filter((ref) => context.lookup(ref) instanceof writer.PDFRawStream);
  const parts = streams.map((ref) => dataOf(file, context.lookup(ref) as PDFRawStream));
  const content = writer.mergeUint8Arrays(
    parts.flatMap((part) => (part ? [part, Uint8Array.of(NEW_LINE)] : [])),
  );
  const { surplus, closing, guessed } = imbalanceOf(content);
  // Content that is not known for certain is never edited: its surplus gets states to restore.
  if (!surplus.length || guessed || parts.includes(null))
    return { opening: 'q '.repeat(surplus.length), streams, closing };
  // The screen ignores a surplus `Q`. With a state to restore it would undo the page's scale, and move what follows.
  for (const at of surplus) content[at] = SPACE;
  return { opening: '', streams: [context.register(context.flateStream(content))], closing };
}

/** Null when the stream cannot be unpacked. */
function dataOf({ writer }: PdfFile, stream: PDFRawStream): Uint8Array | null {
  try {
    return unpack(writer, stream);
  } catch {
    return null;
  }
}

function annotationsOf({ file: { writer }, dict }: PdfPage): PDFObject[] {
  const list = entry(writer, dict, 'Annots');
  return list instanceof writer.PDFArray ? list.asArray() : [];
}

/** The ids of the page's annotations. */
export function annotationIds(page: PdfPage): Set<string> {
  const { writer, context } = page.file;
  const { PDFDict, PDFHexString, PDFString } = writer;
  const ids = annotationsOf(page).flatMap((ref) => {
    const annotation = context.lookup(ref);
    const id = annotation instanceof PDFDict && entry(writer, annotation, 'NM');
    return id instanceof PDFHexString || id instanceof PDFString ? [id.decodeText()] : [];
  });
  return new Set(ids);
}

/** Puts annotations on top of those that the page has. */
export function addAnnotations(page: PdfPage, added: readonly PDFRef[]): void {
  const { writer, context } = page.file;
  page.dict.set(writer.PDFName.Annots, context.obj([...annotationsOf(page), ...added]));
}

/** Operators that can cover an area. */
const FILLS = new Set(['f', 'F', 'f*', 'B', 'B*', 'b', 'b*', 'sh', 'Do', 'BI']);

/** The annotation flag that has it neither shown nor printed. */
const HIDDEN = 2;

/** The boxes of the page's form fields that have a background or a picture, and so hide what lies under them. */
export function opaqueFieldsOf(page: PdfPage): Box[] {
  const { file } = page;
  const { writer, context } = file;
  const fills = (appearance?: PDFObject): boolean => {
    // A check box has one for each of its states.
    if (appearance instanceof writer.PDFDict)
      return appearance.values().some((state) => fillsArea(context.lookup(state)));
    return fillsArea(appearance);
  };
  const fillsArea = (stream?: PDFObject): boolean => {
    const tokens = new Tokens(
      (stream instanceof writer.PDFRawStream && dataOf(file, stream)) || new Uint8Array(),
    );
    for (let token = tokens.next(); token; token = tokens.next()) if (FILLS.has(token)) return true;
    return false;
  };
  return annotationsOf(page).flatMap((ref) => {
    const field = context.lookup(ref);
    if (!(field instanceof writer.PDFDict) || entry(writer, field, 'Subtype') !== writer.PDFName.of('Widget'))
      return [];
    if (numbersAt(writer, field, 'F')[0] & HIDDEN) return [];
    // A colour without components is transparent.
    const background = listOf(writer, entry(writer, entry(writer, field, 'MK'), 'BG')).length > 0;
    // Some readers draw a tag of their own where a signature is wanted.
    const type = entry(writer, field, 'FT') ?? entry(writer, entry(writer, field, 'Parent'), 'FT');
    const signature = type === writer.PDFName.of('Sig');
    const opaque = background || signature || fills(entry(writer, entry(writer, field, 'AP'), 'N'));
    const box = opaque && boxAt(file, field, 'Rect');
    return box ? [box] : [];
  });
}

/** Lists a field in the document's form, when it has one. */
export function addField({ writer, catalog }: PdfFile, field: PDFRef): void {
  const fields = entry(writer, entry(writer, catalog, 'AcroForm'), 'Fields');
  if (fields instanceof writer.PDFArray) fields.push(field);
}
