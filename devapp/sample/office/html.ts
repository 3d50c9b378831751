// A Word document's blocks as the editor holds them: one top-level element each.
import { esc } from '../../../viewer/kit/markup.ts';
import type { Block, Paragraph, Run, Table, WordDocument } from './docx.ts';

const PAGE_BREAK = '<p style="page-break-before: always"></p>';

export const LOOKS = `body { font-family: Arial; font-size: 11pt }
p { margin-top: 0; margin-bottom: 0.08in; line-height: 115% }
h1 { color: #1f4e79; font-size: 14pt; margin: 0.2in 0 0.08in }
td p { margin: 0.03in 0; line-height: 100% }`;

/**
 * The string test must come first, since `in` throws on a string. A run that is neither bold, link
 * nor field is taken as a picture and written into the markup as base64.
 */
function run(one: Run): string {
  if (typeof one === 'string') return esc(one);
  if ('bold' in one) return `<strong>${esc(one.bold)}</strong>`;
  if ('link' in one) return `<a href="${esc(one.link)}">${esc(one.text)}</a>`;
  if ('field' in one) return `<sdfield type="PAGE" subtype="RANDOM" format="PAGE">1</sdfield>`;
  const { png, w, h, alt } = one;
  return `<img src="data:image/png;base64,${Buffer.from(png).toString('base64')}" alt="${esc(alt)}" width="${w}" height="${h}">`;
}

/** `rtl` is the document's direction. */
function paragraph({ runs, style, align, ltr }: Paragraph, rtl: boolean): string {
  const name = style === 'Heading1' ? 'h1' : 'p';
  // CSS gets a fixed side here, so `end` turns into `left` in a right-to-left document and `right`
  // otherwise; other values pass unchanged.
  const side = align === 'end' ? (rtl ? 'left' : 'right') : align;
  const looks = [
    side && `text-align: ${side};`,
    style === 'Title' && 'color: #1f4e79; font-size: 20pt; font-weight: bold;',
  ];
  const css = looks.filter(Boolean).join(' ');
  const attributes = `${css && ` style="${css}"`}${ltr && rtl ? ' dir="ltr"' : ''}`;
  // A paragraph without any text gets a non-breaking space, because an empty one would collapse to
  // no height.
  return `<${name}${attributes}>${runs.map(run).join('') || '&nbsp;'}</${name}>`;
}

function table({ widths, rows }: Table, rtl: boolean): string {
  const all = widths.reduce((sum, width) => sum + width, 0);
  const share = (width: number) => `${((100 * width) / all).toFixed(1)}%`;
  const row = (cells: Paragraph[], r: number) => {
    // A row may have fewer cells than there are columns; its first cell then spans the surplus.
    // With widths 600, 1200, 4470, 1000, 1800 and two cells, the span is 4: the first cell takes
    // 7270 of 9070 (80.2%) and the second takes `widths[4]` (19.8%).
    const span = widths.length - cells.length + 1;
    const written = cells.map((cell, c) => {
      const width = c ? widths[c + span - 1] : widths.slice(0, span).reduce((sum, one) => sum + one, 0);
      const fill = r === 0 ? ' background-color: #deeaf6;' : '';
      const wide = c === 0 && span > 1 ? ` colspan="${span}"` : '';
      return `<td style="width: ${share(width)};${fill}"${wide}>${paragraph(cell, rtl)}</td>`;
    });
    return `<tr>${written.join('')}</tr>`;
  };
  return `<table style="border-collapse: collapse; width: 100%;" border="1"><tbody>${rows.map(row).join('')}</tbody></table>`;
}

/**
 * The page break is a plain string, so it is ruled out before `in` is used.
 */
const isBullet = (one: Block) => one !== 'page break' && 'runs' in one && one.style === 'ListBullet';

export function htmlBlocks({ rtl, header, footer, body }: WordDocument): string[] {
  const blocks: string[] = [];
  let items = '';
  // Bullets gather in `items` until another block or the end of the body closes the list. Without
  // the call after the loop, a list that ends the document would be lost.
  const endList = () => {
    if (items) blocks.push(`<ul>${items}</ul>`);
    items = '';
  };
  for (const one of body) {
    if (isBullet(one)) items += `<li>${(one as Paragraph).runs.map(run).join('')}</li>`;
    else {
      endList();
      if (one === 'page break') blocks.push(PAGE_BREAK);
      else blocks.push('rows' in one ? table(one, rtl) : paragraph(one, rtl));
    }
  }
  endList();
  const zone = (title: string, content: Paragraph) =>
    `<div title="${title}">${paragraph(content, rtl)}</div>`;
  return [zone('header', header), ...blocks, zone('footer', footer)];
}
