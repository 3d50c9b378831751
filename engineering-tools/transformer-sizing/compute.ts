import type { Alert } from '../frame/blocks.ts';
import { firstAtLeast } from '../frame/lookup.ts';
import { fixed } from '../frame/numbers.ts';
import { shortfallAlert } from '../frame/shortfall.ts';
import { BREAKING_KA, HV_FUSES, LV_MCCB, TX_SIZES } from './tables.ts';

export type Phases = 1 | 3;
export type Cooling = 'ONAN' | 'ONAF' | 'OFAF';
export type Standard = 'IEC' | 'IEEE';

export interface TransformerInputs {
  std: Standard;
  /** kVA before growth. */
  demand: number;
  /** Future growth, %. */
  growth: number;
  phase: Phases;
  /** Voltages in V. */
  HV: number;
  LV: number;
  ukPct: number;
  vector: string;
  cooling: Cooling;
}

/** What one calculation found; the drawings are made from it alone. */
export interface TransformerResult extends TransformerInputs {
  kVA_demanded: number;
  kVA_selected: number;
  utilPct: number;
  /** Full-load currents, A. */
  ILV: number;
  IHV: number;
  /** First peak of the inrush current, A. */
  inrush: number;
  /** Fault current at the LV terminals, kA. */
  Isc_LV: number;
  /** No-load loss and load loss, kW. */
  P0: number;
  Pk: number;
  /** Full-load efficiency, %. */
  efficiency: number;
  /** Chosen ratings, A, and breaking capacity, kA. */
  hvFuse: number;
  lvMCCB: number;
  lvIcu: number;
}

/** What an empty or zero field of a load row counts as. */
export const LOAD_DEFAULTS = { pf: 0.85, qty: 1, df: 1 };

/** Power in kW and kVA that a load row demands. Empty, unreadable and 0 count as 0 kW, PF 0.85, one piece, DF 1. */
export function loadDemand(kW: number, pf: number, qty: number, df: number): { kW: number; kVA: number } {
  const demand = (kW || 0) * (qty || LOAD_DEFAULTS.qty) * (df || LOAD_DEFAULTS.df);
  return { kW: demand, kVA: demand / (pf || LOAD_DEFAULTS.pf) };
}

/** The standard transformer for a demand, its currents, losses and protection. */
export function sizeTransformer(inputs: TransformerInputs): TransformerResult {
  const { phase, HV, LV, ukPct } = inputs;
  const demanded = inputs.demand * (1 + inputs.growth / 100);
  const S = firstAtLeast(TX_SIZES, demanded);
  const phaseFactor = phase === 3 ? Math.sqrt(3) : 1;
  const ILV = (S * 1000) / (phaseFactor * LV);
  const IHV = (S * 1000) / (phaseFactor * HV);
  const Isc = ILV / (ukPct / 100) / 1000;
  const P0 = 0.003 * S;
  const Pk = 0.012 * S;
  return {
    ...inputs,
    kVA_demanded: demanded,
    kVA_selected: S,
    utilPct: (100 * demanded) / S,
    ILV,
    IHV,
    inrush: 10 * ILV * Math.SQRT2,
    Isc_LV: Isc,
    P0,
    Pk,
    efficiency: (100 * S) / (S + P0 + Pk),
    hvFuse: firstAtLeast(HV_FUSES, 1.25 * IHV),
    lvMCCB: firstAtLeast(LV_MCCB, 1.25 * ILV),
    lvIcu: firstAtLeast(BREAKING_KA, Isc),
  };
}

/** Efficiency in % at a load factor (1 is full load). */
export const efficiencyAt = (r: TransformerResult, load: number): number =>
  (100 * load * r.kVA_selected) / (load * r.kVA_selected + r.P0 + load * load * r.Pk);

/** What the engineer has to know before using the result. */
export function alerts(r: TransformerResult): Alert[] {
  const list: Alert[] = [];
  const larger = TX_SIZES.find((size) => size > r.kVA_selected) ?? r.kVA_selected;
  if (r.utilPct > 90)
    list.push({
      kind: 'danger',
      icon: '⚠',
      text: `Utilization ${fixed(r.utilPct, 0)}% exceeds recommended 90% maximum. Consider next larger transformer size (${larger} kVA).`,
    });
  if (r.utilPct < 50)
    list.push({
      kind: 'warning',
      icon: '💡',
      text: `Transformer is under-utilized (${fixed(r.utilPct, 0)}%). Consider a smaller rating to improve efficiency and reduce losses.`,
    });
  if (r.Isc_LV > 25)
    list.push({
      kind: 'danger',
      icon: '⚡',
      text: `LV fault current ${fixed(r.Isc_LV, 1)} kA exceeds 25 kA. All LV switchgear must be rated for this fault level.`,
    });
  const shortfall = shortfallAlert([
    {
      item: 'Selected Transformer',
      need: r.kVA_demanded,
      largest: TX_SIZES.at(-1)!,
      unit: 'kVA',
      decimals: 0,
    },
    { item: 'HV Protection Fuse', need: 1.25 * r.IHV, largest: HV_FUSES.at(-1)!, unit: 'A' },
    { item: 'LV Main MCCB/ACB', need: 1.25 * r.ILV, largest: LV_MCCB.at(-1)!, unit: 'A', decimals: 0 },
    { item: 'LV Main MCCB/ACB Icu', need: r.Isc_LV, largest: BREAKING_KA.at(-1)!, unit: 'kA' },
  ]);
  return [...list, ...shortfall];
}
