import type { Alert } from '../frame/blocks.ts';
import { firstAtLeast } from '../frame/lookup.ts';
import { fixed } from '../frame/numbers.ts';
import { shortfallAlert } from '../frame/shortfall.ts';
import {
  COND_STD_SIZES,
  type ConductorMaterial,
  K_VALUES,
  SURFACE_LAYERS,
  type SurfaceLayer,
} from './tables.ts';

export type Electrode = 'rod' | 'strip' | 'ring' | 'plate' | 'combined';

/** Lengths in m, resistivity in Ω·m, fault current in A, time in s, body resistance in Ω. */
export interface EarthingInputs {
  std: 'BS' | 'IEEE' | 'IEC';
  electType: Electrode;
  rho: number;
  layer: SurfaceLayer;
  rodDiam: number;
  rodLength: number;
  numRods: number;
  rodSpacing: number;
  stripLength: number;
  stripDepth: number;
  stripWidth: number;
  ringRadius: number;
  plateSide: number;
  If: number;
  tf: number;
  bodyR: number;
  condMat: ConductorMaterial;
}

/** What one calculation found, unrounded; the drawings are made from it alone. */
export interface EarthingResult extends EarthingInputs {
  /** Earth resistance, Ω, and ground potential rise, V. */
  Rg: number;
  GPR: number;
  /** Tolerable and estimated touch and step voltages, V. */
  Vt_tol: number;
  Vs_tol: number;
  Vt_est: number;
  Vs_est: number;
  touchOK: boolean;
  stepOK: boolean;
  /** Smallest and selected conductor cross-section, mm². */
  S_min: number;
  S_sel: number;
  electLabel: string;
  electDetail: string;
  /** Surface layer: derating factor, resistivity under the feet, thickness in m. */
  Cs: number;
  rho_s: number;
  hs: number;
}

/** Radius of the buried ring conductor, m. */
const RING_WIRE = 0.005;

function rodsResistance({
  rho,
  rodLength: L,
  rodDiam: d,
  rodSpacing: s,
  numRods: n,
}: EarthingInputs): number {
  const single = (rho / (2 * Math.PI * L)) * (Math.log((4 * L) / d) - 1);
  if (n <= 1) return single;
  const mutual = (rho / (2 * Math.PI * s)) * Math.log((2 * L) / s);
  // Rods far apart give a negative mutual term; they never do better than n separate rods.
  return Math.max(single / n + (mutual * (n - 1)) / n, single / n);
}

const ringResistance = ({ rho, ringRadius: r }: EarthingInputs): number =>
  (rho / (2 * Math.PI ** 2 * r)) * Math.log((4 * r) / RING_WIRE);

function rodsWithRingResistance(inputs: EarthingInputs): number {
  const { rho, rodLength: L, ringRadius: r } = inputs;
  const rods = rodsResistance(inputs);
  const ring = ringResistance(inputs);
  const mutual = (rho / (2 * Math.PI * L)) * Math.log((2 * L) / r);
  const divisor = rods + ring - 2 * mutual;
  const apart = (rods * ring) / (rods + ring);
  if (divisor <= 0) return apart;
  // The mutual term is rough: for wide rings and for many rods it would let the resistance fall to nothing. Rods and
  // ring that do not meet in the ground at all are the best there is; the estimate may flatter them by 5 %.
  return Math.max((rods * ring - mutual ** 2) / divisor, 0.95 * apart);
}

/** Resistance, name and dimensions of the chosen electrode arrangement. */
function electrode(inputs: EarthingInputs): { Rg: number; electLabel: string; electDetail: string } {
  const { rho, numRods, rodDiam, rodLength, rodSpacing, ringRadius, plateSide } = inputs;
  const { stripLength: L, stripDepth: h, stripWidth: w } = inputs;
  const rodDetail = `${fixed(rodDiam * 1000, 0)}mm dia × ${rodLength}m, spaced ${rodSpacing}m`;
  switch (inputs.electType) {
    case 'rod':
      return { Rg: rodsResistance(inputs), electLabel: `${numRods}× Vertical Rod`, electDetail: rodDetail };
    case 'combined':
      return {
        Rg: rodsWithRingResistance(inputs),
        electLabel: `${numRods}× Rod + Ring`,
        electDetail: `${rodDetail} + Ring r=${ringRadius}m`,
      };
    case 'strip':
      return {
        Rg: (rho / (2 * Math.PI * L)) * (Math.log((2 * L * L) / (w * h)) + 1),
        electLabel: 'Horizontal Strip',
        electDetail: `${L}m × ${fixed(w * 1000, 0)}mm, depth ${h}m`,
      };
    case 'ring':
      return {
        Rg: ringResistance(inputs),
        electLabel: 'Ring Electrode',
        electDetail: `Radius ${ringRadius}m`,
      };
    case 'plate':
      return {
        Rg: rho / (8 * Math.sqrt(plateSide ** 2 / Math.PI)),
        electLabel: 'Plate Electrode',
        electDetail: `${plateSide}m × ${plateSide}m`,
      };
  }
}

