// Loads the live editing engine on first use: the copy that the app offers, else the one that ships with the pages.
import { within } from '../../bridge/time-limit.ts';
import type { Engine } from '../../codoc/engine.ts';
import { call, log } from '../base/app.ts';
import { OED } from '../base/components.ts';
import { err } from '../base/errors.ts';
import { addScript } from '../base/scripts.ts';
import { t } from '../base/texts.ts';
import { S } from '../state.ts';

/** The app names its copy at once, or the shipped engine is taken. */
const OFFER_MS = 5000;

/** A SHA-256 digest in base64. A browser ignores one that is malformed, and runs the script unchecked. */
const DIGEST = /^[A-Za-z0-9+/]{43}=$/;

const published = (): Engine | null => (window.VaroCodoc?.Session ? window.VaroCodoc : null);

/** The engine of a script that has run, else null. */
async function engineOf(address: string, integrity?: string): Promise<Engine | null> {
  await addScript(address, integrity);
  return published();
}

async function offered(): Promise<Engine | null> {
  const answer = await within({ ms: OFFER_MS }, () => call('codoc_lib', {}));
  if (!answer?.ok || !answer.url || !DIGEST.test(answer.sha256 ?? '')) return null;
  try {
    return await engineOf(answer.url, `sha256-${answer.sha256}`);
  } catch {
    return null;
  }
}

async function load(): Promise<Engine> {
  const copy = await offered();
  if (copy) {
    log(`live editing: the server's copy, ${copy.version}`);
    return copy;
  }
  const shipped = await engineOf(OED.codoc);
  if (!shipped) throw err(t('The live editing could not be loaded.'));
  log("live editing: the app's own copy");
  return shipped;
}

/** The engine, loaded once for all callers. After a failure the next call tries again. */
export async function coLib(): Promise<Engine> {
  const engine = published();
  if (engine) return engine;
  S.coLibP ??= load().finally(() => {
    S.coLibP = null;
  });
  return S.coLibP;
}
