import { type CableRow, type Conductor, cableDB, type Method } from './tables.ts';

export type SystemType = '3ph' | '1ph' | 'dc';

export interface Inputs {
  sysType: SystemType;
  condType: Conductor;
  /** System voltage, V. */
  Vs: number;
  /** Load current, A. */
  Ib: number;
  pf: number;
  /** Largest drop allowed, %. */
  maxVDpct: number;
  /** mm² */
  sizeVal: number;
  /** One-way length, m. */
  L: number;
  method: Method;
  /** Ambient temperature, °C. */
  Tamb: number;
}

/** One cable size under the inputs' conditions. */
export interface CableResult {
  cd: CableRow;
  /** Resistance at operating temperature and reactance, mΩ/m. */
  r: number;
  x: number;
  /** Derated capacity, A. */
  Iz: number;
  /** Drop in V and in %. */
  VD: number;
  VDpct: number;
  /** Longest run within the limit, m. */
  maxLen: number;
}

export interface Result extends Inputs, CableResult {
  /** Voltage at the receiving end, V. */
  VR: number;
  /** The limit in V. */
  VDlim: number;
  /** The same circuit with every size of the table. */
  alternatives: CableResult[];
}

/** Volts lost per ampere and metre, times 1000. */
function loopFactor(r: number, x: number, pf: number, type: SystemType): number {
  if (type === 'dc') return 2 * r;
  return (type === '3ph' ? Math.sqrt(3) : 2) * (r * pf + x * Math.sqrt(Math.max(0, 1 - pf ** 2)));
}

/** Voltage drop in V over a run of L metres; r and x in mΩ/m. */
export function calcVD(Ib: number, L: number, r: number, x: number, pf: number, type: SystemType): number {
  return (Ib * loopFactor(r, x, pf, type) * L) / 1000;
}

/** The longest run in m that loses no more than `limit` volts. */
export function calcMaxLen(
  limit: number,
  Ib: number,
  r: number,
  x: number,
  pf: number,
  type: SystemType,
): number {
  return (limit * 1000) / (Ib * loopFactor(r, x, pf, type));
}

/** Resistance at operating temperature, from the one at 70 °C. */
export function rTemp(r70: number, Tamb: number, conductor: Conductor): number {
  const operating = Tamb <= 30 ? 70 : Math.min(Tamb + 30, 90);
  return r70 * (1 + (conductor === 'cu' ? 0.00393 : 0.00403) * (operating - 70));
}

/** What remains of a cable's capacity at an ambient temperature. */
export function derateFactor(Tamb: number): number {
  if (Tamb >= 70) return 0.5;
  return Math.min(1, Math.max(0.5, Math.sqrt((70 - Tamb) / 40)));
}

/** What aluminium carries of copper's capacity, which the table lists. */
const ALUMINIUM_CAPACITY = 0.78;

/** Capacity of a buried cable with three loaded conductors against two, for which the table lists D1. */
const THREE_LOADED = 0.83;

export function getIz(
  row: CableRow,
  method: Method,
  Tamb: number,
  conductor: Conductor,
  type: SystemType,
): number {
  const loaded = type === '3ph' && method === 'D1' ? THREE_LOADED : 1;
  const material = conductor === 'al' ? ALUMINIUM_CAPACITY : 1;
  return (row.iz[method] ?? row.iz.C) * loaded * derateFactor(Tamb) * material;
}

function computeCable(cd: CableRow, inputs: Inputs): CableResult {
  const { sysType, condType, Vs, Ib, pf, L, method, Tamb } = inputs;
  const r = rTemp(cd.r[condType], Tamb, condType);
  const x = sysType === 'dc' ? 0 : cd.x;
  const VD = calcVD(Ib, L, r, x, pf, sysType);
  const VDlim = (Vs * inputs.maxVDpct) / 100;
  return {
    cd,
    r,
    x,
    Iz: getIz(cd, method, Tamb, condType, sysType),
    VD,
    VDpct: (VD / Vs) * 100,
    maxLen: calcMaxLen(VDlim, Ib, r, x, pf, sysType),
  };
}

export function compute(inputs: Inputs): Result {
  const alternatives = cableDB.map((row) => computeCable(row, inputs));
  const chosen = alternatives.find(({ cd }) => cd.size === inputs.sizeVal) ?? alternatives[0];
  const VDlim = (inputs.Vs * inputs.maxVDpct) / 100;
  return { ...inputs, ...chosen, VDlim, VR: inputs.Vs - chosen.VD, alternatives };
}

/** Whether a size keeps the drop within the limit and carries the load. */
export function passes(cable: CableResult, { maxVDpct, Ib }: Inputs): boolean {
  return cable.VDpct <= maxVDpct && Ib <= cable.Iz;
}
