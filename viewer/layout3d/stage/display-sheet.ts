// The Display sheet, and the lists of hidden and of removed parts that take its place.
import { html, nothing, render, repeat, type TemplateResult } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import type { RemovedEntry } from '../actions.ts';
import { el } from '../base/elements.ts';
import { hidList, kindEnglish, kindWord, partById, remOf, taggedDevices } from '../base/parts.ts';
import { icon, t } from '../base/texts.ts';
import { type GroupKey, S } from '../state.ts';

/** The groups of parts that are switched together, in the sheet's order, with their English names. */
const GROUPS: readonly (readonly [key: GroupKey, label: string])[] = [
  ['enclosure', 'Enclosure'],
  ['plates', 'Mounting plates'],
  ['rails', 'Rails & ducts'],
  ['copper', 'Copper'],
  ['devices', 'Devices'],
  ['other', 'Other parts'],
];

const count = (n: number) => html`<span class="n">${n}</span>`;

const toggle = (act: string, label: string, on: boolean, n = 0, tip = '') =>
  html`<button class="switch" data-act=${act} aria-pressed=${on} title=${tip || nothing}>${label} ${n ? count(n) : nothing}</button>`;

/** Leads to a list that takes the sheet's place; nothing while that list is empty. */
const list = (act: string, label: string, n: number, tip: string) =>
  n
    ? html`<button class="key" data-act=${act} title=${tip}>${icon('eyeoff')}${t(label, { n })}</button>`
    : nothing;

function switches(counts: Readonly<Record<string, number>>) {
  const { door = 0, doorDevs = 0, devices = 0 } = counts;
  const onDoors = t(
    'Show or hide the devices mounted on the doors (pilot lights, push buttons, meters, handles) — hide them to see inside',
  );
  const removed = remOf();
  return html`
    ${door ? toggle('doors', t('Doors'), S.doors, door) : nothing}
    ${doorDevs ? toggle('doordevs', t('Devices on doors'), S.doorDevs, doorDevs, onDoors) : nothing}
    ${GROUPS.filter(([key]) => counts[key]).map(
      ([key, label]) =>
        html`<button class="switch" data-grp=${key} aria-pressed=${S.groups[key] !== false}>${t(label)} ${count(counts[key])}</button>`,
    )}
    ${taggedDevices().length ? toggle('tags', t('Device tags'), S.tags) : nothing}
    ${
      devices
        ? html`<button class="switch" data-act="amps" aria-pressed=${S.amps} aria-busy=${S.ampsBusy !== 0}>${t('Amps')}</button>`
        : nothing
    }
    ${list('hidden', 'Hidden (%n)', hidList().length, t('Show the parts you hid and bring them back'))}
    ${toggle('edges', t('Edges'), S.edges)}
    ${list(
      'removed',
      'Removed (%n)',
      removed?.can ? removed.items.length : 0,
      t('The parts removed from this 3D for everyone — Restore brings one back'),
    )}`;
}

/** Head and body of the sheet. */
const displaySheet = (): TemplateResult => html`
  <header><h2>${t('Display')}</h2>
    <button class="key bare icon-only" data-act="layers" aria-label=${t('Close')}>${icon('x')}</button></header>
  <div class="in">
    <div class="see-through"><span aria-hidden="true">${t('See-through')}</span>
      <input id="opacity" class="slider" type="range" min="5" max="100" step="5" .value=${String(S.opacity)}
        aria-label=${t('Enclosure opacity')}><output id="opv" class="ltr">${S.opacity} %</output></div>
    <div class="wrap">${switches(S.view?.counts ?? {})}</div>
  </div>`;

function hiddenRow({ id, tag, desc, kind }: ModelPart) {
  const word = kindWord(kind);
  const about = desc && desc !== word && desc !== kindEnglish(kind) ? desc : tag && word;
  return html`<li><div class="what">${tag ? html`<b class="tag">${tag}</b>` : html`<b>${word}</b>`}
      ${about ? html`<small dir="auto">${about}</small>` : nothing}</div>
    <button class="key slim" data-act="unhide" data-node=${id}>${icon('eye')}${t('Show')}</button></li>`;
}

/** The parts the user hid on this panel, the last one first, each with the way back. */
function paintHidden(): TemplateResult {
  const parts = hidList()
    .map(partById)
    .filter((part) => part !== null)
    .reverse();
  return html`
    <header><h2>${t('Hidden parts')} <span class="n ltr">${parts.length}</span></h2>
      <button class="key bare icon-only" data-act="layers" aria-label=${t('Close')}>${icon('x')}</button></header>
    <div class="in">${
      parts.length
        ? html`<ul class="rows">${repeat(parts, ({ id }) => id, hiddenRow)}</ul>
          <button class="key" data-act="unhide-all">${icon('eye')}${t('Show all')}</button>`
        : t('Nothing is hidden.')
    }</div>`;
}

/** When, as the server wrote it, to the minute. A line breaks at the hyphens of a date. */
function written(at?: string | null) {
  const minute = (at ?? '').slice(0, 16).replace('T', ' ');
  return minute && html`<time>${minute}</time>`;
}

/** What is known of a removal beside the part's name. */
const removalNotes = ({ tag, desc, by, at, note, here }: RemovedEntry) =>
  [tag && desc, by, written(at), note && `“${note}”`, here === '' && t('Not in this 3D run')].filter(Boolean);

function removedRow(entry: RemovedEntry, can: boolean) {
  const { rid, tag, desc, kind } = entry;
  const notes = removalNotes(entry);
  return html`<li><div class="what">${tag ? html`<b class="tag">${tag}</b>` : html`<b dir="auto">${desc || kindWord(kind)}</b>`}
      ${notes.length ? html`<small>${notes.map((fact, i) => html`${i ? ' · ' : ''}<bdi>${fact}</bdi>`)}</small>` : nothing}</div>
    ${
      can
        ? html`<button class="key slim" data-act="restore" data-rid=${rid}
          title=${t('Bring this part back into the 3D for everyone')}>${icon('eye')}${t('Restore')}</button>`
        : nothing
    }</li>`;
}

/** The parts taken out of this export for everyone, each with the way back for those who may. */
function paintRemoved(): TemplateResult {
  const { items, can } = remOf() ?? { items: [], can: false };
  return html`
    <header><h2>${t('Removed parts')} <span class="n ltr">${items.length}</span></h2>
      <button class="key bare icon-only" data-act="layers" aria-label=${t('Close')}>${icon('x')}</button></header>
    <div class="in">${
      items.length
        ? html`<ul class="rows">${repeat(
            items,
            ({ rid }) => rid,
            (entry) => removedRow(entry, can),
          )}</ul>`
        : t('Nothing is removed.')
    }</div>`;
}

const SHEETS = { layers: displaySheet, hidden: paintHidden, removed: paintRemoved };

/** Brings the open sheet over the stage up to date. Three sheets share the place. */
export function paintLayers(): void {
  if (S.sheet && S.view) render(SHEETS[S.sheet](), el('layers'));
}
