// Whether the server's converter may be used, and the files that it makes.
import type { BridgeResult } from '../../bridge/contract.ts';
import { paint } from '../events.ts';
import { C, type Capability, S } from '../state.ts';
import { call, fetchBytes } from './app.ts';
import { err } from './errors.ts';
import { mayEdit, WHY_CONV, WHY_KEY } from './reasons.ts';
import { errOf, t } from './texts.ts';

async function askCaps(): Promise<Capability> {
  const answer = await call('caps', {});
  if (!answer.ok) S.capsP = null;
  S.caps = answer.ok
    ? { ok: true, convert: !!answer.convert }
    : { ok: false, convert: false, error: errOf(answer) };
  paint();
  return S.caps;
}

/** What the converter can do: asked once, and again only after a failure. */
export function caps(): Promise<Capability> {
  if (!C.canEdit) return Promise.resolve({ ok: false, convert: false });
  S.capsP ??= askCaps();
  return S.capsP;
}

/** Rejects with the reason when this person cannot have files converted now. `whyNoKey` is in the screen's language. */
export async function needServer(whyNoKey = t(WHY_KEY)): Promise<void> {
  if (!mayEdit()) throw err(whyNoKey, 'nokey');
  const { convert, error } = await caps();
  if (!convert) throw err(error || t(WHY_CONV), 'noconv');
}

/** The same for an old format that is only to be viewed. */
export async function needView(): Promise<void> {
  const whyNoKey = t(
    'Opening a .%e file needs the website security “Documents — edit” (the server converts it). Open it with another app instead.',
    { e: S.ext },
  );
  if (C.canEdit) return needServer(whyNoKey);
  if (C.guest || !C.canView) throw err(whyNoKey, 'nokey');
}

export async function convertedBytes(answer: BridgeResult<{ url?: string }>): Promise<Uint8Array> {
  if (!answer.ok) throw err(errOf(answer, 'The file could not be converted.'));
  return fetchBytes(answer.url);
}
