// The popover under the variant pill: which variant and drawing are open, the drawing's title and its choices.
import { html, nothing, render } from '../../../kit/markup.ts';
import { closeOnBack } from '../../base/floating.ts';
import { serverRead, unanswered } from '../../base/host.ts';
import { directionOf, inSentence, isArabic } from '../../base/texts.ts';
import { int, str, yes } from '../../base/values.ts';
import type { DrawingRecord } from '../../drawing/record.ts';
import { nextSlot, panelDrawings, slotOf, variantDrawings, variantOf } from '../../drawing/slots.ts';
import { MATERIALS, materialName, vkParse } from '../../model/variants.ts';
import type { ShellState } from '../state.ts';
import { vkLab } from '../status/heading.ts';

/**
 * Used as the title field's maxlength, which limits what the user types but not a value that code
 * puts in.
 */
export const TITLE_LIMIT = 190;

/** Pixels from the pill and from the window's edges. */
const GAP = 4;

/** The options of a list as value and text, and the value that is selected. */
export interface Choice {
  options: [string, string][];
  chosen: string;
}

export function variantChoice(S: ShellState): Choice {
  // The set keeps the first place of each key: the panel default '', then the variants that have
  // drawings, then the open one if it has none. The open variant is therefore always among the
  // options.
  const keys = [...new Set(['', ...panelDrawings(S).map(variantOf), S.variant])];
  const options: Choice['options'] = keys.map((key) => [key, vkLab(S, key)]);
  // The last entry is a command and no variant key, so it is never the chosen value. After the
  // user picks it, the next painting sets the list back to the open variant.
  return { options: [...options, ['__other', S.T('Other material / transformation…')]], chosen: S.variant };
}

export function drawingChoice(S: ShellState): Choice {
  const label = (drawing: DrawingRecord) => {
    const { title, is_default, status } = drawing;
    // Slots count from zero and are shown from one: slot 9 with title A as default reads "#10 · A
    // ★", and a status is added after it.
    const name = `${inSentence(S.host, `#${slotOf(drawing) + 1}`)}${title ? ` · ${str(title)}` : ''}${yes(is_default) ? ' ★' : ''}`;
    return status ? `${name} · ${S.T(str(status))}` : name;
  };
  const options: Choice['options'] = variantDrawings(S).map((drawing) => [
    str(int(drawing.id)),
    label(drawing),
  ]);
  // A negative slot means that the variant has no room left, as with ten drawings. With none
  // stored the next slot is 0 and the entry reads #1.
  if (nextSlot(S) >= 0) options.push(['new', S.T('New drawing (#%1)', nextSlot(S) + 1)]);
  return { options, chosen: S.asNew || !S.drawingId ? 'new' : str(S.drawingId) };
}

/**
 * The options carry no mark for the selected one. The value only waits in data-chosen until
 * paintPopover applies it, so a list rendered without that step would show its first option.
 */
function list(key: string, label: string, { options, chosen }: Choice, tip?: string) {
  return html`<label class="field" title=${tip ?? nothing}>${label}
    <select data-pdv=${key} data-chosen=${chosen}>${options.map(([value, text]) => html`<option value=${value}>${text}</option>`)}</select>
  </label>`;
}

function layoutLists({ T, engine, auto }: ShellState) {
  const engines: Choice['options'] = [
    ['new', T('New (Varo 3D style)')],
    ['current', T('Current')],
  ];
  const modes: Choice['options'] = [
    ['varo3d', T('Varo 3D (pattern B)')],
    ['drovik', T('Drovik (old drawer)')],
  ];
  const tip = T(
    'Which 2D drawing to use for this drawing: Current = the drawing rules used until now; New = laid out in the Varo 3D style from the sizes Varo 3D publishes (approximate). Your hand edits are kept for each choice.',
  );
  // Asks the computed layout and not S.engine: the modes belong to SMDB2 panels whose layout did
  // not come from the new engine.
  const hasModes = auto.profile === 'SMDB2' && auto.engine !== 'new';
  return html`${list('engine', T('2D drawing'), { options: engines, chosen: engine }, tip)}
    ${hasModes ? list('mode', T('Layout'), { options: modes, chosen: auto.mode === 'drovik' ? 'drovik' : 'varo3d' }) : nothing}`;
}

