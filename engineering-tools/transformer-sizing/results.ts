/*
 * Turns a sizing result into the texts of the report: tags, metric cards and the rows of the
 * equipment table. The functions only read the result and return new data, which calculate in
 * main.ts hands to the page. Figures are rounded here for display alone, so the result itself
 * keeps its full precision. The voltage text is shared with the single-line diagram.
 */
import type { Metric } from '../frame/blocks.ts';
import type { Equipment } from '../frame/equipment.ts';
import { fixed } from '../frame/numbers.ts';
import type { TransformerResult } from './compute.ts';

/** A voltage as the diagrams name it: 11.0kV, 400V. */
export const voltageText = (volts: number): string =>
  volts >= 1000 ? `${fixed(volts / 1000, 1)}kV` : `${volts}V`;

export const tags = ({ std, vector, cooling }: TransformerResult): string[] => [std, vector, cooling];

function loading(utilPct: number): Pick<Metric, 'kind' | 'sub'> {
  // Checked from the top down with strict limits: 85.8 % is "Good loading", and exactly 70 % still
  // counts as under-utilized. loadingColour in diagrams.ts uses the same limits.
  if (utilPct > 90) return { kind: 'danger', sub: '⚠ Overloaded' };
  if (utilPct > 70) return { kind: 'warning', sub: 'Good loading' };
  return { kind: 'success', sub: 'Under-utilized' };
}

/**
 * The order here is the order of the cards. The browser test looks cards up by their labels, so a
 * changed label needs a change there too.
 */
export function metrics(r: TransformerResult): Metric[] {
  return [
    {
      label: 'Demanded kVA',
      value: fixed(r.kVA_demanded, 0),
      unit: 'kVA',
      kind: 'accent',
      sub: `Incl. ${r.growth}% growth`,
    },
    {
      label: 'Selected Transformer',
      value: String(r.kVA_selected),
      unit: 'kVA',
      kind: 'primary',
      sub: 'Next standard size',
    },
    { label: 'Utilization', value: fixed(r.utilPct, 1), unit: '%', ...loading(r.utilPct) },
    {
      label: 'LV Full Load Current',
      value: fixed(r.ILV, 1),
      unit: 'A',
      kind: 'primary',
      sub: `At ${r.LV}V ${r.phase}Φ`,
    },
    {
      label: 'HV Full Load Current',
      value: fixed(r.IHV, 2),
      unit: 'A',
      kind: 'info',
      sub: `At ${voltageText(r.HV)}`,
    },
    {
      label: 'Inrush Current (peak)',
      value: fixed(r.inrush, 0),
      unit: 'A',
      kind: 'warning',
      sub: '10 × IFL × √2, first cycle',
    },
    {
      label: 'LV Fault Current',
      value: fixed(r.Isc_LV, 2),
      unit: 'kA',
      kind: 'danger',
      sub: 'At transformer LV terminals',
    },
    {
      label: 'Efficiency (FLC)',
      value: fixed(r.efficiency, 2),
      unit: '%',
      kind: 'success',
      sub: `P0=${fixed(r.P0, 1)}kW, Pk=${fixed(r.Pk, 1)}kW`,
    },
  ];
}

/** Fuse, breaker and relays that protect the chosen transformer. */
export function protection(r: TransformerResult): Equipment[] {
  // Both relays depend on the size chosen, not on the demand, and the limits are inclusive: a 500
  // kVA unit needs the Buchholz relay but no differential relay, a 1000 kVA unit gets both. The
  // notes below repeat the two limits as text and must change with them.
  const buchholz = r.kVA_selected >= 500;
  const differential = r.kVA_selected >= 1000;
  // The notes multiply the unrounded currents by 1.25. An ILV of 144.3 A shows 180 A, beside a
  // breaker rated 200 A.
  return [
    {
      icon: '⚡',
      item: 'HV Protection Fuse',
      rating: `${r.hvFuse} A`,
      note: `IHV × 1.25 = ${fixed(1.25 * r.IHV, 1)} A → ${r.hvFuse} A`,
      standard: 'IEC 60282',
    },
    {
      icon: '⚡',
      item: 'LV Main MCCB/ACB',
      rating: `${r.lvMCCB} A, Icu ≥ ${r.lvIcu} kA`,
      note: `ILV × 1.25 = ${fixed(1.25 * r.ILV, 0)} A`,
      standard: 'IEC 60947-2',
    },
    {
      icon: '🔧',
      item: 'Buchholz Relay',
      rating: buchholz ? 'Required' : 'Not required',
      note: buchholz ? 'Gas-operated protection' : 'Below 500 kVA threshold',
      standard: 'IEC 60076-1',
    },
    {
      icon: '🛡',
      item: 'Differential Relay',
      rating: differential ? 'Recommended' : 'Not required',
      note: differential ? '87T — biased differential' : 'Below 1000 kVA threshold',
      standard: 'IEC 60255',
    },
    {
      icon: '🌍',
      item: 'Earth Fault Relay',
      rating: '51N / 64',
      note: 'Required on HV neutral if earthed',
      standard: 'IEC 60364-5-54',
    },
    {
      icon: '🌡',
      item: 'Temperature Monitor',
      rating: 'Required',
      note: 'Winding temp trip: 110°C OA / 130°C peak',
      standard: 'IEC 60076-2',
    },
  ];
}
