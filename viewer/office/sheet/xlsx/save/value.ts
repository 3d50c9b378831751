// Writes the value and the formula of a changed cell. Texts go into the cell itself: the shared strings stay untouched.
import type { GridCell, TextRun } from '../../../../codoc/grid.ts';
import { cellValue, runsOf } from '../../model/cells.ts';
import { LEAST_KEPT, piecesOf } from '../../model/rich-text.ts';
import type { XlsxFile } from '../file.ts';
import { type FileText, readText } from '../strings.ts';
import {
  appendElement,
  attr,
  child,
  createElement,
  type Element,
  encodeText,
  removeElement,
} from '../xml.ts';
import { oedFontOut } from './cell-style.ts';
import { setAttributes, words } from './schema.ts';

const ERRORS = new Set(words('#N/A #VALUE! #REF! #DIV/0! #NUM! #NAME? #NULL! #SPILL!'));
/** Errors only where the cell says so. Any other text in an error cell would spoil the file. */
const RARE_ERRORS = new Set(words('#CALC! #GETTING_DATA'));

export function appendText(parent: Element, text: string): void {
  appendElement(parent, 't', /^\s|\s$|\n/.test(text) ? { 'xml:space': 'preserve' } : {}, encodeText(text));
}

function textInFile(element: Element, { strings }: XlsxFile): FileText {
  const inline = child(element, 'is');
  if (inline) return readText(inline);
  return (attr(element, 't') === 's' && strings[Number(child(element, 'v')?.textContent)]) || '';
}

const wording = (texts: (string | undefined)[]) => JSON.stringify(texts);
const richStrings = new WeakMap<XlsxFile, Map<string, FileText>>();

/** The file's rich text with these runs, wherever it stood before it was sorted or copied. */
function sharedLike(runs: TextRun[], file: XlsxFile): FileText | undefined {
  if (!richStrings.has(file)) {
    const rich = file.strings.filter((one) => typeof one !== 'string');
    richStrings.set(file, new Map(rich.map((one) => [wording(one.map(({ text }) => text)), one])));
  }
  return richStrings.get(file)!.get(wording(runs.map(({ v }) => v)));
}

type FileRuns = Exclude<FileText, string>;

/** The file's runs behind those of a text that was edited since: each is that of its middle letter. */
function runsBehind(
  runs: TextRun[],
  old: FileRuns,
): { behind: (FileRuns[number] | undefined)[]; kept: number } {
  const { pieces, kept } = piecesOf(
    old.map(({ text }) => text),
    runs.map(({ v = '' }) => v).join(''),
  );
  let at = 0;
  const behind = runs.map(({ v = '' }) => {
    const { length } = [...v];
    at += length;
    return old[pieces[at - Math.ceil(length / 2)]];
  });
  return { behind, kept };
}

/** Those of the cell's own text, or of one that was sorted or copied here before it was edited. */
function sourceOf(runs: TextRun[], own: FileText, file: XlsxFile): (FileRuns[number] | undefined)[] {
  if (typeof own !== 'string' && runs.every(({ v }, i) => own[i]?.text === v)) return own;
  const same = sharedLike(runs, file);
  if (typeof same === 'object') return same;
  let best: ReturnType<typeof runsBehind> = { behind: [], kept: 0 };
  for (const one of [own, ...richStrings.get(file)!.values()]) {
    if (typeof one === 'string') continue;
    const found = runsBehind(runs, one);
    if (found.kept > best.kept) best = found;
    if (one === own && found.kept >= LEAST_KEPT) break;
  }
  return best.kept >= LEAST_KEPT ? best.behind : [];
}

/** A run that came from the file keeps what the grid cannot show, such as the raised 2 of "mm2". */
function richText(element: Element, runs: TextRun[], file: XlsxFile): Element {
  const inline = createElement(element, 'is');
  const old = sourceOf(runs, textInFile(element, file), file);
  runs.forEach((run, i) => {
    const base = old[i]?.font;
    const font = oedFontOut(createElement(element, 'rPr'), run, base, file.theme, {});
    const piece = appendElement(inline, 'r');
    if (font.firstElementChild) piece.append(font);
    appendText(piece, run.v ?? '');
  });
  return inline;
}

/** The cell's `t` and its element with the value. `days` is what a number of its format gains in the grid. */
function contentOf(
  element: Element,
  cell: GridCell | undefined,
  file: XlsxFile,
  days: number,
): [type?: string, content?: Element] {
  const [value, runs, kind] = [cellValue(cell), runsOf(cell), cell?.ct?.t];
  const v = (text: unknown) => createElement(element, 'v', {}, String(text));
  if (value === undefined) return [];
  if (runs && !cell?.f) return ['inlineStr', richText(element, runs, file)];
  if (typeof value === 'boolean') return ['b', v(Number(value))];
  if (typeof value === 'number')
    return Number.isFinite(value) ? [undefined, v(value - days)] : ['e', v('#NUM!')];
  if (kind === 'e' ? ERRORS.has(value) || RARE_ERRORS.has(value) : cell?.f && ERRORS.has(value))
    return ['e', v(value)];
  if (cell?.f) return ['str', v(encodeText(value))];
  if ((kind === 'n' || kind === 'd') && value.trim() && Number.isFinite(Number(value)))
    return [undefined, v(Number(value) - days)];
  const inline = createElement(element, 'is');
  appendText(inline, value);
  return ['inlineStr', inline];
}

/** Writes the value, or a formula's result, into the cell's element. */
export function oedValueOut(
  element: Element,
  cell: GridCell | undefined,
  file: XlsxFile,
  days: number,
): void {
  const [t, content] = contentOf(element, cell, file, days);
  for (const name of ['v', 'is']) removeElement(child(element, name));
  // `vm` ties the old value to a picture or a record.
  setAttributes(element, { t, vm: undefined });
  if (content) element.insertBefore(content, child(element, 'extLst') ?? null);
}

/** An empty text takes the formula away. `array` is the range that it fills. */
export function setFormula(element: Element, text: string, array: string | undefined): void {
  removeElement(child(element, 'f'));
  // `cm` marks an array formula as one that spills.
  if (!text || !array) element.removeAttribute('cm');
  if (text)
    element.prepend(createElement(element, 'f', array ? { t: 'array', ref: array } : {}, encodeText(text)));
}
