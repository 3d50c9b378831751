// The font, fill, alignment and border of a changed cell. Each keeps of the file's what the grid cannot show.
import type { GridCell, TextRun } from '../../../../codoc/grid.ts';
import { type CellBorders, OED_BORDER, SIDES } from '../../model/borders.ts';
import { oedColorOut, oedFontName, oedNormHex } from '../../model/style.ts';
import { oedColorIn, type Theme } from '../colours.ts';
import { fillIn, fontIn, OED_HZ_IN, OED_TR_IN, OED_VT_IN, SIDE_NAMES } from '../styles.ts';
import { appendElement, attr, child, createElement, type Element, parseXml } from '../xml.ts';
import { ORDER, words } from './schema.ts';
import { isSet } from './signature.ts';

/** Copies an element with the prefix of its new parent: it may come from another part. */
function appendCopy(parent: Element, element: Element | undefined): void {
  // Lets callers pass the result of `child` straight on: a part that the base lacks adds nothing.
  if (!element) return;
  const copy = appendElement(parent, element.localName);
  // Namespace declarations and prefixed attributes stay behind, as their prefixes need not be
  // declared in the new part.
  for (const { fullName, value } of element.attributes)
    if (!/^xmlns|:/.test(fullName)) copy.setAttribute(fullName, value);
  for (const inner of element.children) appendCopy(copy, inner);
}

/**
 * Font parts for which the grid's cell has no field, so `oedFontOut` takes them from the base
 * whatever has changed.
 */
const ALWAYS_KEPT = words('vertAlign charset outline shadow condense extend');
const UNPREFIXED = parseXml('<font/>');
/**
 * Without `val` the element stands for "on": a bare `b` is bold and a bare `u` a single underline.
 */
const valued = (name: string, val?: string | number) => createElement(UNPREFIXED, name, { val });

function colourOut(fc: string | undefined, base: Element | undefined, theme: Theme): Element | undefined {
  const rgb = oedColorOut(fc);
  // No colour counts as black on both sides. When the file's element already shows the wanted
  // colour it is kept, so a theme colour stays a theme colour instead of turning into a fixed one.
  if (base && (oedColorIn(base, theme) || '#000000') === (oedNormHex(fc) || '#000000')) return base;
  return rgb ? createElement(UNPREFIXED, 'color', { rgb }) : undefined;
}

/** Fills a style's `font` or a run's `rPr`. `unnamed` gives the name and size of a cell that has none of its own. */
export function oedFontOut(
  font: Element,
  cell: Omit<TextRun, 'v'>,
  base: Element | undefined,
  theme: Theme,
  unnamed: Pick<TextRun, 'ff' | 'fs'>,
): Element {
  const ownName = oedFontName(cell.ff);
  const [name, size] = [ownName || unnamed.ff, Number(cell.fs) || unnamed.fs];
  // `family` and `scheme` describe the named font, so they survive only while the name does.
  // `scheme` also goes when the cell names its font itself, because it would tie the text to the
  // theme's font.
  const isSameName = name === fontIn(base, theme).ff;
  // The grid knows only underlined or not, so a double underline of the file stays double. A base
  // with `none` is not underlined and gets a plain `u`.
  const underline = child(base, 'u');
  const parts: Record<string, Element | undefined | false> = {
    b: isSet(cell.bl) && valued('b'),
    i: isSet(cell.it) && valued('i'),
    strike: isSet(cell.cl) && valued('strike'),
    u: isSet(cell.un) && (underline && attr(underline, 'val') !== 'none' ? underline : valued('u')),
    sz: !!size && valued('sz', size),
    color: colourOut(cell.fc, child(base, 'color'), theme),
    name: !!name && valued(font.localName === 'rPr' ? 'rFont' : 'name', name),
    family: isSameName && child(base, 'family'),
    scheme: isSameName && !ownName && child(base, 'scheme'),
  };
  // The order comes from `ORDER.font`, not from `parts`, since the schema fixes the sequence. The
  // key is `name` even for a run, whose element is called `rFont`.
  for (const part of ORDER.font)
    appendCopy(font, ALWAYS_KEPT.includes(part) ? child(base, part) : parts[part] || undefined);
  return font;
}

