import { firstAtLeast, largestNotAbove, nearest } from '../frame/lookup.ts';
import { clean } from '../frame/numbers.ts';
import {
  CA_NEC75,
  CA_PVC,
  CA_XLPE,
  CG_SPACED,
  CG_TOUCH,
  CS_SOIL,
  type FactorTable,
  IEC_CABLES,
  type Method,
  NEC_CABLES,
  PROT_SIZES,
} from './tables.ts';

/** The choices made with buttons. */
export interface Choices {
  std: 'IEC' | 'NEC';
  phase: 3 | 1;
  /** Current or power is given. */
  mode: 'A' | 'P';
  cond: 'Cu' | 'Al';
  /** Cores and armour enter no computation. */
  cores: 'multi' | 'single';
  arm: boolean;
  ins: 'XLPE' | 'PVC';
  /** Identical cables in parallel. */
  par: number;
}

export interface Inputs extends Choices {
  /** Design current of the whole circuit, A. */
  Ib: number;
  method: Method;
  /** °C */
  ambTemp: number;
  nCirc: number;
  arrang: 'touching' | 'spaced';
  /** Grouping factor given by hand; absent: from the tables. */
  override?: number;
  /** m under IEC, ft under NEC; 0: no voltage drop is computed. */
  length: number;
  /** K·m/W */
  soilRes: number;
  pf: number;
  /** Voltage that the drop refers to, V. */
  nomV: number;
  circT: 'power' | 'lighting' | 'custom';
  /** Largest drop allowed, %. */
  VD_LIM: number;
}

interface Factors {
  Ca: number;
  Cg: number;
  /** The grouping factor that the tables give. */
  Cg_auto: number;
  Cs: number;
  Cpvc: number;
  Cal: number;
}

/** One cable of the tables under the inputs' conditions. */
export interface Candidate {
  /** Size in mm² under IEC, the conductor's label under NEC. */
  size: number | string;
  /** Capacity as tabulated and after all factors, A. */
  base: number;
  derated: number;
}

export interface Result extends Inputs, Factors {
  /** Current per cable, A. */
  IbPer: number;
  /** Product of all factors. */
  totalD: number;
  /** Capacity per cable that the tables must offer, A. */
  IzReq: number;
  /** Derated capacity that a cable must reach, A: its protective device's rating, or 125 % of its current under NEC. */
  need: number;
  /** Whether a listed size reaches the need. If none does, the largest is chosen. */
  qualified: boolean;
  selIdx: number;
  selSize: number | string;
  cableLabel: string;
  Iz_base: number;
  Iz_derat: number;
  /** All sizes of the table that was searched. */
  candidates: readonly Candidate[];
  vd_V: number;
  vd_pct: number;
  vd_max: number;
  /** Longest run within the limit, m or ft. */
  maxLen: number;
  /** Undefined when the cable carries less than the smallest fuse. */
  fuseR: number | undefined;
  mccbR: number;
}

const round = (value: number, decimals: number) => Number(value.toFixed(decimals));

/** The factor at the key nearest to a value. */
export function closestKey(table: FactorTable, value: number): number {
  const key = nearest(
    table.map(([entry]) => entry),
    value,
  );
  return table.find(([entry]) => entry === key)![1];
}

/** Grouping factor of so many circuits. */
export function getCgIEC(circuits: number, table: FactorTable): number {
  return (table.findLast(([key]) => key <= circuits) ?? table[0])[1];
}

/** Adjustment for so many current-carrying conductors. */
export function getCgNEC(conductors: number): number {
  const steps = [
    [3, 1],
    [6, 0.8],
    [9, 0.7],
    [20, 0.5],
    [30, 0.45],
    [40, 0.4],
  ];
  return steps.find(([most]) => conductors <= most)?.[1] ?? 0.35;
}

/** Design current in A from power in kW, or in HP under NEC. */
export function currentOfPower(
  power: number,
  volts: number,
  pf: number,
  { std, phase }: Pick<Choices, 'std' | 'phase'>,
): number {
  const kW = std === 'NEC' ? power * 0.7457 : power;
  return (kW * 1000) / ((phase === 3 ? Math.sqrt(3) : 1) * volts * pf);
}

function ambientTable({ std, ins }: Choices): FactorTable {
  if (std === 'NEC') return CA_NEC75;
  return ins === 'PVC' ? CA_PVC : CA_XLPE;
}

/** Where the temperature table ends, °C. Beyond it its last factor would flatter the cable. */
export const hottestAmbient = (choices: Choices): number =>
  Math.max(...ambientTable(choices).map(([temperature]) => temperature));

