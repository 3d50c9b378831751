/*
 * Turns a finished RelayResult into what the report shows: tags, metric cards and the rows of the
 * settings table. The functions only round, convert units and pick a kind for each card; the pass
 * or fail flags come ready from the calculation.
 */
import type { Metric } from '../frame/blocks.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed, shortest } from '../frame/numbers.ts';
import type { RelayResult } from './compute.ts';

const FUNCTIONS = {
  '51': { tag: 'OC IDMT', summary: 'Overcurrent IDMT' },
  '51N': { tag: 'Earth Fault', summary: 'Earth Fault IDMT' },
  '50': { tag: 'Instantaneous', summary: 'Instantaneous' },
} as const;

export const STANDARDS = { IEC: 'IEC 60255-151', IEEE: 'IEEE C37.112' } as const;

/**
 * For the starting inputs these are "51 OC IDMT", "NI" and "400/5A".
 */
export const tags = ({ fn, curve, ctP, ctSec }: RelayResult): string[] => [
  `${fn} ${FUNCTIONS[fn].tag}`,
  curve,
  `${ctP}/${ctSec}A`,
];

function gradingMetric({ gradingOK, gradMargin }: RelayResult): Metric {
  const label = 'Grading Check';
  // Undefined means that there is no upstream relay to compare with. It has to be caught before
  // the test below, which would take it for a failure.
  if (gradingOK === undefined) return { label, value: 'N/A', kind: 'info', sub: 'No upstream data' };
  const sub = `Margin: ${gradMargin}s required`;
  return gradingOK
    ? { label, value: 'PASS', kind: 'success', sub }
    : { label, value: 'FAIL', kind: 'danger', sub };
}

/**
 * A failed instOK outweighs the reach. Otherwise the bounds belong to the lower band: exactly 80 %
 * is a warning and exactly 50 % is danger, as is the 40 % of the starting inputs.
 */
function reachKind({ instOK, instReach }: RelayResult): Metric['kind'] {
  if (!instOK) return 'danger';
  if (instReach > 80) return 'success';
  return instReach > 50 ? 'warning' : 'danger';
}

/**
 * Times arrive in seconds and currents in amperes. The trip time at Imax is shown in milliseconds
 * and coloured by its value in seconds, so 0.68 s reads 680 ms and counts as danger.
 */
export function metrics(r: RelayResult): Metric[] {
  return [
    {
      label: 'Primary Pickup (Is)',
      value: fixed(r.Is_pri, 0),
      unit: 'A',
      kind: 'primary',
      sub: `${fixed(r.isX, 2)} × ${r.ctSec}A × CTR ${r.CTR}`,
    },
    {
      label: 'Trip Time @ Imax',
      value: fixed(r.t_max * 1000, 0),
      unit: 'ms',
      kind: r.t_max < 0.1 ? 'success' : r.t_max < 0.3 ? 'warning' : 'danger',
      sub: `M = ${fixed(r.M_max, 1)}× Is`,
    },
    {
      label: 'Trip Time @ Imin',
      value: fixed(r.t_min, 3),
      unit: 's',
      kind: 'info',
      sub: `M = ${fixed(r.M_min, 1)}× Is`,
    },
    gradingMetric(r),
    {
      label: 'CT Saturation',
      value: r.satOK ? 'PASS' : 'WARNING',
      kind: r.satOK ? 'success' : 'danger',
      sub: `M=${fixed(r.M_ct, 1)} vs ALF=${r.ctALF}`,
    },
    {
      label: 'Inst. Zone Reach',
      value: fixed(r.instReach, 0),
      unit: '%',
      kind: reachKind(r),
      sub: `Pickup: ${fixed(r.instPickup / 1000, 1)} kA`,
    },
  ];
}

/** The settings as they are typed into the relay, one row each. */
export function summary(r: RelayResult): Markup {
  // The curve is given with its standard because NI stands for different curves under IEC and
  // IEEE. The browser test finds that row by its position, the fourth.
  const rows = [
    ['Function', `${r.fn} — ${FUNCTIONS[r.fn].summary}`],
    ['Standard', STANDARDS[r.std]],
    ['CT Ratio', `${r.ctP}/${r.ctSec} A (CTR=${r.CTR})`],
    ['Curve Type', `${r.curve} (${r.std})`],
    ['Pickup Is', `${fixed(r.Is_pri, 0)} A primary / ${fixed(r.Is_sec, 2)} A secondary`],
    ['TMS / TDM', fixed(r.tms, 3)],
    ['Inst. Setting (50)', `${fixed(r.instPickup / 1000, 1)} kA (${shortest(r.instMult)}× Is)`],
    ['Grading Margin', `${r.gradMargin}s`],
  ];
  return html`${rows.map(([name, value]) => html`<tr><td class="name">${name}</td><td class="setting">${value}</td></tr>`)}`;
}
