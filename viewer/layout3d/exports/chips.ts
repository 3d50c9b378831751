/*
 * Draws the bar of panel chips into the `panels` element and scrolls the pressed chip into sight.
 * The chips carry only data attributes and no click handlers. `paintPanels` reads the shared state
 * afresh on each call, so it has to run again after the chosen panel or the lists change.
 */
import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { el } from '../shell/elements.ts';
import { REDUCED } from '../shell/motion.ts';
import { icon } from '../shell/texts.ts';
import { type Panel, S } from '../state.ts';
import { chipPanels, curExport, exportsList } from './lookup.ts';
import { exportLabel, panelStateWord } from './words.ts';

function chip(panel: Panel) {
  const word = panelStateWord(panel);
  return html`<button data-panel=${panel.export_id} aria-pressed=${panel.export_id === S.panelId}
    ?disabled=${panel.state === 'nofiles'}><bdi>${panel.panel || `#${panel.export_id}`}</bdi>${
      word ? html` <span class=${panel.state === 'failed' ? 'failed' : nothing}>· ${word}</span>` : nothing
    }</button>`;
}

/** The bar to choose a panel from, and for staff the export. Hidden when there is nothing to choose. */
export function paintPanels(): void {
  const bar = el('panels');
  const chosen = curExport();
  const panels = chipPanels(chosen);
  const several = S.staffUi && exportsList().length > 1;
  // A single panel is no choice, but the bar stays for staff who can switch exports. Without
  // panels it hides even then.
  bar.hidden = panels.length === 0 || (panels.length === 1 && !several);
  if (bar.hidden) {
    render(nothing, bar);
    return;
  }
  render(
    html`${
      several
        ? html`<button class="aside" data-act="history">${icon('clock')}<bdi>${exportLabel(chosen)}</bdi>${icon('down')}</button>`
        : nothing
    }${repeat(panels, (panel) => panel.export_id, chip)}`,
    bar,
  );
  // Must follow `render`, because it measures the chip that is pressed now.
  bringIntoSight(bar, bar.querySelector('[aria-pressed="true"]'));
}

/** Scrolls the bar as far as one of its edges cuts the chip off. */
function bringIntoSight(bar: HTMLElement, chip: Element | null): void {
  if (!chip) return;
  const { left, right } = bar.getBoundingClientRect();
  const { left: start, right: end } = chip.getBoundingClientRect();
  // With a bar from 0 to 300, a chip from 280 to 360 gives 60, one starting at -20 gives -20, and
  // one fully inside gives 0.
  const by = start < left ? start - left : Math.max(0, end - right);
  if (by) bar.scrollBy({ left: by, behavior: REDUCED ? 'auto' : 'smooth' });
}