export const isBuried = (method: Method): boolean => method === 'D1' || method === 'D2';

function factors(inputs: Inputs): Factors {
  const { std, phase, ambTemp, nCirc, arrang, override, method, soilRes, ins, cond } = inputs;
  const Ca = closestKey(ambientTable(inputs), ambTemp);
  if (std === 'NEC') {
    const Cg_auto = getCgNEC(nCirc * (phase === 3 ? 3 : 2));
    return { Ca, Cg: override ?? Cg_auto, Cg_auto, Cs: 1, Cpvc: 1, Cal: 1 };
  }
  const Cg_auto = getCgIEC(nCirc, arrang === 'spaced' ? CG_SPACED : CG_TOUCH);
  return {
    Ca,
    Cg: override ?? Cg_auto,
    Cg_auto,
    Cs: isBuried(method) ? closestKey(CS_SOIL, soilRes) : 1,
    Cpvc: ins === 'PVC' ? 0.88 : 1,
    Cal: cond === 'Al' ? 0.78 : 1,
  };
}

/** The first device rating at or above a current; above the largest one the current itself. */
const deviceFor = (current: number) => Math.max(current, firstAtLeast(PROT_SIZES, current));

/** Capacity of a buried cable with three loaded conductors against two, for which the table lists D1 and D2. */
const THREE_LOADED = 0.83;

function candidates({ std, cond, method, phase }: Inputs, totalD: number): Candidate[] {
  if (std === 'NEC') {
    return NEC_CABLES[cond].map(({ label, ampacity }) => ({
      size: label,
      base: ampacity,
      derated: ampacity * totalD,
    }));
  }
  const threeBuried = phase === 3 && isBuried(method);
  return IEC_CABLES.map(({ size, BASE }) => {
    const base = threeBuried ? Math.round(BASE[method] * THREE_LOADED) : BASE[method];
    return { size, base, derated: base * totalD };
  });
}

/** Volts lost per ampere and metre, times 1000. */
function loopFactor({ std, cond, phase, pf }: Inputs, index: number): number {
  const loop = phase === 3 ? Math.sqrt(3) : 2;
  if (std === 'NEC') return NEC_CABLES[cond][index].r * pf * loop;
  const { R_CU, R_AL, X_MC } = IEC_CABLES[index];
  return ((cond === 'Al' ? R_AL : R_CU) * pf + X_MC * Math.sqrt(Math.max(0, 1 - pf ** 2))) * loop;
}

const METRES_PER_FOOT = 0.3048;

export function compute(inputs: Inputs): Result {
  const { std, Ib, par, length, nomV, VD_LIM } = inputs;
  const IbPer = Ib / par;
  const found = factors(inputs);
  const totalD = found.Ca * found.Cg * found.Cs * found.Cpvc * found.Cal;
  // The cable carries what its breaker lets through; NEC sizes for a continuous load instead.
  const need = std === 'NEC' ? IbPer * 1.25 : Math.max(deviceFor(IbPer), deviceFor(Ib) / par);
  const list = candidates(inputs, totalD);
  const first = list.findIndex(({ derated }) => clean(derated) >= clean(need));
  const qualified = first >= 0;
  const selIdx = qualified ? first : list.length - 1;
  const { size, base, derated } = list[selIdx];
  const Iz_derat = round(derated, 1);

  const unit = std === 'NEC' ? METRES_PER_FOOT : 1;
  const perMetre = (IbPer * loopFactor(inputs, selIdx)) / 1000;
  const drop = length > 0 ? perMetre * length * unit : 0;

  return {
    ...inputs,
    ...found,
    IbPer,
    totalD,
    IzReq: (std === 'NEC' ? need : IbPer) / totalD,
    need,
    qualified,
    selIdx,
    selSize: size,
    cableLabel: std === 'NEC' ? String(size) : `${size} mm²`,
    Iz_base: base,
    Iz_derat,
    candidates: list,
    vd_V: round(drop, 2),
    vd_pct: round((drop / nomV) * 100, 2),
    vd_max: VD_LIM,
    maxLen: length > 0 ? round((nomV * VD_LIM) / 100 / perMetre / unit, 0) : 0,
    fuseR: largestNotAbove(PROT_SIZES, Iz_derat),
    mccbR: firstAtLeast(PROT_SIZES, Ib),
  };
}

/** Whether the voltage drop is within the limit; without a length there is none to judge. */
export function dropPasses({ length, vd_pct, VD_LIM }: Result): boolean {
  return length <= 0 || vd_pct <= VD_LIM;
}
