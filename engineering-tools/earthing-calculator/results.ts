/*
 * Turns a finished `EarthingResult` into what the page displays: tags, metric cards and equipment
 * rows. Pass or fail, the minimum size and the selected size arrive ready from compute.ts; only
 * the bands and the If√tf figure are worked out here. The cards and the table both take their
 * resistance rating from `resistanceBand`, so they cannot disagree.
 */
import type { Metric } from '../frame/blocks.ts';
import type { Equipment } from '../frame/equipment.ts';
import { fixed } from '../frame/numbers.ts';
import type { EarthingResult } from './compute.ts';
import { K_VALUES } from './tables.ts';

/** How good an earth resistance in Ω is, in words and as the class that the equipment table gives it. */
export function resistanceBand(Rg: number): {
  kind: 'success' | 'warning' | 'danger';
  words: string;
  class: string;
} {
  // The limits are exclusive and tested in ascending order: exactly 1 Ω is already 'Acceptable'
  // and Class B.
  if (Rg < 1) return { kind: 'success', words: 'Excellent (<1Ω)', class: 'Class A (<1Ω)' };
  // One colour and wording cover two classes: 1.5 Ω gives Class B and 3 Ω Class C, both
  // 'Acceptable'.
  if (Rg < 5)
    return {
      kind: 'warning',
      words: 'Acceptable (<5Ω)',
      class: Rg < 2 ? 'Class B (<2Ω)' : 'Class C (<5Ω)',
    };
  // NaN fails both comparisons above and so ends here too, as danger.
  return { kind: 'danger', words: 'Review required (>5Ω)', class: 'Class D (>5Ω)' };
}

export const tags = ({ std, electLabel, rho }: EarthingResult): string[] => [std, electLabel, `ρ=${rho} Ω·m`];

/**
 * The verdict comes in as `ok` and is not derived from the printed figures, which are rounded to
 * whole volts and may look equal on either side of the limit.
 */
function voltageMetric(label: string, estimate: number, tolerable: number, ok: boolean): Metric {
  return {
    label,
    value: fixed(estimate, 0),
    unit: 'V',
    kind: ok ? 'success' : 'danger',
    sub: `Tolerable: ${fixed(tolerable, 0)} V — ${ok ? '✓ PASS' : '✗ FAIL'}`,
  };
}

export function metrics(r: EarthingResult): Metric[] {
  const band = resistanceBand(r.Rg);
  // Text for two cards; the colour of the potential rise card is chosen from the unrounded
  // `r.GPR`.
  const GPR = fixed(r.GPR, 0);
  return [
    { label: 'Earth Resistance Rg', value: fixed(r.Rg, 3), unit: 'Ω', kind: band.kind, sub: band.words },
    {
      label: 'Ground Potential Rise',
      value: GPR,
      unit: 'V',
      kind: r.GPR < 430 ? 'success' : r.GPR < 5000 ? 'warning' : 'danger',
      sub: `If × Rg = ${r.If}A × ${fixed(r.Rg, 3)}Ω`,
    },
    voltageMetric('Touch Voltage (est.)', r.Vt_est, r.Vt_tol, r.touchOK),
    voltageMetric('Step Voltage (est.)', r.Vs_est, r.Vs_tol, r.stepOK),
    {
      label: 'Min. Conductor Size',
      value: fixed(r.S_min, 1),
      unit: 'mm²',
      kind: 'primary',
      sub: `Selected: ${r.S_sel} mm² ${r.condMat}`,
    },
    {
      label: 'Fault Current',
      value: String(r.If),
      unit: 'A',
      kind: 'accent',
      sub: `tf = ${r.tf}s, GPR = ${GPR}V`,
    },
  ];
}

/** What to install, and how the earth is to be looked after. */
export function specification(r: EarthingResult): Equipment[] {
  // Serves the note only. 1000 A for 0.3 s gives 1000 × 0.548 ≈ 548, and divided by copper's k of
  // 228 that is about 2.4 mm².
  const heat = fixed(r.If * Math.sqrt(r.tf), 0);
  // The inspection interval changes at the same 1 Ω as Class A, so the two limits should move
  // together. The material row is the same for every result.
  return [
    {
      icon: '🌍',
      item: 'Electrode',
      rating: r.electLabel,
      note: r.electDetail,
      standard: 'BS 7430 / IEC 62305',
    },
    {
      icon: '📏',
      item: 'Earthing Conductor',
      rating: `${r.S_sel} mm² ${r.condMat}`,
      note: `Min calc: ${fixed(r.S_min, 1)} mm² (k=${K_VALUES[r.condMat]}, If√tf=${heat})`,
      standard: 'IEC 60364-5-54',
    },
    {
      icon: '🔗',
      item: 'Earth Resistance Class',
      rating: resistanceBand(r.Rg).class,
      note: `Rg = ${fixed(r.Rg, 3)} Ω calculated`,
      standard: 'BS EN 50522',
    },
    {
      icon: '🔍',
      item: 'Inspection Interval',
      rating: r.Rg < 1 ? 'Every 3 years' : 'Every 1 year',
      note: 'Per BS 7430 §10',
      standard: 'BS 7430',
    },
    {
      icon: '⚡',
      item: 'Electrode Material',
      rating: 'Copper-bonded steel rod recommended',
      note: 'Hot-dip galvanized acceptable in non-corrosive soil',
      standard: 'BS 7430 §8.4',
    },
  ];
}
