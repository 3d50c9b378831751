// The screen's line to the app: its actions, its log, and the files that it serves.
import { type ActionCall, actionsOf } from '../../bridge/actions.ts';
import { CHECK_FIRST } from '../../kit/failure.ts';
import type { OfficeActions } from '../actions.ts';
import { S } from '../state.ts';
import { err } from './errors.ts';
import { $ } from './page.ts';
import { t } from './texts.ts';

/** Well beyond the time after which the app gives up by itself. */
const GIVE_UP_MS = 300_000;

/** These answer when the person comes back from the picker, the share sheet or another screen. */
const OPEN_ENDED = [
  'pick_image',
  'share',
  'phone',
  'openwith',
  'pdf',
  'open_live',
  'letter_preview',
  'letter_pdf',
];

const callApp = actionsOf<OfficeActions>();

/** While an action runs behind the busy layer, this text takes the place of its label. */
export function prog(text: string): void {
  if (S.busy && text) $('busyt').textContent = text;
}

/** The answer, or `instead` once it is overdue. */
export function within<Answer>(ms: number, answer: Promise<Answer>, instead: Answer): Promise<Answer> {
  return new Promise((settle) => {
    const timer = setTimeout(settle, ms, instead);
    void answer.then(settle).finally(() => clearTimeout(timer));
  });
}

/** Runs an action in the app; never rejects. An answer that never comes ends as one without a verdict. */
export const call: ActionCall<OfficeActions> = (action, ask, bytes) => {
  const answer = callApp(action, ask, bytes, prog);
  if (OPEN_ENDED.includes(action)) return answer;
  const error = t(CHECK_FIRST);
  return within(GIVE_UP_MS, answer, { ok: false, code: 'unknown', error } as Awaited<typeof answer>);
};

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
