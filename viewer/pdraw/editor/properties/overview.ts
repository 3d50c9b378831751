// The Properties while nothing is selected: help, the enclosure's size, hidden items, and edits that lost their part.
import { html, nothing, type TemplateResult } from '../../../kit/markup.ts';
import type { Translate } from '../../base/texts.ts';
import { curView, hiddenList } from '../selection.ts';
import type { Editor } from '../state.ts';
import {
  actionButton,
  fact,
  facts,
  heading,
  leftToRight,
  note,
  sizeText,
  warning,
  withElement,
} from './rows.ts';
import { enclosureSourceText } from './size-info.ts';

/**
 * Each string goes to `T` whole and becomes one note, so a change of wording here also changes the
 * text that is looked up for translation.
 */
const HELP = [
  'Click a part or a shape to see its properties. Drag on empty space: select an area (Shift / Ctrl: add to the selection) · middle button or Space + drag: pan · wheel: zoom at the cursor.',
  'Keys: V select · L line · A arrow · B box · C circle · T text · D dimension · M measure (or mirror the selection) · R rotate 90° · F fit · 0 = 100 % · hold Space + drag: pan · Ctrl+A select all · Ctrl+Z / Ctrl+Y.',
];

/**
 * Returns an empty list when neither a size nor an enclosure text is known, and the template then
 * shows nothing in its place.
 */
function enclosureRows({ S, T }: Editor): unknown[] {
  const enclosure = S.model?.enclosure;
  const source = enclosureSourceText(T, enclosure);
  const rows = [];
  // The source explains the size above it, so it is noted only together with that size.
  if (S.auto?.size?.w) {
    rows.push(facts(fact(T('Box size used by the layout'), sizeText(S.auto.size))));
    if (source) rows.push(note(T('Size from: %1', source)));
  }
  // Where a source is known, the enclosure's own line gets a label that tells the two apart.
  // Without one the line stands alone.
  if (enclosure?.text) {
    const line = leftToRight(enclosure.text);
    rows.push(note(source ? withElement(T('The panel’s own enclosure line in Orvel: %1'), line) : line));
  }
  return rows;
}

/**
 * The action may carry a key that itself has colons: `runAction` joins the pieces after the first
 * one again, so 'show:a:b' reaches `showItem` as 'a:b'.
 */
const listEntry = (T: Translate, name: string, action: string, label: string) =>
  html`<li>${leftToRight(name)}${actionButton(T, action, label)}</li>`;

/**
 * Each entry is named by its label but shown again by its `skey`, so equal labels do no harm.
 */
function hiddenRows(editor: Editor) {
  const { T } = editor;
  const entries = hiddenList(editor).map(({ skey, label }) => listEntry(T, label, `show:${skey}`, 'Show'));
  if (!entries.length) return nothing;
  return html`${heading(T('Hidden items'))}
    <ul class="pde-list">${entries}</ul>
    ${actionButton(T, 'showall', 'Show all')}`;
}

/**
 * An orphan has no part to take a label from, so its `skey` is shown. 'dropall' carries no keys:
 * the action reads the orphans from the view at the moment of the click.
 */
function orphanRows({ S, T }: Editor) {
  const entries = (S.view?.orphans ?? []).map(({ skey }) => listEntry(T, skey, `drop:${skey}`, 'Drop'));
  if (!entries.length) return nothing;
  return html`${warning(T('%1 edit(s) no longer match a part', entries.length))}
    <ul class="pde-list">${entries}</ul>
    ${actionButton(T, 'dropall', 'Drop all')}`;
}

export function propsNone(editor: Editor): TemplateResult {
  const { T } = editor;
  // Undefined without a view and 0 when no dimension is detached; both leave the warning out.
  const detached = curView(editor)?.shapes.filter((shape) => shape.t === 'dim' && shape._det).length;
  return html`${HELP.map((text) => note(T(text)))} ${enclosureRows(editor)} ${hiddenRows(editor)} ${orphanRows(editor)}
    ${detached ? warning(T('%1 dimension(s) detached from their parts ⚠', detached)) : nothing}`;
}
