// What the converter reads and changes inside DOCX and XLSX files, because its program does not carry it well.
import JSZip from 'jszip';
import type { PageSetup } from '../../../../viewer/office/actions.ts';
import { type Element, parseXml, printXml } from '../../../../viewer/office/sheet/xlsx/xml.ts';
import { toFinalText } from '../../../../viewer/office/word/final-text/document.ts';
import { toEditableText } from '../../../../viewer/office/word/final-text/editable.ts';
import { Unconvertible } from './program.ts';

export const A4: PageSetup = {
  w: 11906,
  h: 16838,
  top: 1418,
  right: 1418,
  bottom: 1418,
  left: 1418,
  header: 709,
  footer: 709,
};

const MARGINS = ['top', 'right', 'bottom', 'left', 'header', 'footer'] as const;

const MOST_UNPACKED = 150_000_000;

/** Rejects what is no archive, and one that unpacks to too much. Its directory can lie, so the bytes are counted. */
export async function openPackage(bytes: Uint8Array): Promise<JSZip> {
  try {
    const zip = await JSZip.loadAsync(bytes);
    let size = 0;
    for (const part of zip.filter((_, { dir }) => !dir))
      await new Promise((done, fail) => {
        const stream = part.nodeStream().on('end', done).on('error', fail);
        stream.on('data', ({ length }) => {
          size += length;
          if (size <= MOST_UNPACKED) return;
          stream.pause();
          fail(new Error('It unpacks to too much.'));
        });
      });
    return zip;
  } catch (failure) {
    throw new Unconvertible((failure as Error).message);
  }
}

const textOf = async (zip: JSZip, path: string) => (await zip.file(path)?.async('string')) ?? '';

async function change(zip: JSZip, path: string, how: (text: string) => string): Promise<void> {
  zip.file(path, how(await textOf(zip, path)), { createFolders: false });
}

export const bytesOf = (zip: JSZip) => zip.generateAsync({ type: 'uint8array', compression: 'DEFLATE' });

const printPart = (root: Element) =>
  `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${printXml(root)}`;

const XML = { parse: parseXml, print: printPart };

/**
 * The program would write deleted and hidden text into its HTML, and today's date in place of the one that a field shows.
 * Page numbers and links stay fields. In a PDF it draws most signs by itself.
 */
export async function settleText(zip: JSZip, drawsSigns: boolean): Promise<boolean> {
  const isLive = (code: string) => /^\s*(PAGE|NUMPAGES|HYPERLINK)\b/i.test(code);
  try {
    return await toFinalText(zip, XML, { isLive, drawsSigns });
  } catch (failure) {
    // Converted as it is, it could give away what nobody is to read.
    throw new Unconvertible((failure as Error).message);
  }
}

/** Settled for the editor, which gets HTML. */
export async function settleForHtml(zip: JSZip): Promise<void> {
  await settleText(zip, false);
  // The program reads files that this parser refuses: they lose their gaps and numbers, and nothing else.
  await toEditableText(zip, XML).catch(() => {});
}

/**
 * Takes away the lists that show no number, as the headings of a DOC are: in HTML the program would number them. False
 * when there are none.
 */
export async function dropBlankLists(zip: JSZip): Promise<boolean> {
  const numbering = await textOf(zip, 'word/numbering.xml');
  const blank = (numbering.match(/<w:abstractNum .*?<\/w:abstractNum>/gs) ?? [])
    .filter((list) => list.includes('<w:lvlText w:val=""') && !/<w:lvlText w:val="[^"]/.test(list))
    .map((list) => attribute(list, 'abstractNum', 'abstractNumId'));
  const ids = (numbering.match(/<w:num .*?<\/w:num>/gs) ?? [])
    .filter((use) => blank.includes(attribute(use, 'abstractNumId', 'val')) && !use.includes('<w:lvlText'))
    .map((use) => attribute(use, 'num', 'numId'));
  if (ids.length === 0) return false;
  for (const { name } of zip.file(/^word\/(document|styles)\.xml$/))
    await change(zip, name, (xml) =>
      xml.replace(/<w:numId w:val="(\d+)"/g, (use, id) => (ids.includes(id) ? '<w:numId w:val="0"' : use)),
    );
  return true;
}

/** Of the first element of this name, whatever its namespace's prefix. */
function attribute(xml: string, element: string, name: string): string | undefined {
  const tag = new RegExp(`<\\w+:${element}\\s[^>]*>`).exec(xml)?.[0] ?? '';
  return new RegExp(`\\s(?:\\w+:)?${name}=["']([^"']*)`).exec(tag)?.[1];
}

const TWIPS_PER: Record<string, number> = { pt: 20, in: 1440, mm: 56.6929, cm: 566.929 };

/** The page of the first section. */
export async function pageOf(zip: JSZip): Promise<PageSetup> {
  const main = /Target="\/?(word\/[^"]+\.xml)"/.exec(await textOf(zip, '_rels/.rels'))?.[1];
  const xml = await textOf(zip, main ?? 'word/document.xml');
  const read = (element: string, name: keyof PageSetup) => {
    const value = attribute(xml, element, name) ?? '';
    // A negative margin is one that a tall header does not move.
    const twips = Math.abs(Math.round(Number.parseFloat(value) * (TWIPS_PER[value.slice(-2)] ?? 1)));
    return Number.isFinite(twips) ? twips : A4[name];
  };
  const page = { ...A4, w: read('pgSz', 'w') || A4.w, h: read('pgSz', 'h') || A4.h };
  for (const side of MARGINS) page[side] = read('pgMar', side);
  return page;
}

