// The dialogs for a cell's link and note, for a number format and for the size of lines.
import { isValidFormat } from 'numfmt';
import { html } from '../../../../kit/markup.ts';
import { ltr } from '../../../../kit/texts.ts';
import { t } from '../../../base/texts.ts';
import { cellName } from '../../formulas/addresses.ts';
import { westernDigits } from '../../formulas/typed-formula.ts';
import { formatOf } from '../../model/cells.ts';
import { setNumberFormat } from '../../model/commands/formats.ts';
import { sizeLines } from '../../model/commands/lines.ts';
import { setLink, setNote } from '../../model/commands/notes.ts';
import { Refusal, type Target } from '../../model/commands/target.ts';
import { shownText } from '../../model/display-text.ts';
import { cellOrFormat } from '../../model/line-formats.ts';
import { keyOf } from '../../model/ranges.ts';
import { targetOf } from '../input/actions.ts';
import { activeRange, type Grid } from '../state.ts';
import { openDialog, textField } from './dialog.ts';

/**
 * Opens the dialogs that edit the active cell or the selected lines, filled in with what is there
 * at that moment. Links and notes go to the active range alone, through `activeTarget`, while
 * formats and sizes go to all that `targetOf` gives. Each dialog hands `openDialog` a body and a
 * `submit`, which reads the fields by name and applies a command to the book. A `Refusal` thrown
 * on the way keeps the dialog open and shows its message.
 */
export const activeCell = ({ book, selection: { active } }: Grid) =>
  cellOrFormat(book.active, active.r, active.c);

export const activeLink = ({ book, selection: { active } }: Grid) =>
  book.active.hyperlink?.[keyOf(active.r, active.c)];

const activeName = ({ selection: { active } }: Grid) => cellName(active.r, active.c);

/**
 * The ranges of the usual target are replaced, so with several blocks selected the others get no
 * link or note.
 */
const activeTarget = (grid: Grid): Target => ({ ...targetOf(grid), ranges: [activeRange(grid)] });

export function openLinkDialog(grid: Grid): void {
  const link = activeLink(grid);
  const text = shownText(activeCell(grid));
  const set = (address: string, shown?: string) =>
    grid.book.apply(setLink(activeTarget(grid), address, shown), 'person');
  openDialog(grid, {
    title: t('Link in %c', { c: ltr(activeName(grid)) }),
    body: () => html`${textField(t('Web or e-mail address'), 'address', link?.linkAddress ?? '', { keyboard: 'url' })}
      ${textField(t('Text to show'), 'text', text, { first: false })}`,
    submit(field) {
      // An empty address is refused only where there is no link yet. On a cell that has one,
      // emptying the field passes an empty address, as "Remove" does.
      if (!link && !field('address').trim()) throw new Refusal('Enter a web address or an e-mail address.');
      // A field drops line breaks: a text that was left alone is not written back.
      set(field('address'), field('text') === text.replace(/[\r\n]/g, '') ? '' : field('text'));
    },
    other: !!link && { label: t('Remove'), run: () => set('') },
  });
}

export function openNoteDialog(grid: Grid): void {
  const note = activeCell(grid)?.ps?.value ?? '';
  const set = (text: string) => grid.book.apply(setNote(activeTarget(grid), text), 'person');
  openDialog(grid, {
    title: t('Comment on %c', { c: ltr(activeName(grid)) }),
    body: () =>
      html`<label class="field"><textarea name="note" rows="4" dir="auto" aria-label=${t('Comment')} data-first .value=${note}></textarea></label>`,
    // A textarea gives its line breaks back as `\n`. Without the same change to the old note, one
    // with `\r\n` would look edited and be written again.
    submit: (field) => field('note') !== note.replace(/\r\n?/g, '\n') && set(field('note')),
    other: !!note && { label: t('Remove'), run: () => set('') },
  });
}

export function openFormatDialog(grid: Grid): void {
  const now = formatOf(activeCell(grid));
  openDialog(grid, {
    title: t('Number format'),
    body: () => textField(t('Format code, such as 0.0 "kW"'), 'code', now),
    submit(field) {
      // Curly quotes become straight ones, since only those enclose text in a format code: 0.0
      // “kW” turns into 0.0 "kW".
      const code = field('code').trim().replace(/[“”]/g, '"');
      if (!code || code.length > 255 || !isValidFormat(code))
        throw new Refusal('This is not a number format.');
      grid.book.apply(setNumberFormat(targetOf(grid), code), 'person');
    },
  });
}

/** Also in Arabic digits. NaN for what is no size. */
function pixelsIn(typed: string): number {
  // A decimal comma is taken as a point: "12,5" gives 12.5. Only the first is replaced, so "1,2,3"
  // is no number. An empty field counts as 0 and gives NaN too.
  const text = westernDigits(typed).replace(',', '.');
  return Number(text) > 0 ? Number(text) : Number.NaN;
}

/**
 * `d` chooses rows or columns. The field shows the rounded size of the active line, but the new
 * size goes to the whole target. `null` stands for the reset, apart from the NaN of a text that is
 * no size.
 */
export function openSizeDialog(grid: Grid, d: 'r' | 'c'): void {
  const now = String(Math.round(grid.view.sizeOf(d, grid.selection.active[d])));
  const set = (pixels: number | null) => grid.book.apply(sizeLines(targetOf(grid), d, pixels), 'person');
  openDialog(grid, {
    title: d === 'r' ? t('Row height') : t('Column width'),
    body: () => textField(t('Pixels'), 'size', now, { keyboard: 'numeric' }),
    submit: (field) => set(pixelsIn(field('size'))),
    other: { label: t('Reset'), run: () => set(null) },
  });
}
