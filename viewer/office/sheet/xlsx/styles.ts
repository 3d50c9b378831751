// A workbook's cell styles, and what the grid shows of each.
import type { GridCell, TextRun } from '../../../codoc/grid.ts';
import { type CellBorders, OED_BORDER } from '../model/borders.ts';
import { oedColorIn, type Theme } from './colours.ts';
import { builtInFormat } from './number-formats.ts';
import { attr, child, children, type Element, flagAttr, numberAttr } from './xml.ts';

export const OED_HZ_IN: Readonly<Record<string, string>> = {
  left: '1',
  center: '0',
  centerContinuous: '0',
  right: '2',
  justify: '1',
  distributed: '0',
  fill: '1',
};

export const OED_VT_IN: Readonly<Record<string, string>> = {
  top: '1',
  middle: '0',
  center: '0',
  bottom: '2',
  justify: '0',
  distributed: '0',
};

/** By the file's `textRotation`, which counts downward angles on from 90 and has 255 for stacked letters. */
export const OED_TR_IN: Readonly<Record<string, string>> = { 45: '1', 135: '2', 255: '3', 90: '4', 180: '5' };

/** The parts of one cell style. `xf` is its own element; `format` is absent for "General". */
export interface Style {
  xf?: Element;
  format?: string;
  font?: Element;
  fill?: Element;
  border?: Element;
  alignment?: Element;
}

/** The entries of one of the styles part's lists; some programs wrap an entry in a choice of forms. */
export const styleEntries = (root: Element | undefined, list: string): Element[] =>
  (child(root, list)?.children ?? []).map((entry) =>
    entry.localName === 'AlternateContent' ? (child(entry, 'Fallback')?.firstElementChild ?? entry) : entry,
  );

/** By the `s` of a cell or row and the `style` of a column. */
export function readStyles(root: Element | undefined): Style[] {
  const [fonts, fills, borders] = ['fonts', 'fills', 'borders'].map((list) => styleEntries(root, list));
  const codes = new Map(
    styleEntries(root, 'numFmts').map((entry) => [numberAttr(entry, 'numFmtId'), attr(entry, 'formatCode')]),
  );
  return styleEntries(root, 'cellXfs').map((xf) => {
    const id = (name: string) => numberAttr(xf, name) ?? 0;
    const format = codes.get(id('numFmtId')) || builtInFormat(id('numFmtId'));
    return {
      xf,
      format: format.toLowerCase() === 'general' ? undefined : format,
      font: fonts[id('fontId')],
      fill: fills[id('fillId')],
      border: borders[id('borderId')],
      alignment: child(xf, 'alignment'),
    };
  });
}

const SWITCHES = { bl: 'b', it: 'i', cl: 'strike' } as const;

/** A style's `font` or a run's `rPr`. */
export function fontIn(font: Element | undefined, theme: Theme): Omit<TextRun, 'v'> {
  const fields: TextRun = {};
  const name = attr(child(font, 'name') ?? child(font, 'rFont'), 'val');
  const size = numberAttr(child(font, 'sz'), 'val') ?? 0;
  const underline = child(font, 'u');
  const colour = oedColorIn(child(font, 'color'), theme);
  if (name) fields.ff = name;
  if (size > 0) fields.fs = Math.min(size, 409);
  for (const field of ['bl', 'it', 'cl'] as const) {
    const element = child(font, SWITCHES[field]);
    if (element && flagAttr(element, 'val', true)) fields[field] = 1;
  }
  if (underline && attr(underline, 'val') !== 'none') fields.un = 1;
  if (colour) fields.fc = colour;
  return fields;
}

/** The one colour that the grid shows of a fill; empty for none. */
export function fillIn(fill: Element | undefined, theme: Theme): string {
  const pattern = child(fill, 'patternFill');
  if (!pattern) return oedColorIn(child(children(child(fill, 'gradientFill'), 'stop')[0], 'color'), theme);
  if (['', 'none'].includes(attr(pattern, 'patternType'))) return '';
  return oedColorIn(child(pattern, 'fgColor') ?? child(pattern, 'bgColor'), theme);
}

const lookUp = (table: Readonly<Record<string, string>>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : '';

/** The fields that a style gives a cell: font, fill and alignment. */
export function lookIn({ font, fill, alignment }: Style, theme: Theme): GridCell {
  const look: GridCell = fontIn(font, theme);
  if (look.fc === '#000000') delete look.fc;
  const others = {
    bg: fillIn(fill, theme),
    ht: lookUp(OED_HZ_IN, attr(alignment, 'horizontal')),
    vt: lookUp(OED_VT_IN, attr(alignment, 'vertical')),
    tb: flagAttr(alignment, 'wrapText') ? '2' : '',
    tr: lookUp(OED_TR_IN, attr(alignment, 'textRotation')),
  };
  return { ...look, ...Object.fromEntries(Object.entries(others).filter(([, value]) => value)) };
}

/** The elements of each side; the strict edition of the standard says start and end. */
export const SIDE_NAMES = { l: ['left', 'start'], r: ['right', 'end'], t: ['top'], b: ['bottom'] } as const;

export function oedBorderIn({ border }: Style, theme: Theme): CellBorders | undefined {
  let sides: CellBorders | undefined;
  for (const side of ['l', 'r', 't', 'b'] as const) {
    const line = SIDE_NAMES[side].map((name) => child(border, name)).find(Boolean);
    const style = (OED_BORDER as readonly string[]).indexOf(attr(line, 'style'));
    if (style > 0)
      (sides ??= {})[side] = { style, color: oedColorIn(child(line, 'color'), theme) || '#000000' };
  }
  return sides;
}

/** Whether the style has a part of its own: the first font, fill and border of a file are everybody's. */
const owns = ({ xf }: Style, part: string) => (numberAttr(xf, `${part}Id`) ?? 0) > 0;

export const isPlain = (style: Style): boolean =>
  !style.format &&
  !style.alignment?.hasAttributes() &&
  !['font', 'fill', 'border'].some((part) => owns(style, part));

/** The style of an empty spot where a formatted row meets a formatted column: each part from the row, if it has it. */
export function oedRcCell(row: Style, column: Style): Style {
  const pick = (part: 'font' | 'fill' | 'border') => (owns(row, part) ? row : column)[part];
  return {
    format: row.format ?? column.format,
    alignment: row.alignment ?? column.alignment,
    font: pick('font'),
    fill: pick('fill'),
    border: pick('border'),
  };
}
