// The Display sheet: what of the model is drawn, and how.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { hidList, remOf, taggedDevices } from '../parts/current.ts';
import { icon, t } from '../shell/texts.ts';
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

/**
 * A zero `n` leaves the number out and an empty `tip` leaves the title out, so Edges passes
 * neither, while "Devices on doors" passes both.
 */
const deed = (act: string, label: string, on: boolean, n = 0, tip = '') =>
  html`<button class="switch" data-act=${act} aria-pressed=${on} title=${tip || nothing}>${label} ${n ? count(n) : nothing}</button>`;

/** Leads to a list that takes the sheet's place; nothing while that list is empty. */
const list = (act: string, label: string, n: number, tip: string) =>
  n
    ? html`<button class="key" data-act=${act} title=${tip}>${icon('eyeoff')}${t(label, { n })}</button>`
    : nothing;

/**
 * Builds the row of switches from what the model holds: a switch whose count is 0 or missing is
 * left out, and only Edges stands there unconditionally. With { door: 2, devices: 14 } the row has
 * Doors 2, Devices 14, Amps and Edges, but no "Devices on doors"; tags, hidden and removed parts
 * add theirs from their own lists.
 */
function switches(counts: Readonly<Record<string, number>>) {
  // `displaySheet` passes {} while there is no view, so each count needs its 0.
  const { door = 0, doorDevs = 0, devices = 0 } = counts;
  const onDoors = t(
    'Show or hide the devices mounted on the doors (pilot lights, push buttons, meters, handles) — hide them to see inside',
  );
  // May be empty. Where it is, or where `can` is false, the list below gets 0 and its button is
  // not drawn.
  const removed = remOf();
  // A group without an entry in `S.groups` counts as on, since only an explicit false releases its
  // button. `S.ampsBusy` holds the export id while the ratings are being read and 0 otherwise,
  // hence the comparison with 0 for aria-busy.
  return html`
    ${door ? deed('doors', t('Doors'), S.doors, door) : nothing}
    ${doorDevs ? deed('doordevs', t('Devices on doors'), S.doorDevs, doorDevs, onDoors) : nothing}
    ${GROUPS.filter(([key]) => counts[key]).map(
      ([key, label]) =>
        html`<button class="switch" data-grp=${key} aria-pressed=${S.groups[key] !== false}>${t(label)} ${count(counts[key])}</button>`,
    )}
    ${taggedDevices().length ? deed('tags', t('Device tags'), S.tags) : nothing}
    ${
      devices
        ? html`<button class="switch" data-act="amps" aria-pressed=${S.amps} aria-busy=${S.ampsBusy !== 0}>${t('Amps')}</button>`
        : nothing
    }
    ${list('hidden', 'Hidden (%n)', hidList().length, t('Show the parts you hid and bring them back'))}
    ${deed('edges', t('Edges'), S.edges)}
    ${list(
      'removed',
      'Removed (%n)',
      removed?.can ? removed.items.length : 0,
      t('The parts removed from this 3D for everyone — Restore brings one back'),
    )}`;
}

/** Head and body of the sheet. */
export const displaySheet = (): TemplateResult => html`
  <header><h2>${t('Display')}</h2>
    <button class="key bare icon-only" data-act="layers" aria-label=${t('Close')}>${icon('x')}</button></header>
  <div class="in">
    <div class="see-through"><span aria-hidden="true">${t('See-through')}</span>
      <input id="opacity" class="slider" type="range" min="5" max="100" step="5" .value=${String(S.opacity)}
        aria-label=${t('Enclosure opacity')}><output id="opv" class="ltr">${S.opacity} %</output></div>
    <div class="wrap">${switches(S.view?.counts ?? {})}</div>
  </div>`;
