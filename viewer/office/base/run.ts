// One action at a time, behind the busy layer.
import { paint } from '../events.ts';
import { S } from '../state.ts';
import { log } from './app.ts';
import { messageOf } from './errors.ts';
import { $, toast } from './page.ts';
import { WHY_BUSY } from './reasons.ts';
import { t } from './texts.ts';

function busy(label: string): void {
  S.busy = label !== '';
  $('busyt').textContent = label;
  $('busy').hidden = !S.busy;
  paint();
}

/** Does the work under an English label and answers its result. False: it failed or another runs; the person was told. */
export async function run<Result>(
  label: string,
  work: () => Result | Promise<Result>,
): Promise<Result | false> {
  if (S.busy) {
    toast(t(WHY_BUSY), 'warn');
    return false;
  }
  busy(t(label));
  try {
    return await Promise.resolve().then(work);
  } catch (failure) {
    toast(messageOf(failure), 'err');
    log(`run failed: ${failure instanceof Error ? failure.stack || failure.message : failure}`);
    return false;
  } finally {
    busy('');
  }
}

/** Shows an English reason as a warning, and answers whether there was one. */
export function refused(why: string): boolean {
  if (why) toast(t(why), 'warn');
  return why !== '';
}
