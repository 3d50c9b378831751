// What of a cell counts when the grid is compared with the file: two cells differ in a part when their signatures do.
import type { GridCell, TextRun } from '../../../../codoc/grid.ts';
import { type CellBorders, SIDES } from '../../model/borders.ts';
import { formatOf, runsOf } from '../../model/cells.ts';
import { oedFontName, oedNormHex } from '../../model/style.ts';

export const CELL_PARTS = ['f', 'val', 'font', 'fill', 'align', 'fmt', 'note'] as const;
export type CellPart = (typeof CELL_PARTS)[number];
export type Signature = Record<CellPart, string>;

export const isSet = (field: unknown): boolean => Number(field) === 1;

const fontParts = ({ ff, fs, bl, it, cl, un }: Omit<TextRun, 'v'>) => [
  oedFontName(ff).toLowerCase(),
  Number(fs) || 0,
  ...[bl, it, cl, un].map((field) => Number(isSet(field))),
];

/** Programs round a formula's fractions differently. Any other number counts whole: a bar code has 13 digits. */
const digitsThatCount = (value: number, { f }: GridCell) => (f && !Number.isInteger(value) ? 12 : 15);

function valueSignature(cell: GridCell): string {
  const [runs, { v }] = [runsOf(cell), cell];
  if (runs)
    return `R:${JSON.stringify(runs.map((run) => [run.v ?? '', ...fontParts(run), oedNormHex(run.fc)]))}`;
  if (typeof v === 'number')
    return `N:${Math.abs(v) < 1e-300 ? 0 : Number(v.toPrecision(digitsThatCount(v, cell)))}`;
  if (typeof v === 'boolean') return `B:${v}`;
  return (v ?? '') === '' ? '' : `S:${v}`;
}

export function oedSig(cell: GridCell = {}): Signature {
  const [val, format] = [valueSignature(cell), formatOf(cell)];
  const [ht, vt, tb, tr] = [cell.ht, cell.vt, cell.tb, cell.tr].map((code) => String(code ?? ''));
  return {
    f: cell.f?.replace(/^=/, '') ?? '',
    val,
    font: [...fontParts(cell), oedNormHex(cell.fc).replace('#000000', '')].join('|'),
    fill: oedNormHex(cell.bg),
    align: [ht, vt, tb === '2' ? 'w' : '', tr === '0' ? '' : tr].join('|'),
    fmt: format === '@' && !/^[NB]:/.test(val) ? 'General' : format,
    note: cell.ps?.value ?? '',
  };
}

export const oedBorderSig = (sides: CellBorders | undefined): string =>
  sides
    ? SIDES.map((side) => (sides[side] ? `${sides[side].style}:${oedNormHex(sides[side].color)}` : '')).join(
        '|',
      )
    : '';

/** True of nearly all cells of a save, and far cheaper than their signatures. */
export const isPlainlySame = (a: GridCell | undefined, b: GridCell | undefined): boolean =>
  a === b ||
  (!!a &&
    !!b &&
    a.v === b.v &&
    a.f === b.f &&
    a.ct?.fa === b.ct?.fa &&
    runsOf(a) === runsOf(b) &&
    a.ff === b.ff &&
    a.fs === b.fs &&
    a.bl === b.bl &&
    a.it === b.it &&
    a.cl === b.cl &&
    a.un === b.un &&
    a.fc === b.fc &&
    a.bg === b.bg &&
    a.ht === b.ht &&
    a.vt === b.vt &&
    a.tb === b.tb &&
    a.tr === b.tr &&
    a.ps?.value === b.ps?.value);
