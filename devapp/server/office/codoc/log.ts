// The change log of a document: what each person did, in entries that a reader can follow.
import { cellText } from '../../../../viewer/codoc/model/compare.ts';
import { Word } from '../../../../viewer/codoc/model/word.ts';
import type { SheetMeta, SheetRecord } from '../../../../viewer/codoc/records.ts';
import type { ChangeLogEntry, Person } from '../../../../viewer/codoc/service.ts';
import { type LiveDocument, type LiveOp, seconds } from './document.ts';

export interface AppliedOp {
  op: LiveOp;
  /** What the rules answered as the value before. */
  prev: unknown;
}

type Change = Pick<ChangeLogEntry, 'what'> & Partial<ChangeLogEntry>;

const MOST_ENTRIES = 2000;
/** A person's changes of one thing are one entry while no more time than this lies between them. */
const TOGETHER_S = 300;
/** How far back such an entry is looked for. */
const RECENT = 50;
/** Of a change of many cells, how many are told. */
const CELLS_TOLD = 20;

const textOf = (markup: unknown) => Word.text(markup as string).trim();

function changeOf({ op, prev }: AppliedOp): Change | null {
  switch (op.o) {
    case 'set':
      return { what: 'edit', target: op.id, before: textOf(prev), after: textOf(op.h) };
    case 'ins':
      return { what: 'add', target: op.id, after: textOf(op.h) };
    case 'del':
      return { what: 'delete', target: op.id, before: textOf(prev) };
    case 'page':
      return { what: 'page' };
    case 'fld':
      return { what: 'field', field: op.k, before: prev as string | null, after: op.v };
    case 'cell':
      return { what: 'cells', sheet: op.s, keys: [op.k], before: cellText(prev), after: cellText(op.v) };
    case 'cfg':
      return { what: 'settings', sheet: op.s };
    case 'meta':
      return { what: 'sheet', sheet: op.s, before: (prev as SheetMeta).name, after: op.v.name };
    case 'sadd':
      return { what: 'sheet', sheet: op.s, after: op.v.m?.name };
    case 'sdel':
      return { what: 'sheet', sheet: op.s, before: (prev as SheetRecord).m.name };
    case 'rc':
      if (!op.n) return null;
      return { what: op.d === 'r' ? 'rows' : 'columns', sheet: op.s, rc: { n: op.n, at: op.at } };
    default:
      return null;
  }
}

/** The cells that one push changes on a sheet are one change. */
function changesOf(applied: AppliedOp[]): Change[] {
  const changes: Change[] = [];
  for (const one of applied) {
    const change = changeOf(one);
    if (!change) continue;
    const cells = change.keys && changes.find(({ keys, sheet }) => keys && sheet === change.sheet);
    if (!cells) {
      changes.push(change);
      continue;
    }
    cells.count = (cells.count ?? 1) + 1;
    if (cells.count > CELLS_TOLD) continue;
    cells.keys!.push(...change.keys!);
    cells.before = [cells.before, change.before].filter(Boolean).join(', ');
    cells.after = [cells.after, change.after].filter(Boolean).join(', ');
  }
  return changes;
}

/** What a change is about; undefined for one that always stands alone. */
function subjectOf({ what, target, field, sheet, keys }: Change): string | undefined {
  if (target !== undefined) return `block ${target}`;
  if (field !== undefined) return `field ${field}`;
  if (keys) return keys.length === 1 ? `cell ${sheet} ${keys[0]}` : undefined;
  return what === 'page' || what === 'settings' ? `${what} ${sheet}` : undefined;
}

/** Adds an event to the log, or a change that stands alone. */
export function note(doc: LiveDocument, { eid, name }: Person, now: number, change: Change): void {
  doc.log.push({ eid, name, at: seconds(now), count: 1, before: null, after: null, ...change });
  if (doc.log.length > MOST_ENTRIES) doc.log.shift();
}

export function logPush(doc: LiveDocument, applied: AppliedOp[], who: Person, now: number): void {
  for (const change of changesOf(applied)) {
    const subject = subjectOf(change);
    const before = subject && doc.log.slice(-RECENT).findLast((entry) => subjectOf(entry) === subject);
    const goesOn =
      before &&
      before.eid === who.eid &&
      seconds(now) - before.at <= TOGETHER_S &&
      (before.what === change.what || (before.what === 'add' && change.what === 'edit'));
    if (!goesOn) note(doc, who, now, change);
    else {
      before.at = seconds(now);
      before.after = change.after ?? null;
      if (before.what !== 'add' && !before.keys) before.count++;
    }
  }
}

/** Newest first. A change of the looks alone tells the text once. */
export const logOf = ({ log }: LiveDocument, limit: number): ChangeLogEntry[] =>
  log
    .toReversed()
    .sort((a, b) => b.at - a.at)
    .slice(0, limit)
    .map((entry) => (entry.before === entry.after ? { ...entry, before: null } : entry));
