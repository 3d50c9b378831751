// A lighting starter's MCB is often priced once more, as a feeder without load or cable. Such a feeder is drawn as the
// starter's MCB, but only when the brand's material lists prove it to be the same item.
import type { PanelModel, PanelPart } from '../../base/model.ts';
import { up } from '../../base/values.ts';
import { bySeq } from '../../layout/placement.ts';
import { DIN_DEFAULTS, type DinConstants } from './defaults.ts';

export interface DinMergeResult {
  /** By a feeder's key: the key of its starter. */
  merged: Record<string, string>;
  /** The merged feeders, in the order in which they were merged. */
  list: PanelPart[];
  /** How many more feeders may be starters' MCBs, which for want of material lists cannot be told. */
  unknown: number;
}

const hasNoRows = (part: PanelPart) => !part.mto?.rows.length;

const codesOf = (part: PanelPart) =>
  (part.mto?.rows ?? []).map((row) => up(row.code)).filter((code) => code && code !== 'NA');

const isAmong = (name: string, names: readonly string[]) => names.map(up).includes(up(name).trim());

/** Gives each of the lighting starters, in their order, at most one feeder. */
export function dinMerge(
  model: PanelModel,
  given: Partial<DinConstants> | null | undefined,
  starters: readonly PanelPart[] = [],
): DinMergeResult {
  const P = { ...DIN_DEFAULTS, ...given };
  const result: DinMergeResult = { merged: {}, list: [], unknown: 0 };
  if (P.merge_feeders === false || !starters.length) return result;

  const candidates = model.parts
    .filter(({ role, device }) => role === 'feeder' && device === 'mcb')
    .filter(({ load, cable }) => isAmong(load, P.no_load) && isAmong(cable, P.no_cable))
    .sort(bySeq)
    .map((feeder) => ({ feeder, codes: codesOf(feeder) }));

  for (const starter of starters) {
    const own = new Set(codesOf(starter));
    if (!own.size) continue;
    const at = candidates.findIndex(
      ({ feeder, codes }) =>
        feeder.poles === starter.poles && codes.length > 0 && codes.every((code) => own.has(code)),
    );
    if (at < 0) continue;
    const [{ feeder }] = candidates.splice(at, 1);
    result.merged[feeder.key] = starter.key;
    result.list.push(feeder);
  }

  if (starters.some(hasNoRows) || candidates.some(({ feeder }) => hasNoRows(feeder)))
    result.unknown = Math.min(starters.length - result.list.length, candidates.length);
  return result;
}
