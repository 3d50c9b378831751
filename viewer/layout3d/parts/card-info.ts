// The card's section of what the server knows of a part, with its datasheets.
import { html, nothing } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import type { PartInfo } from '../actions.ts';
import { partKey } from '../base/parts.ts';
import { icon, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { infoAble } from './card-permissions.ts';
import type { Known } from './length-and-weight.ts';

/** Where a datasheet was asked for: '' = the card's own button, else the entry's index in a customer's answer. */
type SheetPlace = string;

/** What the open card waits for or was refused; what the server told stays in `S`. Made anew for each card. */
export interface OpenCard {
  /** Why the part's information could not be read, '' while it may still come. */
  infoError: string;
  /** The description was tapped, and is no longer cut after three lines. */
  wholeDescription: boolean;
  /** Datasheets that are looked for, and those that were not found: why, and whether another try may help. */
  sheets: Record<SheetPlace, 'looking' | { text: string; again: boolean }>;
}

export const freshCard = (): OpenCard => ({ infoError: '', wholeDescription: false, sheets: {} });

/** The record of the card that is open now. */
export const cardState: { now: OpenCard } = { now: freshCard() };

/** One line that tells what is being waited for. */
export const waitLine = (text: string) =>
  html`<p class="waits" role="status"><i class="ring"></i>${text}</p>`;

/**
 * The button that opens a datasheet, or how looking for it went. Place '' is the card's own, else the entry of a
 * customer's answer.
 */
export function datasheetPlace(place: string, exists = true) {
  if (!exists) return html`<p class="sub">${t('No datasheet for this part.')}</p>`;
  const now = cardState.now.sheets[place];
  if (now === 'looking') return waitLine(t('Looking for the datasheet…'));
  const [act, index] = place ? ['dsp', place] : ['ds', nothing];
  if (!now)
    return html`<button class="key" data-act=${act} data-i=${index}
      title=${place ? t('Open this part’s datasheet') : nothing}>${icon('doc')}${t('Datasheet')}</button>`;
  return html`<p class="sub" role="status">${now.text}</p>${
    now.again
      ? html`<button class="key" data-act=${act} data-i=${index}>${icon('refresh')}${t('Try again')}</button>`
      : nothing
  }`;
}

// What the server knows of a part: the pricing system for staff, part numbers and datasheets for customers.

/** What the server has told of the part so far. */
export function knownOf(part: ModelPart): Known {
  const answer = S.pinfo[partKey(part)];
  if (!answer) return { entries: [] };
  const { measure, length_mm } = answer;
  if (S.pns) return { entries: answer.parts ?? [{ measure }], answer };
  return { entries: measure ? [{ measure, length_mm }] : [], answer };
}

/** A customer's entries that have something to tell, each with its number in the server's answer. */
export const guestEntries = (part: ModelPart): (PartInfo & { i: number })[] =>
  (S.pinfo[partKey(part)]?.parts ?? [])
    .map((entry, i) => ({ ...entry, i: entry.i ?? i }))
    .filter(({ part_no, description }) => part_no || description);

function priced({ item_code, part_no, found, description, supplier }: PartInfo) {
  const about = found
    ? html`${description ? html` <span dir="auto">${description}</span>` : nothing}${
        supplier ? html`<br><span class="sub">${t('Supplier')} <bdi>${supplier}</bdi></span>` : nothing
      }`
    : html` <span class="sub">${item_code ? t('Not in the pricing system') : t('No Orvel code')}</span>`;
  return html`<p><b class="ltr">${item_code || part_no}</b>${about}</p>`;
}

function staffInfo(part: ModelPart) {
  const { infoError } = cardState.now;
  const known = S.pinfo[partKey(part)];
  if (infoError) return html`<p class="alert stop">${infoError}</p>`;
  if (!known) return waitLine(t('Reading the part information…'));
  return html`<h3>${t('From the pricing system')}</h3>${knownOf(part).entries.map(priced)}`;
}

function paintGuest(part: ModelPart) {
  return guestEntries(part).map(
    ({ i, part_no, description, datasheet, url }) => html`<div class="entry">
      ${part_no ? html`<dl class="facts"><dt>${t('Part number')}</dt><dd><span class="ltr">${part_no}</span></dd></dl>` : nothing}
      ${description ? html`<p dir="auto">${description}</p>` : nothing}
      ${datasheetPlace(String(i), Boolean(datasheet && url))}</div>`,
  );
}

/** What the server tells of the part. Customers see nothing of it while it is read or when it fails. */
export function infoSection(part: ModelPart) {
  if (!infoAble(part, S)) return nothing;
  return S.pns ? staffInfo(part) : paintGuest(part);
}
