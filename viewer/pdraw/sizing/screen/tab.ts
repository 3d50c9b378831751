// The drawing window's tab "How it was sized". It asks once for each panel and variant, and keeps the answers.
import { html } from '../../../kit/markup.ts';
import { isArabic, mkT } from '../../base/texts.ts';
import { int, str } from '../../base/values.ts';
import { vkLabel } from '../../model/variants.ts';
import type { SizingContext, SizingState } from '../contract.ts';
import { askExplanation, type Explanation, type Screen, showExplanation } from './explanation.ts';
import { prefCheckbox } from './preference.ts';

/** What the tab keeps on the window's state. */
interface TabState extends SizingState {
  /** By "panel id|variant key". */
  _sizing?: Record<string, Explanation>;
  /** The latest mount. An answer goes to it: the mount that asked may have left the page since. */
  _sizingMount?: { key: string; screen: Screen };
}

function subjectOf({ state, data }: SizingContext) {
  const id = int(state.ids ? state.ids[state.idx ?? 0] : data?.panel?.orvel_id);
  const variant = str(state.variant);
  return { id, variant, key: `${id}|${variant}` };
}

function toolbar({ host, T }: Screen, variant: string, { trNames }: SizingState) {
  const tip = T('Ask Orvel again how this panel was sized');
  return html`<div class="pdz-pref">
    <button class="pdz-btn" data-pdz="again" title=${tip}>${T('Ask again')}</button>
    <span>${T('Variant')}: <bdi dir="ltr"><b>${vkLabel(variant, isArabic(host), trNames)}</b></bdi></span>
    ${prefCheckbox(T)}
  </div>`;
}

export function mount(el: HTMLElement, ctx: SizingContext): { reload(): void } {
  const state: TabState = ctx.state;
  const host = ctx.host ?? state.host;
  const { id, variant, key } = subjectOf(ctx);
  const answers = (state._sizing ??= {});
  const screen: Screen = {
    el,
    host,
    T: state.T ?? mkT(host),
    rules: state.rules,
    ctx,
    toolbar: () => toolbar(screen, variant, state),
    onAction(action) {
      if (action === 'again') reload();
    },
  };
  state._sizingMount = { key, screen };

  function keepAnswer(explanation: Explanation) {
    answers[key] = explanation;
    const latest = state._sizingMount;
    const isOpen = state.tab === 'sizing' && subjectOf(ctx).key === key;
    if (isOpen && latest?.key === key && latest.screen.el.isConnected)
      showExplanation(latest.screen, explanation);
  }
  function reload() {
    answers[key] = { busy: true };
    showExplanation(screen, answers[key]);
    void askExplanation(host, id, variant, { rules: state.rules }).then(keepAnswer);
  }

  if (answers[key]) showExplanation(screen, answers[key]);
  else reload();
  return { reload };
}
