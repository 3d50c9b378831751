// The corrections between the HTML that the converter's program reads and writes, and the HTML of the editor.
import type { WordHtml } from '../../../../viewer/office/actions.ts';

const TAG = /<(\/?)([a-z][\w:-]*)((?:"[^"]*"|'[^']*'|[^'">])*)>/gi;
const ATTRIBUTE = /([\w:-]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"']+)))?/g;

/** Values stay as they are written, with their entities. */
type Attributes = Record<string, string | undefined>;

const attributesOf = (text: string): Attributes =>
  Object.fromEntries(
    [...text.matchAll(ATTRIBUTE)].map(([, name, a, b, c]) => [name.toLowerCase(), a ?? b ?? c ?? '']),
  );

const tagOf = (name: string, attributes: Attributes) =>
  `<${name}${Object.entries(attributes)
    .map(([key, value]) => (value === undefined ? '' : ` ${key}="${value.replaceAll('"', '&quot;')}"`))
    .join('')}>`;

const styleOf = ({ style = '' }: Attributes, property: string) =>
  new RegExp(`(?:^|;)\\s*${property}\\s*:\\s*([^;]*)`, 'i').exec(style)?.[1].trim();

/** The program's whole page as the editor takes it. */
export function fromProgram(page: string): Omit<WordHtml, 'page'> {
  const [, head = '', body = '', html = ''] = /^(.*?)<body\b([^>]*)>(.*)<\/body>/is.exec(page) ?? [];
  const { dir, lang = '' } = attributesOf(body);
  const css = (/<style[^>]*>(.*?)<\/style>/is.exec(head)?.[1] ?? '')
    .replace(/@page[^{]*\{[^}]*\}/g, '')
    // It says "left to right" and "left" of Arabic documents too, and CSS would beat their `dir` and `align`.
    .replace(/\b(direction|text-align)\s*:[^;}]*;?/g, '');
  return {
    // The grey behind a field is the program's way to show it, and would be saved as a highlight.
    html: html.replace(/<span style="background: #c0c0c0">(<sdfield.*?<\/sdfield>)<\/span>/gs, '$1').trim(),
    css: css.trim(),
    dir: dir === 'rtl' ? 'rtl' : 'ltr',
    lang,
  };
}

/** An element that is open at some place of the HTML, with what its content inherits. */
interface Open {
  name: string;
  rtl: boolean;
  align?: string;
}

const EMPTY = /^(area|base|br|col|embed|hr|img|input|link|meta|source|track|wbr)$/;
const ALIGNED = /^(p|h[1-6]|td|th|div|li)$/;

function sideOf(align: string | undefined, rtl: boolean): string | undefined {
  if (align === 'start') return rtl ? 'right' : 'left';
  if (align === 'end') return rtl ? 'left' : 'right';
  return align;
}

const PX_PER: Record<string, number> = { px: 1, pt: 4 / 3, in: 96, cm: 96 / 2.54, mm: 96 / 25.4 };

/** A CSS width as the attribute takes it: per cent, or px without a unit. */
function widthOf(attributes: Attributes): string | undefined {
  const [, number, unit] = /^([\d.]+)(%|px|pt|in|cm|mm)$/.exec(styleOf(attributes, 'width') ?? '') ?? [];
  if (!unit) return attributes.width;
  return unit === '%' ? `${Math.round(Number(number))}%` : `${Math.round(Number(number) * PX_PER[unit])}`;
}

/** Writes into an opening tag's attributes what the program reads only there, and tells what its content inherits. */
function correct(name: string, attributes: Attributes, parent: Open): Open {
  const dir = styleOf(attributes, 'direction') ?? attributes.dir;
  const rtl = dir === 'rtl' || (dir !== 'ltr' && parent.rtl);
  const own = ALIGNED.test(name)
    ? sideOf(styleOf(attributes, 'text-align') ?? attributes.align, rtl)
    : undefined;
  const align = own ?? (name === 'table' ? undefined : parent.align);
  if (ALIGNED.test(name)) {
    // `align` beats the style, and right-to-left text without it lands at the left.
    attributes.align = align ?? (name === 'th' ? 'center' : rtl ? 'right' : dir && 'left');
    attributes.dir = rtl ? 'rtl' : 'ltr';
  }
  if (/^(table|col|td|th)$/.test(name)) attributes.width = widthOf(attributes);
  if (name === 'table') {
    attributes.cellspacing = '0';
    attributes.dir = rtl ? 'rtl' : 'ltr';
  }
  // The editor indents by padding, which the program knows only inside a border.
  if (/^(p|h[1-6])$/.test(name) && !/border/.test(attributes.style ?? ''))
    attributes.style = attributes.style?.replace(/\bpadding-(left|right)/g, 'margin-$1');
  return { name, rtl, align };
}

function corrected(html: string, rtl: boolean): string {
  const open: Open[] = [{ name: '', rtl }];
  return html.replace(TAG, (tag, closing: string, written: string, text: string, at: number) => {
    const name = written.toLowerCase();
    if (closing) {
      const place = open.map((one) => one.name).lastIndexOf(name);
      if (place > 0) open.length = place;
      return tag;
    }
    const attributes = attributesOf(text);
    const element = correct(name, attributes, open.at(-1)!);
    if (!EMPTY.test(name)) open.push(element);
    // A list's item takes its direction and alignment only from a paragraph inside it.
    if (name === 'li' && !/^\s*<(p|h[1-6])\b/i.test(html.slice(at + tag.length, at + tag.length + 40)))
      return (
        tagOf(name, attributes) +
        tagOf('p', { dir: attributes.dir, align: attributes.align, style: 'margin-bottom:0' })
      );
    return tagOf(name, attributes);
  });
}

/** What the editor shows where a document says nothing. */
const EDITOR_FONT = 'body{font-family:Calibri;font-size:11pt}';

/** The editor's HTML as a whole page for the program. */
export function forProgram({ html, css, dir, lang, page }: WordHtml): string {
  const inches = (twips: number) => `${(twips / 1440).toFixed(3)}in`;
  const margins = (['top', 'right', 'bottom', 'left'] as const).map(
    (side) => `margin-${side}:${inches(page[side])}`,
  );
  // Widths in per cent are reckoned from this page.
  const paper = `@page{size:${inches(page.w)} ${inches(page.h)};${margins.join(';')}}`;
  const body = tagOf('body', { dir: dir === 'rtl' ? 'rtl' : 'ltr', lang });
  return `<!DOCTYPE html><html><head><meta http-equiv="content-type" content="text/html; charset=utf-8">
<style type="text/css">${paper}\n${EDITOR_FONT}\n${css.replaceAll('<', '')}</style></head>${body}${corrected(html, dir === 'rtl')}</body></html>`;
}
