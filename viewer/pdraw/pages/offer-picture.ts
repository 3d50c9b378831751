// The one picture of a panel that offers show: door and inside side by side, over a band with its name and the logo.
import type { LayoutResult } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Primitive, Rect } from '../base/primitive.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { cut, num, r2 } from '../base/values.ts';
import { penOf } from '../layout/pen.ts';
import { fitView, type SheetPage } from './page.ts';
import { LOGO_TEXT, logoBox, type TitleInfo } from './title-block.ts';

const WIDTH = 400;
const MARGIN = 8;
const BAND_HEIGHT = 16;
const GREY = '#3c4043';

const pen = penOf('cap');

/** `layout` is the one as drawn, with the user's moves. The page has the proportions of the JPG. */
export function jpgPage(
  model: PanelModel,
  layout: LayoutResult,
  { sheet }: Rules,
  lib: SymbolLibrary,
  info?: TitleInfo | null,
): SheetPage {
  // The width is fixed and the height follows the picture's proportions: at 4 to 3 it is 300,
  // which puts the band at y 284.
  const height = (WIDTH * sheet.jpg_h) / sheet.jpg_w;
  const band = { x: MARGIN, y: height - BAND_HEIGHT, w: WIDTH - 2 * MARGIN, h: BAND_HEIGHT };
  // Any setting other than 'front' shows both views.
  const views = [
    { caption: 'FRONT', view: layout.views.front },
    { caption: 'INSIDE', view: layout.views.inside },
  ].slice(0, sheet.jpg_views === 'front' ? 1 : 2);
  // One margin before each view and one after the last: two views are 188 wide and start at 8 and
  // 204, a single one is 384 wide.
  const w = (WIDTH - MARGIN) / views.length - MARGIN;
  const left = (i: number) => MARGIN + i * (w + MARGIN);
  // The views end 4 above the band's line. They come first in the list, so captions and band are
  // drawn over them.
  const prims = [
    ...views.flatMap(({ view }, i) => fitView(view, lib, { x: left(i), y: 10, w, h: band.y - 14 }).prims),
    ...views.map(({ caption }, i) =>
      pen.text(left(i) + w / 2, 8, 4.2, caption, { anchor: 'middle', b: 1, c: GREY }),
    ),
    pen.line(band.x, band.y, band.x + band.w, band.y, { c: '#9aa0a6' }),
    pen.text(band.x, band.y + 7, 5, cut(info?.panel, 40), { b: 1 }),
    pen.text(band.x, band.y + 13, 3.6, factsLine(model, layout), { c: GREY }),
    logo(band, info),
  ];
  return { name: 'jpg', w: WIDTH, h: r2(height), lwScale: 0.55, prims };
}

/** Such as "MDB  ·  Form 2  ·  800 × 1800 × 400 mm  ·  630A 3P". */
function factsLine({ type, form, incomer }: PanelModel, { size }: LayoutResult): string {
  // Width and height are printed in any case, the depth only when it is known and not 0.
  const lengths = [size?.w, size?.h, ...(size?.d ? [size.d] : [])].map((length) => Math.round(num(length)));
  // Empty facts are dropped before joining, so no separator is left without a neighbour.
  return [type, form.replace('FORM', 'Form'), `${lengths.join(' × ')} mm`, incomer?.rating]
    .filter(Boolean)
    .join('  ·  ');
}

function logo(band: Rect, info?: TitleInfo | null): Primitive {
  const right = band.x + band.w;
  // Without a logo its text stands in; `anchor` comes after the spread style so that the text ends
  // at the band's right edge.
  if (!info?.logo)
    return pen.text(right, band.y + 11, LOGO_TEXT.size, LOGO_TEXT.v, { ...LOGO_TEXT.style, anchor: 'end' });
  // The box is at most 36 by 13 here, which leaves 1.5 above and below a logo of full height.
  const box = logoBox(info, 36, band.h - 3);
  return {
    t: 'image',
    x: r2(right - box.w),
    y: r2(band.y + (band.h - box.h) / 2),
    ...box,
    href: info.logo,
    ...pen.ink,
  };
}