/** Rates an earth electrode: resistance, potential rise, touch and step voltages, conductor. */
export function rateEarthing(inputs: EarthingInputs): EarthingResult {
  const { rho, If, tf, bodyR } = inputs;
  const { electLabel, electDetail, ...found } = electrode(inputs);
  const layer = SURFACE_LAYERS[inputs.layer];
  const rho_s = layer ? layer.rho : rho;
  const hs = layer ? layer.thickness : 0;
  const Cs = layer ? 1 - (0.09 * (1 - rho / rho_s)) / (2 * hs + 0.09) : 1;

  const Rg = Math.max(found.Rg, 0.01);
  const GPR = Rg * If;
  // Current that a body of 50 kg bears, IEEE Std 80.
  const bodyCurrent = 0.116 / Math.sqrt(tf);
  const Vt_tol = (bodyR + 1.5 * rho_s * Cs) * bodyCurrent;
  const Vs_tol = (bodyR + 6 * rho_s * Cs) * bodyCurrent;
  const Vt_est = 0.25 * GPR;
  const Vs_est = 0.1 * GPR;
  const S_min = (If * Math.sqrt(tf)) / K_VALUES[inputs.condMat];
  return {
    ...inputs,
    Rg,
    GPR,
    Vt_tol,
    Vs_tol,
    Vt_est,
    Vs_est,
    touchOK: Vt_est <= Vt_tol,
    stepOK: Vs_est <= Vs_tol,
    S_min,
    S_sel: firstAtLeast(COND_STD_SIZES, S_min),
    electLabel,
    electDetail,
    Cs,
    rho_s,
    hs,
  };
}

/** The verdicts on a result, and what would mend it. */
export function alerts(r: EarthingResult): Alert[] {
  const list: Alert[] = [];
  if (r.Rg > 5)
    list.push({
      kind: 'danger',
      icon: '⚠',
      text: `Earth resistance ${fixed(r.Rg, 2)} Ω exceeds 5 Ω. Consider additional electrodes, longer rods, or soil treatment (bentonite/salt). BS EN 50522.`,
    });
  if (!r.touchOK)
    list.push({
      kind: 'danger',
      icon: '⚠',
      text: `Touch voltage FAIL: estimated ${fixed(r.Vt_est, 0)}V exceeds tolerable ${fixed(r.Vt_tol, 0)}V. Add surface insulation layer or reduce fault clearing time.`,
    });
  if (!r.stepOK)
    list.push({
      kind: 'danger',
      icon: '⚠',
      text: `Step voltage FAIL: estimated ${fixed(r.Vs_est, 0)}V exceeds tolerable ${fixed(r.Vs_tol, 0)}V. Increase surface resistivity or reduce GPR.`,
    });
  if (r.touchOK && r.stepOK && r.Rg <= 5)
    list.push({
      kind: 'success',
      icon: '✓',
      text: `Earthing system meets requirements. Earth resistance ${fixed(r.Rg, 2)} Ω, touch/step voltages within limits.`,
    });
  if (r.layer !== 'none')
    list.push({
      kind: 'info',
      icon: 'ℹ',
      text: `Surface layer (ρs=${r.rho_s} Ω·m, hs=${r.hs}m) reduces body current. Cs = ${fixed(r.Cs, 3)}. IEEE Std 80 Eq.27.`,
    });
  if (r.touchOK && 0.75 * r.GPR > r.Vt_tol)
    list.push({
      kind: 'warning',
      icon: '⚠',
      text: 'Touch voltage is estimated as 25% of the ground potential rise. Beside a single electrode it can reach 75%: verify by measurement.',
    });
  const conductor = {
    item: 'Earthing conductor',
    need: r.S_min,
    largest: COND_STD_SIZES.at(-1)!,
    unit: 'mm²',
  };
  return [...list, ...shortfallAlert([conductor])];
}
