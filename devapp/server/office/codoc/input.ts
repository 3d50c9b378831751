// Reads what screens send as JSON text, and refuses what no screen of ours would send before any of it reaches a document.

import type { CaretRecord, Pushed } from '../../../../viewer/codoc/records.ts';
import type { LiveKind } from '../../../../viewer/codoc/service.ts';
import { type Fields, isRecord } from '../../../../viewer/kit/json-values.ts';
import type { Refusal } from '../../types.ts';
import type { LiveOp, LiveState } from './document.ts';
import { WHOLE } from './refusals.ts';
import { isUnsafe } from './safety.ts';

/** Characters of a push or of a whole document, and ops in a push: sorting a long price list changes every cell of it. */
const MOST_CHARACTERS = 40_000_000;
const MOST_OPS = 100_000;

type Test = (value: unknown) => boolean;

const isText: Test = (value) => typeof value === 'string';
const isCount: Test = (value) => Number.isInteger(value) && Math.abs(value as number) < 2_000_000;
const orNone =
  (test: Test): Test =>
  (value) =>
    value === null || value === undefined || test(value);
/** It is written into the pages of others as it is. */
const isBlockId: Test = (value) => isText(value) && /^[\w-]{1,40}$/.test(value as string);
const isCellKey: Test = (value) => isText(value) && /^\d{1,7},\d{1,5}$/.test(value as string);
/** A formula is a text, a value none with members. */
const isCell: Test = (value) => {
  if (!isRecord(value)) return false;
  return orNone(isText)(value.f) && orNone((v) => typeof v !== 'object')(value.v);
};

/** What each kind of op must hold. The rules refuse any other kind themselves. */
const FIELDS: Record<string, Record<string, Test> | undefined> = {
  set: { id: isText, h: isText },
  ins: { id: isBlockId, after: orNone(isText), h: isText },
  del: { id: isText },
  page: { page: orNone(isRecord) },
  fld: { k: isText, v: orNone(isText) },
  cell: { s: isText, k: isCellKey, v: orNone(isCell) },
  cfg: { s: isText, k: isText },
  meta: { s: isText, v: isRecord },
  sadd: { s: isText, v: isRecord },
  sdel: { s: isText },
  rc: { s: isText, d: (d) => d === 'r' || d === 'c', at: isCount, n: isCount },
};

function isOp(op: Fields): boolean {
  // Only the server makes these.
  if (!isRecord(op) || !isText(op.c) || !isText(op.o) || op.o === 'reset' || op.o === 'evt') return false;
  return Object.entries(FIELDS[op.o as string] ?? {}).every(([name, test]) => test(op[name]));
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export function readOps(text: string): Pushed<LiveOp>[] | Refusal {
  if (!text) return [];
  if (text.length > MOST_CHARACTERS) return WHOLE.too_large();
  const ops = parsed(text);
  if (!Array.isArray(ops) || !ops.every(isOp)) return WHOLE.invalid();
  if (ops.length > MOST_OPS) return WHOLE.too_many();
  return ops.some(({ h }) => h && isUnsafe(h)) ? WHOLE.unsafe() : ops;
}

const isWord = ({ order, b, a }: Fields) =>
  Array.isArray(order) &&
  order.every(isBlockId) &&
  isRecord(b) &&
  Object.values(b).every(isText) &&
  isRecord(a);

const isSheet = ({ s, a }: Fields) =>
  isRecord(s) &&
  Object.values(s).every(
    (sheet) => isRecord(sheet) && ['m', 'cfg', 'c'].every((name) => isRecord(sheet[name])),
  ) &&
  isRecord(a);

/** The first state of a new document. */
export function readState(text: string, kind: LiveKind): LiveState | Refusal {
  if (text.length > MOST_CHARACTERS) return WHOLE.too_large();
  const state = parsed(text) as Fields;
  if (!isRecord(state) || state.k !== kind || !(kind === 'word' ? isWord : isSheet)(state))
    return WHOLE.invalid();
  const blocks = kind === 'word' ? Object.values(state.b as Record<string, string>) : [];
  return blocks.some(isUnsafe) ? WHOLE.unsafe() : (state as unknown as LiveState);
}

/** Undefined for none, and for one that no screen could draw. */
export function readCaret(text: string): CaretRecord | undefined {
  const caret = parsed(text || 'null') as CaretRecord | null | undefined;
  const isPoint = (point: { b?: unknown; o?: unknown } | undefined) =>
    isBlockId(point?.b) && isCount(point?.o);
  const isSpan = (span: unknown) => Array.isArray(span) && span.length === 2 && span.every(isCount);
  if (caret?.k === 'w' && isPoint(caret.a) && isPoint(caret.f)) return caret;
  return caret?.k === 's' && isText(caret.s) && isSpan(caret.r) && isSpan(caret.c) ? caret : undefined;
}

/** A list or record that travels as JSON text; `none` when it is empty or cannot be read. */
export const readJson = <Value>(text: string, none: Value): Value => (parsed(text) as Value) ?? none;
