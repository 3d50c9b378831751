// The sheet of the Renumber tool: a new terminal or contact number, or a wire's new number, colour or cross-section.
import './renumber-sheet.css';
import { html, nothing } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { RN_COLOR } from '../../marks/colours.ts';
import type { PageWord } from '../../marks/printed-words.ts';
import type { RenumberChange, TeamMark } from '../../marks/record.ts';
import { RN_LONGEST, rnChange, rnText, rnWhy } from '../../marks/renumber.ts';
import { WS_COLOR } from '../../wires/colours.ts';
import { rectOf } from '../../workshop/marking/geometry.ts';
import type { MarkedPage } from '../../workshop/marking/layer.ts';
import { haptic } from '../base/app.ts';
import { sheet, toast } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { swatch } from '../list/badges.ts';
import {
  labelOf,
  newLabel,
  SIZE_LONGEST,
  WIRE_COLORS,
  WIRE_SIZES,
  type WireDraft,
  type WireLabel,
  wireChange,
  wireWhy,
} from './wire-change.ts';
import { mkWireAt, tagNear } from './words.ts';

type Tab = 'wire' | 'terminal' | 'contact';

const TABS: [tab: Tab, name: string, tip: string][] = [
  ['wire', 'Wire', 'The wire: its number, colour and cross-section'],
  ['terminal', 'Terminal no.', 'A terminal number (L1, PE, X1:5 …)'],
  ['contact', 'Contact no.', 'A contact number (13, 14, A1 …)'],
];

/** The keyboard comes when the sheet has slid in. */
const FOCUS_MS = 260;

/**
 * Texts are given in English; `field` translates them.
 */
interface Field {
  id: string;
  label: string;
  value: string;
  /** Takes what is typed; without it the field is read-only. */
  type?(text: string): void;
  placeholder?: string;
  tip?: string;
  decimal?: boolean;
}

/**
 * Each keystroke goes into the draft first and then repaints the sheet, so the preview, the chips
 * and the Add button follow the typing. The box shows `value` from the draft, so a `type` that
 * stored nothing would lose the text at the next paint.
 */
function field({ id, label, value, type, placeholder, tip, decimal }: Field) {
  function onInput({ target }: Event) {
    type?.((target as HTMLInputElement).value);
    sheet.paint();
  }
  return html`<input id=${id} dir="ltr" aria-label=${t(label)} placeholder=${placeholder ? t(placeholder) : nothing}
    title=${tip ? t(tip) : nothing} maxlength=${decimal ? SIZE_LONGEST : RN_LONGEST} inputmode=${decimal ? 'decimal' : nothing}
    autocomplete="off" autocapitalize="characters" spellcheck="false" enterkeyhint="done" ?readonly=${!type}
    .value=${value} @input=${onInput}>`;
}

const numbers = (from: Field, to: Field) =>
  html`<div class="field renumber ltr">${field(from)}<span aria-hidden="true">→</span>${field(to)}</div>`;

/** A press on it leaves the focus, and so the keyboard, as it is. */
const chip = (content: unknown, chosen: boolean, tip: string, choose: () => void) =>
  html`<button class="key" aria-pressed=${chosen} title=${tip} @mousedown=${(event: Event) => event.preventDefault()}
    @click=${() => {
      choose();
      sheet.paint();
    }}>${content}</button>`;

const wireColourName = (code: string) => (WIRE_COLORS.has(code) ? t(WIRE_COLORS.get(code)!) : code);

/**
 * The wire's present colour joins the list when it is not on offer, so it can be chosen again
 * after a try with another. The set drops it when it is a duplicate, and the filter drops the
 * empty code of a wire without a colour: BU gives eight chips, an unlisted code nine.
 */
function colours(now: WireLabel, draft: WireDraft) {
  const chips = [...new Set([...WIRE_COLORS.keys(), now.c])].filter(Boolean).map((code) => {
    const own = code === now.c ? ` — ${t('the wire’s colour now')}` : '';
    const tip = WIRE_COLORS.has(code)
      ? t('Colour %c', { c: `${code} · ${wireColourName(code)}` }) + own
      : t('The wire’s colour now (not in the list)');
    return chip(swatch(code), code === draft.c, tip, () => Object.assign(draft, { c: code }));
  });
  return html`<section class="choices colour">
    <h3>${t('Colour')} ${draft.c ? html`· <bdi>${wireColourName(draft.c)}</bdi>` : nothing}</h3>
    <div class="wrap">${chips}</div>
  </section>`;
}

