// The tool bar above the cells. It shows the active cell's look, and slides sideways where it does not fit.
import { icon } from '../../../../kit/icons.ts';
import { html, nothing, render, type TemplateResult } from '../../../../kit/markup.ts';
import { t } from '../../../base/texts.ts';
import { type Clip, copy, paintFormat } from '../../model/commands/clipboard.ts';
import {
  changeDecimals,
  isOn,
  type Switch,
  setNumberFormat,
  toggleStyle,
} from '../../model/commands/formats.ts';
import { unmergeCells } from '../../model/commands/merging.ts';
import { mergesIn } from '../../model/merges.ts';
import { oedNormHex } from '../../model/style.ts';
import { attempt, perform, redo, targetOf, undo } from '../input/actions.ts';
import type { Grid, Popup } from '../state.ts';
import { addPopup, element, keepFocus } from './backdrop.ts';
import { createBorderMenu } from './border-menu.ts';
import { activeCell } from './cell-dialogs.ts';
import { freezeMenu, sortMenu, totalMenu } from './data-menus.ts';
import { nearestFilter } from './filter.ts';
import * as formats from './format-menus.ts';
import { type BarIcon, barIcon } from './icons.ts';
import { buttonBox, type Entries, type Entry, openMenu } from './menu.ts';
import { mergeAfterAsking } from './tool-actions.ts';

interface KeyState {
  pressed?: boolean;
  disabled?: boolean;
  /** Shown as a stripe under the icon. */
  colour?: string;
  /** It can do the same once more: quick taps all count. */
  repeats?: boolean;
}

type OnTap = (event: Event) => unknown;

const key = (
  label: string,
  picture: BarIcon,
  onTap: OnTap,
  { pressed, disabled, colour, repeats }: KeyState = {},
) =>
  html`<button aria-label=${label} title=${label} aria-pressed=${pressed ?? nothing} ?disabled=${disabled}
    ?data-repeats=${repeats} style=${colour ? `--stripe:${colour}` : nothing} @click=${onTap}>${barIcon(picture)}</button>`;

const chooser = (label: string, shown: string | number, onTap: OnTap, look = '') =>
  html`<button class="choose ${look}" aria-label=${label} title=${label} @click=${onTap}><span>${shown}</span>${icon('down', 16)}</button>`;

/** Takes the selection's look, and gives it to the cells that are picked next. */
function createPainter(grid: Grid, onChange: () => void) {
  let held: { clip: Clip; popup: Popup } | null = null;
  const letGo = () => {
    held = null;
    onChange();
  };
  grid.events.on('picked', () => {
    if (!held) return;
    const { clip, popup } = held;
    popup.close();
    perform(grid, (target) => paintFormat(target, clip));
  });
  return {
    isOn: () => held !== null,
    toggle() {
      if (held) return held.popup.close();
      attempt(() => (held = { clip: copy(targetOf(grid)), popup: addPopup(grid, false, letGo) }));
      onChange();
    },
  };
}

function groupsOf(
  grid: Grid,
  painter: ReturnType<typeof createPainter>,
  borders: Entries,
): TemplateResult[][] {
  const { book, events, selection, typing } = grid;
  const cell = activeCell(grid);
  const menu = (entries: (grid: Grid) => Entry[]) => (event: Event) =>
    openMenu(grid, buttonBox(event), () => entries(grid));
  const command = (run: Parameters<typeof perform>[1]) => () => perform(grid, run);
  const toggle = (label: string, picture: BarIcon, field: Switch) =>
    key(
      label,
      picture,
      command((target) => toggleStyle(target, field)),
      { pressed: isOn(cell, field) },
    );
  const decimals = (by: 1 | -1) => command((target) => changeDecimals(target, by));
  const percent = command((target) => setNumberFormat(target, '0%'));
  const isMerged = selection.ranges.some((range) => mergesIn(book.active, range).length > 0);
  const merge = isMerged ? command(unmergeCells) : () => attempt(() => mergeAfterAsking(grid, targetOf));
  return [
    [
      key(t('Undo'), 'undo-2', () => undo(grid), { disabled: !book.canUndo && !typing, repeats: true }),
      key(t('Redo'), 'redo-2', () => redo(grid), { disabled: !book.canRedo, repeats: true }),
      key(t('Paint format'), 'paintbrush', painter.toggle, { pressed: painter.isOn() }),
    ],
    [
      key(t('Percent'), 'percent', percent),
      key(t('Fewer decimals'), 'decimals-arrow-left', decimals(-1), { repeats: true }),
      key(t('More decimals'), 'decimals-arrow-right', decimals(1), { repeats: true }),
      chooser(t('Number format'), '123', menu(formats.numberMenu)),
    ],
    [
      chooser(t('Font'), formats.activeFont(grid), menu(formats.fontMenu), 'of-font'),
      chooser(t('Font size'), formats.activeSize(grid), menu(formats.sizeMenu), 'of-size'),
    ],
    [
      toggle(t('Bold'), 'bold', 'bl'),
      toggle(t('Italic'), 'italic', 'it'),
      toggle(t('Underline'), 'underline', 'un'),
      toggle(t('Strikethrough'), 'strikethrough', 'cl'),
      key(t('Text colour'), 'baseline', menu(formats.textColourMenu), { colour: oedNormHex(cell?.fc) }),
    ],
    [
      key(t('Fill colour'), 'paint-bucket', menu(formats.fillColourMenu), { colour: oedNormHex(cell?.bg) }),
      key(t('Borders'), 'grid-2x2', menu(borders)),
      key(t('Merge cells'), 'table-cells-merge', merge, { pressed: isMerged }),
    ],
    [
      key(t('Align'), formats.alignmentIcon(grid), menu(formats.alignmentMenu)),
      toggle(t('Wrap text'), 'text-wrap', 'tb'),
      key(t('Text rotation'), 'rotate-ccw', menu(formats.rotationMenu)),
    ],
    [
      key(t('Function'), 'sigma', menu(totalMenu)),
      key(t('Sort and filter'), 'funnel', menu(sortMenu), { pressed: !!nearestFilter(grid) }),
      key(t('Freeze'), 'snowflake', menu(freezeMenu), { pressed: !!book.active.frozen }),
      key(t('Link'), 'link', () => events.emit('dialogAsked', 'link')),
      key(t('Comment'), 'message-square', () => events.emit('dialogAsked', 'note')),
      key(t('Find and replace'), 'text-search', () => events.emit('dialogAsked', 'replace')),
    ],
  ];
}

export function connectToolBar(grid: Grid): void {
  const bar = element('ed-tools');
  const painter = createPainter(grid, paint);
  const borders = createBorderMenu(grid);

  function paint(): void {
    bar.hidden = !grid.editable;
    const groups = grid.editable ? groupsOf(grid, painter, borders) : [];
    render(
      groups.map((keys) => html`<span>${keys}</span>`),
      bar,
    );
  }

  for (const event of ['selected', 'changed', 'modeChanged', 'typed'] as const) grid.events.on(event, paint);
  grid.book.listenToView(paint);
  // A mouse has no other way to slide it.
  bar.addEventListener('wheel', ({ deltaY }) => bar.scrollBy(deltaY, 0), { passive: true });
  bar.setAttribute('role', 'toolbar');
  keepFocus(bar);
  grid.root.prepend(bar);
  paint();
}
