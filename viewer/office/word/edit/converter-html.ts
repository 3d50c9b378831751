// The converter's HTML, made fit for the editor.

/** By the `size` of a font element. The editor would make named sizes of them, which the converter reads otherwise. */
const FONT_SIZES = new Map(
  ['7.5pt', '10pt', '12pt', '13.5pt', '18pt', '24pt', '36pt'].map((size, i) => [String(i + 1), size]),
);

/** The attributes of a font element. */
type Font = Partial<Record<'style' | 'face' | 'color' | 'size', string>>;

/** The style that says what a font element says; its own style wins. */
export function fontStyle({ style = '', face, color, size = '' }: Font): string {
  const offered = { 'font-family': face, color, 'font-size': FONT_SIZES.get(size.trim()) };
  const added = Object.entries(offered)
    .filter(([property, value]) => value && !new RegExp(`(^|;)\\s*${property}\\s*:`, 'i').test(style))
    .map(([property, value]) => `${property}: ${value}`);
  return [style.replace(/^[;\s]+|[;\s]+$/g, ''), ...added].filter(Boolean).join('; ');
}

/**
 * The converter marks fields that it does not know by control characters, and stumbles over them when they come back:
 * it would write a piece of the next tag into the document. U+2060 is what floating pictures stood behind.
 */
export const withoutControls = (html: string): string =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
  html.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\u2060]/g, '');

export function loHtmlFix(html: string): string {
  // The converter begins a new line behind a picture, which would part the word that it stands in.
  const whole = html.replace(/(\u2060(?:<\/\w+>)*<img\b[^>]*>)\r?\n/g, '$1');
  const page = new DOMParser().parseFromString(`<!doctype html><body>${whole}`, 'text/html');
  for (const font of [...page.querySelectorAll('font')].reverse()) {
    const span = page.createElement('span');
    const style = fontStyle(Object.fromEntries([...font.attributes].map(({ name, value }) => [name, value])));
    if (style) span.setAttribute('style', style);
    while (font.firstChild) span.append(font.firstChild);
    font.replaceWith(span);
  }
  // The converter would save it as text that everybody reads.
  for (const element of page.querySelectorAll<HTMLElement>('[style]'))
    if (element.style.display === 'none') element.remove();
  // Links to such names come back as page numbers, so that the lines of a table of contents would turn into those.
  for (const link of page.querySelectorAll('a'))
    for (const { name, value } of [...link.attributes])
      if (/^#?_Toc/.test(value)) link.setAttribute(name, value.replace('_', ''));
  for (const row of page.querySelectorAll('tr')) if (row.cells.length === 0) row.remove();
  return withoutControls(page.body.innerHTML);
}
