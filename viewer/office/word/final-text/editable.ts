// What HTML cannot carry of a Word document, as text: on the way to the editor, after the final text. The pages and PDFs
// show it by themselves.
import type JSZip from 'jszip';
import { writeClauses } from './clauses.ts';
import { rootOf, type Xml } from './document.ts';
import { shieldWords } from './floating.ts';
import { keepGaps } from './gaps.ts';
import { saidByStyles } from './styles.ts';
import { attribute, find, isOn, type Make, type XmlElement } from './tree.ts';

const W = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';

/** Changes the parts of a DOCX in place. */
export async function toEditableText<Root extends XmlElement>(
  docx: JSZip,
  { parse, print }: Xml<Root>,
): Promise<void> {
  const parts = new Map<string, { entry: JSZip.JSZipObject; root: Root }[]>();
  for (const entry of docx.file(/^(?!.*(glossary\/|stylesWithEffects)).*\.xml$/i)) {
    const text = await entry.async('string');
    const kind = rootOf(text);
    if (!/^(document|hdr|ftr|footnotes|endnotes|styles|numbering)$/.test(kind)) continue;
    const root = parse(text);
    if (root) parts.set(kind, [...(parts.get(kind) ?? []), { entry, root }]);
  }
  const make: Make = (markup) => parse(markup.replace(/[\s/>]/, ` xmlns:w="${W}"$&`))!;
  const styles = parts.get('styles')?.[0].root;
  const numbering = parts.get('numbering')?.[0].root;
  const isRtlIn = (element: XmlElement) => isOn(find(element, 'pPr', 'bidi'));
  const rtlStyles = styles && saidByStyles(styles, isRtlIn);
  const main = parts.get('document')?.[0].root;
  // In HTML a paragraph that says nothing has the direction of the page.
  const isRtlPage = !!main && !!isOn(find(main, 'body', 'sectPr', 'bidi'));
  const isRtl = (paragraph: XmlElement) =>
    isRtlIn(paragraph) ?? rtlStyles?.get(attribute(find(paragraph, 'pPr', 'pStyle'), 'val')) ?? isRtlPage;
  for (const [kind, ofKind] of parts) {
    if (kind === 'styles' || kind === 'numbering') continue;
    for (const { entry, root } of ofKind) {
      if (kind === 'document' && numbering) writeClauses(root, numbering, styles, isRtl, make);
      shieldWords(root, make);
      keepGaps(root, isRtl, make);
      // With its old date the same document gives the same bytes each time.
      docx.file(entry.name, print(root), { createFolders: false, date: entry.date });
    }
  }
}
