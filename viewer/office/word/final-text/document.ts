// A Word document as it reads: tracked changes accepted, hidden text gone, fields and content controls as the text that
// they hold. The view's renderer leaves parts of that out, and the converter's program writes down what nobody sees.
import type JSZip from 'jszip';
import { acceptChanges } from './changes.ts';
import { speltOut } from './spelt-out.ts';
import type { XmlElement } from './tree.ts';
import { hidingStyles, keepVisible } from './visible.ts';

/** How the caller reads and writes XML. */
export interface Xml<Root> {
  /** Null for a text that is none, whose part stays as it is. */
  parse(text: string): Root | null;
  print(root: Root): string;
}

const MARKUP =
  /<([\w.-]+:)?(ins|del|cellDel|moveFrom|moveTo|vanish|webHidden|sdt|customXml|smartTag|fldSimple|ffData|dir|bdo)[\s/>]/;
const FIELD_CODE = /<(?:[\w.-]+:)?instrText(?:\s[^<>]*)?>([^<]*)/g;
/** Left behind, these would hide what shows; `webHidden` does so to programs that take every page for a web page. */
const HIDDEN = /<([\w.-]+:)?(vanish|specVanish|webHidden)(\s[^/<>]*)?(\/>|><\/[^>]*>)/g;

const rootOf = (xml: string): string => /<(?:[\w.-]+:)?(\w+)[\s/>]/.exec(xml)?.[1] ?? '';

/** Changes the parts of a DOCX in place; false when they read as they are written. `isLive` tells which fields stay. */
export async function toFinalText<Root extends XmlElement>(
  docx: JSZip,
  { parse, print }: Xml<Root>,
  isLive: (code: string) => boolean,
): Promise<boolean> {
  let hiding = new Set<string>();
  const texts = new Map<string, string>();
  // Word's second copy of the styles is out of date once another program has saved the file.
  for (const entry of docx.file(/^(?!.*(glossary\/|stylesWithEffects)).*\.xml$/i)) {
    const text = await entry.async('string');
    const root = rootOf(text);
    const styles = root === 'styles' && parse(text);
    if (styles) hiding = hidingStyles(styles);
    if (/^(document|hdr|ftr|footnotes|endnotes|styles)$/.test(root)) texts.set(entry.name, text);
  }
  let isChanged = false;
  for (const [path, text] of texts) {
    const hasFields = [...text.matchAll(FIELD_CODE)].some(([, code]) => !isLive(code));
    if (hiding.size === 0 && !hasFields && !MARKUP.test(text)) continue;
    const part = rootOf(text) === 'styles' ? null : parse(speltOut(text));
    if (part) {
      acceptChanges(part);
      keepVisible(part, hiding, isLive);
    }
    const final = (part ? print(part) : text).replace(HIDDEN, '');
    if (final === text) continue;
    docx.file(path, final, { createFolders: false });
    isChanged = true;
  }
  return isChanged;
}
