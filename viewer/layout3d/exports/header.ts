// The page's head: its title, and the chips to choose a panel from.
import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { el, REDUCED } from '../base/elements.ts';
import { icon, t } from '../base/texts.ts';
import { cfg, type Panel, S } from '../state.ts';
import { exportLabel, panelStateWord } from './labels.ts';
import { chipPanels, curExport, exportsList, panelById } from './lookup.ts';

const part = (id: string) => document.getElementById(id)!;

/** Gives the bar its icons, and the page and the stage their names in the user's language. */
export function initHeader(): void {
  document.title = t('3D layout');
  for (const [id, sign, label] of [
    ['btnClose', 'back', t('Close')],
    ['btnInfo', 'info', t('Where this 3D comes from')],
  ] as const) {
    render(icon(sign), part(id));
    part(id).ariaLabel = label;
  }
  S.canvas!.ariaLabel = t('3D view — drag to turn, two fingers to move, pinch to zoom');
}

function write(id: string, text: string): void {
  part(id).textContent = text;
  part(id).hidden = !text;
}

/** The project's title over the chosen panel's name; the info button once there is something to tell. */
export function paintHeader(): void {
  const panel = panelById(S.panelId)?.panel ?? '';
  write('title', cfg.title || t('3D layout'));
  write('sub', panel || (cfg.title ? t('3D layout') : ''));
  part('btnInfo').hidden = S.data === null;
}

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
  bringIntoSight(bar, bar.querySelector('[aria-pressed="true"]'));
}

/** Scrolls the bar as far as one of its edges cuts the chip off. */
function bringIntoSight(bar: HTMLElement, chip: Element | null): void {
  if (!chip) return;
  const { left, right } = bar.getBoundingClientRect();
  const { left: start, right: end } = chip.getBoundingClientRect();
  const by = start < left ? start - left : Math.max(0, end - right);
  if (by) bar.scrollBy({ left: by, behavior: REDUCED ? 'auto' : 'smooth' });
}
