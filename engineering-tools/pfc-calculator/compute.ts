import type { Alert } from '../frame/blocks.ts';
import { firstAtLeast, nearest } from '../frame/lookup.ts';
import { fixed } from '../frame/numbers.ts';
import { HARMONIC_ORDERS, type HarmonicOrder, STD_KVAR } from './tables.ts';

export type Phases = 1 | 3;

export interface PfcInputs {
  /** Active power, kW. */
  P: number;
  /** Existing and target power factor. */
  pf1: number;
  pf2: number;
  /** System voltage, V, and frequency, Hz. */
  V: number;
  phases: Phases;
  frequency: number;
  /** $ per kVAR and year. */
  tariff: number;
  /** Absent with harmonic analysis off: distortion as a fraction, fault level in MVA. */
  harmonics?: { thd: number; faultLevel: number };
}

export interface Step {
  /** Number from 1. */
  n: number;
  /** kVAR. */
  size: number;
  /** kVAR up to and including this step, at most Qc, and that in % of Qc. */
  cum: number;
  pct: number;
}

/** What one calculation found; the drawings are made from it alone. */
export interface PfcResult extends PfcInputs {
  /** Angles of the two power factors, radians. */
  phi1: number;
  phi2: number;
  /** Reactive power before and after, and what the bank has to supply, kVAR. */
  Q1: number;
  Q2: number;
  Qc: number;
  /** Apparent power, kVA, and line current, A, before and after. */
  S1: number;
  S2: number;
  I1: number;
  I2: number;
  /** Per phase of a delta-connected bank, or in total for one phase. */
  C_uF: number;
  deltaS: number;
  /** $ per year. */
  saving: number;
  /** Harmonic derating factor, 1 with harmonic analysis off. */
  Kh: number;
  /** Hz; absent with harmonic analysis off. */
  resonFreq?: number;
  resonWarning: boolean;
  thdVal: number;
  steps: Step[];
}

/** Current in A of a power in kVA or kVAR. */
export const lineCurrent = (power: number, { V, phases }: Pick<PfcInputs, 'V' | 'phases'>): number =>
  (power * 1000) / (phases === 3 ? Math.sqrt(3) * V : V);

/** Equal steps of a standard size that together come near Qc; at most 12, none when Qc is not above 0. */
export function calculateSteps(Qc: number): Step[] {
  if (!(Qc > 0)) return [];
  const ideal = Qc <= 50 ? firstAtLeast(STD_KVAR, Qc / 4) : Qc <= 200 ? 25 : 50;
  const count = Math.ceil(Qc / ideal);
  const size = nearest(STD_KVAR, Qc / count);
  return Array.from({ length: Math.min(count, 12) }, (_, i) => {
    const cum = Math.min((i + 1) * size, Qc);
    return { n: i + 1, size, cum, pct: (cum / Qc) * 100 };
  });
}

/** Whether a harmonic lies so near the resonance that the bank would amplify it. */
const resonates = (resonance: number, frequency: number): boolean =>
  HARMONIC_ORDERS.some((order) => Math.abs(order * frequency - resonance) < 0.15 * resonance);

/** The capacitor bank that raises the power factor to its target. */
export function correctPowerFactor(inputs: PfcInputs): PfcResult {
  const { P, pf1, pf2, V, phases, frequency, harmonics } = inputs;
  const phi1 = Math.acos(pf1);
  const phi2 = Math.acos(pf2);
  const Q1 = P * Math.tan(phi1);
  const Q2 = P * Math.tan(phi2);
  const Qc = Q1 - Q2;
  const S1 = P / pf1;
  const S2 = P / pf2;
  const deltaS = S1 - S2;
  const farad = (Qc * 1000) / (2 * Math.PI * frequency * V * V);
  const resonFreq = harmonics && frequency * Math.sqrt((harmonics.faultLevel * 1000) / Qc);
  const thdVal = harmonics?.thd ?? 0;
  return {
    ...inputs,
    phi1,
    phi2,
    Q1,
    Q2,
    Qc,
    S1,
    S2,
    I1: lineCurrent(S1, inputs),
    I2: lineCurrent(S2, inputs),
    C_uF: (farad * 1e6) / phases,
    deltaS,
    saving: deltaS * inputs.tariff,
    Kh: 1 / Math.sqrt(1 + thdVal ** 2),
    resonFreq,
    resonWarning: resonFreq !== undefined && resonates(resonFreq, frequency),
    thdVal,
    steps: calculateSteps(Qc),
  };
}

/** By how much the correction lowers a value, in % with one decimal. */
export const reduction = (before: number, after: number): string =>
  fixed(((before - after) / before) * 100, 1);

/** Power factor that the planned steps reach together. */
function reachedPowerFactor(r: PfcResult): number {
  const bank = r.steps.at(-1)?.cum ?? 0;
  return r.P / Math.hypot(r.P, r.Q1 - bank);
}

function resonanceAlert(r: PfcResult, resonance: number): Alert {
  const hertz = HARMONIC_ORDERS.map((order) => order * r.frequency);
  const near = nearest(hertz, resonance);
  const order: HarmonicOrder = HARMONIC_ORDERS[hertz.indexOf(near)]!;
  return {
    kind: 'danger',
    icon: '⚠',
    text: `Resonant frequency (${fixed(resonance, 0)} Hz) is near the ${order}th harmonic (${near}Hz). Install detuned reactor (7% at 50Hz = 189Hz tuned) to avoid resonance. IEC 61921.`,
  };
}

/** What the correction achieves, or why it does not. */
function outcomeAlert(r: PfcResult): Alert | undefined {
  if (r.Qc <= 0)
    return {
      kind: 'info',
      icon: 'ℹ',
      text: 'The existing power factor already meets the target. No capacitors are needed.',
    };
  const reached = fixed(reachedPowerFactor(r), 2);
  const target = fixed(r.pf2, 2);
  if (Number(reached) < Number(target))
    return {
      kind: 'warning',
      icon: '⚠',
      text: `The planned steps cover ${fixed(r.steps.at(-1)?.pct ?? 0, 1)}% of Qc and reach a power factor of ${reached}, not ${target}. Add steps or use larger ones.`,
    };
  if (r.resonWarning) return undefined;
  return {
    kind: 'success',
    icon: '✓',
    text: `Power factor correction will reduce apparent power demand by ${reduction(r.S1, r.S2)}% and current by ${reduction(r.I1, r.I2)}%, reducing transformer and cable losses significantly.`,
  };
}

/** Resonance, distortion and outcome, as far as there is something to say. */
export function alerts(r: PfcResult): Alert[] {
  const list: Alert[] = [];
  if (r.resonWarning && r.resonFreq !== undefined) list.push(resonanceAlert(r, r.resonFreq));
  if (r.thdVal > 0.08)
    list.push({
      kind: 'warning',
      icon: '⚡',
      text: 'THD > 8% detected. Recommend 7% detuned reactors with all capacitor steps to prevent harmonic amplification.',
    });
  const outcome = outcomeAlert(r);
  return outcome ? [...list, outcome] : list;
}
