// Answers cross: a read that was asked before a tap may be answered after the tap's verdict. So every change of a single
// row is noted here with a sequence number, and a read counts for a row only when it was asked after that row's last change.
import { nextSequence } from '../../workshop/sequence.ts';
import type { InstallRow, Plates } from '../record.ts';
import { F } from '../state.ts';
import { setRow } from './rows.ts';

/** By item key, for all panels: a verdict may come while its panel is being read. */
const written = new Map<string, { at: number; row: InstallRow }>();

/** Puts the row wherever the screen holds that item: among the current panel's rows, or among the twins. */
export function writeRow(loc: string, row: InstallRow): void {
  written.set(row.k, { at: nextSequence(), row });
  if (loc === F.loc && F.byK.has(row.k)) setRow(row);
  const twins = F.twin.get(loc);
  if (row.sg && twins?.get(row.sg)?.k === row.k) twins.set(row.sg, row);
}

/** The items that taps in the queue have changed, their twins included. */
export const queuedKeys = (): Set<string> =>
  new Set(F.Q.flatMap((tap) => [tap.k, ...tap.tw.map(({ prev }) => prev.k)]));

/** For a read asked at that moment: the screen's own row of an item where that is the newer one, else nothing. */
export function newerThan(asked: number): (k: string) => InstallRow | undefined {
  const queued = queuedKeys();
  return (k) => {
    const write = written.get(k);
    return write && (write.at > asked || queued.has(k)) ? write.row : undefined;
  };
}

/** The row with the installed state of another copy of it. */
export function withStateOf(row: InstallRow, { d, by, bn, be, at, chg, pend }: InstallRow): InstallRow {
  return { ...row, d, by, bn, be, at, chg, pend };
}

let savedPlates: { at: number; loc: string; plates: Plates } | null = null;

/** Takes a panel's plate sizes from the answer to a save. */
export function writePlates(loc: string, plates: Plates): void {
  savedPlates = { at: nextSequence(), loc, plates };
  if (loc === F.loc && F.loaded) F.plates = plates;
}

/** For a read asked at that moment: the current panel's plate sizes where they were saved since, else nothing. */
export const platesNewerThan = (asked: number): Plates | undefined =>
  savedPlates?.loc === F.loc && savedPlates.at > asked ? savedPlates.plates : undefined;