function sizes(now: WireLabel, draft: WireDraft) {
  const chips = WIRE_SIZES.map((s) => {
    const own = s === now.s ? ` — ${t('the wire’s cross-section now')}` : '';
    // A typed cross-section goes before the chips in `newLabel`, so no chip looks pressed while
    // there is text in the box. Choosing a chip sets `other` back to null, and the chip counts
    // again.
    const chosen = s === draft.s && !draft.other?.trim();
    return chip(s, chosen, t('%s mm²', { s }) + own, () => Object.assign(draft, { s, other: null }));
  });
  // Shown only for a wire whose present cross-section is not on offer. For 3.5 the untouched box
  // shows 3.5; after a tap on 4 it is empty. When the user clears it, `other` is '' and not null,
  // so the box stays empty while the label falls back to the last chosen size.
  const other = field({
    id: 'rns',
    label: 'Another cross-section (mm²)',
    tip: 'The wire’s cross-section now is not in the list — it is kept here; type another value if needed',
    decimal: true,
    value: draft.other ?? (WIRE_SIZES.includes(draft.s) ? '' : draft.s),
    type: (text) => Object.assign(draft, { other: text }),
  });
  return html`<section class="choices size">
    <h3>${t('Cross-section (mm²)')}</h3>
    <div class="wrap">
      ${chips}
      ${now.s && !WIRE_SIZES.includes(now.s) ? html`<label class="field other">${t('Other…')} ${other} <bdi dir="ltr">mm²</bdi></label>` : nothing}
    </div>
  </section>`;
}

/** White would not read on the paper. */
const inkOf = (code: string) =>
  code === 'WH' ? '#8c8f94' : Object.hasOwn(WS_COLOR, code) ? WS_COLOR[code] : '#212121';

function wireForm(now: WireLabel, draft: WireDraft) {
  // The preview and `add` both take the label from `newLabel`, so what is shown is what the change
  // is made from. A blank number falls back to the present one, and a typed cross-section that is
  // no positive number comes out empty and shows as a dash.
  const { n, c, s } = newLabel(now, draft);
  return html`${numbers(
    { id: 'rnf', label: 'Wire number now', tip: 'The wire number now', value: now.n },
    {
      id: 'rnt',
      label: 'New wire number',
      placeholder: 'Same number',
      tip: 'The new wire number — leave it as it is to change only the colour or the cross-section',
      value: draft.n,
      type: (text) => Object.assign(draft, { n: text }),
    },
  )}
    ${colours(now, draft)}${sizes(now, draft)}
    <figure class="label-preview">
      <p class="ltr" style="color:${inkOf(c)}">${[n, c, s].map((part) => html`<bdi class="cut" dir="ltr">${part || '—'}</bdi>`)}</p>
      <figcaption class="sub small">${t('The label as it will be drawn')}</figcaption>
    </figure>`;
}

/** What is typed for a terminal or a contact. */
interface Numbers {
  from: string;
  to: string;
}

/**
 * Unlike the wire's number, the current number can be edited here, as it was only read from the
 * printed word.
 */
const numberForm = (typed: Numbers) =>
  numbers(
    { id: 'rnf', label: 'Current number', value: typed.from, type: (from) => Object.assign(typed, { from }) },
    {
      id: 'rnt',
      label: 'New number',
      placeholder: 'New number',
      value: typed.to,
      type: (to) => Object.assign(typed, { to }),
    },
  );

/**
 * Selects the whole text, so that typing replaces it. Does nothing when the field is not on the
 * sheet.
 */
function focus(id: string): void {
  const input = document.getElementById(id) as HTMLInputElement | null;
  input?.focus();
  input?.select();
}

