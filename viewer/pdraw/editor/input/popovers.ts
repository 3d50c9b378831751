// The tool strip's three popovers: automatic dimensions, the style of new shapes, and hidden items.
import { html, keyed, nothing, render, type TemplateResult } from '../../../kit/markup.ts';
import { closeOnBack } from '../../base/floating.ts';
import { isObj } from '../../base/values.ts';
import { AUTO_DIMS, type DimensionSet } from '../../layout/dimensions.ts';
import type { DimensionSwitches, ViewOptions } from '../../moves/document.ts';
import { colourOf, DEFAULT_STYLE, LWS, TEXT_SIZES } from '../../moves/shape-style.ts';
import { entryOf } from '../../moves/stored-values.ts';
import { editView } from '../commands/elements.ts';
import { setStyle } from '../commands/style.ts';
import { DEFAULT_FILL } from '../preferences.ts';
import {
  choice,
  dashChoices,
  type FieldValue,
  fld,
  numberChoices,
  row,
  swatches,
  tick,
} from '../properties/fields.ts';
import { hiddenList } from '../selection.ts';
import type { Editor, PanelState } from '../state.ts';
import { paintTools } from './strip.ts';

/**
 * Paints one of three small forms into the shared els.pop element and writes back what is changed
 * there. x.popFor holds the open one, or null; togglePopover() and closePopover() set it before
 * they repaint the strip. The controls carry keys in data attributes, and changeDimensions() and
 * changeStyle() take keys of the same form. Dimension settings go through editView() into the
 * moves document, while style changes go to setStyle().
 */
export type PopoverKind = NonNullable<PanelState['popFor']>;

/** Pixels between a popover and its button, and between it and the editor's edges. */
const GAP = 4;

/**
 * The keys become the "set:" keys of the ticks, and their order here is the order on screen.
 */
const DIMENSION_SETS: Record<DimensionSet, string> = {
  overall: 'Overall W and H',
  sections: 'Section widths',
  compartments: 'Compartment heights',
  zones: 'Zones',
  devices: 'Device sizes',
};

function dimensionsContent({ S, T, id }: Editor): TemplateResult {
  // Without switches in the current view, the ticks show the defaults.
  const on: DimensionSwitches = S.view?.auto_dims ?? AUTO_DIMS;
  const { dim_style, dim_units } = entryOf(S.moves.view_opts, S.tab) ?? {};
  // The editor's id is part of the group name, so two editors on one page do not share a group.
  const ends = { group: `${id}-ends` };
  // While "none" is on, each set shows as unticked, whatever its own switch says.
  const sets = Object.entries(DIMENSION_SETS).map(([set, name]) =>
    tick(T(name), { dm: `set:${set}` }, !!on[set] && !on.none),
  );
  // Arrows are the default: they are ticked for any dim_style other than "tick", also when none is
  // stored.
  return html`<h3>${T('Automatic dimensions')}</h3>
    <div class="pde-sets">${sets} ${tick(T('No automatic dimensions'), { dm: 'set:none' }, !!on.none)}</div>
    <h3>${T('Dimension ends')}</h3>
    ${row(
      tick(T('Arrows'), { dm: 'style:arrow' }, dim_style !== 'tick', ends),
      tick(T('Ticks'), { dm: 'style:tick' }, dim_style === 'tick', ends),
    )}
    ${tick(T('Units after the value (mm)'), { dm: 'units:mm' }, dim_units === 'mm')}`;
}

function styleContent({ T, x: { style } }: Editor): TemplateResult {
  // With the fill off, its colour field still shows the remembered style.fc, or the default, which
  // is also what switching the fill on will use.
  return html`<h3>${T('Colour')}</h3>
    ${swatches(T, style.c, 'popover')}
    <div class="pdr-row fit">
      ${fld(T('Custom colour'), { sty: 'c' }, colourOf(style.c) || DEFAULT_STYLE.c, 'color')}
      ${tick(T('Fill'), { sty: 'fon' }, !!style.f)}
      ${fld(T('Fill'), { sty: 'f' }, style.f || style.fc || DEFAULT_FILL, 'color')}
      ${fld(T('Opacity %'), { sty: 'fo' }, style.fo, 'number', { min: 0, max: 100, step: 5 })}
    </div>
    ${row(
      choice(T('Line width (mm)'), { sty: 'lw' }, style.lw, numberChoices(LWS, style.lw)),
      choice(T('Line style'), { sty: 'dash' }, style.dash, dashChoices(T)),
      choice(T('Text size (mm)'), { sty: 'ts' }, style.ts, numberChoices(TEXT_SIZES, style.ts)),
    )}`;
}

function hiddenContent(editor: Editor): TemplateResult {
  const { T } = editor;
  const rows = hiddenList(editor).map(
    ({ skey, label }) => html`<li><bdi dir="ltr">${label}</bdi>
      <button class="key slim" data-ed="show:${skey}" title=${T('Show this item again')}>${T('Show')}</button></li>`,
  );
  return html`<h3>${T('Hidden items')}</h3>
    <ul class="pde-list">${rows}</ul>
    <button class="key slim" data-ed="showall" title=${T('Show all hidden items again')}>${T('Show all')}</button>`;
}

