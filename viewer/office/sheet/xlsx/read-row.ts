// What one row of a worksheet says, without its styles and shared strings looked up.
import { columnOf, isEmptyRow, parseRow, type Row } from './rows.ts';
import { type FileText, readText } from './strings.ts';
import { attr, child, type Element, numberAttr, parseXml } from './xml.ts';

export interface FileFormula {
  text: string;
  /** '', "shared", "array" or "dataTable". */
  type: string;
  /** The number of a shared formula. */
  id: string;
  /** The cells that an array formula fills. */
  ref: string;
}

export interface FileCell {
  c: number;
  style: number;
  /** The `t` attribute. */
  type: string;
  /** The text of `v`, or an inline string. */
  value: FileText | undefined;
  formula: FileFormula | undefined;
}

const formulaOf = (f: Element): FileFormula => ({
  text: f.textContent,
  type: attr(f, 't'),
  id: attr(f, 'si'),
  ref: attr(f, 'ref'),
});

function cellOf(c: number, element: Element): FileCell {
  const [f, inline] = [child(element, 'f'), child(element, 'is')];
  return {
    c,
    style: numberAttr(element, 's') ?? 0,
    type: inline ? 'inlineStr' : attr(element, 't'),
    value: inline ? readText(inline) : child(element, 'v')?.textContent,
    formula: f && formulaOf(f),
  };
}

/** A cell as spreadsheet programs write nearly all. Matching it is several times faster than building its elements. */
const USUAL_CELL =
  /<c r="([A-Z]+)\d+"(?: s="(\d+)")?(?: t="(\w+)")?(?: ?\/>|>(?:<f>([^<&\r]*)<\/f>|(<f[^<>]*(?:\/>|>[^<]*<\/f>)))?(?:<v>([^<&\r]*)<\/v>|<is><t(?: xml:space="preserve")?>([^<&\r_]*)<\/t><\/is>)?<\/c>)/y;

/** Nothing when the row holds anything else than usual cells. */
function usualCells(text: string, start: number): FileCell[] | undefined {
  const cells: FileCell[] = [];
  let at = start;
  while (!text.startsWith('</row>', at)) {
    USUAL_CELL.lastIndex = at;
    const found = USUAL_CELL.exec(text);
    if (!found) return undefined;
    at = USUAL_CELL.lastIndex;
    const [, letters, style = 0, type = '', simple, other, value, inline] = found;
    const formula = simple
      ? { text: simple, type: '', id: '', ref: '' }
      : other
        ? formulaOf(parseXml(other))
        : undefined;
    cells.push({
      c: columnOf(letters, 0),
      style: Number(style),
      type: inline === undefined ? type : 'inlineStr',
      value: inline ?? value,
      formula,
    });
  }
  return cells;
}

let lastTag: { text: string; element: Element } | undefined;

/** Most rows open like the one before, and some programs write a million empty ones. */
function parseTag(tag: string): Element {
  const text = tag.replace(/ r="\d+"/, '');
  if (lastTag?.text !== text) lastTag = { text, element: parseXml(text.replace(/\/?>$/, '/>')) };
  return lastTag.element;
}

/** `element` has the row's settings, and is not to be changed. */
export function readRow(row: Row): { element: Element; cells: FileCell[] } {
  const start = row.text.indexOf('>') + 1;
  const usual = isEmptyRow(row) ? [] : usualCells(row.text, start);
  if (usual) return { element: parseTag(row.text.slice(0, start)), cells: usual };
  const { element, cells } = parseRow(row);
  return { element, cells: cells.map((cell) => cellOf(cell.c, cell.element)) };
}
