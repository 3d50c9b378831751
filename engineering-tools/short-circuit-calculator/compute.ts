import { ALUMINIUM, CABLE_TBL, type Material, SC_RATINGS } from './tables.ts';

export interface CableRun {
  /** mm² */
  size: number;
  material: Material;
  /** m; an empty or zero length is left out. */
  length: number;
}

export interface Inputs {
  standard: 'IEC' | 'IEEE';
  /** System voltage, V. */
  Un: number;
  /** Voltage factor. */
  c: number;
  /** Fault level of the utility in MVA, or its impedance in mΩ. */
  source: { MVA: number } | { R: number; X: number };
  /** kVA and %; absent when there is none. */
  transformer?: { rating: number; uk: number };
  runs: readonly CableRun[];
  /** Connected motors, kVA; absent when they are not included. */
  motor?: number;
}

/** One impedance in series, mΩ. */
export interface Component {
  label: string;
  R: number;
  X: number;
}

/** Currents in kA, impedances in mΩ. */
export interface Result {
  inputs: Inputs;
  /** Three-phase, with the motors' contribution. */
  Ik3: number;
  Ik2: number;
  Ik1: number;
  /** Peak current and its factor κ. */
  ip: number;
  kappa: number;
  XR: number;
  Ztot: number;
  Rt: number;
  Xt: number;
  /** The motors' contribution. */
  Im: number;
  /** Thermal equivalent current. */
  Ith: number;
  comps: Component[];
}

const ROOT3 = Math.sqrt(3);

function sourceImpedance({ source, c, Un }: Inputs): Component {
  if ('R' in source) return { label: 'Utility Source', ...source };
  const Z = ((c * Un ** 2) / (source.MVA * 1e6)) * 1000;
  return { label: 'Utility Source', R: Z / Math.sqrt(101), X: (10 * Z) / Math.sqrt(101) }; // X/R = 10
}

function transformerImpedance({ transformer, Un }: Inputs): Component[] {
  if (!transformer) return [];
  const { rating, uk } = transformer;
  const Z = (uk / 100) * (Un ** 2 / (rating * 1000)) * 1000;
  return [{ label: `Transformer (${rating}kVA uk=${uk}%)`, R: 0.1 * Z, X: Math.sqrt(0.99) * Z }];
}

function runImpedance({ size, material, length }: CableRun, index: number): Component[] {
  const cable = CABLE_TBL.find((row) => row.size === size);
  if (!cable || !length) return [];
  const label = `Cable ${index + 1} (${size}mm² ${material}, ${length.toFixed(0)}m)`;
  return [{ label, R: cable.r * (material === 'Al' ? ALUMINIUM : 1) * length, X: cable.x * length }];
}

/** Magnitude of a component's impedance. */
export const magnitude = ({ R, X }: Pick<Component, 'R' | 'X'>) => Math.hypot(R, X);

const impedances = (inputs: Inputs): Component[] => [
  sourceImpedance(inputs),
  ...transformerImpedance(inputs),
  ...inputs.runs.flatMap(runImpedance),
];

const total = (comps: readonly Component[]) => ({
  R: comps.reduce((sum, { R }) => sum + R, 0),
  X: comps.reduce((sum, { X }) => sum + X, 0),
});

export function compute(inputs: Inputs): Result {
  const { standard, Un, motor } = inputs;
  // IEEE 141 works with the system's own voltage: the factor c, also within the source's impedance, belongs to IEC.
  const c = standard === 'IEC' ? inputs.c : 1;
  const comps = impedances({ ...inputs, c });
  const { R: Rt, X: Xt } = total(comps);
  const Ztot = magnitude({ R: Rt, X: Xt });
  const network = (c * Un) / (ROOT3 * Ztot); // Without the motors, kA.
  const kappa = 1.02 + 0.98 * Math.exp((-3 * Rt) / Math.max(Xt, 0.001));
  const Im = motor === undefined ? 0 : (4 * motor) / (ROOT3 * Un);
  const Ik3 = network + Im;
  return {
    inputs,
    Ik3,
    Ik2: (ROOT3 / 2) * network,
    Ik1: (standard === 'IEC' ? 0.6 : 0.85) * network,
    ip: kappa * Math.SQRT2 * Ik3,
    kappa,
    XR: Rt > 0 ? Xt / Rt : 50,
    Ztot,
    Rt,
    Xt,
    Im,
    Ith: Ik3 * Math.sqrt(1.1),
    comps,
  };
}

/** Peak withstand to ask of the busbars, kA: what the fault rating implies, and never less than the peak itself. */
export function peakWithstand({ Ik3, ip }: Result): number {
  const rating = nextSC(Ik3);
  return Math.max(2.2 * (typeof rating === 'number' ? rating : Ik3), Math.ceil(ip));
}

/** The standard fault rating at or above a current in kA. */
export function nextSC(current: number): number | '>100' {
  return SC_RATINGS.find((rating) => rating >= current) ?? '>100';
}