/**
 * The Record type demands a painter for each kind, so a new kind does not compile without one.
 */
export const POPOVERS: Record<PopoverKind, (editor: Editor) => TemplateResult> = {
  dims: dimensionsContent,
  style: styleContent,
  hidden: hiddenContent,
};

/** Under its button, and inside the editor also when the strip has scrolled the button half out of it. */
function place(pop: HTMLElement, anchor: Element, host: HTMLElement): void {
  // Both boxes are in viewport pixels; subtracting the host's corner gives positions inside the
  // editor.
  const [at, frame] = [anchor.getBoundingClientRect(), host.getBoundingClientRect()];
  // In a 400 pixel wide editor, a 200 pixel popover under a button at 350 goes to 400 − 200 − 4 =
  // 196. A button at −10 gives 4. The outer Math.max wins, so a popover that is too wide keeps its
  // left edge in sight.
  const left = Math.max(GAP, Math.min(at.left - frame.left, frame.width - pop.offsetWidth - GAP));
  pop.style.left = `${Math.round(left)}px`;
  pop.style.top = `${Math.round(at.bottom - frame.top + GAP)}px`;
}

/** Paints the open popover again. It closes when the strip no longer has its button. */
export function paintPopover(editor: Editor): void {
  const { els, x } = editor;
  if (!els || !x.popFor) return;
  const anchor = els.tools.querySelector(`[data-ed="menu:${x.popFor}"]`);
  if (!anchor) return void closePopover(editor);
  // Keyed by kind, so switching popovers builds new elements instead of reusing the fields of the
  // last one.
  render(keyed(x.popFor, POPOVERS[x.popFor](editor)), els.pop);
  // Must come before place(): a hidden element has no layout, and its offsetWidth would be 0.
  els.pop.hidden = false;
  closeOnBack(els.pop, () => closePopover(editor));
  place(els.pop, anchor, els.host);
}

export function closePopover(editor: Editor): void {
  const { els, x } = editor;
  if (!els || !x.popFor) return;
  // Cleared before the strip is repainted, so that paintTools() finds no popover open. A second
  // call then returns at the guard above.
  x.popFor = null;
  els.pop.hidden = true;
  render(nothing, els.pop);
  paintTools(editor);
}

export function togglePopover(editor: Editor, kind: PopoverKind): void {
  if (editor.x.popFor === kind) return void closePopover(editor);
  editor.x.popFor = kind;
  // The strip comes first, because paintPopover() looks for its button there and closes the
  // popover if it is missing.
  paintTools(editor);
  paintPopover(editor);
  // All three are painted into one element, which keeps how far the last one was scrolled.
  editor.els?.pop.scrollTo(0, 0);
}

function switchDimensionSet(editor: Editor, set: string, on: boolean): void {
  editView(editor, 'auto-dims', (moves) => {
    // Takes "none" out in either case, so switching one set on also ends "no dimensions": { none:
    // true } with overall on becomes { overall: true }.
    const { none: _, ...others } = isObj(moves.auto_dims) ? moves.auto_dims : ({} as DimensionSwitches);
    // Switching "none" on replaces the whole object: { overall: true, zones: true } becomes {
    // none: true }, and switching it off again leaves {}.
    if (set !== 'none') moves.auto_dims = { ...others, [set]: on };
    else moves.auto_dims = on ? { none: true } : others;
  });
}

function setViewOption(editor: Editor, option: 'dim_style' | 'dim_units', value: string | null): void {
  editView(editor, 'view-opts', (moves) => {
    const options: ViewOptions = entryOf(moves.view_opts, editor.S.tab) ?? {};
    // A default is stored as an absent key, so null deletes the option.
    if (value) options[option] = value;
    else delete options[option];
    // Options are kept per tab. The spread preserves those of the other tabs, and a stored value
    // that is not an object is replaced.
    moves.view_opts = { ...(isObj(moves.view_opts) ? moves.view_opts : {}), [editor.S.tab]: options };
  });
}

/** `key` is "set:" and a set's name, "style:arrow", "style:tick" or "units:mm". */
export function changeDimensions(editor: Editor, key: string, on: boolean): void {
  // "set:zones" splits into "set" and "zones". For the two styles `on` is not consulted: the name
  // alone decides, and "arrow" clears the stored option.
  const [group, name] = key.split(':');
  if (group === 'set') switchDimensionSet(editor, name, on);
  else if (group === 'style') setViewOption(editor, 'dim_style', name === 'tick' ? name : null);
  else setViewOption(editor, 'dim_units', on ? name : null);
}

export function changeStyle(editor: Editor, field: string, value: FieldValue): void {
  // "fon" is the fill's tick, not a style field. On, it writes the remembered colour or the
  // default into f; off, it writes an empty string, which styleContent() shows as unticked.
  if (field === 'fon') setStyle(editor, 'f', value ? editor.x.style.fc || DEFAULT_FILL : '');
  else setStyle(editor, field, value);
}
