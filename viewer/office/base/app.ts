// The screen's line to the app: its actions, its log, and the files that it serves.
import type { ActionCall } from '../../bridge/actions.ts';
import { timedActionsOf } from '../../bridge/time-limit.ts';
import type { OfficeActions } from '../actions.ts';
import { S } from '../state.ts';
import { err } from './errors.ts';
import { $ } from './page.ts';
import { t } from './texts.ts';

const callApp = timedActionsOf<OfficeActions>({
  openEnded: ['pick_image', 'share', 'phone', 'openwith', 'pdf', 'open_live', 'letter_preview', 'letter_pdf'],
});

/** While an action runs behind the busy layer, this text takes the place of its label. */
export function prog(text: string): void {
  if (S.busy && text) $('busyt').textContent = text;
}

/** Runs an action in the app; never rejects. */
export const call: ActionCall<OfficeActions> = (action, ask, bytes) => callApp(action, ask, bytes, prog);

/** A server's path with its query. Absent and empty values are left out. */
export function pathWith(path: string, ask: object): string {
  const query = Object.entries(ask)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    .join('&');
  return query ? `${path}?${query}` : path;
}

export const log = (text: string): void => window.VaroBridge.log(`[oed] ${text}`);

export const haptic = (): void => void call('haptic', { kind: 'click' });

export const u8 = (text: string): Uint8Array => new TextEncoder().encode(text);

/** The bytes at an address of the app's local origin. */
export async function fetchBytes(address: string | undefined): Promise<Uint8Array> {
  try {
    const reply = address ? await fetch(address, { cache: 'no-store' }) : null;
    if (reply?.ok) return new Uint8Array(await reply.arrayBuffer());
  } catch (failure) {
    log(`fetch failed: ${failure}`);
  }
  throw err(t('The file could not be read.'));
}
