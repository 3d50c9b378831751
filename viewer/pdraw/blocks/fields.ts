// The right pane: the open symbol's own fields, and under them those of its selected primitive.
import { html, live, nothing } from '../../kit/markup.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import type { SymbolPrimitive } from '../base/symbol.ts';
import type { Translate } from '../base/texts.ts';
import { own, str } from '../base/values.ts';
import { LW } from '../output/ink.ts';
import { pickerColour } from './colours.ts';
import {
  type Button,
  button,
  choice,
  labelled,
  numberInput,
  type Option,
  row,
  textInput,
  tick,
  translated,
} from './controls.ts';
import { type EditedSymbol, KINDS } from './records.ts';
import { ATTR_KEYS, fieldsOf, isFilled, NUMF } from './shapes.ts';
import { type BlockEditor, selectedPrim } from './state.ts';

/**
 * The keys are what `symbol.stretch` holds; the labels are English texts that `translated` puts in
 * the language.
 */
const STRETCHES = { scale: 'scale to the box', fixed: 'keep its size' };

/**
 * Each `command` must be a key of `COMMANDS` in input.ts, or a press does nothing.
 */
const SHAPE_BUTTONS: Button[] = [
  { command: 'fwd', label: 'Bring forward', what: 'Move the selected shape one step forward' },
  { command: 'back', label: 'Send back', what: 'Move the selected shape one step back' },
  { command: 'dupp', label: 'Duplicate', what: 'Duplicate the selected shape' },
  { command: 'delp', label: 'Delete shape', what: 'Delete the selected shape', look: 'slim stop-word' },
];

function history(T: Translate, { ver, updated_by_name, updated_at }: EditedSymbol): string {
  const version = T('Version %1', ver);
  if (!updated_by_name) return version;
  // The name is isolated so that it keeps its own direction inside a sentence of the other one.
  return `${version} · ${T('Saved by %1 at %2', isolated(updated_by_name), ltr(updated_at))}`;
}

/**
 * A field is named after what it changes: input.ts splits `symbol.w` at the dot, finds its handler
 * by `symbol` and passes `w` on to `setSymbolField`.
 */
function symbolFields(T: Translate, symbol: EditedSymbol) {
  // The file input has no `data-field`, so its `input` event finds no handler; the `change`
  // listener takes the file from it.
  const picker = html`<label class="key pdb-file">${T('Import SVG')}<input type="file" accept=".svg,image/svg+xml"></label>`;
  return [
    html`<h3>${T('Symbols')}${symbol.id ? html`<small>${history(T, symbol)}</small>` : nothing}</h3>`,
    labelled(T('Key'), textInput('symbol.key', symbol.key, 'ltr'), 'beside'),
    labelled(T('Name'), textInput('symbol.name', symbol.name, 'auto'), 'beside'),
    labelled(T('Arabic name'), textInput('symbol.name_ar', symbol.name_ar, 'rtl'), 'beside'),
    row(
      labelled(T('Kind'), choice('symbol.kind', translated(T, KINDS), symbol.kind)),
      labelled(T('Brand'), textInput('symbol.brand', symbol.brand, 'ltr', T('brand-neutral'))),
    ),
    row(
      labelled(T('Width (mm)'), numberInput('symbol.w', symbol.w, 0.5, 0.5)),
      labelled(T('Height (mm)'), numberInput('symbol.h', symbol.h, 0.5, 0.5)),
    ),
    row(
      labelled(T('Stretch'), choice('symbol.stretch', translated(T, STRETCHES), symbol.stretch), 'wide'),
      picker,
    ),
  ];
}

/**
 * A value is its own label unless told otherwise. With `T` passed in, it doubles as the English
 * text: `middle` is stored and its translation is shown.
 */
const named = (values: string[], label = (value: string) => value) =>
  values.map((value): Option => [value, label(value)]);

/**
 * Only the two lettered kinds have these fields: `text` edits its own words, `attr` picks its key
 * from a list. A missing anchor shows as `middle`, which is also how the hit test places the
 * letters.
 */
function textFields(T: Translate, prim: SymbolPrimitive) {
  if (prim.t !== 'text' && prim.t !== 'attr') return nothing;
  return [
    prim.t === 'text'
      ? labelled(T('Value'), textInput('shape.v', prim.v, 'ltr'), 'beside')
      : labelled(T('Attribute'), choice('shape.key', named(ATTR_KEYS), str(prim.key)), 'beside'),
    row(
      labelled(
        T('Anchor'),
        choice('shape.anchor', named(['start', 'middle', 'end'], T), prim.anchor || 'middle'),
      ),
      tick('shape.b', T('Bold'), prim.b),
    ),
  ];
}

function shapeFields(T: Translate, prim: SymbolPrimitive, canEdit: boolean) {
  // A kind that `NUMF` does not list gets no number fields. No `min` is passed, so a coordinate
  // may be negative and the decimal keypad, which has no minus sign, is not asked for.
  const numbers = (own(NUMF, str(prim.t)) ?? []).map((name) =>
    labelled(name, numberInput(`shape.${name}`, fieldsOf(prim)[name], 0.5)),
  );
  // A colour input takes six digits only, so `#abc` shows as `#aabbcc`, and a missing colour as
  // `otherwise`. That is for display: painting the field does not write to the primitive.
  const picker = (name: 'c' | 'f', otherwise: string) =>
    html`<input type="color" data-field="shape.${name}" .value=${live(pickerColour(prim[name], otherwise))}>`;
  // The entry is spread last, so its own `look` replaces `slim`, as it does for the delete button.
  const buttons = SHAPE_BUTTONS.map((entry) => button(T, { look: 'slim', ...entry }));
  return [
    html`<h3>${T('Shape')}: <bdi>${str(prim.t)}</bdi></h3>`,
    html`<div class="pdr-row pdb-numbers" dir="ltr">${numbers}</div>`,
    textFields(T, prim),
    row(
      labelled(T('Line weight'), choice('shape.lw', named(Object.keys(LW), T), str(prim.lw) || 'normal')),
      labelled(T('Colour'), picker('c', '#000000')),
      labelled(T('Fill'), picker('f', '#ffffff')),
    ),
    row(tick('shape.nofill', `${T('Fill')} ✕`, !isFilled(prim)), tick('shape.dash', T('Dashed'), prim.dash)),
    canEdit ? html`<div class="pde-btns">${buttons}</div>` : nothing,
  ];
}

/**
 * Without the right to edit, the disabled fieldsets still show the values, but the shape's buttons
 * are left out altogether.
 */
export function rightPane({ T, state }: BlockEditor) {
  if (!state.cur) return nothing;
  const prim = selectedPrim(state);
  return html`<fieldset class="pde-props" ?disabled=${!state.canEdit}>${symbolFields(T, state.cur)}</fieldset>
    ${prim ? html`<fieldset class="pde-props pdb-shape" ?disabled=${!state.canEdit}>${shapeFields(T, prim, state.canEdit)}</fieldset>` : nothing}`;
}
