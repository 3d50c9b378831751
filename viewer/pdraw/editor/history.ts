// The undo history of one drawing: whole JSON texts of the moves document, bounded in number and in size.
import type { MovesDocument } from '../moves/document.ts';

/** The document as it was before a step, and what to tell the user when the step is undone. */
export interface HistoryEntry {
  m: string;
  note?: string;
}

export interface History {
  /** Oldest first. */
  past: HistoryEntry[];
  future: HistoryEntry[];
  /** The cost of `past`. */
  bytes: number;
  /** The document that it leads to, which is the working one while the drawing is open. */
  end?: MovesDocument;
  /** The hash of the panel's lines that its documents are made on. */
  lines?: string;
}

const MOST_STEPS = 100;
const MOST_BYTES = 8_000_000;

const costOf = ({ m }: HistoryEntry) => 2 * m.length;

export function freshHistory(): History {
  return { past: [], future: [], bytes: 0 };
}

function pushPast(history: History, entry: HistoryEntry): void {
  history.past.push(entry);
  history.bytes += costOf(entry);
}

/** Records a new step. The oldest ones go when there are too many, but never the newest. */
export function pushUndo(history: History, before: string, note?: string): void {
  pushPast(history, note ? { m: before, note } : { m: before });
  history.future = [];
  const { past } = history;
  while (past.length > MOST_STEPS || (history.bytes > MOST_BYTES && past.length > 1))
    history.bytes -= costOf(past.shift()!);
}

export function replaceDocuments(history: History, replace: (document: string) => string): void {
  for (const entry of [...history.past, ...history.future]) entry.m = replace(entry.m);
  history.bytes = history.past.reduce((sum, entry) => sum + costOf(entry), 0);
}

/** The entry to go back to, if any. `now` becomes the one to redo. */
export function stepBack(history: History, now: string): HistoryEntry | undefined {
  const entry = history.past.pop();
  if (!entry) return undefined;
  history.bytes -= costOf(entry);
  history.future.push({ ...entry, m: now });
  return entry;
}

export function stepForward(history: History, now: string): HistoryEntry | undefined {
  const entry = history.future.pop();
  if (entry) pushPast(history, { ...entry, m: now });
  return entry;
}
