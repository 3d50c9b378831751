// Takes the ops that a screen pushes: each is put where its sender meant it, held against what others are writing, applied.
import { weave } from '../../../../viewer/codoc/model/crossing.ts';
import { entry } from '../../../../viewer/codoc/model/entries.ts';
import { Sheet } from '../../../../viewer/codoc/model/sheet.ts';
import type { LinesOp, Pushed, SheetOp, SheetState, WordState } from '../../../../viewer/codoc/records.ts';
import type { Person } from '../../../../viewer/codoc/service.ts';
import { shiftFormula } from '../../../../viewer/office/sheet/formulas/rewrite.ts';
import { type LiveDocument, type LiveOp, sequence, type Verdict } from './document.ts';
import { type AppliedOp, logPush } from './log.ts';
import { heldBy, hold } from './presence.ts';
import { keepVersionInTime } from './versions.ts';

export interface Sender extends Person {
  client: string;
  /** The revision that the ops were made on. */
  rev: number;
  /** The block that the caret stands in. */
  block?: string;
}

/** The ops as they read after what others did meanwhile; null where nothing is left. */
function placed(
  doc: LiveDocument,
  ops: Pushed<LiveOp>[],
  { client, rev }: Sender,
): (Pushed<LiveOp> | null)[] {
  // After a restore, or when the moved lines are forgotten, nobody can tell where these ops belong.
  if (rev < doc.replacedAt || (rev < doc.keptFrom && rev < doc.linesMovedAt)) return ops.map(() => null);
  const lines = doc.ops.filter((op) => op.rev > rev && op.o === 'rc' && op.cl !== client);
  if (lines.length === 0) return ops;
  const { own, others } = weave(lines as SheetOp[], ops as Pushed<SheetOp>[]);
  return own.map((op) => op && withFormula(doc.state as SheetState, op, others as LinesOp[]));
}

/** A formula that did not know of the lines reads the cells that it was typed for. */
function withFormula(state: SheetState, op: Pushed<SheetOp>, lines: readonly LinesOp[]): Pushed<SheetOp> {
  if (op.o !== 'cell' || !op.v?.f) return op;
  const nameOf = (sid: string) => Sheet.sheet(state, sid)?.m.name ?? '';
  const f = lines.reduce((text, line) => shiftFormula(text, nameOf(op.s), nameOf(line.s), line), op.v.f);
  return { ...op, v: { ...op.v, f } };
}

/** Who changed a paragraph after the sender last heard of it: the sender's text would wipe that out. */
function changedBy({ state, changedAt }: LiveDocument, id: string, { client, rev }: Sender) {
  const isNews = (changedAt.get(id) ?? 0) > rev && Object.hasOwn((state as WordState).b, id);
  const last = isNews ? entry(state.a, id) : undefined;
  return last && last.c !== client ? { name: last.n } : undefined;
}

/** Answers what became of each op. With `moves` off it counts for nothing on which revision they were made. */
export function takePush(
  doc: LiveDocument,
  ops: Pushed<LiveOp>[],
  sender: Sender,
  now: number,
  moves: boolean,
): Verdict[] {
  keepVersionInTime(doc, now);
  const applied: AppliedOp[] = [];
  const ready = moves ? placed(doc, ops, sender) : ops;
  const verdicts = ops.map((pushed, index): Verdict => {
    const { c } = pushed;
    // Lines that others deleted already are still an op that its sender waits for.
    const op = ready[index] ?? (pushed.o === 'rc' ? { ...pushed, n: 0 } : null);
    if (!op) return { c, code: 'gone' };
    if (op.o === 'set' || op.o === 'del') {
      const other = heldBy(doc, op.id, sender.client, now) ?? (moves && changedBy(doc, op.id, sender));
      if (other) return { c, code: 'held', by: other.name };
    }
    const result = sequence(doc, op, sender, now, { client: sender.client, c });
    if (!result.ok) return { c, code: result.code };
    applied.push({ op, prev: result.prev });
    if (op.o === 'set' || op.o === 'ins') {
      hold(doc, op.id, sender, now);
      if (sender.block) hold(doc, sender.block, sender, now);
    }
    return 'applied';
  });
  logPush(doc, applied, sender, now);
  return verdicts;
}
