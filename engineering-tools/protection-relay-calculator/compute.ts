import type { Alert } from '../frame/blocks.ts';
import { clean, fixed, shortest } from '../frame/numbers.ts';
import { type CurveCode, IEC_CURVES, IEEE_CURVES, type RelayStandard } from './tables.ts';

/** Currents in A, times in s. Nothing has a default. */
export interface RelayInputs {
  std: RelayStandard;
  /** Relay function code. */
  fn: '51' | '51N' | '50';
  /** CT ratings and accuracy limit factor. */
  ctP: number;
  ctSec: number;
  ctALF: number;
  curve: CurveCode;
  /** Pickup setting as a multiple of the CT secondary rating. */
  isX: number;
  tms: number;
  /** Definite time delay. */
  delay: number;
  Imax: number;
  Imin: number;
  /** Instantaneous setting as a multiple of the pickup. */
  instMult: number;
  upCurve: CurveCode | 'none';
  upTMS: number;
  /** Upstream pickup, primary. */
  upIs: number;
  gradMargin: number;
}

/** What one calculation found, unrounded; the drawings are made from it alone. */
export interface RelayResult extends RelayInputs {
  CTR: number;
  /** Pickup on both sides of the CT, A. */
  Is_pri: number;
  Is_sec: number;
  /** The fault currents as multiples of the pickup, and the operating times at them in s. */
  M_max: number;
  M_min: number;
  t_max: number;
  t_min: number;
  /** Maximum fault current as a multiple of the CT primary rating, which the accuracy limit factor is about. */
  M_ct: number;
  satOK: boolean;
  /** Pickup of the instantaneous stage, A, and its share of the maximum fault current in %, at most 100. */
  instPickup: number;
  instReach: number;
  /** Whether the instantaneous stage can operate at all. */
  instOK: boolean;
  /** Absent when no upstream relay is entered. */
  t_up_max?: number;
  /** The fault current with the smallest margin. */
  grading?: GradingPoint;
  gradingOK?: boolean;
}

/** Operating times of both relays in s at one fault current in A. */
interface GradingPoint {
  current: number;
  own: number;
  upstream: number;
}

const marginAt = ({ own, upstream }: GradingPoint): number => upstream - own;

/** The steps in which the fault range is searched for the smallest margin. */
const STEPS = 400;

/**
 * The fault currents at which the upstream relay operates: both ends, and whole amperes evenly between them on a
 * logarithmic scale. Where it operates at none, the maximum alone.
 */
function currentsToGrade({ Imin, Imax, upIs }: RelayInputs): number[] {
  const from = Math.max(Imin, Math.floor(upIs) + 1);
  if (!(from < Imax)) return [Imax];
  const between = Array.from({ length: STEPS }, (_, i) => Math.round(from * (Imax / from) ** (i / STEPS)));
  return [from, ...between.filter((current) => current > from && current < Imax), Imax];
}

/** Curve family and definite time delay that hold for every relay on the page. */
type Timing = Pick<RelayInputs, 'std' | 'delay'>;

/** Operating time in s at M times the pickup; infinite when the relay does not operate. */
export function operatingTime(M: number, tms: number, curve: CurveCode, { std, delay }: Timing): number {
  if (M <= 1) return Number.POSITIVE_INFINITY;
  if (curve === 'DT') return delay;
  if (std === 'IEEE') {
    const { A, B, L } = IEEE_CURVES[curve as keyof typeof IEEE_CURVES];
    return tms * (A / (M ** B - 1) + L);
  }
  const { K, alpha } = IEC_CURVES[curve];
  return (tms * K) / (M ** alpha - 1);
}

/** Pickup, operating times, grading, CT saturation and instantaneous stage of a relay. */
export function setRelay(inputs: RelayInputs): RelayResult {
  const { ctP, ctSec, isX, tms, curve, Imax, Imin, instMult, upCurve } = inputs;
  const Is_pri = isX * ctP;
  const M_max = Imax / Is_pri;
  const M_min = Imin / Is_pri;
  const M_ct = Imax / ctP;
  const t_max = operatingTime(M_max, tms, curve, inputs);
  const instPickup = instMult * Is_pri;
  const result: RelayResult = {
    ...inputs,
    CTR: ctP / ctSec,
    Is_pri,
    Is_sec: isX * ctSec,
    M_max,
    M_min,
    t_max,
    t_min: operatingTime(M_min, tms, curve, inputs),
    M_ct,
    satOK: M_ct <= inputs.ctALF,
    instPickup,
    instReach: Math.min((instPickup / Imax) * 100, 100),
    instOK: !(instPickup >= Imax),
  };
  if (upCurve !== 'none') {
    const timesAt = (current: number): GradingPoint => ({
      current,
      own: operatingTime(current / Is_pri, tms, curve, inputs),
      upstream: operatingTime(current / inputs.upIs, inputs.upTMS, upCurve, inputs),
    });
    result.t_up_max = timesAt(Imax).upstream;
    // Curves of different kinds cross, even twice: the margins at the ends of the range say nothing of those between.
    result.grading = currentsToGrade(inputs)
      .map(timesAt)
      .reduce((worst, point) => (marginAt(point) <= marginAt(worst) ? point : worst));
    result.gradingOK = clean(marginAt(result.grading)) >= inputs.gradMargin;
  }
  return result;
}

/** A fault current in words, with its place in the range where it is an end of it. */
function nameOf(current: number, { Imin, Imax }: RelayInputs): string {
  const kA = `${shortest(current / 1000)} kA`;
  if (current === Imax) return `the maximum fault current (${kA})`;
  return current === Imin ? `the minimum fault current (${kA})` : `a fault current of ${kA}`;
}

/** Saturation, missing operation and grading, as far as there is something to say. */
export function alerts(r: RelayResult): Alert[] {
  const list: Alert[] = [];
  if (!r.satOK)
    list.push({
      kind: 'danger',
      icon: '⚠',
      text: `CT may saturate at maximum fault current (M=${fixed(r.M_ct, 1)} > ALF=${r.ctALF}). Consider higher ALF CT or high-impedance relay.`,
    });
  if (r.grading) {
    const { current, own, upstream } = r.grading;
    const margin = fixed(marginAt(r.grading), 3);
    list.push(
      r.gradingOK
        ? {
            kind: 'success',
            icon: '✓',
            text: `Grading PASS: upstream margin = ${margin}s ≥ ${r.gradMargin}s. Coordination is correct.`,
          }
        : {
            kind: 'danger',
            icon: '⚠',
            text: `Grading FAIL: upstream relay operates in ${fixed(upstream, 3)}s, this relay in ${fixed(own, 3)}s at ${nameOf(current, r)}. Margin = ${margin}s, required ≥ ${r.gradMargin}s.`,
          },
    );
  }
  if (r.Imin <= r.Is_pri)
    list.push({
      kind: 'danger',
      icon: '⚠',
      text: `Relay does not operate at the minimum fault current: ${fixed(r.Imin, 0)} A is not above the pickup of ${fixed(r.Is_pri, 0)} A. Lower the pickup.`,
    });
  if (!r.instOK)
    list.push({
      kind: 'warning',
      icon: '⚠',
      text: `Instantaneous stage never operates: its pickup of ${fixed(r.instPickup / 1000, 1)} kA is not below the maximum fault current.`,
    });
  return list;
}
