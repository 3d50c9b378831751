// Identical panels that are installed or wired together: which they are, their twin rows, and the sheet that asks.
import './identical-panels.css';
import { html, nothing } from '../kit/markup.ts';
import type { Sheet } from '../kit/sheet.ts';
import type { Texts } from '../kit/texts.ts';
import { haptic } from './feedback.ts';
import type { DoneRow, PanelEntry } from './record.ts';

/** The exact copies of a panel. */
export function suggested(copies: readonly (readonly string[])[], loc: string): string[] {
  return copies.find((group) => group.includes(loc))?.filter((other) => other !== loc) ?? [];
}

/** The stored choice, less the panel itself and those that the project no longer has. Null: never answered. */
export function storedGroup(stored: unknown, panels: readonly PanelEntry[], loc: string): string[] | null {
  if (!Array.isArray(stored)) return null;
  return [...new Set(stored)].filter((other) => other !== loc && panels.some((panel) => panel.loc === other));
}

/** A panel's rows by their signature; the first of several wins. */
export function twinsBySignature<Row extends DoneRow>(rows: readonly Row[]): Map<string, Row> {
  const twins = new Map<string, Row>();
  for (const row of rows) if (row.sg && !twins.has(row.sg)) twins.set(row.sg, row);
  return twins;
}

export interface TogetherQuestion {
  /** The screen's own words, in English: the title, the note with and without exact copies, and the buttons' tips. */
  texts: { title: string; copies: string; noCopies: string; aloneTip?: string; togetherTip?: string };
  panels: readonly PanelEntry[];
  copies: readonly (readonly string[])[];
  /** The current panel, and those that go with it now. */
  loc: string;
  group: readonly string[];
  /** Asked unbidden, when a panel with copies is first opened: the copies are ticked, and ✕ counts as an answer. */
  first: boolean;
  /** The screen's bottom bar. */
  bar: HTMLElement;
}

/** Asks which panels go together. Answers the group to keep and store, or null when the sheet was only dismissed. */
export function askTogether(
  sheet: Pick<Sheet, 'open' | 'close'>,
  t: Texts['t'],
  { texts, panels, copies, loc, group, first, bar }: TogetherQuestion,
): Promise<string[] | null> {
  const exact = suggested(copies, loc);
  const others = panels.filter((panel) => panel.loc !== loc);
  const ticked = new Set([...group, ...(first ? exact : [])]);
  let answer: string[] | null = null;

  function choose(chosen: string[]) {
    answer = chosen;
    haptic();
    sheet.close();
  }

  const toggle = (other: string) => () => ticked.delete(other) || ticked.add(other);
  const row = (panel: PanelEntry) => html`<li><label class="tick">
    <input type="checkbox" value=${panel.loc} .checked=${ticked.has(panel.loc)} @change=${toggle(panel.loc)}>
    <span class="what">
      <b class="cut"><bdi dir="ltr">${panel.name || panel.loc}</bdi></b>
      <small class="sub"><bdi dir="ltr">${panel.done} / ${panel.total}</bdi></small>
    </span>
    ${exact.includes(panel.loc) ? html`<span class="chip go">${t('identical copy')}</span>` : nothing}
  </label></li>`;
  const tip = (english?: string) => (english ? t(english) : nothing);

  return new Promise((resolve) =>
    sheet.open({
      kind: 'grp',
      bar: first ? bar : null,
      view: () => ({
        title: t(texts.title),
        closeTip: t('Close without changing'),
        body: html`<p class="sub">${t(exact.length > 0 ? texts.copies : texts.noCopies)}</p>
          <ul class="rows together">${others.map(row)}</ul>`,
        foot: html`<button class="key" data-pk="none" title=${tip(texts.aloneTip)} @click=${() => choose([])}>
            ${t('This panel only')}
          </button>
          <button class="key main grow" data-pk="ok" title=${tip(texts.togetherTip)}
            @click=${() => choose(others.map((panel) => panel.loc).filter((other) => ticked.has(other)))}>
            ✓ <span class="word">${t('Use these panels')}</span>
          </button>`,
      }),
      onCloseButton() {
        if (first) answer = [...group];
      },
      onClose: () => resolve(answer),
    }),
  );
}
