// The count, sum and average of the selection, beside the tabs. A phone shows one of them, and all after a tap.
import { html, nothing, render } from '../../../../kit/markup.ts';
import { t } from '../../../base/texts.ts';
import { formatted, isDateCode, shownText } from '../../model/display-text.ts';
import { type Statistics, statisticsOf } from '../../model/statistics.ts';
import { targetOf } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { element } from './backdrop.ts';
import { buttonBox, openMenu } from './menu.ts';

/** So long after the last change: a drag over a long list must not add it up at every step. */
const SETTLE_MS = 60;

/** In the format of the first number. A sum of dates is no date. */
function figuresOf({ count, numbers }: Statistics): [name: string, value: string][] {
  if (!numbers) return [['Count', String(count)]];
  const shown = (v: number) => shownText({ v, ct: { fa: numbers.format, t: 'n' } });
  const { sum, average, min, max, format } = numbers;
  const hasOwnDecimals = /\.0|%/.test(format) || isDateCode(format) || Number.isInteger(average);
  return [
    ['Count', String(count)],
    ['Sum', isDateCode(format) && !format.includes('[h') ? shownText({ v: sum }) : shown(sum)],
    ['Average', hasOwnDecimals ? shown(average) : formatted('0.00##', average)],
    ['Smallest', shown(min)],
    ['Largest', shown(max)],
  ];
}

export function createStatistics(grid: Grid): HTMLElement {
  const place = element('count');
  let timer: ReturnType<typeof setTimeout> | undefined;

  function view() {
    const statistics = statisticsOf(targetOf(grid));
    if (statistics.count === 0) return nothing;
    const figures = figuresOf(statistics);
    const isOne = statistics.count === 1;
    const lead = statistics.numbers ? 'Sum' : 'Count';
    const onTap = (event: Event) =>
      openMenu(grid, buttonBox(event), () => figures.map(([name, hint]) => ({ label: t(name), hint })));
    return html`<button class=${isOne ? 'of-one' : ''} title=${t('The selection in figures')} @click=${onTap}>${figures
      .slice(0, isOne ? 2 : 3)
      .map(
        ([name, value]) =>
          html`<span class=${name === lead ? 'lead' : ''} dir="auto">${t(name)}: <b dir="ltr">${value}</b></span>`,
      )}</button>`;
  }

  function paintSoon(): void {
    clearTimeout(timer);
    timer = setTimeout(() => render(grid.editable ? view() : nothing, place), SETTLE_MS);
  }

  for (const event of ['selected', 'changed', 'modeChanged'] as const) grid.events.on(event, paintSoon);
  grid.book.listenToView(paintSoon);
  paintSoon();
  return place;
}
