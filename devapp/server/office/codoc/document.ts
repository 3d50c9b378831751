// One live document as the server keeps it: its state, the ops that made it, and who is in it.

import { Sheet } from '../../../../viewer/codoc/model/sheet.ts';
import { Word } from '../../../../viewer/codoc/model/word.ts';
import type {
  ApplyResult,
  AuthorStamp,
  CaretRecord,
  Lease,
  Sequenced,
  SheetOp,
  SheetState,
  WordOp,
  WordState,
} from '../../../../viewer/codoc/records.ts';
import type {
  ChangeLogEntry,
  LiveRole,
  LiveSaveRecord,
  LiveSource,
  OpRefusal,
  Person,
  VersionEntry,
} from '../../../../viewer/codoc/service.ts';
import type { Refusal } from '../../types.ts';

export type LiveOp = WordOp | SheetOp;
export type LiveState = WordState | SheetState;

/** An open window on the document. */
export interface OpenWindow extends Person {
  caret?: CaretRecord;
  /** When it last asked, in milliseconds. */
  at: number;
}

/** What became of an op: it was applied, refused, or the whole push was. */
export type Verdict = 'applied' | OpRefusal | Refusal;

export interface LiveDocument {
  id: number;
  name: string;
  src: LiveSource | null;
  owner: Person;
  /** By employee; the owner is among them. */
  roles: Map<number, LiveRole>;
  state: LiveState;
  rev: number;
  ended: boolean;
  /** Those after the revision `keptFrom`; older ones are forgotten. */
  ops: Sequenced<LiveOp>[];
  keptFrom: number;
  /** The last revisions at which lines of a sheet moved, and at which the whole state was replaced. */
  linesMovedAt: number;
  replacedAt: number;
  /** By block: the revision of its last change, which the ops may not tell any more. `state.a` has who made it. */
  changedAt: Map<string, number>;
  /** By client and number of the op: whoever sends it again is told the same. */
  verdicts: Map<string, Verdict>;
  /** By client. */
  windows: Map<string, OpenWindow>;
  /** By block. */
  leases: Map<string, Lease>;
  /** Oldest first. */
  log: ChangeLogEntry[];
  versions: (VersionEntry & { rev: number; state: string })[];
  saved: LiveSaveRecord | null;
  /** Who saves now. */
  saving: (Person & { client: string; until: number }) | null;
}

export const freshDocument = (
  known: Pick<LiveDocument, 'id' | 'name' | 'src' | 'owner' | 'state'>,
): LiveDocument => ({
  ...known,
  roles: new Map([[known.owner.eid, 'edit']]),
  rev: 1,
  ended: false,
  ops: [],
  keptFrom: 0,
  linesMovedAt: 0,
  replacedAt: 0,
  changedAt: new Map(),
  verdicts: new Map(),
  windows: new Map(),
  leases: new Map(),
  log: [],
  versions: [],
  saved: null,
  saving: null,
});

/** Of markup in the ops that are kept. */
const MOST_CHARACTERS = 50_000_000;

export const seconds = (now: number): number => Math.floor(now / 1000);

const apply = (state: LiveState, op: LiveOp, stamp: AuthorStamp): ApplyResult =>
  state.k === 'word' ? Word.apply(state, op as WordOp, stamp) : Sheet.apply(state, op as SheetOp, stamp);

/** Applies an op and gives it the next revision; one that the rules refuse changes nothing. */
export function sequence(
  doc: LiveDocument,
  op: LiveOp,
  { eid, name }: Person,
  now: number,
  sender = { client: '', c: '' },
): ApplyResult {
  const t = seconds(now);
  const result = apply(doc.state, op, { e: eid, n: name, t, c: sender.client });
  if (!result.ok) return result;
  doc.ops.push({ ...op, c: sender.c, cl: sender.client, ue: eid, un: name, ut: t, rev: ++doc.rev });
  if (op.o === 'rc') doc.linesMovedAt = doc.rev;
  if (op.o === 'reset') doc.replacedAt = doc.rev;
  if ('id' in op) doc.changedAt.set(op.id, doc.rev);
  return result;
}

const sizeOf = (op: LiveOp) => ('h' in op ? op.h.length : 100);

/** Forgets the oldest ops but the last `count`, and fewer when pictures make them large: whoever needs them gets the whole document. */
export function forgetOps(doc: LiveDocument, count = 0): void {
  let size = 0;
  const last = doc.ops.findLastIndex(
    (op, index) => (size += sizeOf(op)) > MOST_CHARACTERS || doc.ops.length - index > count,
  );
  doc.keptFrom = doc.ops.splice(0, last + 1).at(-1)?.rev ?? doc.keptFrom;
}
