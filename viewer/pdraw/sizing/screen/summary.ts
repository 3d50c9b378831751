// The words around the diagrams: the header with its notes, and the table of the items that were sized.
import { html, nothing, type TemplateResult } from '../../../kit/markup.ts';
import { isolated } from '../../../kit/texts.ts';
import type { Translate } from '../../base/texts.ts';
import { withSizesIsolated } from '../diagrams/bidi.ts';
import { mm } from '../diagrams/sketch.ts';
import { boxText, sizeText } from '../model/boxes.ts';
import { noteText } from '../model/notes.ts';
import type { SizingItem, SizingView } from '../model/view-model.ts';

const SIZES_FROM = {
  brand: 'brand / transformation sizes',
  variant: "the variant's sizes",
  base: 'base (definition sizes)',
};

const WEBSITE_NOTES = [
  "Line order follows Orvel's line list (assumed to be Orvel's own order).",
  'Boxes of equal area are in no fixed order in Orvel.',
];

/**
 * The cells in `itemRow` follow this order, so a column has to be added or moved in both places.
 */
const COLUMNS = ['Tag', 'Item', 'Qty', 'A', 'Poles', 'Used W×H×D', 'Base W×H×D', 'Source', 'Role'];

/**
 * Keeps tags, sizes and paths from being reordered by the Arabic text around them.
 */
const leftToRight = (text: string) => html`<bdi dir="ltr">${text}</bdi>`;

function firstLine(vm: SizingView, T: Translate, ar: boolean) {
  const { branch, branch_path: path = [], chosen } = vm;
  const chip =
    vm.source === 'orvel'
      ? html`<span class="pdz-chip pdz-chip-orvel">Orvel</span>`
      : html`<span class="pdz-chip pdz-chip-web">${ar ? 'تقدير الموقع' : 'Website estimate'}</span>`;
  // The path is added only when it has more than one step: branch "b" with the path "a", "b" reads
  // "b (a → b)", and with "b" alone just "b".
  const taken = leftToRight(path.length > 1 ? `${branch} (${path.join(' → ')})` : branch);
  const sizes = html`<b>${T('Sizes used')}:</b> ${T(SIZES_FROM[vm.sizes_from])}`;
  const box = chosen && html` · <b>${T('Chosen box')}:</b> ${leftToRight(boxText(chosen))}`;
  return html`<p class="pdz-head">${chip} <b>${T('Branch')}:</b> ${taken} · ${sizes}${box}</p>`;
}

/**
 * Compares nothing itself: `ok` comes with the view, and the two boxes only fill the sentence.
 * When they agree, one box is enough.
 */
function selfCheck({ selfcheck }: SizingView, T: Translate) {
  if (!selfcheck) return nothing;
  const [computed, onPanel] = [boxText(selfcheck.chosen), boxText(selfcheck.actual)];
  const text = selfcheck.ok
    ? T("The website's recomputation matches the box on the panel (%1).", onPanel)
    : T(
        "The website's recomputation gives %1; Orvel chose %2 — Orvel's explanation is needed.",
        computed,
        onPanel,
      );
  return html`<p class="pdz-self ${selfcheck.ok ? 'pdz-ok' : 'pdz-warn'}">${withSizesIsolated(text)}</p>`;
}

/**
 * Notes of two kinds meet here: those that carry Orvel's own `text`, and those that `noteText`
 * words through `T`. The website's fixed notes come last, and only for its own estimate.
 */
function noteList({ notes, source }: SizingView, T: Translate, ar: boolean) {
  // Orvel's own words are English, also in an Arabic window.
  const shown = notes.map((note) => (ar && note.text ? { ...note, text: isolated(note.text) } : note));
  // Only the worded notes have their sizes isolated. Orvel's own text was isolated as a whole
  // above when the window is Arabic, in a copy that leaves the view's notes unchanged.
  const texts = shown.map((note) => (note.text ? noteText(note, T) : withSizesIsolated(noteText(note, T))));
  if (source === 'website') texts.push(...WEBSITE_NOTES.map((text) => T(text)));
  return texts.length
    ? html`<ul class="pdz-notes">${texts.map((text) => html`<li>${text}</li>`)}</ul>`
    : nothing;
}

/**
 * The header in its fixed order: the line of facts, the origin, the self-check and the notes. The
 * last two may be absent.
 */
export function headerHtml(vm: SizingView, T: Translate, ar: boolean): TemplateResult {
  const origin =
    vm.source === 'orvel'
      ? "Orvel's own explanation of its automatic mode."
      : "Computed by the website from Orvel's formula; Orvel's own explanation will replace it.";
  return html`${firstLine(vm, T, ar)}<p class="pdz-sub">${T(origin)}</p>${selfCheck(vm, T)}${noteList(vm, T, ar)}`;
}

/**
 * One item can have two texts: an incomer that is also used as a feeder gives "incomer" and
 * "feeder used in the width". Conditions that do not hold leave values that are not strings, which
 * the filter removes.
 */
function rolesOf({ role, used_as_feeder }: SizingItem): string[] {
  return [
    role === 'incomer' && 'incomer',
    used_as_feeder && 'feeder used in the width',
    role === 'feeder' && 'counted in Σ feeder W',
    role === 'feeder_big' && '≥ 200 A: +120 once',
    role === 'metering' && 'metering → CT',
  ].filter((text) => typeof text === 'string');
}

function itemRow(item: SizingItem, T: Translate) {
  // The sizes are compared as they are written, so the cell is marked exactly when the reader can
  // see a difference between the two columns.
  const [used, base] = [sizeText(item), sizeText(item.base)];
  // The two number cells treat zero differently: `a` is blank only for null, so a 0 is shown,
  // while 0 poles leave the cell empty.
  return html`<tr class=${item.role ? `pdz-r-${item.role}` : nothing}>
    <td>${leftToRight(item.tag)}</td>
    <td><bdi>${item.fn || item.name}</bdi></td>
    <td>${item.qty}</td>
    <td>${item.a === null ? '' : mm(item.a)}</td>
    <td>${item.poles || ''}</td>
    <td class=${used === base ? nothing : 'pdz-diff'}>${leftToRight(used)}</td>
    <td>${leftToRight(base)}</td>
    <td>${item.src}</td>
    <td>${rolesOf(item)
      .map((text) => T(text))
      .join(' · ')}</td>
  </tr>`;
}

/**
 * Automatic items are left out before the count, so a panel with nothing else gets no table at
 * all, not a head without rows.
 */
export function itemsHtml(vm: SizingView, T: Translate): TemplateResult | typeof nothing {
  const items = vm.items.filter(({ is_auto }) => !is_auto);
  if (!items.length) return nothing;
  return html`<div class="pdz-tbl-w"><table class="pdz-tbl">
    <thead><tr>${COLUMNS.map((name) => html`<th>${T(name)}</th>`)}</tr></thead>
    <tbody>${items.map((item) => itemRow(item, T))}</tbody>
  </table></div>`;
}
