// Text beside a page break. The editor's break is a picture in a paragraph of its own, but the caret lands there too, and
// the editor writes such a paragraph out as the break alone.
import type { AstNode, Editor } from 'hugerte';

const STYLE = 'page-break-before: always;';

const hasText = (paragraph: AstNode, picture: AstNode): boolean =>
  paragraph
    .children()
    .some((node) => node !== picture && (node.name !== '#text' || node.value?.trim()) && node.name !== 'br');

/** The break behind what was typed moves into a paragraph of its own: before its picture the browser drops spaces. */
function partFromText(editor: Editor): void {
  const paragraph = editor.dom.getParent(editor.selection.getStart(), 'p');
  const picture = paragraph?.querySelector(':scope > .mce-pagebreak');
  if (!paragraph || !picture) return;
  const parts = [...paragraph.childNodes];
  const at = parts.indexOf(picture);
  if (!parts.slice(0, at).some((part) => part.textContent)) return;
  const next = editor.dom.create('p');
  next.append(...parts.slice(at));
  paragraph.after(next);
}

/** Writes a paragraph with a break and text behind it as one that begins a page. Comes before the editor's own filter. */
export function keepTextAtBreaks(editor: Editor): void {
  editor.on('input', () => partFromText(editor));
  editor.on('PreInit', () =>
    editor.serializer.addNodeFilter('img', (pictures) => {
      for (const picture of pictures) {
        const paragraph = picture.parent;
        const isBreak = picture.attr('class')?.includes('mce-pagebreak');
        if (!isBreak || !paragraph || !hasText(paragraph, picture)) continue;
        picture.remove();
        const first = paragraph.firstChild;
        if (first?.name === '#text') first.value = first.value?.trimStart();
        // Where the editor keeps a copy of the style, it writes that one.
        const name = paragraph.attr('data-mce-style') === undefined ? 'style' : 'data-mce-style';
        paragraph.attr(name, `${STYLE} ${paragraph.attr(name) ?? ''}`.trim());
      }
    }),
  );
}
