import { firstAtLeast, nearest } from '../frame/lookup.ts';
import type { Listed } from '../frame/shortfall.ts';
import {
  type CableMethod,
  DERATING,
  FUSE_SIZES,
  IEC_CABLES,
  IEC_CONTACTORS,
  type Insulation,
  NEC_CABLES,
  NEMA_SIZES,
  PVC_DERATING,
  type Standard,
  TEMPERATURES,
} from './tables.ts';

/** A starter with its settings. Factors and limits are multiples of the full-load current, times are in s. */
export type Starter =
  | { type: 'DOL'; factor: number }
  | { type: 'YD'; dolFactor: number }
  | { type: 'SS'; limit: number; ramp: number }
  | { type: 'VFD'; factor: number; accel: number }
  | { type: 'AT'; tap: number; dolFactor: number };

export interface Inputs {
  standard: Standard;
  phase: 3 | 1;
  /** As entered: kW under IEC, HP under NEC. */
  kw_input: number;
  voltage: number;
  pf: number;
  eff: number;
  /** Enters only the overload relay, only under NEC. */
  serviceFactor: number;
  duty: string;
  /** °C */
  ambTemp: number;
  starter: Starter;
  cableMethod: CableMethod;
  insulation: Insulation;
}

export interface Result extends Inputs {
  kw: number;
  /** Full-load current, A. */
  FLC: number;
  I_start: number;
  I_start_label: string;
  /** Starting current at the motor's terminals behind an auto-transformer, A. */
  I_motor?: number;
  /** % of the torque at direct start. */
  startingTorquePct: number;
  mainContactor: number | string;
  starContactor?: number | string;
  deltaContactor?: number | string;
  contactorNote: string;
  olMin: string;
  olMax: string;
  olSet: string;
  /** The setting for a relay in the leads of a motor that runs in delta, A: each carries the current of one winding. */
  olDelta?: string;
  tripClass: 10 | 20;
  fuseRating: number;
  mccbRating: number;
  fuseNote: string;
  cableResult: string;
  cableLabel: string;
  kVA: string;
  kVAR: string;
  /** What the tables were asked for, under the names of the components table. */
  listed: Listed[];
}

const ROOT3 = Math.sqrt(3);

/** Contactor for a current: a rating in A under IEC, a NEMA size under NEC. */
export function getContactorSize(current: number, standard: Standard): number | string {
  if (standard === 'IEC') return firstAtLeast(IEC_CONTACTORS, current);
  const { size, max } = firstAtLeast(NEMA_SIZES, current, (entry) => entry.max);
  return `NEMA ${size} (${max}A)`;
}

interface Start {
  /** Starting current as a multiple of the full-load current. */
  ratio: number;
  label: string;
  torque: number;
}

function start(starter: Starter): Start {
  switch (starter.type) {
    case 'DOL':
      return { ratio: starter.factor, label: `${starter.factor.toFixed(1)}× FLC`, torque: 100 };
    case 'YD': {
      const ratio = starter.dolFactor / 3;
      return { ratio, label: `${ratio.toFixed(2)}× FLC (= DOL/3)`, torque: 33 };
    }
    case 'SS': {
      // Torque follows the square of the current; a direct start takes 7 × FLC.
      const torque = Math.round((starter.limit / 7) ** 2 * 100);
      return { ratio: starter.limit, label: `${starter.limit.toFixed(1)}× FLC (user-set limit)`, torque };
    }
    case 'VFD':
      return { ratio: starter.factor, label: `${starter.factor.toFixed(2)}× FLC (smooth ramp)`, torque: 100 };
    case 'AT': {
      const share = (starter.tap / 100) ** 2;
      const ratio = share * starter.dolFactor;
      return { ratio, label: `${ratio.toFixed(2)}× FLC (line side)`, torque: Math.round(share * 100) };
    }
  }
}

/** What a PVC cable carries of an XLPE cable's capacity. */
const PVC_CAPACITY = 0.75;

function deratingFactor({ standard, insulation, cableMethod, ambTemp }: Inputs): number {
  const table = insulation === 'PVC' ? PVC_DERATING : DERATING;
  const column = Math.max(0, TEMPERATURES.indexOf(nearest(TEMPERATURES, ambTemp)) - TEMPERATURES.indexOf(40));
  const factor = (table[cableMethod] ?? PVC_DERATING.free_air)[column];
  return standard === 'IEC' && insulation === 'PVC' ? factor * PVC_CAPACITY : factor;
}

