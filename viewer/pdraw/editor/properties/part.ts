// The Properties of one placement: what it is, the size that it is drawn at and why, its position and its texts.
import { html, nothing, type TemplateResult } from '../../../kit/markup.ts';
import { ltr } from '../../../kit/texts.ts';
import { boundsAround, plCorners, plOwnSize, signedDeg } from '../../base/frames.ts';
import type { Placement } from '../../base/layout.ts';
import type { EnclosureInfo, PanelPart } from '../../base/model.ts';
import type { Translate } from '../../base/texts.ts';
import { r2, str } from '../../base/values.ts';
import { deviceLabel } from '../../model/sizes.ts';
import { labelOf } from '../../moves/application.ts';
import { curView } from '../selection.ts';
import type { Editor } from '../state.ts';
import { fld, row, tick } from './fields.ts';
import {
  type Action,
  actionButton,
  buttons,
  faceText,
  fact,
  facts,
  heading,
  leftToRight,
  lockRow,
  note,
  proseFact,
  remark,
  sizeText,
  warning,
  warningWords,
  withElement,
} from './rows.ts';
import { isDrawnToSize, lineOf, partOf, type SizeInfo, sizeUsed, sourceText } from './size-info.ts';

/** Millimetres by which a part may be drawn off its size without a warning. */
const SIZE_TOLERANCE = 1;

/**
 * A TAG set on the placement goes before the model's. An emptied one counts as missing, so the
 * model's tag shows again.
 */
const tagOf = (it: Placement, part: PanelPart | null) => it.attrs?.TAG || part?.tag || '';

/**
 * Each flag is both the name of a property of the placement and the text to translate. Without a
 * tag the title falls back to `labelOf`.
 */
function title(T: Translate, it: Placement, part: PanelPart | null) {
  const flags = (['added', 'moved', 'rotated'] as const).filter((flag) => it[flag]);
  return html`<p class="pde-title"><b class="tag" dir="ltr">${tagOf(it, part) || labelOf(it)}</b>
    <span>${leftToRight(it.role)}${flags.map((flag) => ` · ${T(flag)}`)}</span></p>`;
}

/**
 * The placement's own size record is asked first, then that of its line. A record without a
 * `desc_transformed` is passed over, and the part's text serves when neither has one.
 */
function descriptionOf({ S }: Editor, it: Placement, part: PanelPart): string {
  const records = [it.size, lineOf(S.data?.lines, it)?.size] as ({ desc_transformed?: string } | undefined)[];
  return str(records.find((size) => size?.desc_transformed)?.desc_transformed ?? part.text);
}

/**
 * `part` is null when the model has none for this placement. The device, description, definition
 * and section rows then drop out, while the line can still come from the placement itself.
 */
function identity(editor: Editor, it: Placement, part: PanelPart | null) {
  const { S, T } = editor;
  const tag = tagOf(it, part);
  const device = part && deviceLabel(part.device);
  const description = part && descriptionOf(editor, it, part);
  const brand = S.lib?.get(it.sym)?.brand;
  return html`${heading(T('Identity'))}
    ${facts(tag && fact(T('Tag'), tag), fact(T('Role'), it.role || '—'), device && fact(T('Device'), device))}
    ${description ? note(leftToRight(description)) : nothing}
    ${facts(
      part && fact(T('Definition'), part.def_id || it.def_id || '—'),
      (part || it.line_id) && fact(T('Orvel line'), part?.line_id || it.line_id || '—'),
      part && fact(T('Section'), part.section || 1),
      fact(T('Symbol'), it.sym, brand ? remark(`${T('brand override')} ${brand}`) : nothing),
    )}`;
}

/**
 * Current, poles, breaking capacity or motor power in kW bring up the block; the frame and kVAR
 * only add rows to it. A rating of 0 is left out like a missing one.
 */
