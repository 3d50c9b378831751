// The corrections between the HTML that the converter's program reads and writes, and the HTML of the editor.
import type { WordHtml } from '../../../../viewer/office/actions.ts';
import { withoutControls } from '../../../../viewer/office/word/edit/converter-html.ts';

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

/** An element that is open at some place of the HTML, with what its content inherits. */
interface Open {
  name: string;
  rtl: boolean;
  align?: string;
}

const EMPTY = /^(area|base|br|col|embed|hr|img|input|link|meta|source|track|wbr)$/;
const PARAGRAPH = /^(p|h[1-6])$/;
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

/** Rewrites every opening tag. `how` may change the attributes, and answers what is to follow the tag. */
function rewrite(
  html: string,
  rtl: boolean,
  how: (element: Open, attributes: Attributes, next: string) => string,
): string {
  const open: Open[] = [{ name: '', rtl }];
  return html.replace(TAG, (tag, closing: string, written: string, text: string, at: number) => {
    const name = written.toLowerCase();
    if (closing) {
      const place = open.map((one) => one.name).lastIndexOf(name);
      if (place > 0) open.length = place;
      return tag;
    }
    const attributes = attributesOf(text);
    const element = opened(name, attributes, open.at(-1)!);
    if (!EMPTY.test(name)) open.push(element);
    const after = how(element, attributes, html.slice(at + tag.length, at + tag.length + 40));
    return tagOf(name, attributes) + after;
  });
}

function opened(name: string, attributes: Attributes, parent: Open): Open {
  const dir = styleOf(attributes, 'direction') ?? attributes.dir;
  const rtl = dir === 'rtl' || (dir !== 'ltr' && parent.rtl);
  const own = ALIGNED.test(name)
    ? sideOf(styleOf(attributes, 'text-align') ?? attributes.align, rtl)
    : undefined;
  return { name, rtl, align: own ?? (name === 'table' ? undefined : parent.align) };
}

/** To the program a paragraph's left margin is the one where its lines start. */
function mirrorMargins({ name, rtl }: Open, attributes: Attributes): string {
  if (rtl && PARAGRAPH.test(name))
    attributes.style = attributes.style?.replace(
      /margin-(left|right)/g,
      (_, side) => `margin-${side === 'left' ? 'right' : 'left'}`,
    );
  return '';
}

/** The program's whole page as the editor takes it. */
export function fromProgram(page: string): Omit<WordHtml, 'page'> {
  const [, head = '', body = '', content = ''] = /^(.*?)<body\b([^>]*)>(.*)<\/body>/is.exec(page) ?? [];
  const { dir, lang = '' } = attributesOf(body);
  const css = (/<style[^>]*>(.*?)<\/style>/is.exec(head)?.[1] ?? '')
    .replace(/@page[^{]*\{[^}]*\}/g, '')
    // It says "left to right" and "left" of Arabic documents too, and CSS would beat their `dir` and `align`.
    .replace(/\b(direction|text-align)\s*:[^;}]*;?/g, '');
  const html = content
    // The grey behind a field is the program's way to show it, and would be saved as a highlight.
    .replace(/<span style="background: #c0c0c0">(<sdfield.*?<\/sdfield>)<\/span>/gs, '$1')
    // An empty paragraph would be two lines high.
    .replace(/(<p\b[^>]*>)\s*<br\/>\s*(?:<br\/>\s*)?<\/p>/g, '$1&nbsp;</p>');
  return {
    html: rewrite(html, dir === 'rtl', mirrorMargins).trim(),
    // It leaves out the spaces that are none, where a browser has its own.
    css: `p { margin-top: 0 }\ntd p:last-child { margin-bottom: 0 }\n${css.trim()}`,
    dir: dir === 'rtl' ? 'rtl' : 'ltr',
    lang,
  };
}

/** Writes into a tag's attributes what the program reads only there. */
function spellOut(element: Open, attributes: Attributes, next: string): string {
  const { name, rtl, align } = element;
  if (ALIGNED.test(name) || name === 'table') attributes.dir = rtl ? 'rtl' : 'ltr';
  // `align` beats the style, and right-to-left text without it lands at the left.
  if (ALIGNED.test(name)) attributes.align = align ?? (name === 'th' ? 'center' : rtl ? 'right' : undefined);
  if (/^(table|col|td|th)$/.test(name)) attributes.width = widthOf(attributes);
  // Only pictures that the document holds itself.
  if (!/^data:[\w/+.-]*;base64,[\w+/=\s]+$/.test(attributes.src ?? '')) attributes.src = undefined;
  if (name === 'table') attributes.cellspacing = '0';
  // The editor indents by padding, which the program knows only inside a border.
  if (PARAGRAPH.test(name) && !/border/.test(attributes.style ?? ''))
    attributes.style = attributes.style?.replace(/\bpadding-(left|right)/g, 'margin-$1');
  mirrorMargins(element, attributes);
  // A list's item takes its direction and alignment only from a paragraph inside it.
  if (name !== 'li' || /^\s*<(p|h[1-6])\b/i.test(next)) return '';
  return tagOf('p', { dir: attributes.dir, align: attributes.align, style: 'margin-bottom:0' });
}

/** Where a document names no font it has the editor's. The program's headings do not inherit it by themselves. */
function fontRules(css: string): string {
  const named = [...css.matchAll(/\bbody\s*\{[^}]*font-family\s*:\s*([^;}]+)/g)].at(-1)?.[1];
  return `body{font-size:11pt}\nbody,h1,h2,h3,h4,h5,h6{font-family:${named ?? 'Calibri'}}`;
}

/** The editor's HTML as a whole page for the program. */
export function forProgram({ html, css, dir, lang, page }: WordHtml): string {
  const inches = (twips: number) => `${(twips / 1440).toFixed(3)}in`;
  const margins = (['top', 'right', 'bottom', 'left'] as const).map(
    (side) => `margin-${side}:${inches(page[side])}`,
  );
  // Widths in per cent are reckoned from this page.
  const paper = `@page{size:${inches(page.w)} ${inches(page.h)};${margins.join(';')}}`;
  const styles = [paper, fontRules(css), css].join('\n').replaceAll('<', '');
  const body = tagOf('body', { dir: dir === 'rtl' ? 'rtl' : 'ltr', lang });
  return `<!DOCTYPE html><html><head><meta http-equiv="content-type" content="text/html; charset=utf-8">
<style type="text/css">${styles}</style></head>${body}${rewrite(withoutControls(html), dir === 'rtl', spellOut)}</body></html>`;
}
