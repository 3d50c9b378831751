/*
 * Turns a finished calculation into what the report shows: tags, metric cards, the equipment list
 * and the rows of the steps table. Each function takes the whole result and changes nothing in it,
 * so `renderResults` in main.ts may call them in any order. Rounding happens here, on the way into
 * text, while currents and reductions are worked out from the unrounded figures.
 */
import type { Metric } from '../frame/blocks.ts';
import type { Equipment } from '../frame/equipment.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import { lineCurrent, type PfcResult, reduction } from './compute.ts';

export const tags = ({ pf1, pf2, V, phases }: PfcResult): string[] => [
  `PF: ${fixed(pf1, 2)}`,
  `Target: ${fixed(pf2, 2)}`,
  `${V}V ${phases}Φ`,
];

function harmonicMetrics(r: PfcResult): Metric[] {
  // Compared with undefined because 0 is a value of its own: it keeps both cards and shows a dash.
  // When absent, the report stays at its six basic cards.
  if (r.resonFreq === undefined) return [];
  return [
    {
      label: 'Harmonic Derating (Kh)',
      value: fixed(r.Kh * 100, 1),
      unit: '%',
      kind: 'warning',
      sub: `THD = ${fixed(r.thdVal * 100, 0)}%`,
    },
    {
      label: 'Resonant Frequency',
      value: r.resonFreq === 0 ? '—' : fixed(r.resonFreq, 0),
      unit: 'Hz',
      kind: r.resonWarning ? 'danger' : 'success',
      sub: r.resonWarning ? '⚠ Near harmonic!' : 'Safe zone',
    },
  ];
}

export function metrics(r: PfcResult): Metric[] {
  const [S1, S2] = [fixed(r.S1, 0), fixed(r.S2, 0)];
  // Each figure is rounded by itself, so a card need not multiply out: 140.35 kVA at $5 shows a
  // saving of $702 beside "140 kVA × $5".
  return [
    {
      label: 'Required Compensation (Qc)',
      value: fixed(r.Qc, 1),
      unit: 'kVAR',
      kind: 'accent',
      sub: `Q1=${fixed(r.Q1, 0)} → Q2=${fixed(r.Q2, 0)} kVAR`,
    },
    {
      label: 'Capacitor Capacitance',
      value: fixed(r.C_uF, 1),
      unit: 'μF',
      kind: 'primary',
      sub: r.phases === 3 ? 'Per phase (delta)' : 'Total',
    },
    { label: 'Current Before', value: fixed(r.I1, 1), unit: 'A', kind: 'warning', sub: `S1 = ${S1} kVA` },
    {
      label: 'Current After',
      value: fixed(r.I2, 1),
      unit: 'A',
      kind: 'success',
      sub: `↓ ${reduction(r.I1, r.I2)}% reduction`,
    },
    {
      label: 'kVA Before → After',
      value: `${S1}→${S2}`,
      unit: 'kVA',
      kind: 'primary',
      sub: `↓ ${reduction(r.S1, r.S2)}% apparent power`,
    },
    {
      label: 'Estimated Annual Saving',
      value: `$${fixed(r.saving, 0)}`,
      kind: 'success',
      sub: `${fixed(r.deltaS, 0)} kVA × $${r.tariff}/kVAR/yr`,
    },
    ...harmonicMetrics(r),
  ];
}

/** What the bank is built of. */
export function equipment(r: PfcResult): Equipment[] {
  const count = r.steps.length;
  // The first step speaks for all of them in the texts below. With no steps the size falls back to
  // 0 instead of failing.
  const size = r.steps[0]?.size ?? 0;
  // The fuse carries one step: 50 kVAR at 400 V three-phase draws 72.2 A, and 1.5 times that gives
  // 108 A.
  const list: Equipment[] = [
    {
      icon: '🔋',
      item: 'Capacitor Bank',
      rating: `${fixed(r.Qc, 0)} kVAR total, ${count} steps of ${size} kVAR each`,
      note: `Rated voltage ≥ ${fixed(1.1 * r.V, 0)} V (1.1×Un, IEC 60831)`,
      standard: 'IEC 60831',
    },
    {
      icon: '⚡',
      item: 'Capacitor Contactors',
      rating: `Capacitor-duty type, ${count} nos.`,
      note: 'Pre-charge resistors, rated 1.1×In continuous',
      standard: 'IEC 60831-1',
    },
    {
      icon: '⚡',
      item: 'Fuse/MCB per step',
      rating: `≥ ${fixed(1.5 * lineCurrent(size, r), 0)} A (1.5 × In capacitor)`,
      note: 'gG or gC type HRC fuse',
      standard: 'IEC 60269',
    },
  ];
  // `thdVal` is a fraction, so the bound is 5%. Exactly 5% adds no reactor.
  if (r.thdVal > 0.05)
    list.push({
      icon: '🌀',
      item: 'Detuned Reactor',
      rating: '7% reactor (189 Hz) per step',
      note: 'Required: THD > 5%',
      standard: 'IEC 61921',
    });
  // The busbar is sized on the required Qc, not on the sum of the steps: 276.6 kVAR at 400 V draws
  // 399 A, times 1.5 gives 599 A.
  return [
    ...list,
    {
      icon: '🎛',
      item: 'APFC Controller',
      rating: `${count}-step automatic controller`,
      note: `CT input, target PF = ${fixed(r.pf2, 2)}`,
      standard: 'IEC 60831',
    },
    {
      icon: '📏',
      item: 'Busbar / Cables',
      rating: `${fixed(1.5 * lineCurrent(r.Qc, r), 0)} A continuous rating`,
      note: 'Size for 1.5 × capacitor In',
      standard: 'IEC 60364',
    },
  ];
}

/** One row for each switched step. */
export const stepRows = ({ steps }: PfcResult): Markup =>
  html`${steps.map(
    ({ n, size, cum, pct }) =>
      html`<tr><td>Step ${n}</td><td class="rating">${size} kVAR</td><td>${fixed(cum, 1)} kVAR</td><td>${fixed(pct, 1)}%</td></tr>`,
  )}`;
