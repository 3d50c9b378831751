// The filter sheet. It works on a copy of the filter: nothing changes until Apply.
import './sheets.css';
import { html, nothing } from '../../kit/markup.ts';
import { haptic } from '../base/app.ts';
import { sheet } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { swatch } from '../list/badges.ts';
import { type Choice, type Criterion, choices, clName, noFilter, passes, secName } from '../list/filter.ts';
import { fltApply } from '../list/stepping.ts';
import { F } from '../state.ts';

/**
 * Each entry holds the filter's key, the heading and a function that turns a raw value into what
 * the chip shows. The order here is the order on the sheet. An empty colour value is shown as a
 * dash.
 */
const GROUPS: [Criterion, title: string, name: (value: string) => unknown][] = [
  ['k', 'Type', clName],
  ['c', 'Colour', (code) => (code ? swatch(code) : '—')],
  ['s', 'Cross-section', (section) => html`<bdi dir="ltr">${secName(section)}</bdi>`],
];

/**
 * The copy is shallow, so the draft shares its arrays with F.flt at first. That holds only because
 * toggle puts new arrays in place and never changes one; a push or splice here would alter the
 * filter in force before Apply.
 */
export function askFilter(): void {
  let draft = { ...F.flt };

  function toggle(criterion: Criterion, value: string) {
    // Taking the value out first serves both ways: with [a, b] chosen, toggling a leaves [b], and
    // toggling c gives [a, b, c].
    const others = draft[criterion].filter((chosen) => chosen !== value);
    draft[criterion] = draft[criterion].includes(value) ? others : [...others, value];
    haptic();
    sheet.paint();
  }

  function clear() {
    draft = noFilter();
    sheet.paint();
  }

  // The one handler that hands the draft on; toggle and clear only replace it and repaint the
  // sheet.
  function apply() {
    sheet.close();
    fltApply(draft);
  }

  function group([criterion, title, name]: (typeof GROUPS)[number]) {
    // The choices are worked out against the draft, not the filter in force, so the chips and
    // their counts can follow each tap.
    const chips = choices(F.rows, draft, criterion).map(([value, count]: Choice) => {
      const chosen = draft[criterion].includes(value);
      const tip = chosen
        ? 'Leave this type out of the filter'
        : 'Show the connections of this type (tick several to combine)';
      return html`<button class="key" data-of=${criterion} data-value=${value} aria-pressed=${chosen}
        title=${criterion === 'k' ? t(tip) : nothing} @click=${() => toggle(criterion, value)}>
        <span class="cut">${name(value)}</span> <span class="n">(${count})</span>
      </button>`;
    });
    // A criterion with no choices loses its heading as well.
    return chips.length > 0
      ? html`<section class="choices"><h3>${t(title)}</h3><div class="wrap">${chips}</div></section>`
      : nothing;
  }

  sheet.open({
    kind: 'flt',
    // Reads the draft and F.rows anew at each call, so the count at the foot tells what Apply
    // would give. It runs over the whole panel, not the rows now filtered.
    view: () => ({
      title: t('Filter'),
      body: html`<p class="sub small">
          ${t('Tap to choose; several can be chosen. Prev / Next, Done and the jump list follow the filter.')}
        </p>
        ${GROUPS.map(group)}
        <b role="status">${t('Filtered: %v of %n wires', {
          v: F.rows.filter((row) => passes(draft, row)).length,
          n: F.rows.length,
        })}</b>`,
      foot: html`<button class="key" data-pk="all" title=${t('Show every wire again')} @click=${clear}>${t('All wires')}</button>
        <button class="key main grow" data-pk="ok" @click=${apply}>${t('Apply')}</button>`,
    }),
  });
}