function sizeCable(inputs: Inputs, FLC: number) {
  const nec = inputs.standard === 'NEC';
  const table = nec ? NEC_CABLES : IEC_CABLES;
  const factor = deratingFactor(inputs);
  const need = (nec ? FLC * 1.25 : FLC) / factor;
  const { label, Iz } = firstAtLeast(table, need, (cable) => cable.Iz);
  const note = nec
    ? `${label} (Iz = ${Iz} A, after 125% = ${need.toFixed(1)} A needed)`
    : `${label} (Iz = ${Iz} A at ${inputs.ambTemp}°C, derated: ${(Iz * factor).toFixed(1)} A)`;
  return { cableResult: label, cableLabel: note, need, largest: table[table.length - 1].Iz };
}

export function compute(inputs: Inputs): Result {
  const { standard, phase, voltage, pf, eff, starter } = inputs;
  const nec = standard === 'NEC';
  const kw = nec ? inputs.kw_input * 0.7457 : inputs.kw_input;
  const supply = phase === 3 ? ROOT3 * voltage : voltage;
  const FLC = (kw * 1000) / (supply * pf * eff);
  const overload = FLC * (nec ? inputs.serviceFactor : 1);
  const { ratio, label, torque } = start(starter);
  const { need: cableNeed, largest: largestCable, ...cable } = sizeCable(inputs, FLC);
  const fuseNeed = FLC * (nec ? 1.75 : 2);
  const mccbNeed = FLC * 2.5;
  const kVA = (supply * FLC) / 1000;
  const starDelta = starter.type === 'YD';
  const branchContactor = starDelta ? getContactorSize(FLC / ROOT3, standard) : undefined;
  const largestContactor = nec
    ? NEMA_SIZES[NEMA_SIZES.length - 1].max
    : IEC_CONTACTORS[IEC_CONTACTORS.length - 1];
  const largestFuse = FUSE_SIZES[FUSE_SIZES.length - 1];
  const contactor = (item: string, need: number): Listed => ({
    item,
    need,
    largest: largestContactor,
    unit: 'A',
  });

  return {
    ...inputs,
    ...cable,
    kw,
    FLC,
    I_start: FLC * ratio,
    I_start_label: label,
    I_motor: starter.type === 'AT' ? (starter.tap / 100) * FLC * starter.dolFactor : undefined,
    startingTorquePct: torque,
    mainContactor: getContactorSize(FLC, standard),
    starContactor: branchContactor,
    deltaContactor: branchContactor,
    contactorNote: nec ? 'NEMA rating' : 'AC3 duty class',
    olMin: (overload * 0.85).toFixed(2),
    olMax: (overload * 1.15).toFixed(2),
    olSet: overload.toFixed(2),
    olDelta: starDelta ? (overload / ROOT3).toFixed(2) : undefined,
    tripClass: (starter.type === 'DOL' || starDelta) && kw > 11 ? 20 : 10,
    fuseRating: firstAtLeast(FUSE_SIZES, fuseNeed),
    mccbRating: firstAtLeast(FUSE_SIZES, mccbNeed),
    fuseNote: nec
      ? 'NEC 430.52: Time-delay fuse ≤175% FLC | MCCB ≤250% FLC'
      : 'IEC gM/gG fuse: ~200% FLC | MCCB/RCCB: ~250% FLC',
    kVA: kVA.toFixed(2),
    kVAR: Math.sqrt(Math.max(0, kVA ** 2 - kw ** 2)).toFixed(2),
    listed: [
      { item: 'Supply Cable', need: cableNeed, largest: largestCable, unit: 'A' },
      { item: 'Branch Circuit Fuse (gM/gG)', need: fuseNeed, largest: largestFuse, unit: 'A' },
      { item: 'MCCB / Circuit Breaker', need: mccbNeed, largest: largestFuse, unit: 'A' },
      ...(starDelta
        ? [
            contactor('Main Contactor K1', FLC),
            contactor('Star Contactor K3', FLC / ROOT3),
            contactor('Delta Contactor K2', FLC / ROOT3),
          ]
        : [contactor('Main Contactor', FLC)]),
    ],
  };
}

/** The multiple that a direct start would take, for comparison with the chosen starter. */
export function directStartFactor(starter: Starter): number {
  if (starter.type === 'DOL') return starter.factor;
  return starter.type === 'YD' || starter.type === 'AT' ? starter.dolFactor : 7;
}
