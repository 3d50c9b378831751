// The Sheet tools sheet: the common spreadsheet actions as big keys.
import type { GridTool } from '../../codoc/grid.ts';
import { html } from '../../kit/markup.ts';
import { haptic, log } from '../base/app.ts';
import { sign, tip } from '../base/buttons.ts';
import { toast } from '../base/page.ts';
import { busyWhy, WHY_WAIT } from '../base/reasons.ts';
import { closeSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { S } from '../state.ts';

type ToolKey = GridTool | 'grid';

/** A number format's value is its code, a bar and its kind; an alignment's is the code of `ht`. */
type Tool = [key: ToolKey, icon: string, label: string, value?: string];

const OED_X: Record<string, Tool[]> = {
  Edit: [
    ['undo', '↶', 'Undo'],
    ['redo', '↷', 'Redo'],
    ['find', '🔍', 'Find & replace'],
    ['clear', '⌫', 'Delete the cell contents'],
  ],
  View: [
    ['grid', '▦', 'Gridlines'],
    ['frow', '🔒', 'Freeze the first row'],
    ['fcol', '🔒', 'Freeze the first column'],
    ['funf', '🔓', 'Unfreeze'],
  ],
  Insert: [
    ['rabove', '⬆', 'Row above'],
    ['rbelow', '⬇', 'Row below'],
    ['cleft', '⬅', 'Column left'],
    ['cright', '➡', 'Column right'],
    ['sheet', '➕', 'New sheet'],
    ['link', '🔗', 'Link'],
    ['comment', '💬', 'Comment'],
  ],
  Format: [
    ['bold', 'B', 'Bold'],
    ['italic', 'I', 'Italic'],
    ['underline', 'U', 'Underline'],
    ['strike', 'S', 'Strikethrough'],
    ['num', '#', 'General', 'General|g'],
    ['num', '0.0', 'Number 0.00', '0.00|n'],
    ['num', '1,2', 'Thousands 1,234.00', '#,##0.00|n'],
    ['num', '%', 'Percent 0.00%', '0.00%|n'],
    ['num', '📅', 'Date 2026-12-31', 'yyyy-MM-dd|d'],
    ['num', 'T', 'Text', '@|s'],
    ['wrap', '↵', 'Wrap text'],
    ['merge', '⊞', 'Merge cells'],
    ['unmerge', '⊟', 'Unmerge cells'],
    ['align', '⇤', 'Align left', '1'],
    ['align', '↔', 'Align centre', '0'],
    ['align', '⇥', 'Align right', '2'],
  ],
  Data: [
    ['sorta', '↑', 'Sort A → Z'],
    ['sortd', '↓', 'Sort Z → A'],
    ['filter', '⏷', 'Filter'],
    ['nofilter', '✕', 'Clear filter'],
  ],
};

/** A tool without one has its label as its tip. */
const OED_X_TIPS: Partial<Record<ToolKey, string>> = {
  undo: 'Undo the last change',
  redo: 'Do the undone change again',
  find: 'Find text in the sheet and replace it',
  clear: 'Empty the selected cells (their format stays)',
  grid: 'Show or hide the gridlines',
  frow: 'Keep the first row in view while scrolling',
  fcol: 'Keep the first column in view while scrolling',
  funf: 'Scroll the whole sheet again',
  rabove: 'Insert a row above the selection',
  rbelow: 'Insert a row below the selection',
  cleft: 'Insert a column left of the selection',
  cright: 'Insert a column right of the selection',
  sheet: 'Add an empty sheet to the workbook',
  link: 'Put a link in the selected cell',
  comment: 'Add a comment to the selected cell',
  bold: 'Bold text in the selected cells',
  italic: 'Italic text in the selected cells',
  underline: 'Underlined text in the selected cells',
  strike: 'Struck-through text in the selected cells',
  wrap: 'Show long text on several lines in its cell',
  merge: 'Merge the selected cells into one',
  unmerge: 'Split merged cells again',
  sorta: 'Sort the selected rows from smallest to largest',
  sortd: 'Sort the selected rows from largest to smallest',
  filter: 'Filter buttons on the header of the selection',
  nofilter: 'Take the filter off',
};

/** The document becomes dirty by the grid's own report of a change: a tool that changes nothing leaves it clean. */
function xAct(key: ToolKey, value = ''): void {
  const { grid } = S;
  if (!grid || S.mode !== 'edit') return;
  try {
    if (key === 'grid') {
      S.lsNoGrid = !S.lsNoGrid;
      grid.view({ gridlines: !S.lsNoGrid });
    } else grid.tool(key, value);
    haptic();
  } catch (failure) {
    log(`the tool ${key} failed: ${failure}`);
    toast(t('This could not be done on the selection.'), 'err');
  }
}

function toolsWhy(): string {
  if (S.mode !== 'edit') return 'Switch to Edit first.';
  return busyWhy() || (S.lsReady ? '' : WHY_WAIT);
}

function toolKey([key, icon, label, value]: Tool, why: string) {
  const onTap = () => {
    closeSheet(true);
    xAct(key, value);
  };
  return html`<button class="key" data-tool=${key} title=${tip(OED_X_TIPS[key] ?? label, why)} ?disabled=${why !== ''}
    @click=${onTap}>${sign(icon)}<span>${t(label)}</span></button>`;
}

export function sheetTools(): void {
  const why = toolsWhy();
  const groups = Object.entries(OED_X).map(
    ([name, tools]) =>
      html`<h3>${t(name)}</h3><div class="tool-keys">${tools.map((tool) => toolKey(tool, why))}</div>`,
  );
  openSheet(
    () => html`${sheetHead(t('Sheet tools'), '🧰')}
      <div class="sb2 form">
        <p class="note">${t('Select the cells on the sheet first, then choose what to do with them.')}</p>${groups}
      </div>`,
    'tools',
  );
}