/** The font of plain text, which the program leaves out of its HTML. */
export async function baseFontOf(zip: JSZip): Promise<{ family?: string; points: number }> {
  const styles = await textOf(zip, 'word/styles.xml');
  const normal =
    /<w:style (?=[^>]*w:type="paragraph")[^>]*(?:w:default="1"|w:styleId="Normal").*?<\/w:style>/s.exec(
      styles,
    )?.[0] ?? '';
  const sources = [normal, /<w:rPrDefault>.*?<\/w:rPrDefault>/s.exec(styles)?.[0] ?? ''];
  const first = (element: string, name: string) =>
    sources.map((xml) => attribute(xml, element, name)).find(Boolean);
  const ofTheme = async () =>
    attribute((await textOf(zip, 'word/theme/theme1.xml')).split('minorFont>')[1] ?? '', 'latin', 'typeface');
  const family = first('rFonts', 'ascii') ?? (await ofTheme());
  return { family: family?.replace(/[^\p{L}\d -]/gu, ''), points: (Number(first('sz', 'val')) || 20) / 2 };
}

const EMU_PER_TWIP = 635;

/** As in the editor, a picture is at most as wide as the text. */
function narrowed(picture: string, width: number): string {
  const scale = (width * EMU_PER_TWIP) / Number(attribute(picture, 'extent', 'cx'));
  return scale < 1
    ? picture.replace(/\b(c[xy])="(\d+)"/g, (_, name, size) => `${name}="${Math.round(size * scale)}"`)
    : picture;
}

/** A table below a numbered heading comes as part of the list: its indent must not push it over the margin. */
function movedBack(table: string, width: number): string {
  const own = Number(attribute(table, 'tblW', 'w'));
  const taken = attribute(table, 'tblW', 'type') === 'pct' ? (own * width) / 5000 : own;
  const room = Math.max(Math.round(width - taken), 0);
  return table.replace(/(?<=<w:tblInd w:w=")\d+/, (indent) => (Number(indent) > room ? `${room}` : indent));
}

/**
 * Bold, italic and size each come in two kinds, for Latin and for Arabic letters. The program writes only the one that
 * it thinks a run needs, and readers think otherwise of digits, or know only the first.
 */
const inBothKinds = (look: string): string =>
  look.replace(/<w:(b|i|sz)(Cs)?\b([^>]*)>/g, (tag, name, isSecond, rest) =>
    new RegExp(`<w:${name}${isSecond ? '' : 'Cs'}[ /]`).test(look)
      ? tag
      : `<w:${name}${rest}><w:${name}Cs${rest}>`,
  );

/** A DOCX that the program made of HTML, on exactly this page. */
export async function finished(docx: Uint8Array, page: PageSetup): Promise<Uint8Array> {
  const zip = await JSZip.loadAsync(docx);
  const size = `<w:pgSz w:w="${page.w}" w:h="${page.h}"${page.w > page.h ? ' w:orient="landscape"' : ''}/>`;
  const margins = `<w:pgMar ${MARGINS.map((side) => `w:${side}="${page[side]}"`).join(' ')} w:gutter="0"/>`;
  const width = Math.max(page.w - page.left - page.right, 567);
  for (const { name } of zip.file(/^word\/(document|header\d+|footer\d+)\.xml$/))
    await change(zip, name, (xml) =>
      xml
        .replace(/<w:pgSz [^>]*>/g, size)
        .replace(/<w:pgMar [^>]*>/g, margins)
        .replace(/<wp:inline\b.*?<\/wp:inline>/gs, (picture) => narrowed(picture, width))
        .replace(/<w:tblPr>.*?<\/w:tblPr>/gs, (table) => movedBack(table, width))
        .replace(/<w:rPr>.*?<\/w:rPr>/gs, inBothKinds),
    );
  return bytesOf(zip);
}

/** A sheet that is printed one page wide, unless it says itself how it is scaled. */
function fitted(sheet: string): string {
  if (/\sfitToPage="(1|true)"|<pageSetup [^>]*\bscale="(?!100")/.test(sheet)) return sheet;
  const fit = '<pageSetUpPr fitToPage="1"/>';
  const setup =
    /<pageSetup\b([^>]*?)\/?>/.exec(sheet)?.[1].replace(/\sfitTo\w+="\d+"/g, '') ?? ' paperSize="9"';
  // The program minds neither the order of these elements nor that one comes twice; the later one holds.
  return sheet.replace(
    '</worksheet>',
    () => `<sheetPr>${fit}</sheetPr><pageSetup${setup} fitToWidth="1" fitToHeight="0"/></worksheet>`,
  );
}

/** The workbook as it goes into a PDF. */
export async function fittedToPages(zip: JSZip): Promise<Uint8Array> {
  for (const { name } of zip.file(/^xl\/worksheets\/[^/]+\.xml$/)) await change(zip, name, fitted);
  return bytesOf(zip);
}
