/*
 * Turns a computed schedule into what the page shows: the texts of the metric cards, the list of
 * alerts and the rows of the summary table. The functions read the schedule and return data or
 * markup, and leave writing to the page to their caller. Rounding happens only here, for display,
 * while the comparisons behind the alerts use the unrounded values.
 */
import type { Alert, Metric } from '../frame/blocks.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed, shortest } from '../frame/numbers.ts';
import { shortfallAlert } from '../frame/shortfall.ts';
import { getCB, isThreePhase, listed, loadName, type Schedule } from './compute.ts';
import { PHASE_COLOURS } from './tables.ts';

/** The numbers of the cards that stand in the page. */
export function metrics(
  schedule: Schedule,
): Record<string, Pick<Metric, 'value' | 'unit'> & { sub: string }> {
  const { rows, kvaConnected, kwDemand, maxKva, diversity, current, volts, pf, phases } = schedule;
  // The shares are taken of the sum of the three phases, so they describe the balance between
  // phases and not a share of the maximum demand.
  const total = phases[0] + phases[1] + phases[2];
  // Without the check for a total of 0, the share would be 0 / 0 and show as not a number. With 30
  // kVA on a phase out of 120, it reads 25%.
  const phase = (kva: number) => ({
    value: fixed(kva, 1),
    unit: 'kVA',
    sub: `${fixed(total === 0 ? 0 : (kva / total) * 100, 0)}% of total`,
  });
  // The keys are the ids of the cards in page.ts. The average demand factor divides the demand by
  // the connected kW, which is kVA times power factor: 80 kW from 125 kVA at 0.8 gives 80 / 100 =
  // 0.80.
  return {
    connected: { value: fixed(kvaConnected, 1), unit: 'kVA', sub: `${rows.length} loads` },
    demand: {
      value: fixed(kwDemand, 1),
      unit: 'kW',
      sub: `DF avg ${fixed(kwDemand / kvaConnected / pf, 2)}`,
    },
    maximum: { value: fixed(maxKva, 1), unit: 'kVA', sub: `System DF = ${shortest(diversity)}` },
    incomer: {
      value: fixed(current, 1),
      unit: 'A',
      sub: `${volts}V ${isThreePhase(volts) ? '3-Ph' : '1-Ph'}`,
    },
    overallPF: { value: fixed(pf, 3), sub: 'kW / kVA weighted' },
    phaseA: phase(phases[0]),
    phaseB: phase(phases[1]),
    phaseC: phase(phases[2]),
  };
}

/** Why the incomer's breaker is larger than its current suggests, if it is. */
function incomerReason({ breaker, Iph, current }: Schedule): Alert[] {
  // Put as a negation so that a breaker that is not a number gives no reason either: every
  // comparison with NaN is false.
  if (!(breaker > getCB(current))) return [];
  const text = `Main incomer breaker and cable are chosen for the most loaded phase (${fixed(Iph, 1)} A) and the largest load, not for the balanced ${fixed(current, 1)} A.`;
  return [{ kind: 'info', icon: 'ℹ', text }];
}

/**
 * Each limit is strict, so an imbalance of exactly 10 or a power factor of exactly 0.8 raises
 * nothing. More than one alert can appear at once, with those about missing sizes and the incomer
 * last.
 */
export function alerts(schedule: Schedule): Alert[] {
  const { imbalance, pf, current } = schedule;
  const list: Alert[] = [];
  if (imbalance > 10) {
    const text = `Phase imbalance ${imbalance.toFixed(1)}% exceeds 10% limit. Redistribute single-phase loads across phases.`;
    list.push({ kind: 'warning', icon: '⚖', text });
  }
  if (pf < 0.8) {
    const text = `Overall power factor ${pf.toFixed(2)} is below 0.80. Consider power factor correction capacitors.`;
    list.push({ kind: 'warning', icon: '⚡', text });
  }
  if (current > 1600) {
    const text = `Main incomer current ${current.toFixed(0)}A — requires busbar trunking or parallel cable runs.`;
    list.push({ kind: 'info', icon: 'ℹ', text });
  }
  return [...list, ...shortfallAlert(listed(schedule)), ...incomerReason(schedule)];
}

/** The rows of the summary table, the totals last. */
export function summaryRows(schedule: Schedule): Markup {
  // The first column is the position in the list, not the load's id, so the numbering stays
  // unbroken after a removal.
  const rows = schedule.rows.map((row, i) => {
    const { load } = row;
    return html`<tr><td>${i + 1}</td><td class="name">${loadName(load)}</td><td><b style="color:${PHASE_COLOURS[load.phase]}">${load.phase}</b></td><td>${load.type}</td><td>${load.qty}</td><td>${fixed(load.kw, 2)} kW</td><td class="strong">${fixed(row.kvaConnected, 2)} kVA</td><td>${fixed(row.kwDemand, 2)} kW</td><td>${fixed(row.kvaDemand, 2)} kVA</td><td class="strong">${fixed(row.current, 1)} A</td><td>${shortest(row.breaker)} A</td><td>${shortest(row.cable)} mm²</td></tr>`;
  });
  const { kvaConnected, kwDemand, kvaDemand, current, breaker, cable } = schedule;
  // The label spans the columns from # to kW/unit, which puts the first total under kVA connected.
  return html`${rows}<tr class="totals"><td colspan="6">TOTALS</td><td>${fixed(kvaConnected, 2)} kVA</td><td>${fixed(kwDemand, 2)} kW</td><td>${fixed(kvaDemand, 2)} kVA</td><td>${fixed(current, 1)} A</td><td>${shortest(breaker)} A</td><td>${shortest(cable)} mm²</td></tr>`;
}
