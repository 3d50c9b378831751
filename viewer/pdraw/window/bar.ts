// The bar above the drawing: queue, tabs, variant pill, dead front, chips, zoom and the details button.
import { drawn, html, nothing, render } from '../../kit/markup.ts';
import type { Translate } from '../base/texts.ts';
import { yes } from '../base/values.ts';
import { PD } from '../namespace.ts';
import { ed } from './editor-calls.ts';
import { queueHtml } from './queue.ts';
import type { ShellState } from './state.ts';
import { paintChips } from './status/details.ts';
import { pillHtml } from './status/heading.ts';

/** Key, label and tip. */
const TABS = [
  ['front', 'Front', 'Show the front view (the door)'],
  [
    'inside_cov',
    'Inside (covers)',
    'Show the inside behind the dead-front door, with the breaker covers on (only the toggles show)',
  ],
  ['inside', 'Inside', 'Show the inside view (the mounting layout)'],
  ['sld', 'Single line', 'Show the single line diagram'],
  ['sheets', 'Sheets', 'Show the A3 sheets as they print'],
  ['sizing', 'How it was sized', 'Show how the enclosure size was worked out'],
];

/**
 * Needs both a sizing module that is more than a stub and the user's right to see it. While `data`
 * is still empty the answer is no.
 */
function sizingOn({ data }: Pick<ShellState, 'data'>): boolean {
  return Boolean(PD.sizing && !PD.sizing.stub) && yes(data?.me?.can_sizing);
}

/** The tab itself where it can show, else the one that stands in for it. */
export function shownTab(S: Pick<ShellState, 'data' | 'auto'>, tab: string): string {
  if (tab === 'sizing' && !sizingOn(S)) return 'front';
  // Covers exist only with a dead front, so without one `inside_cov` gives way to `inside`.
  return tab === 'inside_cov' && !S.auto.dead_front ? 'inside' : tab;
}

/**
 * True when the specs and the drawing agree, in either direction: a spec other than YES with no
 * dead front also counts. An empty spec never does.
 */
function followsSpecs({ model, auto }: Pick<ShellState, 'model' | 'auto'>): boolean {
  return Boolean(model?.spec_df) && (model.spec_df === 'YES') === Boolean(auto?.dead_front);
}

/** The mark after the Dead front tick, as text for callers outside. */
export function dfSrcHtml(S: Pick<ShellState, 'model' | 'auto'>, T: Translate): string {
  return followsSpecs(S) ? String(drawn` <span class="sub">(${T('from specs')})</span>`) : '';
}

/**
 * `checked` is set as a property because, once the user has clicked the box, the attribute no
 * longer controls what it shows.
 */
function deadFrontTick(S: ShellState) {
  const { T, auto } = S;
  if (auto.profile !== 'F4') return nothing;
  return html`<label class="tick" title=${T('Inner compartments get covers, not outer doors — mostly Form 4')}>
    <input type="checkbox" data-pdv="deadfront" .checked=${Boolean(auto.dead_front)}>
    <span>${T('Dead front')}<span .innerHTML=${dfSrcHtml(S, T)}></span></span>
  </label>`;
}

function zoomButtons(T: Translate) {
  return html`<button class="key bare icon-only" data-pd="zout" title=${T('Zoom out')}>−</button>
    <button class="key bare" data-pd="fit" title=${T('Fit the whole drawing in the window')}>${T('Fit')}</button>
    <button class="key bare icon-only" data-pd="zin" title=${T('Zoom in')}>+</button>`;
}

/**
 * Can be called again after any change of state, and does nothing until the bar's element exists.
 */
export function paintBar(S: ShellState): void {
  const { T, els } = S;
  if (!els.bar) return;
  // A tab is offered only if it stands for itself in `shownTab`. `S.tab` should have been through
  // `shownTab` as well: with `inside_cov` and no dead front, no button would be marked as
  // selected.
  const tabs = TABS.filter(([key]) => shownTab(S, key) === key).map(
    ([key, label, what]) =>
      html`<button role="tab" data-pdtab=${key} aria-selected=${key === S.tab} title=${T(what)}>${T(label)}</button>`,
  );
  render(
    html`${queueHtml(S)}
      <div class="tabs runs" role="tablist">${tabs}</div>
      <i class="pdr-break"></i>
      ${pillHtml(S)}${deadFrontTick(S)}
      <div class="pdr-chips runs"></div>
      ${ed(S) ? nothing : zoomButtons(T)}
      <button class="key bare" data-pd="info" aria-label=${T('Details')} title=${T('Show or hide the details strip (key I)')}></button>`,
    els.bar,
  );
  els.bar.classList.toggle('with-tick', S.auto.profile === 'F4');
  // These elements come from the markup just rendered, so they are looked up after `render` and
  // before `paintChips`, which fills the chips' empty container.
  els.chips = els.bar.querySelector<HTMLElement>('.pdr-chips')!;
  els.infobtn = els.bar.querySelector<HTMLElement>('[data-pd="info"]')!;
  paintChips(S);
}
