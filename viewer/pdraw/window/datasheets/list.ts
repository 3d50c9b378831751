// The list of a line's item codes, each with its datasheet or with why it has none.
import { html, live, nothing, type TemplateResult } from '../../../kit/markup.ts';
import { unlessItThrows } from '../../base/host.ts';
import type { DatasheetAnswer, DatasheetCode } from '../../base/orvel.ts';
import { inSentence, isArabic, type Translate } from '../../base/texts.ts';
import { int, isObj, num, r2, str, yes } from '../../base/values.ts';
import { MATERIALS, materialBase, materialName, vkParse } from '../../model/variants.ts';
import { objectsIn } from '../../moves/stored-values.ts';
import type { ShellState } from '../state.ts';
import { vkLab } from '../status/heading.ts';

export const NOT_FETCHED = 'The datasheet could not be fetched now';

const MEGABYTE = 1024 * 1024;

/** What the list's controls do. */
export interface ListHandlers {
  retry(): void;
  chooseBrand(material: number): void;
  upload(code: string): void;
}

export const codesOf = (answer: DatasheetAnswer) => objectsIn(answer.codes);

/** In seconds. */
export const waitOf = ({ retry_after }: DatasheetCode) => Math.max(1, int(retry_after) || 10);

export function sizeText(bytes: number): string {
  if (bytes >= MEGABYTE) return `${Math.round((bytes / MEGABYTE) * 10) / 10} MB`;
  return `${Math.max(1, Math.round(bytes / 1024))} KB`;
}

/** The address as a browser reads it, when it is a whole http or https one. Any other could run a script or open an app. */
export function webAddress(address: unknown): string | null {
  const url = unlessItThrows(() => new URL(str(address)));
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url.href : null;
}

function link(address: unknown, label: string, tip: string) {
  const href = webAddress(address);
  if (!href) return nothing;
  return html`<a class="key slim" href=${href} target="_blank" rel="noopener noreferrer" title=${tip}>${label}</a>`;
}

export const remark = (text: string) => html`<span class="sub">${text}</span>`;

export function failureHtml(T: Translate, text: string, retry: () => void): TemplateResult {
  return html`${remark(text)}
    <button class="key slim" title=${T('Load the datasheets again')} @click=${retry}>${T('Retry')}</button>`;
}

function fileHtml(T: Translate, { url, name, size }: DatasheetCode) {
  const facts = [str(name), num(size) > 0 ? sizeText(num(size)) : ''].filter(Boolean).join(' · ');
  return html`${link(url, T('Open'), T('Open the maker’s datasheet in a new tab'))}
    <span class="sub"><bdi dir="ltr">${facts}</bdi></span>`;
}

function missingHtml({ host, T }: ShellState, { code, shop_url }: DatasheetCode, handlers: ListHandlers) {
  const mayUpload = host.dsUpload && (!host.dsCan || unlessItThrows(() => host.dsCan?.()));
  const upload = html`<button class="key slim" title=${T('Upload a datasheet for this item')}
    @click=${() => handlers.upload(str(code))}>${T('Upload datasheet')}</button>`;
  return html`${remark(T("No datasheet in Varo's archive"))}
    ${link(shop_url, T('Shop page'), T('Open the shop page of this item in a new tab'))}
    ${mayUpload ? upload : nothing}`;
}

function sheetHtml(S: ShellState, entry: DatasheetCode, handlers: ListHandlers): TemplateResult {
  const { T } = S;
  if (yes(entry.found) && entry.url) return fileHtml(T, entry);
  switch (entry.reason) {
    case 'local':
      return remark(T("Varo's own material — no maker datasheet"));
    case 'busy':
      return remark(T('The archive is busy — trying again in %1 s', waitOf(entry)));
    case 'error':
    case 'limit':
      return failureHtml(T, T(NOT_FETCHED), handlers.retry);
    case 'none':
      return missingHtml(S, entry, handlers);
    default:
      return remark(T('Not checked — open the part again'));
  }
}

function codeHtml(S: ShellState, entry: DatasheetCode, handlers: ListHandlers) {
  const { T } = S;
  const { code, desc, from_code, transform_id } = entry;
  const qty = r2(num(entry.qty));
  const origin = from_code && T('from %1 (#%2)', inSentence(S.host, from_code), str(transform_id));
  return html`<p><bdi dir="ltr"><b>${str(code)}</b>${desc ? ` · ${str(desc)}` : nothing}</bdi>${qty ? html` · <span class="pair">${T('Qty %1', qty)}</span>` : nothing}
      ${origin ? remark(origin) : nothing}</p>
    <p class="pdr-ds-sheet">${sheetHtml(S, entry, handlers)}</p>`;
}

function brandHtml({ host, T, dsVariant }: ShellState, answer: DatasheetAnswer, handlers: ListHandlers) {
  const chosen = vkParse(dsVariant).material || materialBase(answer.variant?.material);
  const choose = ({ target }: Event) => handlers.chooseBrand(int((target as HTMLSelectElement).value));
  const option = (id: number) =>
    html`<option value=${id} .selected=${live(id === chosen)}>${materialName(id, isArabic(host))}</option>`;
  return html`<label class="field">${T('Brand')}<select @change=${choose}>${MATERIALS.map(({ id }) => option(id))}</select></label>`;
}

export function dsHtml(S: ShellState, answer: DatasheetAnswer, handlers: ListHandlers): TemplateResult {
  const { T, webProjectId } = S;
  const arabic = isArabic(S.host);
  const { source, variant } = answer;
  const label =
    str((arabic && variant?.label_ar) || variant?.label) ||
    vkLab(S, str(variant?.key ?? S.dsVariant ?? S.variant));
  const offer =
    source === 'offer' && webProjectId ? ` ${T('(offer %1)', inSentence(S.host, `#${webProjectId}`))}` : '';
  const notes = (Array.isArray(answer.notes) ? answer.notes : []).map((note) =>
    str(isObj(note) ? (arabic && note.ar) || note.en || note.code : note),
  );
  const codes = codesOf(answer);
  const material = materialName(variant?.material, arabic) || label;
  return html`<h3>${T('Datasheets — %1', inSentence(S.host, label))}${offer}</h3>
    ${source === 'brand_base' ? brandHtml(S, answer, handlers) : nothing}
    ${notes.map((note) => html`<p class="sub" dir="auto">${note}</p>`)}
    ${codes.map((entry) => codeHtml(S, entry, handlers))}
    ${codes.length ? nothing : html`<p class="sub">${T('This item has no material for %1 in Orvel', material)}</p>`}`;
}
