// What the server knows of a part: the pricing system for staff, part numbers and datasheets for customers.
import { html, nothing } from '../../../kit/markup.ts';
import type { ModelPart } from '../../../scene/record.ts';
import type { PartInfo } from '../../actions.ts';
import { t } from '../../shell/texts.ts';
import { S } from '../../state.ts';
import { partKey } from '../current.ts';
import type { Known } from '../length.ts';
import { infoAble } from '../offers.ts';
import { datasheetPlace } from './datasheet.ts';
import { open } from './open.ts';
import { reading } from './reading.ts';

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
  const { infoError } = open.card;
  const known = S.pinfo[partKey(part)];
  if (infoError) return html`<p class="alert stop">${infoError}</p>`;
  if (!known) return reading(t('Reading the part information…'));
  return html`<h3>${t('From the pricing system')}</h3>${knownOf(part).entries.map(priced)}`;
}

function guestInfo(part: ModelPart) {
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
  return S.pns ? staffInfo(part) : guestInfo(part);
}
