// What the app tells the screen by itself.
import { haptic } from '../../workshop/feedback.ts';
import type { InstallPushes } from '../actions.ts';
import { log } from '../base/app.ts';
import { reportRefusal } from '../base/notices.ts';
import { t } from '../base/texts.ts';
import { poll, pollWhole } from './loading.ts';
import { setPending } from './offline-taps.ts';

const HANDLERS: { [Name in keyof InstallPushes]: (data: InstallPushes[Name]) => unknown } = {
  live: () => poll(true),
  pending: ({ n }) => setPending(n),
  conflict({ msg }) {
    reportRefusal(typeof msg === 'string' && msg ? msg : t('It could not be saved.'));
    haptic('long');
    // Only a whole read can settle this, as a refused tap leaves no change for `since` to find.
    return pollWhole();
  },
};

/** The data may come as its JSON text. */
export function onPush(name: string, data: unknown): void {
  // Keeps out inherited names such as `constructor`, which the lookup below would find and call.
  if (!Object.hasOwn(HANDLERS, name)) return;
  try {
    // Empty text and null become `{}`, so the handlers can destructure; text that is not JSON
    // throws and is only logged.
    HANDLERS[name as keyof InstallPushes]((typeof data === 'string' && data ? JSON.parse(data) : data) || {});
  } catch (failure) {
    log(`push: ${(failure as Error).message}`);
  }
}
