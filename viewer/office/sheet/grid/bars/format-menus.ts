// The tool bar's menus for the look of cells. Each marks what the active cell has.
import { OED } from '../../../base/components.ts';
import { t } from '../../../base/texts.ts';
import { formatOf } from '../../model/cells.ts';
import { type Style, setNumberFormat, setStyle } from '../../model/commands/formats.ts';
import { formatted } from '../../model/display-text.ts';
import { oedFontName } from '../../model/style.ts';
import { perform } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { activeCell, openFormatDialog } from './cell-dialogs.ts';
import { colourEntries } from './colours.ts';
import { type BarIcon, barIcon } from './icons.ts';
import { type Entry, LINE } from './menu.ts';

/** 31 December 2026, half past two in the afternoon. */
const SAMPLE_DATE = 46387 + 14.5 / 24;

/**
 * The code is both what `setNumberFormat` receives and what marks the current row, so no two may
 * be alike when case is ignored. The sample merely feeds the hint: 0.125 under '0.00%' reads
 * 12.50%.
 */
const NUMBER_FORMATS: [label: string, code: string, sample?: number][] = [
  ['General', 'General'],
  ['Whole number', '0', 1234],
  ['Number', '0.00', 1234.5],
  ['Whole thousands', '#,##0', 1234],
  ['Thousands', '#,##0.00', 1234.5],
  ['Percent', '0.00%', 0.125],
  ['Scientific', '0.00E+00', 1234.5],
  ['Date', 'yyyy-MM-dd', SAMPLE_DATE],
  ['Date, day first', 'dd/MM/yyyy', SAMPLE_DATE],
  ['Time', 'hh:mm', SAMPLE_DATE],
  ['Date and time', 'yyyy-MM-dd hh:mm', SAMPLE_DATE],
  ['Text', '@'],
];

const SIZES = [8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72];

/**
 * Order matters: `alignmentMenu` cuts this list at index 3, so the three horizontal rows must come
 * before the three vertical ones. Codes are strings, since a cell's value goes through `String`
 * before it is compared.
 */
const ALIGNMENTS: ['ht' | 'vt', code: string, label: string, BarIcon][] = [
  ['ht', '1', 'Left', 'text-align-start'],
  ['ht', '0', 'Centre', 'text-align-center'],
  ['ht', '2', 'Right', 'text-align-end'],
  ['vt', '1', 'Top', 'arrow-up-to-line'],
  ['vt', '0', 'Middle', 'fold-vertical'],
  ['vt', '2', 'Bottom', 'arrow-down-to-line'],
];

/** By the code of `tr`. */
const ROTATIONS = ['No rotation', 'Tilt up', 'Tilt down', 'Stack the letters', 'Turn up', 'Turn down'];

const style = (grid: Grid, fields: Style) => perform(grid, (target) => setStyle(target, fields));

export const activeFont = (grid: Grid): string => oedFontName(activeCell(grid)?.ff) || OED.fonts[0];

/**
 * A missing size becomes `NaN`, which is falsy like 0, so both give 11. Text is turned into a
 * number, so '12' counts as 12.
 */
export const activeSize = (grid: Grid): number => Number(activeCell(grid)?.fs) || 11;

/**
 * Without a value `String` gives 'undefined', which equals no code, so the icon for left stands
 * in.
 */
export const alignmentIcon = (grid: Grid): BarIcon =>
  ALIGNMENTS.find(([field, code]) => field === 'ht' && code === String(activeCell(grid)?.ht))?.[3] ??
  'text-align-start';

export function numberMenu(grid: Grid): Entry[] {
  // Case is ignored in the comparison: a cell with 'YYYY-MM-DD' still marks the row of
  // 'yyyy-MM-dd'.
  const now = formatOf(activeCell(grid)).toLowerCase();
  const items = NUMBER_FORMATS.map(([label, code, sample]) => ({
    label: t(label),
    hint: sample ? formatted(code, sample) : '',
    checked: code.toLowerCase() === now,
    run: () => perform(grid, (target) => setNumberFormat(target, code)),
  }));
  // Exactly one entry bears the mark: '0.000' matches no row, so the last entry gets it.
  const isOther = !items.some(({ checked }) => checked);
  return [...items, LINE, { label: t('Other format…'), checked: isOther, run: () => openFormatDialog(grid) }];
}

export const fontMenu = (grid: Grid): Entry[] =>
  OED.fonts.map((ff) => ({
    label: ff,
    font: `"${ff}", sans-serif`,
    checked: ff === activeFont(grid),
    run: () => style(grid, { ff }),
  }));

export function sizeMenu(grid: Grid): Entry[] {
  const keys = SIZES.map((fs) => ({
    label: String(fs),
    checked: fs === activeSize(grid),
    run: () => style(grid, { fs }),
  }));
  // Four rows of four use up the 16 sizes. A seventeenth would not appear unless another start
  // were added here.
  return [0, 4, 8, 12].map((from) => ({ look: 'row', keys: keys.slice(from, from + 4) }));
}

export const textColourMenu = (grid: Grid): Entry[] =>
  colourEntries(t('Automatic'), activeCell(grid)?.fc, (fc) => style(grid, { fc }));

export const fillColourMenu = (grid: Grid): Entry[] =>
  colourEntries(t('No fill'), activeCell(grid)?.bg, (bg) => style(grid, { bg }));

/** Choosing what the cell has already takes it away. */
export function alignmentMenu(grid: Grid): Entry[] {
  const keys = ALIGNMENTS.map(([field, code, label, picture]) => {
    const checked = String(activeCell(grid)?.[field]) === code;
    // `checked` is fixed when the entries are built. In a cell with `ht` '1', Left passes `{ ht:
    // undefined }` and Right passes `{ ht: '2' }`.
    const run = () => style(grid, { [field]: checked ? undefined : code });
    return { label: t(label), picture: barIcon(picture), checked, run };
  });
  return [0, 3].map((from) => ({ look: 'row', placed: true, keys: keys.slice(from, from + 3) }));
}

export const rotationMenu = (grid: Grid): Entry[] =>
  ROTATIONS.map((label, code) => ({
    label: t(label),
    checked: Number(activeCell(grid)?.tr ?? 0) === code,
    // The place in `ROTATIONS` is the code, so 'Turn up' stores '4'. The first entry stores
    // `undefined`, not '0', and a cell without `tr` marks it.
    run: () => style(grid, { tr: code ? String(code) : undefined }),
  }));
