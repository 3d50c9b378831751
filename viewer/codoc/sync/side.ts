// What a session leaves to the kind of its document: reading and painting the editor. `word-side.ts` and `sheet-side.ts`
// are the two. The session itself knows revisions, pushes, answers, roles and timers, but no markup and no cells.
import type {
  ApplyResult,
  AuthorStamp,
  CaretRecord,
  Leases,
  LocalDiff,
  PresenceEntry,
  Pushed,
  Sequenced,
} from '../records.ts';

/** An op of an answer, in the server's order. The session has applied it to `base` already. */
export interface Arrived<Op> {
  op: Sequenced<Op>;
  /** This client made it: the editor has it already. */
  own: boolean;
  /** False: the rules refused it, so it changed nothing. */
  applied: boolean;
}

/** An op of this client that the server refused. */
export interface Refused<Op> {
  op: Pushed<Op>;
  code: string;
  /** Who was in the way; may be empty. */
  by: string;
}

/** What an answer brought, to be shown in the editor. */
export interface News<Op, Local> {
  arrived: Arrived<Op>[];
  /** The push that was answered, and those of its ops that were refused. */
  pushed: Pushed<Op>[];
  refused: Refused<Op>[];
  /** What the person had changed since that push, taken before the answer was applied. */
  local: Local | null;
}

/**
 * Its methods run while the session is applying, so what the editor reports meanwhile is not the person's. What cannot
 * be kept goes to the session's `keep`. A method that throws leaves the editor to `rebuild`.
 */
export interface Side<State, Op, Local extends LocalDiff<Op>> {
  apply(state: State, op: Op, stamp: AuthorStamp | null): ApplyResult;
  /** A copy that can take the ops without changing the state; it may share what they leave alone. */
  copyFor(state: State, ops: readonly Op[]): State;
  attach(): void;
  detach(): void;
  /** The person's changes against the session's `view`. With `send` they are about to be pushed. */
  diff(send: boolean): Local;
  /** A push was made of that diff; `view` holds it. */
  sent(ops: readonly Pushed<Op>[], local: Local): void;
  /** Shows an answer's ops and takes refused ones back. `base` and `view` are the state after the whole answer. */
  show(news: News<Op, Local>): void;
  /** The server refused a whole push: its units go back to the shared value, their texts to Not kept. */
  refuse(refused: readonly Refused<Op>[], local: Local | null): void;
  /**
   * Makes the editor anew from `base` with the person's unsent changes on top. Those that do not fit, and all of them
   * when `drop` is set, go to Not kept under that reason, as do the ops of a push that nobody holds.
   */
  rebuild(local: Local | null, lost: readonly Refused<Op>[], drop?: string): void;
  readOnly(on: boolean): void;
  caret(): CaretRecord | null;
  presence(others: PresenceEntry[], leases: Leases): void;
  /** Takes back the person's last step, or does it again. */
  undo(redo: boolean): boolean;
}
