// The jump list: a sheet that finds any item of the panel by a search and a chip.
import { html, nothing, repeat } from '../../kit/markup.ts';
import type { SheetView } from '../../kit/sheet.ts';
import { haptic } from '../../workshop/feedback.ts';
import { tip } from '../base/controls.ts';
import { CAT, catName, surfName, tagOf, whoTxt } from '../base/names.ts';
import { sheet } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { goK } from '../list/stepping.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { partLine } from './chips.ts';

const MOST_LISTED = 600;

interface Chip {
  value: string;
  label: string;
  shows(row: InstallRow): unknown;
}

function chips(): Chip[] {
  // Surfaces whose id is a whole number come first, ascending.
  const rank = (id: string) => (/^\d+$/.test(id) ? Number(id) : Number.MAX_SAFE_INTEGER);
  const surfaces = [...F.surfs.values()].sort((a, b) => rank(a.id) - rank(b.id));
  const places: Chip[] = [
    ...surfaces.map((surface) => ({
      value: `s:${surface.id}`,
      label: surfName(surface),
      shows: (row: InstallRow) => row.sf === surface.id,
    })),
    ...[...CAT.keys()].map((cat) => ({
      value: `c:${cat}`,
      label: catName(cat),
      shows: (row: InstallRow) => row.cat === cat,
    })),
  ];
  return [
    { value: '', label: t('All'), shows: () => true },
    { value: 'open', label: t('Open'), shows: (row) => !row.d },
    { value: 'done', label: t('Installed'), shows: (row) => row.d },
    { value: 'chg', label: t('Changed since installed'), shows: (row) => row.chg },
    { value: 'notes', label: t('Notes'), shows: (row) => row.notes },
    ...places.filter(({ shows }) => F.rows.some(shows)),
  ];
}

function search(): InstallRow[] {
  const wanted = F.sheetQ.trim().toUpperCase();
  if (!wanted) return F.rows;
  return F.rows.filter(({ tag, pn = [], desc, dt }) =>
    [tag, ...pn, desc, dt].join(' ').toUpperCase().includes(wanted),
  );
}

function rowButton(row: InstallRow, index: number) {
  return html`<button class="${row.d ? 'done' : ''} ${index === F.i ? 'now' : ''}" data-k=${row.k} title=${t('Go to this item')}>
    <small class="sub">${index + 1}</small>
    <span class="what">
      <b class="tag cut">${tagOf(row)}</b>
      <small class="part-line sub">${partLine(row.pn?.[0], row.desc)}</small>
      ${row.d && F.who ? html`<small class="cut who"><bdi>${whoTxt(row)}</bdi></small>` : nothing}
    </span>
    <span class="signs">${row.d ? '✓' : ''} <i>${row.chg ? '⚠' : ''} ${row.notes ? '✎' : ''}</i></span>
  </button>`;
}

function onSearch({ target }: Event) {
  F.sheetQ = (target as HTMLInputElement).value;
  sheet.paint();
}

function onClick({ target, currentTarget }: Event) {
  const { chip, k } = (target as Element).closest('button')?.dataset ?? {};
  if (chip === undefined && k === undefined) return;
  haptic();
  if (k !== undefined) return goK(k);
  F.sheetChip = chip!;
  sheet.paint();
  (currentTarget as Element).querySelector('.items')!.scrollTop = 0;
}

function view(): SheetView {
  const offered = chips();
  const chosen = offered.find(({ value }) => value === F.sheetChip) ?? offered[0];
  F.sheetChip = chosen.value;
  const found = search();
  const listed = found.filter(chosen.shows).slice(0, MOST_LISTED);
  const places = new Map(F.rows.map((row, index) => [row, index]));
  const chipButton = (chip: Chip) =>
    html`<button class="key slim ${chip === chosen ? 'on' : ''}" data-chip=${chip.value} aria-pressed=${chip === chosen}
      title=${t('Show only these')}>${chip.label} <span class="n">${found.filter(chip.shows).length}</span></button>`;
  return {
    title: t('Jump to another item of this panel'),
    closeTip: t('Close'),
    lead: html`<input class="search" type="search" enterkeyhint="search" dir="auto" .value=${F.sheetQ}
      placeholder=${t('Tag, part number, description…')} ${tip('Search the items of this panel')} @input=${onSearch}>`,
    body: html`<div class="jump" @click=${onClick}>
      <div class="runs">${offered.map(chipButton)}</div>
      <div class="items">
        ${repeat(
          listed,
          ({ k }) => k,
          (row) => rowButton(row, places.get(row)!),
        )}
        ${listed.length === 0 ? html`<p class="state">${t('No match.')}</p>` : nothing}
      </div>
    </div>`,
  };
}

export function pick(): void {
  sheet.open({
    kind: 'pick',
    view,
    onOpen(element) {
      const list = element.querySelector<HTMLElement>('.items')!;
      const now = list.querySelector<HTMLElement>('.now');
      if (now) list.scrollTop = now.offsetTop - (list.clientHeight - now.offsetHeight) / 2;
      // Not `scrollIntoView`: the sheet is still below the screen's edge, and its layer would scroll too.
      const chip = element.querySelector<HTMLElement>('.on')!;
      const strip = chip.parentElement!;
      strip.scrollLeft = chip.offsetLeft - (strip.clientWidth - chip.offsetWidth) / 2;
    },
  });
}

/** Repaints the list while it is open. */
export function pickPaint(): void {
  if (sheet.now?.kind === 'pick') sheet.paint();
}