/** `like` is an element of the styles part. */
export function fillOut(
  like: Element,
  bg: string | undefined,
  base: Element | undefined,
  theme: Theme,
): Element {
  if (base && fillIn(base, theme) === oedNormHex(bg)) return base;
  const [rgb, old] = [oedColorOut(bg), child(base, 'patternFill')];
  // A hatched cell keeps its pattern under a new colour: `gray125` with a red background stays
  // `gray125`, with red as `fgColor` and the old `bgColor`. Without a background the pattern
  // becomes `none` and loses its colours.
  const isHatched = !['', 'none', 'solid'].includes(attr(old, 'patternType'));
  const fill = createElement(like, 'fill');
  const patternType = !rgb ? 'none' : isHatched ? attr(old, 'patternType') : 'solid';
  const pattern = appendElement(fill, 'patternFill', { patternType });
  // In a solid fill the visible colour is the foreground one, so the cell's background goes here.
  if (rgb) appendElement(pattern, 'fgColor', { rgb });
  if (rgb && isHatched) appendCopy(pattern, child(old, 'bgColor'));
  return fill;
}

/**
 * The position is the grid's code: 0 is center, 1 left and 2 right; below, 1 is top and 2 bottom.
 */
const HORIZONTAL = ['center', 'left', 'right'];
const VERTICAL = ['center', 'top', 'bottom'];

export function oedAlignOut(like: Element, cell: GridCell, base: Element | undefined): Element {
  const named = (name: string, code: unknown, read: Record<string, string>, names: string[]) => {
    // Compared with the empty string because 0 is a real code, that of center.
    if ((code ?? '') === '') return undefined;
    // The file's own word wins when it reads as the same code; a code beyond the list gives no
    // attribute.
    return read[attr(base, name)] === String(code) ? attr(base, name) : names[Number(code)];
  };
  const kept = (name: string) => attr(base, name) || undefined;
  // With no match, the file's rotation is kept only if `OED_TR_IN` does not list it. One that is
  // listed could be shown by the grid, so its absence means that it was removed.
  const angle = Object.keys(OED_TR_IN).find((one) => OED_TR_IN[one] === String(cell.tr));
  return createElement(like, 'alignment', {
    horizontal: named('horizontal', cell.ht, OED_HZ_IN, HORIZONTAL),
    vertical: named('vertical', cell.vt, OED_VT_IN, VERTICAL),
    textRotation: angle ?? (OED_TR_IN[attr(base, 'textRotation')] ? undefined : kept('textRotation')),
    wrapText: String(cell.tb) === '2' ? 1 : undefined,
    indent: kept('indent'),
    shrinkToFit: kept('shrinkToFit'),
    readingOrder: kept('readingOrder'),
  });
}

/** `strict` files call the left and right side start and end. */
export function borderOut(
  like: Element,
  sides: CellBorders | undefined,
  base: Element | undefined,
  theme: Theme,
  strict: boolean,
): Element {
  const border = createElement(like, 'border');
  for (const side of SIDES) {
    const line = sides?.[side];
    const old = SIDE_NAMES[side].map((name) => child(base, name)).find(Boolean);
    // A side that the file already has keeps the name it goes by there; `strict` decides only for
    // a new one.
    const name = old?.localName ?? SIDE_NAMES[side].at(strict ? -1 : 0)!;
    const style = line && (OED_BORDER[line.style] ?? 'thin');
    const shown = oedColorIn(child(old, 'color'), theme) || '#000000';
    // A side without a line still gets its empty element. An unchanged line is copied, which
    // preserves the way its colour was written.
    if (!line) appendElement(border, name);
    else if (attr(old, 'style') === style && shown === line.color) appendCopy(border, old);
    else
      appendElement(appendElement(border, name, { style }), 'color', {
        rgb: oedColorOut(line.color) || 'FF000000',
      });
  }
  const diagonal = child(base, 'diagonal');
  if (!attr(diagonal, 'style')) appendElement(border, 'diagonal');
  else {
    // The direction flags sit on the border element and not on the diagonal, so they have to be
    // carried over separately.
    appendCopy(border, diagonal);
    for (const name of ['diagonalUp', 'diagonalDown'])
      if (attr(base, name)) border.setAttribute(name, attr(base, name));
  }
  return border;
}
