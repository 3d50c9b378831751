import { firstAtLeast } from '../frame/lookup.ts';
import { clean } from '../frame/numbers.ts';
import type { Listed } from '../frame/shortfall.ts';
import { cableData, cbSizes, type LoadType, type Phase } from './tables.ts';

export interface Load {
  id: number;
  /** May be empty. */
  desc: string;
  phase: Phase;
  type: LoadType;
  /** Rating of one unit, kW. */
  kw: number;
  pf: number;
  qty: number;
  /** Demand factor. */
  df: number;
}

/** What follows from a load. All numbers are NaN while its power factor is missing. */
export interface LoadResult {
  load: Load;
  kvaEach: number;
  kvaConnected: number;
  kwDemand: number;
  kvaDemand: number;
  /** Of one unit, A. */
  current: number;
  breaker: number;
  /** mm² */
  cable: number;
}

export interface Schedule {
  rows: LoadResult[];
  volts: number;
  diversity: number;
  kvaConnected: number;
  kwDemand: number;
  kvaDemand: number;
  /** Maximum demand after diversity. */
  maxKva: number;
  pf: number;
  /** Main incomer, A. */
  current: number;
  /** Current of the most loaded phase after diversity, A. */
  Iph: number;
  /** For that phase, and never smaller than a load's own breaker. */
  breaker: number;
  cable: number;
  /** Load on each phase, kVA. */
  phases: readonly [a: number, b: number, c: number];
  /** Between the phases, %. */
  imbalance: number;
}

/** From here up a system has three phases, V. */
const THREE_PHASE = 380;
export const isThreePhase = (volts: number) => volts >= THREE_PHASE;

/** Current in A. A load on one phase of a three-phase system has only the phase's voltage. */
export function calcCurrent(kva: number, volts: number, phase: Phase = '3P'): number {
  const root3 = Math.sqrt(3);
  if (!isThreePhase(volts)) return (kva * 1000) / volts;
  return phase === '3P' ? (kva * 1000) / (root3 * volts) : (kva * 1000 * root3) / volts;
}

/** Breaker of which a current uses at most 80 %. */
export function getCB(current: number): number {
  return Number.isNaN(current) ? current : firstAtLeast(cbSizes, current / 0.8);
}

/** Cable that carries a current; for a circuit that is its breaker's rating. */
export function getCable(current: number): number {
  return Number.isNaN(current) ? current : firstAtLeast(cableData, current, ({ Iz }) => Iz).size;
}

function computeLoad(load: Load, volts: number): LoadResult {
  const { kw, pf, qty, df, phase } = load;
  const kvaEach = pf === 0 ? Number.NaN : kw / pf;
  const kvaConnected = kvaEach * qty;
  const current = calcCurrent(kvaEach, volts, phase);
  const breaker = getCB(current);
  return {
    load,
    kvaEach,
    kvaConnected,
    kwDemand: kw * df * qty,
    kvaDemand: kvaConnected * df,
    current,
    breaker,
    cable: getCable(breaker),
  };
}

/** How far the least loaded phase stays behind the most loaded one, %. */
export function phaseImbalance(phases: readonly number[]): number {
  const most = Math.max(...phases);
  return most === 0 ? 0 : clean(((most - Math.min(...phases)) / most) * 100);
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

export function computeSchedule(loads: readonly Load[], volts: number, diversity: number): Schedule {
  const rows = loads.map((load) => computeLoad(load, volts));
  const kwDemand = sum(rows.map((row) => row.kwDemand));
  const kvaDemand = sum(rows.map((row) => row.kvaDemand));
  const maxKva = kvaDemand * diversity;
  const onPhase = (phase: Phase) =>
    sum(
      rows.map(({ load, kvaDemand: kva }) =>
        load.phase === '3P' ? kva / 3 : load.phase === phase ? kva : 0,
      ),
    );
  const phases = [onPhase('L1'), onPhase('L2'), onPhase('L3')] as const;
  const current = calcCurrent(maxKva, volts);
  const Iph = isThreePhase(volts) ? calcCurrent(Math.max(...phases) * diversity, volts, 'L1') : current;
  const breaker = Math.max(getCB(Iph), ...rows.map((row) => row.breaker));
  return {
    rows,
    volts,
    diversity,
    kvaConnected: sum(rows.map((row) => row.kvaConnected)),
    kwDemand,
    kvaDemand,
    maxKva,
    pf: maxKva === 0 ? 0.85 : clean((kwDemand * diversity) / maxKva),
    current,
    Iph,
    breaker,
    cable: getCable(breaker),
    phases,
    imbalance: phaseImbalance(phases),
  };
}

/** A load's name where it has to have one. */
export const loadName = ({ desc, id }: Load) => desc || `Load ${id}`;

/** What the tables were asked for, for each load and for the incomer. */
export function listed({ rows, Iph, breaker }: Schedule): Listed[] {
  const circuits = [
    ...rows.map((row) => ({ ...row, name: loadName(row.load) })),
    { name: 'TOTALS', current: Iph, breaker },
  ];
  return circuits.flatMap((circuit) => [
    {
      item: `${circuit.name} CB`,
      need: circuit.current / 0.8,
      largest: cbSizes[cbSizes.length - 1],
      unit: 'A',
    },
    {
      item: `${circuit.name} Cable`,
      need: Math.max(circuit.breaker, circuit.current),
      largest: cableData[cableData.length - 1].Iz,
      unit: 'A',
    },
  ]);
}
