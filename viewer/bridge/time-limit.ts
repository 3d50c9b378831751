// Ends what takes too long. The bridge itself waits for ever, and one answer that never comes would lock the person in.
import { type ActionCall, type ActionList, actionsOf } from './actions.ts';
import type { ByteValue, ProgressCallback } from './contract.ts';

/** Well beyond the time after which the app gives up by itself, also with a document to convert. */
export const GIVE_UP_MS = 300_000;

interface Limit {
  ms: number;
  /** The time begins with the first progress report: until then the person chooses something. */
  asksFirst?: boolean;
  onProgress?: ProgressCallback | null;
}

/**
 * The answer, or undefined when nothing was heard for so long. Each progress report starts the time anew, and so does
 * `goesOn`, which reports nothing.
 */
export function within<Answer>(
  { ms, asksFirst, onProgress }: Limit,
  ask: (onProgress: ProgressCallback, goesOn: () => void) => Promise<Answer>,
): Promise<Answer | undefined> {
  return new Promise((settle, fail) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let over = false;
    const end = () => {
      over = true;
      clearTimeout(timer);
    };
    const wait = () => {
      clearTimeout(timer);
      timer = setTimeout(() => {
        end();
        settle(undefined);
      }, ms);
    };
    if (!asksFirst) wait();
    const heard: ProgressCallback = (text, percent) => {
      if (over) return;
      wait();
      onProgress?.(text, percent);
    };
    ask(heard, () => over || wait())
      .finally(end)
      .then(settle, fail);
  });
}

/** A value may be made only when its turn comes, which takes the page's time and not the app's. */
const telling = (value: ByteValue | undefined, made: () => void) =>
  value && 'arrayBuffer' in value ? { arrayBuffer: () => value.arrayBuffer().finally(made) } : value;

interface Limits<Name> {
  /** These answer when the person comes back from a share sheet, a question of the app or another screen. */
  openEnded: readonly Name[];
  /** These begin with a file picker, and report progress while the chosen file travels. */
  pickers?: readonly Name[];
  ms?: number;
}

/** The same as `actionsOf`, but an answer that never comes ends as one without a verdict. */
export function timedActionsOf<List extends ActionList<List>>(
  limits: Limits<keyof List & string>,
): ActionCall<List> {
  const { openEnded, pickers = [], ms = GIVE_UP_MS } = limits;
  const call = actionsOf<List>();
  return async (action, ask, bytes, onProgress) => {
    if (openEnded.includes(action)) return call(action, ask, bytes, onProgress);
    const limit = { ms, asksFirst: pickers.includes(action), onProgress };
    const answer = await within(limit, (heard, goesOn) => {
      const values = Object.entries<ByteValue | undefined>(bytes ?? {});
      const timed = Object.fromEntries(values.map(([name, value]) => [name, telling(value, goesOn)]));
      return call(action, ask, timed as typeof bytes, heard);
    });
    return answer ?? { ok: false, code: 'timeout' };
  };
}