/** Opens the sheet for a tapped word. `commit` gets the mark's place and what makes it a renumber. */
export function mkRenumAsk(
  page: MarkedPage,
  word: PageWord,
  commit: (rect: TeamMark['rect'], mark: Partial<TeamMark>) => void,
): void {
  const tag = tagNear(page.picture, word);
  const wire = mkWireAt(page, word);
  // Without a wire the label is blank; it is then never shown, because the Wire tab is left out.
  const now = labelOf(wire?.row ?? { k: '' });
  // A copy, since the form writes into the draft while `now` must stay as it was for `wireWhy` to
  // compare with.
  const draft: WireDraft = { ...now, other: null };
  const typed: Numbers = { from: word.s.slice(0, RN_LONGEST), to: '' };
  let tab: Tab = wire ? 'wire' : 'terminal';
  let focusing: ReturnType<typeof setTimeout>;

  // An empty string means that the change can be added; the Add button, its tip and `add` all go
  // by this.
  const why = () => (tab === 'wire' ? wireWhy(now, draft) : rnWhy(typed.from, typed.to));

  function add() {
    // Enter in a field gets here even while the button is disabled. The wire form then tells the
    // reason in a toast; the number form moves to the field that needs text, the current number if
    // that is blank and otherwise the new one.
    if (why()) return tab === 'wire' ? toast(t(why()), 'warn') : focus(typed.from.trim() ? 'rnt' : 'rnf');
    const rn: RenumberChange =
      tab === 'wire' ? wireChange(now, newLabel(now, draft)) : rnChange(tab, typed.from, typed.to, tag);
    // A wire's mark frames the word of its number, whichever line of the label was tapped: a tap
    // on BU under 007 frames 007. The wire is there, because the Wire tab is offered only when one
    // was found.
    const { x0, y0, x1, y1 } = tab === 'wire' ? wire!.word : word;
    sheet.close();
    commit(rectOf(page.picture, [x0, y0, x1, y1]), {
      kind: 'renumber',
      color: RN_COLOR,
      text: rnText(rn),
      rn,
    });
  }

  // The fields must be painted for the new tab before one can get the focus. The draft and the
  // typed numbers live outside the view, so switching tabs loses nothing.
  function choose(chosen: Tab) {
    tab = chosen;
    sheet.paint();
    focus('rnt');
  }

  function onKey({ key, target }: KeyboardEvent) {
    // Only in an input: on a tab or a chip, Enter keeps its usual meaning of a press.
    if (key === 'Enter' && target instanceof HTMLInputElement) add();
  }

  const tabs = () =>
    TABS.filter(([one]) => wire || one !== 'wire').map(
      ([one, name, tip]) =>
        html`<button aria-pressed=${one === tab} title=${t(tip)} @click=${() => choose(one)}>${t(name)}</button>`,
    );

  function view() {
    // Runs anew at each paint, so the title, the form and the state of Add come from the current
    // tab and draft.
    const isWire = tab === 'wire';
    const subject = isWire ? `${t('Wire')} ${ltr(now.n)}` : tag && ltr(tag);
    const tip = isWire
      ? 'Add this wire change to the team markings (everyone sees it; the as-built takes it)'
      : 'Add this renumber to the team markings (everyone sees it; the as-built takes it)';
    return {
      title: t(isWire ? 'Change the wire' : 'Renumber'),
      lead: html`<span class="marking-sign" aria-hidden="true">🏷</span>`,
      sub: subject,
      body: html`<div class="segments" role="group" aria-label=${t('What is renumbered')}>${tabs()}</div>
        <div class="renumber-form" @keydown=${onKey}>${isWire ? wireForm(now, draft) : numberForm(typed)}</div>`,
      foot: html`<button class="key" title=${t('Close without a change')} @click=${() => sheet.close()}>${t('Cancel')}</button>
        <button id="rnok" class="key main grow" title=${t(why() || tip)} ?disabled=${why() !== ''} @click=${add}>✓ <span class="word">${t('Add')}</span></button>`,
    };
  }

  haptic();
  sheet.open({
    kind: 'rn',
    work: true,
    view,
    onOpen() {
      focusing = setTimeout(() => focus('rnt'), FOCUS_MS);
    },
    // A sheet closed within the 260 ms must not call for the focus afterwards.
    onClose: () => clearTimeout(focusing),
  });
}
