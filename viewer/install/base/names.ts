// What items, surfaces, categories, people and times are called on the screen.
import { localDate, localSecond } from '../../kit/local-time.ts';
import { ltr } from '../../kit/texts.ts';
import type { InstallRow, InstallSurface } from '../record.ts';
import { t } from './texts.ts';

const SURF = new Map([
  ['plate', 'Mounting plate %n'],
  ['door', 'Door %n'],
  ['gland', 'Gland plate'],
  ['side_l', 'Left side'],
  ['side_r', 'Right side'],
  ['roof', 'Roof'],
  ['back', 'Back'],
]);

/** The categories, in the order in which lists show them. */
export const CAT: ReadonlyMap<string, string> = new Map([
  ['rail', 'DIN rail'],
  ['duct', 'Wire duct'],
  ['cu_bar', 'Busbar'],
  ['cu_sup', 'Busbar holder'],
  ['wall', 'Wall cut-out'],
  ['dev_door', 'Door device'],
  ['dev_rail', 'Device on a rail'],
  ['dev_plate', 'Device on the plate'],
  ['acc', 'Accessory'],
]);

export const surfName = (surface: InstallSurface | null | undefined): string =>
  surface ? t(SURF.get(surface.type) ?? 'Inside the enclosure', { n: surface.n || 1 }) : '';

/** Empty for an unknown category. */
export const catName = (cat = ''): string => t(CAT.get(cat) ?? '');

/** The name that an item goes by. */
export const tagOf = (row: InstallRow): string => row.tag || row.pn?.[0] || row.dt || '—';

/** The first and the last word of a name that has more than two. */
export function shortName(name = ''): string {
  const words = name.trim().split(/\s+/);
  return words.length > 2 ? `${words[0]} ${words.at(-1)}` : name;
}

/** Who installed the item. */
export const bnOf = (row: InstallRow): string => row.bn || shortName(row.by);

/** A time to the minute. */
export const fmtAt = (at = ''): string => at.slice(0, 16).replace('T', ' ');

/** Who installed the item, and when. */
export const whoTxt = (row: InstallRow): string =>
  row.at ? `${bnOf(row)} · ${ltr(fmtAt(row.at))}` : bnOf(row);

/** Now, as the server writes times: "2026-03-09 14:05:00". */
export function nowStr(): string {
  const now = new Date();
  return `${localDate(now)} ${localSecond(now)}`;
}

export const todayStr = (): string => nowStr().slice(0, 10);
