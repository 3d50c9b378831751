// Gives a screen its calls to the app, typed by its list of actions.
import type { BridgeResult, ByteValue, ProgressCallback } from './contract.ts';

/**
 * The shape of a screen's list of actions: for each name what is asked, what a good answer holds, and the names of
 * the byte values that may travel with it.
 *
 *     interface SubmittalActions {
 *       gm_get: { ask: { since: number }; answer: { rev: number; marks: TeamMark[] } };
 *       share: { ask: { name: string }; answer: object; bytes: 'pdf' };
 *     }
 */
export type ActionList<List> = { [Name in keyof List]: { ask: object; answer: object; bytes?: string } };

type BytesOf<Action> = Action extends { bytes: infer Name extends string }
  ? { [Key in Name]?: ByteValue } | null
  : null;

/** Runs an action of one list; see `VaroBridge.call`. */
export type ActionCall<List extends ActionList<List>> = <Name extends keyof List & string>(
  action: Name,
  ask: List[Name]['ask'],
  bytes?: BytesOf<List[Name]>,
  onProgress?: ProgressCallback | null,
) => Promise<BridgeResult<List[Name]['answer']>>;

/**
 * The bridge's `call`, held to one list of actions:
 * `const call = actionsOf<SubmittalActions>(); const answer = await call('gm_get', { since: 4 });`
 */
export function actionsOf<List extends ActionList<List>>(): ActionCall<List> {
  return (action, ask, bytes, onProgress) => {
    const values = Object.entries<ByteValue | undefined>(bytes ?? {}).filter(
      (entry) => entry[1] !== undefined,
    );
    return window.VaroBridge.call(
      action,
      ask,
      Object.fromEntries(values) as Record<string, ByteValue>,
      onProgress,
    );
  };
}
