// The border and the title block that every sheet has, and the logo's size.
import type { Primitive, Rect, Size } from '../base/primitive.ts';
import type { Rules, SheetRules } from '../base/rules.ts';
import { cut, type Numeric, num, r2, str } from '../base/values.ts';
import { penOf } from '../layout/pen.ts';
import { PD } from '../namespace.ts';

/** What the title block says. A field that is missing leaves its cell empty. */
export interface TitleInfo {
  project?: string;
  project_no?: string;
  client?: string;
  panel?: string;
  /** What the sheet shows. */
  title?: string;
  drawing_no?: string;
  rev?: Numeric;
  date?: string;
  drawn_by?: string;
  /** Counted from 1, and how many there are. */
  sheet?: number;
  sheets?: number;
  /** A PNG or JPEG as a data URL: an SVG that is drawn as a picture loads nothing. */
  logo?: string | null;
  /** The logo's width by its height. */
  logo_ar?: number;
}

/** The part of a sheet that is free for drawings; `tbx`, `tby` is the title block's top-left corner. */
export interface DrawingArea extends Rect {
  tbx: number;
  tby: number;
}

/** Of the logo that the page ships with. */
export const LOGO_AR = 336 / 321;

/** Stands in for the logo's picture. */
export const LOGO_TEXT = { v: 'VARO', size: 7, style: { b: 1, c: '#c5221f' } } as const;

const LOGO_COLUMN = 44;

const pen = penOf('title');

/** The largest box of the logo's proportions within `maxW` × `maxH`. */
export function logoBox(info: TitleInfo | null | undefined, maxW: number, maxH: number): Size {
  const ratio = [num(info?.logo_ar), num(PD.logoAr)].find((known) => known > 0) ?? LOGO_AR;
  const tooWide = maxH * ratio > maxW;
  return tooWide ? { w: r2(maxW), h: r2(maxW / ratio) } : { w: r2(maxH * ratio), h: r2(maxH) };
}

export function drawingArea({ w, h, margin, title_w, title_h }: SheetRules): DrawingArea {
  return {
    x: margin + 4,
    y: margin + 4,
    w: w - 2 * margin - 8,
    h: h - 2 * margin - 8 - title_h - 2,
    tbx: w - margin - title_w,
    tby: h - margin - title_h,
  };
}

/** The first primitive is the sheet's border, the rest the title block. */
export function titleBlock(
  { sheet }: Rules,
  info?: TitleInfo | null,
): { prims: Primitive[]; area: DrawingArea } {
  const { margin } = sheet;
  const area = drawingArea(sheet);
  const frame = { x: area.tbx, y: area.tby, w: sheet.title_w, h: sheet.title_h };
  const prims = [
    pen.rect({ x: margin, y: margin, w: sheet.w - 2 * margin, h: sheet.h - 2 * margin }, { lw: 'thick' }),
    pen.rect(frame, { lw: 'thick', f: '#fff' }),
    ...logoCell(frame, info ?? {}, sheet.company),
    pen.line(frame.x + LOGO_COLUMN, frame.y, frame.x + LOGO_COLUMN, frame.y + frame.h),
    ...cells(frame, info ?? {}, sheet.standard),
  ];
  return { prims, area };
}

function logoCell({ x, y, h }: Rect, info: TitleInfo, company: string): Primitive[] {
  if (!info.logo) {
    const middle = x + LOGO_COLUMN / 2;
    return [
      pen.text(middle, y + 12, LOGO_TEXT.size, LOGO_TEXT.v, { ...LOGO_TEXT.style, anchor: 'middle' }),
      pen.text(middle, y + 19.5, 1.9, str(company), { anchor: 'middle', c: '#3c4043' }),
    ];
  }
  const height = 0.75 * h;
  const box = logoBox(info, LOGO_COLUMN - 4, height - 4);
  const corner = { x: r2(x + (LOGO_COLUMN - box.w) / 2), y: r2(y + (height - box.h) / 2) };
  return [{ t: 'image', ...corner, ...box, href: info.logo, g: 'title' }];
}

function cells(frame: Rect, info: TitleInfo, standard: string): Primitive[] {
  const left = frame.x + LOGO_COLUMN;
  const width = frame.w - LOGO_COLUMN;
  const h = frame.h / 4;
  const wide = (row: number) => ({ x: left, y: frame.y + row * h, w: 0.62 * width, h });
  const narrow = (row: number) => ({ x: left + 0.62 * width, y: frame.y + row * h, w: 0.38 * width, h });
  /** The last row is measured in sixths. */
  const last = (from: number, span: number) => ({
    ...wide(3),
    x: left + from * (width / 6),
    w: span * (width / 6),
  });
  const count = info.sheet || info.sheets ? `${str(info.sheet)} / ${str(info.sheets)}` : '';
  return [
    tbox(wide(0), 'PROJECT', cut(info.project, 52), 2.6, 1),
    tbox(narrow(0), 'PROJECT NO.', cut(info.project_no, 22), 2.6),
    tbox(wide(1), 'CLIENT', cut(info.client, 52), 2.6),
    tbox(narrow(1), 'PANEL', cut(info.panel, 24), 2.8, 1),
    tbox(wide(2), 'DRAWING', cut(info.title, 52), 2.8, 1),
    tbox(narrow(2), 'DRAWING NO.', str(info.drawing_no), 2.6),
    tbox(last(0, 1), 'REV', str(info.rev), 2.6),
    tbox(last(1, 1.2), 'DATE', str(info.date), 2.3),
    tbox(last(2.2, 1.4), 'DRAWN BY', cut(info.drawn_by, 16), 2.2),
    tbox(last(3.6, 1.4), 'STANDARD', str(standard), 2),
    tbox(last(5, 1), 'SHEET', count, 2.4),
    tbox({ x: frame.x, y: frame.y + 3 * h - 0.01, w: LOGO_COLUMN, h }, 'SCALE', 'FIT', 2.4),
  ].flat();
}

/** One cell: its frame, its label at the top and its value at the bottom. */
function tbox(box: Rect, label: string, value: string, size: number, bold: 0 | 1 = 0): Primitive[] {
  const cell = [pen.rect(box), pen.text(box.x + 1.2, box.y + 2.6, 1.8, label, { c: '#5f6368' })];
  return value ? [...cell, pen.text(box.x + 1.2, box.y + box.h - 1.6, size, value, { b: bold })] : cell;
}
