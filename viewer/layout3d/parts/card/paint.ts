import { html, nothing, render } from '../../../kit/markup.ts';
import type { ModelPart } from '../../../scene/record.ts';
import { el } from '../../shell/elements.ts';
import { icon, t } from '../../shell/texts.ts';
import { S } from '../../state.ts';
import { cardPart, remOf } from '../current.ts';
import { kindEnglish, kindWord } from '../kinds.ts';
import { bendAble, dsAble, wiresAble } from '../offers.ts';
import { wiresSection } from '../wires/section.ts';
import { datasheetPlace } from './datasheet.ts';
import { guestEntries, infoSection } from './info.ts';
import { measuredSection } from './measured.ts';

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

const bendKey = () => html`<button class="key" data-act="bend">${icon('ruler')}${t('How to bend')}</button>`;

const removeKey = () =>
  html`<button class="key bare stop-word" data-act="rmperm"
    title=${t('Remove this part from the 3D for everyone (the customer too). Restore brings it back.')}>${t(
      'Remove from this 3D permanently…',
    )}</button>`;

/** From here on somebody reads a long list and not the part's first facts, px. */
const READING = 60;

/** The card's keys make room for a long list that is being read, and come back with its top. */
function onScroll({ target }: Event): void {
  const body = target as HTMLElement;
  const keys = body.nextElementSibling as HTMLElement | null;
  if (!keys) return;
  const { scrollTop, scrollHeight, clientHeight } = body;
  if (scrollTop < READING / 3) keys.hidden = false;
  // What is left to read has to exceed the room gained, or the list would jump.
  else if (scrollTop > READING && scrollHeight - clientHeight - scrollTop > keys.offsetHeight)
    keys.hidden = true;
}

function cardOf(part: ModelPart) {
  const { tag, desc, kind, meshes } = part;
  const word = kindWord(kind);
  const drawn = meshes.length > 0;
  // Each of a customer's part numbers has a datasheet button of its own.
  const datasheet = dsAble(part, S) && (S.pns || guestEntries(part).length === 0);
  return html`<header>
      ${tag ? html`<b class="tag big">${tag}</b>` : html`<b class="name">${word}</b>`}
      <span class="what" dir="auto">${desc !== word && desc !== kindEnglish(kind) ? desc : nothing}</span>
      <button class="key bare icon-only" data-act="cardx" aria-label=${t('Close')}>${icon('x')}</button>
    </header>
    <div class="in" @scroll=${onScroll}>
      ${facts(part)}${infoSection(part)}${measuredSection(part)}
      ${wiresAble(part, S) ? wiresSection(part) : nothing}
      ${datasheet ? datasheetPlace('') : nothing}${bendAble(part, S) ? bendKey() : nothing}
      ${drawn && remOf()?.can ? removeKey() : nothing}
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
