// The incoming cable of an SMDB, which decides whether copper stubs are built under the incomer to land it on.
import type { PanelPart } from '../../base/model.ts';
import { num, up } from '../../base/values.ts';
import { P } from '../data/tables.ts';

/** mm² per phase that a small incomer's own lugs take. */
const LUG_MM2 = 50;

/** Copper per phase of a text such as "4 x 70 sqmm" or "2 x (4 x 240) mm2"; 0 for no cable and for any other text. */
export function cableMm2PerPhase(text: unknown): number {
  const bare = up(text)
    .replace(/\s+/g, '')
    .replaceAll('×', 'X')
    .replaceAll(',', '.')
    .replace(/SQMM|MM2|MM/g, '');
  const parallel = bare.match(/^(\d+)X\((\d+)X([\d.]+)/);
  if (!parallel) return num(bare.match(/^\d+X([\d.]+)/)?.[1]);
  const [runs, cores, size] = parallel.slice(1).map((digits) => num(digits));
  // Single cores are shared among the three phases.
  return size * (cores === 1 ? Math.max(1, Math.floor(runs / 3)) : runs);
}

export function smdbStubsBuilt(incomer?: Pick<PanelPart, 'current' | 'cable'> | null): boolean {
  if (!incomer) return false;
  const isSmall = incomer.current > 0 && incomer.current <= P('smdb', 'incomerBottomLinks.ratingAboveA', 100);
  return !isSmall || cableMm2PerPhase(incomer.cable) > LUG_MM2;
}
