// The part card: painting, opening and closing it, and what it asks the app.
import { html, nothing, render } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import { call } from '../base/app.ts';
import { el } from '../base/elements.ts';
import { cardPart, kindEnglish, kindWord, partKey, remOf } from '../base/parts.ts';
import { errText, icon, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { markLabels } from '../stage/labels.ts';
import { S } from '../state.ts';
import { cardState, datasheetPlace, freshCard, guestEntries, infoSection } from './card-info.ts';
import { measuredSection } from './card-measures.ts';
import { bendAble, dsAble, infoAble, wiresAble } from './card-permissions.ts';
import { hasSearch, paintWires } from './card-wires.ts';

const fact = (name: string, value: unknown) => (value ? html`<dt>${name}</dt><dd>${value}</dd>` : nothing);

const copyable = (number: string) =>
  html`<button class="copy" data-pn=${number}><span class="ltr">${number}</span>${icon('copy')}</button> `;

function facts({ kind, type, desc, dt, tag, pns }: ModelPart) {
  const numbers = S.pns && pns.length > 0;
  return html`<dl class="facts">
    ${fact(t('Kind'), kindWord(kind))}
    ${fact(t('Type'), type && type !== kind && type !== desc && html`<bdi>${type}</bdi>`)}
    ${fact(t('Full tag'), dt !== tag && dt && html`<span class="ltr">${dt}</span>`)}
    ${fact(t(pns.length > 1 ? 'Part numbers' : 'Part number'), numbers && pns.map(copyable))}
  </dl>`;
}

const bendButton = () =>
  html`<button class="key" data-act="bend">${icon('ruler')}${t('How to bend')}</button>`;

const removeButton = () =>
  html`<button class="key bare stop-word" data-act="rmperm"
    title=${t('Remove this part from the 3D for everyone (the customer too). Restore brings it back.')}>${t(
      'Remove from this 3D permanently…',
    )}</button>`;

/** From here on somebody reads a long list and not the part's first facts, px. */
const READING = 60;

/** The card's buttons make room for a long list that is being read, and come back with its top. */
function onScroll({ target }: Event): void {
  const body = target as HTMLElement;
  const buttons = body.nextElementSibling as HTMLElement | null;
  if (!buttons) return;
  const { scrollTop, scrollHeight, clientHeight } = body;
  if (scrollTop < READING / 3) buttons.hidden = false;
  // What is left to read has to exceed the room gained, or the list would jump.
  else if (scrollTop > READING && scrollHeight - clientHeight - scrollTop > buttons.offsetHeight)
    buttons.hidden = true;
}

function cardOf(part: ModelPart) {
  const { tag, desc, kind, meshes } = part;
  const word = kindWord(kind);
  const drawn = meshes.length > 0;
  // Each of a customer's part numbers has a datasheet button of its own.
  const datasheet = dsAble(part, S) && (S.pns || guestEntries(part).length === 0);
  return html`<header>
      ${tag ? html`<b class="tag big">${tag}</b>` : html`<b class="name">${word}</b>`}
      <span class="what ${cardState.now.wholeDescription ? 'whole' : ''}" dir="auto" data-act="desc">${desc !== word && desc !== kindEnglish(kind) ? desc : nothing}</span>
      <button class="key bare icon-only" data-act="cardx" aria-label=${t('Close')}>${icon('x')}</button>
    </header>
    <div class="in" @scroll=${onScroll}>
      ${facts(part)}${infoSection(part)}${measuredSection(part)}
      ${wiresAble(part, S) ? paintWires(part) : nothing}
      ${datasheet ? datasheetPlace('') : nothing}${bendAble(part, S) ? bendButton() : nothing}
      ${drawn && remOf()?.can ? removeButton() : nothing}
    </div>
    ${
      drawn
        ? html`<footer>
          <button class="key main" data-act="focus">${icon('zoom')}<span class="word">${t('Zoom to part')}</span></button>
          <button class="key" data-act="hide">${icon('eyeoff')}<span class="word">${t('Hide this part')}</span></button>
        </footer>`
        : nothing
    }`;
}

/** Brings the open card up to date; what was typed and how far it was scrolled stays. */
export function paintCard(): void {
  const part = cardPart();
  if (part) render(cardOf(part), el('card'));
}

/** Shows a description that was cut after three lines whole, or cuts it again. */
export function toggleDescription(): void {
  cardState.now.wholeDescription = !cardState.now.wholeDescription;
  el('card').querySelector('header > .what')!.scrollTop = 0;
  paintCard();
}

/** Opens the card of a part. What the server knows of it follows. */
export function showCard(part: ModelPart): void {
  S.card = part.id;
  cardState.now = freshCard();
  paintCard();
  el('card').hidden = false;
  el('card').querySelector('.in')!.scrollTop = 0;
  const buttons = el('card').querySelector('footer');
  if (buttons) buttons.hidden = false;
  markLabels();
  if (infoAble(part, S)) void loadInfo(part);
  // Of other parts the wires are asked for only on request: most have none.
  if (wiresAble(part, S) && (part.kind === 'device' || S.wires[partKey(part)])) void loadWires(part);
}

async function loadInfo(part: ModelPart): Promise<void> {
  const key = partKey(part);
  if (S.pinfo[key] || !S.cur) return;
  const card = cardState.now;
  const answer = await call('l3d_part', { export_id: S.cur.exportId, node: part.id });
  if (answer.ok) S.pinfo[key] = answer;
  else card.infoError = errText(answer, 'The part information could not be read.');
  paintCard();
}

/** Closes the part card and ends the selection. False when no card was open. */
export function hideCard(): boolean {
  const open = S.card !== null;
  S.card = null;
  el('card').hidden = true;
  const { view } = S;
  if (!view || view.dead) return open;
  // What stood above the card slides back to the middle.
  if (open && !view.lost) view.setShift(0, true);
  if (view.sel !== null || view.selSet) view.select(null);
  markLabels();
  return open;
}

/** The card of a part that can no longer be seen closes. */
export function dropHiddenSelection(): void {
  const part = cardPart();
  if (part && !S.view?.isVisible(part)) hideCard();
}

/** One search text serves all cards; a list without a search field could not show it, so it ends there. */
function settleSearch(part: ModelPart): void {
  const rows = S.wires[partKey(part)]?.rows ?? [];
  if (S.card === part.id && rows.length && !hasSearch(rows)) S.wq = '';
}

/** Shows the part's wires, which are read once; with `again` anew. */
export async function loadWires(part: ModelPart, again = false): Promise<void> {
  const key = partKey(part);
  if (S.wiresBusy[key] || !S.cur) return;
  if (again || !S.wires[key]) {
    S.wiresBusy[key] = true;
    paintCard();
    const before = new Map(S.wireChanges);
    const answer = await call('wiring_device', { export_id: S.cur.exportId, node: part.id });
    S.wiresBusy[key] = false;
    S.wires[key] = answer.ok
      ? { rows: Array.isArray(answer.rows) ? answer.rows : [] }
      : { rows: [], failed: true, error: errText(answer, 'The wires could not be read.') };
    // The list may know nothing of a tap at a wire's other end that is on its way, or was answered meanwhile.
    for (const row of S.wires[key].rows) {
      const change = S.wireChanges.get(row.k);
      if (change?.busy || change !== before.get(row.k)) Object.assign(row, change);
    }
  }
  settleSearch(part);
  paintCard();
}

// What the card asks the app to open: datasheets and the bending card.

/** Has the app find and open a datasheet: of the part, or of one entry of a customer's answer. One at a time. */
export async function openDatasheet(part: ModelPart, entry = ''): Promise<void> {
  if (S.dsBusy || !S.cur) return;
  S.dsBusy = true;
  const { sheets } = cardState.now;
  sheets[entry] = 'looking';
  paintCard();
  const answer = await call('l3d_datasheet', {
    export_id: S.cur.exportId,
    node: part.id,
    ...(entry && { pi: entry }),
  });
  S.dsBusy = false;
  if (!answer.ok) sheets[entry] = { text: errText(answer, 'The datasheet could not be read.'), again: true };
  else if (answer.busy)
    sheets[entry] = { text: t('The datasheet archive is busy — try again in a moment.'), again: true };
  else if (answer.none) sheets[entry] = { text: t('No datasheet for this part.'), again: false };
  else delete sheets[entry];
  paintCard();
}

/** Has the app open its card that tells how to cut and bend the bar. One at a time. */
export async function openBend(part: ModelPart): Promise<void> {
  if (S.bendBusy || !S.cur) return;
  S.bendBusy = true;
  toast(t('Opening the bending card…'));
  const answer = await call('busbar_bend', { export_id: S.cur.exportId, node: part.id });
  S.bendBusy = false;
  if (!answer.ok) toast(errText(answer, 'The bending card could not be opened.'), 'err');
}