function ratings(T: Translate, { current, poles, ka, frame, kw, kvar }: PanelPart) {
  if (!(current || poles || ka || kw)) return nothing;
  return html`${heading(T('Ratings'))}
    ${facts(
      current && fact(T('Current'), `${Math.round(current)} A`),
      poles && fact(T('Poles'), `${poles}P`),
      ka && fact(T('Breaking capacity'), `${ka} kA`),
      frame && fact(T('Frame'), frame),
      kw && fact(T('Motor'), `${kw} kW`),
      kvar && fact(T('Motor'), `${kvar} kVAR`),
    )}`;
}

function sizeWarning(T: Translate, it: Placement, used: SizeInfo, readOnly: boolean) {
  // The size used is given upright, so the drawn one is turned back before the two are compared.
  // Otherwise a 45 × 90 part lying on its side would seem 45 off both ways.
  const upright = plOwnSize(it);
  // The larger of the two deviations decides: 90.8 × 45 against 90 × 45 is 0.8 off and passes, 92
  // × 45 is 2 off and warns.
  if (Math.max(Math.abs(upright.w - used.w), Math.abs(upright.h - used.h)) <= SIZE_TOLERANCE) return nothing;
  const values = [ltr(faceText(upright)), ltr(faceText(used)), sourceText(T, used)];
  // The button leads to `setItemField`, which applies the same `sizeUsed` that the warning
  // compares with. A fixed or read-only placement gets the warning without it.
  const reset = readOnly || it.movable === false ? nothing : actionButton(T, 'reset-size-used', 'Reset size');
  return warning(T('Drawn %1 differs from its size %2 (%3).', ...values), reset);
}

function size(editor: Editor, it: Placement, readOnly: boolean) {
  const { T } = editor;
  const used = sizeUsed(editor, it);
  const base = used?.base;
  const angle = signedDeg(it.rot);
  // The text is looked up with its degree sign, which is then taken out of it and put into the
  // inserted element. Number and sign so stay together, left to right, in a right-to-left sentence
  // too.
  const turned = withElement(T('turned %1°').replace('%1°', '%1'), leftToRight(`${angle}°`));
  const drawnRemarks = [
    angle ? remark(turned) : nothing,
    it.resized ? warningWords(`${T('resized by user')} ⚠`) : nothing,
  ];
  // The base size gets a row only where it differs from the size used. The warning is left to
  // parts for which `isDrawnToSize` holds, since others are not expected to match.
  return html`${heading(T('Size'))}
    ${facts(
      used && fact(T('Size used'), sizeText(used)),
      used && proseFact(T('Source'), sourceText(T, used)),
      base && (base.w !== used.w || base.h !== used.h) && fact(T('Base size'), sizeText(base)),
      fact(T('Drawn'), faceText(it), drawnRemarks),
    )}
    ${used && isDrawnToSize(it, used) ? sizeWarning(T, it, used, readOnly) : nothing}`;
}

function enclosureLine({ line_id, qty, text, name }: EnclosureInfo): string {
  const line = line_id ? `Orvel ${line_id}${qty ? `:${qty}` : ''} ` : '';
  return `${line}«${str(text || name)}»`;
}

/**
 * Serves the enclosure and the plate alike, so it takes its facts from the layout, the model and
 * the view and not from the selected placement. Without a known size the heading gets an empty
 * text.
 */
function enclosure(editor: Editor) {
  const { S, T } = editor;
  const plate = curView(editor)?.items.find(({ role }) => role === 'plate');
  return html`${heading(withElement(T('Enclosure %1'), leftToRight(S.auto?.size?.w ? sizeText(S.auto.size) : '')))}
    ${S.model?.enclosure ? note(leftToRight(enclosureLine(S.model.enclosure))) : nothing}
    ${plate ? facts(fact(T('Plate face'), `${faceText(plate)} mm`)) : nothing}`;
}

