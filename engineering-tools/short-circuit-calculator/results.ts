/*
 * Words a calculated result for the page: metric cards, alerts, and the rows of the equipment and
 * impedance tables. Each function takes the result and returns data or markup without touching the
 * page, and main.ts puts it in place. Numbers are rounded only here, as they become text, so
 * comparisons with limits use the full values.
 */
import type { Alert, Metric } from '../frame/blocks.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import { magnitude, nextSC, peakWithstand, type Result } from './compute.ts';

/** A system voltage as the tags write it: 400V, 3.3kV. */
export const voltageText = (volts: number) => (volts < 1000 ? `${volts}V` : `${volts / 1000}kV`);

export function metrics(result: Result): Metric[] {
  const { Ik3, Ik2, Ik1, ip, kappa, Ztot, Rt, Xt, XR, Im, Ith, inputs } = result;
  const kA = (value: number) => ({ value: fixed(value, 2), unit: 'kA' });
  // Built every time but listed only if a motor load was given. The test is for undefined, so a
  // motor switched on with a load of 0 still gets its card.
  const motor: Metric = { label: 'Motor Contribution', ...kA(Im), kind: 'accent', sub: '4×Ifl (IEC 60909)' };
  // The limits of 25 and 10 kA for Ik3 are repeated in faultColour in diagrams.ts; change them
  // together, or card and bus will disagree. Both are exclusive: exactly 25 kA is still a warning.
  return [
    {
      label: '3-Phase Fault (Ik3)',
      ...kA(Ik3),
      kind: Ik3 > 25 ? 'danger' : Ik3 > 10 ? 'warning' : 'success',
      sub: `Peak ip = ${fixed(ip, 2)} kA`,
    },
    { label: 'Line-Line Fault (Ik2)', ...kA(Ik2), kind: 'primary', sub: '= (√3/2) × Ik3' },
    { label: 'Single-Phase (Ik1)', ...kA(Ik1), kind: 'info', sub: 'TN system (approx)' },
    { label: 'Peak Current (ip)', ...kA(ip), kind: 'accent', sub: `κ = ${fixed(kappa, 3)}` },
    {
      label: 'Total Impedance |Z|',
      value: fixed(Ztot, 3),
      unit: 'mΩ',
      kind: 'primary',
      sub: `R=${fixed(Rt, 2)} X=${fixed(Xt, 2)} mΩ`,
    },
    {
      label: 'X/R Ratio',
      value: fixed(XR, 1),
      kind: XR > 15 ? 'warning' : 'success',
      sub: XR > 20 ? 'High asymmetry' : 'Acceptable',
    },
    ...(inputs.motor === undefined ? [] : [motor]),
    { label: 'Thermal Current Ith', ...kA(Ith), kind: 'warning', sub: 'Cable/busbar sizing' },
  ];
}

export function alerts({ Ik3, XR, ip, Im }: Result): Alert[] {
  // The three checks are independent, so the list may stay empty or hold several alerts, in this
  // order.
  const list: Alert[] = [];
  if (Ik3 > 25) {
    const text =
      'Fault level > 25 kA — verify all switchgear is rated accordingly. Consider splitting the busbar or adding series impedance.';
    list.push({ kind: 'danger', icon: '⚠', text });
  }
  if (XR > 15) {
    const text = `High X/R ratio (${fixed(XR, 1)}) — significant DC offset. Equipment must withstand peak current of ${fixed(ip, 2)} kA.`;
    list.push({ kind: 'warning', icon: '⚡', text });
  }
  // Speaks up once the motors add more than 15 % of the fault current: at an Ik3 of 10 kA, 1.5 kA
  // stays silent and 2 kA is reported as 20%.
  if (Im > 0.15 * Ik3) {
    const text = `Motor contribution is ${fixed((100 * Im) / Ik3, 0)}% of fault level — include in protection coordination study.`;
    list.push({ kind: 'info', icon: 'ℹ', text });
  }
  return list;
}

/** The fault ratings that equipment on the bus needs. */
export function equipmentRows(result: Result): Markup {
  const { Ik3, ip, Ith } = result;
  const rating = nextSC(Ik3);
  const current = fixed(Ik3, 1);
  const rows: [icon: string, name: string, required: string, recommended: string, standard: string][] = [
    ['🔲', 'Switchboard / Busbars', `${current} kA rms`, `${rating} kA rated (IEC 61439)`, 'IEC 61439'],
    ['⚡', 'MCCBs / ACBs (breaking)', `Icu ≥ ${current} kA`, `Icu ≥ ${rating} kA`, 'IEC 60947-2'],
    [
      '🔲',
      'Busbar peak withstand',
      `ip = ${fixed(ip, 1)} kA`,
      `Ipk ≥ ${fixed(peakWithstand(result), 0)} kA`,
      'IEC 61439',
    ],
    ['📏', 'Cable thermal withstand', `Ith = ${fixed(Ith, 1)} kA`, 'Check: k²S² ≥ I²t', 'IEC 60364-5-54'],
    ['⚡', 'HRC Fuses', `${current} kA max`, `≥ ${rating} kA class`, 'IEC 60269'],
  ];
  return html`${rows.map(
    ([icon, name, required, recommended, standard]) =>
      html`<tr><td class="name">${icon} ${name}</td><td>${required}</td><td class="rating">${recommended}</td><td class="standard"><span class="tag">${standard}</span></td></tr>`,
  )}`;
}

/** Each impedance in series and its share. Shares are of magnitudes, so they need not add up to 100 %. */
export function impedanceRows({ comps, Rt, Xt, Ztot }: Result): Markup {
  // Shared by the component rows and the total, which keeps their columns and decimals alike. The
  // share comes as finished text because the total is 100% by definition.
  const cells = (label: string, R: number, X: number, Z: number, share: string) =>
    html`<td class="long">${label}</td><td>${fixed(R, 3)}</td><td>${fixed(X, 3)}</td><td>${fixed(Z, 3)}</td><td>${share}</td>`;
  const rows = comps.map(({ label, R, X }) => {
    const Z = magnitude({ R, X });
    // Resistance and reactance add at right angles, so shares can exceed 100 % together: 3 mΩ of
    // pure R and 4 mΩ of pure X in series give 5 mΩ, and shares of 60.0% and 80.0%.
    return html`<tr>${cells(label, R, X, Z, `${fixed((100 * Z) / Ztot, 1)}%`)}</tr>`;
  });
  return html`${rows}<tr class="totals">${cells('TOTAL', Rt, Xt, Ztot, '100%')}</tr>`;
}
