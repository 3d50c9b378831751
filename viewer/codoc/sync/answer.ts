// Reads the server's answer to one exchange. It came over a phone's network: a member may be missing or of another kind.
import { isRecord } from '../../kit/json-values.ts';
import type { SyncResult } from '../engine.ts';
import type { Leases, PresenceEntry, Pushed, Sequenced, SheetOp, WordOp } from '../records.ts';
import type { LiveInfo, LiveRole, SyncAnswer } from '../service.ts';
import type { Refused } from './side.ts';

export type LiveOp = WordOp | SheetOp;

export interface Answer {
  rev: number;
  ops: Sequenced<LiveOp>[];
  refused: Refused<LiveOp>[];
  /** It does not say what became of each op of the push. Those that it leaves out are among the refused ones. */
  isUnclear: boolean;
  reset: SyncAnswer['reset'];
  presence: PresenceEntry[];
  leases: Leases;
  info: LiveInfo | undefined;
  role: LiveRole | undefined;
}

const records = <Item extends object>(list: Item[] | undefined): Item[] =>
  Array.isArray(list) ? list.filter(isRecord) : [];

export const revision = (value: unknown): number => Math.max(0, Math.floor(Number(value)) || 0);

export function readAnswer(
  answer: SyncResult & { ok: true },
  client: string,
  push: readonly Pushed<LiveOp>[],
): Answer {
  const ops = records(answer.ops);
  const refusals = new Map(records(answer.rejected).map((refusal) => [refusal.c, refusal]));
  const reset = isRecord(answer.reset) && isRecord(answer.reset.state) ? answer.reset : undefined;
  const taken = new Set(ops.flatMap((op) => (op.cl === client ? [op.c] : [])));
  // The server sends back all that it took.
  const isLeftOut = (op: Pushed<LiveOp>) => !reset && !taken.has(op.c) && !refusals.has(op.c);
  const info = isRecord(answer.info) ? answer.info : undefined;
  return {
    rev: revision(answer.rev),
    ops,
    refused: push.flatMap((op) => {
      const refusal = refusals.get(op.c);
      if (!refusal && !isLeftOut(op)) return [];
      return [{ op, code: String(refusal?.code ?? ''), by: String(refusal?.by ?? '') }];
    }),
    isUnclear: push.some(isLeftOut),
    reset,
    presence: records(answer.presence),
    leases: isRecord(answer.leases) ? answer.leases : {},
    info,
    role: info?.role === 'view' || info?.role === 'edit' ? info.role : undefined,
  };
}