function position(editor: Editor, it: Placement, readOnly: boolean) {
  const { T } = editor;
  // Position is that of the turned part's outline: its left edge, and its lower edge counted up
  // from the bottom of the view. `wantedGeometry` turns typed values back the same way, so the two
  // must change together.
  const { x0, y1 } = boundsAround(plCorners(it));
  // A lock disables these fields, as `setItemField` would refuse their changes anyway.
  const disabled = readOnly || !!it.lock;
  // Rounds only what is shown. The width and height are those on the drawing, so they swap when
  // the part is turned on its side.
  const length = (label: string, key: string, value: number, min?: number) =>
    fld(T(label), key, r2(value), 'number', { step: 1, min, disabled });
  return html`${heading(T('Position'))} ${note(T('from the panel’s bottom-left'))}
    ${it.lock ? lockRow(T, !readOnly) : nothing}
    ${row(
      length('X (mm)', 'x', x0),
      length('Y (mm)', 'y', (curView(editor)?.h ?? 0) - y1),
      fld(T('Rotation (°)'), 'rot', signedDeg(it.rot), 'number', { step: 15, disabled }),
    )}
    ${row(length('W (mm)', 'w', it.w, 1), length('H (mm)', 'h', it.h, 1))}
    ${row(tick(T('Mirror X'), 'mx', !!it.mx, { disabled }), tick(T('Mirror Y'), 'my', !!it.my, { disabled }))}`;
}

/**
 * The 'attr:' before the key is what `setItemField` recognises as a text. The caller passes only
 * the read-only state as `disabled`, so a locked part keeps these fields open.
 */
function attributes(T: Translate, it: Placement, disabled: boolean) {
  const field = (key: string) => fld(key, `attr:${key}`, str(it.attrs?.[key]), 'text', { disabled });
  return html`${heading(T('Attributes'))} ${row(field('TAG'), field('NAME'))} ${row(field('RATING'), field('LOAD'))}`;
}

/**
 * A locked part is offered none of these: the resets would be refused, and its lock row takes the
 * place of the last one.
 */
const UNLOCKED_ACTIONS: Action[] = [
  ['reset-size', 'Reset size'],
  ['reset-pos', 'Reset position'],
  ['reset-rot', 'Reset rotation'],
  ['rot90', 'Rotate 90°'],
  ['lock', 'Lock position'],
];

function actionsOf(it: Placement): Action[] {
  // Something fixed can at most be hidden, and the enclosure not even that.
  if (it.movable === false) return it.role === 'enclosure' ? [] : [['hide', 'Hide item']];
  // An added part is deleted; one from the layout is hidden, and the overview lists it for showing
  // again.
  return [...(it.lock ? [] : UNLOCKED_ACTIONS), it.added ? ['delete', 'Delete'] : ['hide', 'Hide item']];
}

/** Read-only, it has no buttons and its fields are disabled. The datasheet slot is left empty, for the window. */
export function propsItem(editor: Editor, it: Placement, readOnly = false): TemplateResult {
  const { S, T, opts } = editor;
  const part = partOf(S.model, it);
  // Only an explicit `false` fixes a placement; a missing `movable` counts as movable. Fixed ones
  // get neither position nor attribute fields.
  const fixed = it.movable === false;
  // `paintBlock` looks for the `data-ds` element after rendering and hands it to
  // `opts.datasheets`. Added parts have no such slot.
  return html`${title(T, it, part)} ${identity(editor, it, part)} ${part ? ratings(T, part) : nothing}
    ${opts.datasheets && !it.added ? html`<div class="pde-ds" data-ds=${it.skey || it.pid}></div>` : nothing}
    ${size(editor, it, readOnly)}
    ${fixed && (it.role === 'enclosure' || it.role === 'plate') ? enclosure(editor) : nothing}
    ${fixed ? nothing : [position(editor, it, readOnly), attributes(T, it, readOnly)]}
    ${readOnly ? nothing : buttons(T, actionsOf(it))}`;
}
