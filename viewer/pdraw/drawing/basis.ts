// Which stored drawing a window's edits stand on. A save may replace that one, but a colleague's later save only when the
// user agrees. The panel's record does not tell it: reading the panel again brings the colleague's drawing there.
import { sha1ish } from '../base/hashes.ts';
import { isObj, str } from '../base/values.ts';
import { recordOf } from '../moves/stored-values.ts';
import type { DrawingRecord } from './record.ts';

export interface Basis {
  /** When it was last saved, and by whom; empty when there is none, or nobody has told. */
  at: string;
  by: string;
  /** Fingerprints of its moves: as they came with it, and as they were sent. */
  moves: string[];
  /** Of saves that nobody has answered with a record: the server may have stored them, or may still do so. */
  sent: string[];
}

/**
 * The same text for all that servers make of the same moves: members in another order, an empty object as an empty list,
 * numbers as texts.
 */
function plainText(value: unknown): string {
  if (typeof value === 'number') return plainText(String(value));
  if (typeof value !== 'object' || !value) return JSON.stringify(value) ?? '';
  const members = Object.entries(value).filter(([, member]) => member !== undefined);
  return `{${members
    .map(([key, member]) => `${JSON.stringify(key)}:${plainText(member)}`)
    .sort()
    .join()}}`;
}

const fingerprint = (moves: unknown) => sha1ish(plainText(moves));

const fingerprints = (...moves: unknown[]) => moves.filter((one) => one !== undefined).map(fingerprint);

/** Of a drawing that was just opened. */
export const basisOf = (record?: DrawingRecord | null): Basis => ({
  at: str(record?.updated_at),
  by: str(record?.updated_by_name),
  moves: fingerprints(record?.moves),
  sent: [],
});

/** What a stored draft was made on, and the draft itself: its save may have been stored without an answer. */
export function draftBasis({ base, basis, moves }: Record<string, unknown>): Basis {
  const { by, moves: known, sent } = recordOf(basis);
  const texts = [known, sent].flatMap((list) => (Array.isArray(list) ? list.map(str) : []));
  return { at: str(base), by: str(by), moves: texts, sent: [fingerprint(moves)] };
}

/** Before a save is sent. */
export const noteSent = ({ sent }: Basis, moves: unknown) => void sent.push(fingerprint(moves));

/** The save was stored, as this record if one came. */
export function noteStoredAs(basis: Basis, moves: unknown, record: DrawingRecord | null): void {
  const { at, by } = basisOf(record);
  const sent = basis.sent.filter((text) => text !== fingerprint(moves));
  Object.assign(basis, { at, by, sent, moves: fingerprints(record?.moves, moves) });
}

/** The drawing was published, which may change its time. A colleague may have saved it in the last moment. */
export function notePublication(basis: Basis, record: DrawingRecord): void {
  const { at, by } = basisOf(record);
  if (record.moves === undefined || standsOn(basis, record)) Object.assign(basis, { at, by });
}

/** The user lets the edits replace this drawing. */
export function replaceBasis(basis: Basis, record?: DrawingRecord | null): void {
  const { at, by, moves } = basisOf(record);
  Object.assign(basis, { at, by, moves });
}

/**
 * Whether the stored drawing is the one that the edits stand on. Its time alone does not tell: publishing and a new title
 * may change that too.
 */
export function standsOn({ at, by, moves, sent }: Basis, stored?: DrawingRecord | null): boolean {
  if (!isObj(stored)) return true;
  const { updated_at, updated_by_name } = stored as DrawingRecord;
  const isSameSave = str(updated_at) === at && (!by || !updated_by_name || str(updated_by_name) === by);
  return isSameSave || [...moves, ...sent].includes(fingerprint(stored.moves));
}