function vformHtml({ T, host, vform, trNames }: ShellState) {
  // The form shows as long as vform is set; openForm fills it.
  if (!vform) return nothing;
  const options: Choice['options'] = MATERIALS.map(({ id }) => [str(id), materialName(id, isArabic(host))]);
  return html`<div class="pdr-vform">
    ${list('material', T('Material'), { options, chosen: str(vform.material) })}
    <label class="field">${T('Transformation ids')}
      <input data-pdv="ids" dir="ltr" list="pdr-transformations" autocomplete="off" placeholder="34,41,42" .value=${vform.ids}>
    </label>
    <datalist id="pdr-transformations">${Object.entries(trNames ?? {}).map(([id, name]) => html`<option value=${id}>${id} — ${name}</option>`)}</datalist>
    <div class="pdr-keys">
      <button class="key main" data-pd="vapply" title=${T('Open the drawing of the chosen material and transformation')}>${T('Open this variant')}</button>
      <button class="key plain" data-pd="vcancel" title=${T('Close this form without changing the variant')}>${T('Cancel')}</button>
    </div>
    <p class="small sub">${T('Empty = no transformation. The sizes come from the brand and the transformation (Orvel rights 189 / 190).')}</p>
  </div>`;
}

function vbarHtml(S: ShellState) {
  const { T } = S;
  return html`${list('variant', T('Variant'), variantChoice(S))}
    ${list('slot', T('Drawing'), drawingChoice(S))}
    <label class="field">${T('Title')}
      <input data-pdv="title" maxlength=${TITLE_LIMIT} placeholder=${T('e.g. Cost effective ABB')} .value=${S.title}>
    </label>
    <label class="tick"><input type="checkbox" data-pdv="default" .checked=${S.isDefault}>${T('Default for this variant')}</label>
    ${layoutLists(S)}
    ${S.webProjectId ? html`<p class="small sub">${T('For the offer')} <bdi dir="ltr">#${S.webProjectId}</bdi></p>` : nothing}
    ${vformHtml(S)}`;
}

export function paintPopover(S: ShellState): void {
  const { vpop } = S.els;
  if (!vpop) return;
  // Rendering comes first because a select can only take a value that one of its options has.
  // Without an open popover nothing is painted, so callers need not check.
  render(vbarHtml(S), vpop);
  // A choice that did not happen, because the user stayed with unsaved work, must not go on showing.
  for (const select of vpop.querySelectorAll('select'))
    if (select.value !== select.dataset.chosen) select.value = select.dataset.chosen ?? '';
}

const pillOf = (S: ShellState) => S.els.bar?.querySelector<HTMLElement>('.pdr-pill');

/** Tells the style sheet where the pill is; it keeps the popover inside the window. */
function place(S: ShellState): void {
  // Both rectangles are relative to the viewport, so their differences give the position inside
  // the window's body. Without a pill the last position stays.
  const [pill, body] = [pillOf(S)?.getBoundingClientRect(), S.win.body.getBoundingClientRect()];
  if (!pill) return;
  // The distance is measured from the side where the text starts, which is the right edge in
  // Arabic.
  const start = isArabic(S.host) ? body.right - pill.right : pill.left - body.left;
  // With the pill's bottom at 90 and the body's top at 50 this gives 44px. The start below never
  // falls under GAP, even when the pill touches the edge.
  S.els.vpop?.style.setProperty('--top', `${Math.round(pill.bottom - body.top + GAP)}px`);
  S.els.vpop?.style.setProperty('--start', `${Math.max(GAP, Math.round(start))}px`);
}

/** By popover: ends its listeners on the page. */
const listening = new WeakMap<HTMLElement, AbortController>();

export function vpopOpen(S: ShellState): void {
  // A second call while the popover is open does nothing, so there is only one element and one set
  // of listeners.
  if (S.phone || !S.view || S.els.vpop) return;
  // The Properties close with the selection. Where they are a sheet they would cover half of the popover.
  if (document.querySelector('.pde-propwin')) S.ed?.select([]);
  const vpop = Object.assign(document.createElement('div'), {
    className: 'pdr-vpop',
    dir: directionOf(S.host),
  });
  vpop.setAttribute('role', 'dialog');
  vpop.setAttribute('aria-label', S.T('Variant'));
  closeOnBack(vpop, () => vpopClose(S));
  // Has to be set before place and the event, because place and paintPopover both find the popover
  // here. The element itself is still empty at this point.
  S.els.vpop = vpop;
  S.win.body.append(vpop);
  place(S);
  S.events.emit('statusChanged');

  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    // The listener runs in the capture phase on the document, so stopping here keeps this Escape
    // from also reaching elements further down, which might close something else.
    event.stopPropagation();
    vpopClose(S);
    // The focused field goes away with the popover; the keyboard user continues at the pill.
    pillOf(S)?.focus();
  };
  const onPress = ({ target }: PointerEvent) => {
    // The pill does not count as outside. Otherwise the popover would already be closed when the
    // pill's own click arrives. A missing pill is simply skipped.
    if (![vpop, pillOf(S)].some((part) => part?.contains(target as Node))) vpopClose(S);
  };
  // One signal serves all three listeners, so a single abort in vpopClose removes them together.
  const listeners = new AbortController();
  const first = { capture: true, signal: listeners.signal };
  listening.set(vpop, listeners);
  document.addEventListener('keydown', onKey, first);
  document.addEventListener('pointerdown', onPress, first);
  addEventListener('resize', () => place(S), first);
  // Leaves the focus alone if it is already inside. Should the popover be closed within the delay,
  // focusing its detached list has no effect.
  setTimeout(() => {
    if (!vpop.contains(document.activeElement)) vpop.querySelector('select')?.focus();
  }, 20);
}

export function vpopClose(S: ShellState): void {
  const { vpop } = S.els;
  if (!vpop) return;
  // Cleared first, so that a further call during the removal returns at the guard and listeners of
  // the event see the popover as closed.
  S.els.vpop = undefined;
  listening.get(vpop)?.abort();
  vpop.remove();
  S.events.emit('statusChanged');
}

/** Opens the form for another material and transformations, filled with the open variant's. */
export function openForm(S: ShellState): void {
  const { material, ids } = vkParse(S.variant);
  // The default variant names no material, so the form starts with the first of the list. Ids 34
  // and 41 become the text "34,41".
  S.vform = { material: material || MATERIALS[0].id, ids: ids.join(',') };
  // Not awaited: the form appears at once with bare ids, and the names follow with the
  // statusChanged event.
  void loadTrNames(S);
  paintPopover(S);
  S.els.vpop?.querySelector('.pdr-vform')?.scrollIntoView({ block: 'nearest' });
}

/** Asks once for each window, and again after no answer. Without the right to read them the ids stand alone. */
export async function loadTrNames(S: ShellState): Promise<void> {
  if (S.trNames) return;
  // An empty object is truthy, so a second call during the wait returns above and does not ask
  // again.
  S.trNames = {};
  const answer = await serverRead(S.host, '/orveltrf/list', {});
  const transforms = answer?.ok && Array.isArray(answer.transforms) ? answer.transforms : [];
  // Drops entries without a usable id, also null ones, which the destructuring below could not
  // take.
  const named = transforms.filter((entry) => int(entry?.id));
  // Null reopens the way for a later call. A refusal is an answer too and leaves an empty object,
  // so it is not asked again.
  S.trNames = unanswered(answer)
    ? null
    : Object.fromEntries(named.map(({ id, description }) => [int(id), str(description)]));
  if (named.length) S.events.emit('statusChanged');
}
