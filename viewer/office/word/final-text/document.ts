// A Word document as it reads: tracked changes accepted, hidden text gone, fields and content controls as the text that
// they hold. The view's renderer leaves parts of that out, and the converter's program writes down what nobody sees.
import type JSZip from 'jszip';
import { acceptChanges } from './changes.ts';
import { RTL_LETTER } from './gaps.ts';
import {
  type Fonts,
  fontsIn,
  namesSymbolFont,
  settleSigns,
  symbolFontOf,
  withoutSymbolFonts,
  withSigns,
} from './signs.ts';
import { speltOut } from './spelt-out.ts';
import { saidByStyles } from './styles.ts';
import { find, type XmlElement } from './tree.ts';
import { hidingStyles, keepVisible } from './visible.ts';

/** How the caller reads and writes XML. */
export interface Xml<Root> {
  /** Null for a text that is none, whose part stays as it is. */
  parse(text: string): Root | null;
  print(root: Root): string;
}

/** What the document is settled for. */
export interface Reader {
  /** Tells by its code which field stays one. */
  isLive(code: string): boolean;
  /**
   * It draws the signs and no-break hyphens that are elements, and needs no text for them. Among Arabic letters no program
   * is trusted with that: the signs come out as empty boxes.
   */
  drawsSigns: boolean;
}

const MARKUP =
  /<([\w.-]+:)?(ins|del|cellDel|moveFrom|moveTo|vanish|webHidden|sdt|customXml|smartTag|fldSimple|ffData|dir|bdo)[\s/>]/;
const SIGN = /<([\w.-]+:)?(sym|noBreakHyphen)[\s/>]/;
const FIELD_CODE = /<(?:[\w.-]+:)?instrText(?:\s[^<>]*)?>([^<]*)/g;
/** Left behind, these would hide what shows; `webHidden` does so to programs that take every page for a web page. */
const HIDDEN = /<([\w.-]+:)?(vanish|specVanish|webHidden)(\s[^/<>]*)?(\/>|><\/[^>]*>)/g;

export const rootOf = (xml: string): string => /<(?:[\w.-]+:)?(\w+)[\s/>]/.exec(xml)?.[1] ?? '';

/** Changes the parts of a DOCX in place; false when they read as they are written. */
export async function toFinalText<Root extends XmlElement>(
  docx: JSZip,
  { parse, print }: Xml<Root>,
  { isLive, drawsSigns }: Reader,
): Promise<boolean> {
  let hiding = new Set<string>();
  let fonts = new Map<string, Fonts>();
  const texts = new Map<string, string>();
  const stylesTexts = new Map<string, string>();
  // Word's second copy of the styles is out of date once another program has saved the file.
  for (const entry of docx.file(/^(?!.*(glossary\/|stylesWithEffects)).*\.xml$/i)) {
    const text = await entry.async('string');
    const root = rootOf(text);
    if (/^(document|hdr|ftr|footnotes|endnotes)$/.test(root)) texts.set(entry.name, text);
    if (root !== 'styles') continue;
    stylesTexts.set(entry.name, text);
    const styles = parse(text);
    if (!styles) continue;
    hiding = hidingStyles(styles);
    fonts = saidByStyles(styles, (style) => fontsIn(find(style, 'rPr')));
  }
  const hasSymbolStyle = [...fonts.values()].some(symbolFontOf);
  let isStyleSettled = false;
  let isChanged = false;
  function put(path: string, text: string, before: string): void {
    if (text === before) return;
    docx.file(path, text, { createFolders: false });
    isChanged = true;
  }
  for (const [path, text] of texts) {
    const hasFields = [...text.matchAll(FIELD_CODE)].some(([, code]) => !isLive(code));
    const hasRtl = RTL_LETTER.test(text);
    const keepsSigns = drawsSigns && !hasRtl;
    const isSettled =
      hiding.size === 0 && !hasFields && !hasSymbolStyle && !namesSymbolFont(text) && !MARKUP.test(text);
    if (isSettled && (keepsSigns || !SIGN.test(text))) continue;
    // Signs alone need no parser, which takes its time and may refuse what other programs read.
    const part = isSettled ? null : parse(speltOut(text));
    if (part) {
      acceptChanges(part);
      keepVisible(part, hiding, isLive);
      if (settleSigns(part, fonts, hasRtl)) isStyleSettled = true;
    }
    const final = (part ? print(part) : text).replace(HIDDEN, '');
    put(path, keepsSigns ? final : withSigns(final, hasRtl), text);
  }
  for (const [path, text] of stylesTexts) {
    const final = text.replace(HIDDEN, '');
    put(path, isStyleSettled ? withoutSymbolFonts(final) : final, text);
  }
  return isChanged;
}
