/*
 * Turns a computed Result into what the results section shows: tags, the worked formula, metric
 * cards, alerts and the table of components. The functions only format and choose wording; ratings
 * and currents arrive already computed, apart from small derived figures in the notes. Metrics and
 * alerts return plain data for the frame to render, the others return markup. Several choices hang
 * on starter.type and on the standard, so a new starter type has to be considered in each of them.
 */
import type { Alert, Metric } from '../frame/blocks.ts';
import { componentRows, type Equipment } from '../frame/equipment.ts';
import { html, type Markup } from '../frame/markup.ts';
import { clean, shortest } from '../frame/numbers.ts';
import { shortfallAlert } from '../frame/shortfall.ts';
import type { Result } from './compute.ts';
import { STARTERS } from './tables.ts';

export function infoBar({ standard, phase, starter, voltage, kw_input, duty }: Result): Markup {
  // Shows the power as entered, not the converted kw: 15 reads as 15.00 HP under NEC and as 15 kW
  // under IEC.
  const power = standard === 'NEC' ? `${kw_input.toFixed(2)} HP` : `${kw_input} kW`;
  const tags = [standard, `${phase}-Phase`, STARTERS[starter.type].name, `${voltage} V`, power];
  return html`${tags.map((text) => html`<span class="tag">${text}</span> `)}<span class="muted">Duty: ${duty}</span>`;
}

export function formula({ phase, kw, voltage, pf, eff, FLC }: Result): Markup {
  // Only the printed operands are made here; the FLC itself comes from the result. For 15 kW at
  // 400 V, three phases, 0.85 and 0.92, the line reads 15000 W / (692.8 × 0.85 × 0.92) = 27.69 A.
  // It uses kw because the entered figure may be in HP.
  const [supply, product] = phase === 3 ? ['√3 × V', (1.732 * voltage).toFixed(1)] : ['V', `${voltage}`];
  return html`<b>FLC</b> = (P × 1000) / (${supply} × PF × η) = (${(kw * 1000).toFixed(0)} W) / (${product} × ${pf} × ${eff}) = <b>${FLC.toFixed(2)} A</b>`;
}

/**
 * Under IEC the main contactor is an ampere figure and stands as the value. Otherwise it is a size
 * name, so it moves to the line below and a dash takes its place. The page test finds the cards by
 * their labels.
 */
export function metrics(result: Result): Metric[] {
  const { standard, phase, voltage, pf, kw, FLC, I_start, mainContactor } = result;
  return [
    {
      label: 'Full Load Current',
      value: FLC.toFixed(2),
      unit: 'A',
      sub: `${phase}-Phase | ${voltage}V | PF=${pf}`,
      kind: 'primary',
    },
    {
      label: 'Starting Current',
      value: I_start.toFixed(2),
      unit: 'A',
      sub: result.I_start_label,
      kind: 'danger',
    },
    {
      label: 'Starting / FLC Ratio',
      value: (I_start / FLC).toFixed(2),
      unit: '×',
      sub: 'Peak inrush factor',
      kind: 'warning',
    },
    {
      label: 'Apparent Power',
      value: result.kVA,
      unit: 'kVA',
      sub: `P = ${kw.toFixed(2)} kW | Q = ${result.kVAR} kVAR`,
      kind: 'info',
    },
    standard === 'IEC'
      ? {
          label: 'Main Contactor',
          value: `${mainContactor}`,
          unit: 'A',
          sub: 'IEC AC3 duty',
          kind: 'success',
        }
      : { label: 'Main Contactor', value: '—', sub: `${mainContactor}`, kind: 'success' },
    {
      label: 'Starting Torque',
      value: `${result.startingTorquePct}`,
      unit: '%',
      sub: 'Relative to DOL torque',
      kind: 'accent',
    },
  ];
}

export function alerts(result: Result): Alert[] {
  const { I_start, FLC, startingTorquePct, starter, olSet, olDelta, listed } = result;
  const list: Alert[] = [];
  // A division can end a hair above the round number it stands for, so the quotient goes through
  // clean before the strict comparison. A ratio of exactly 6 raises no alert.
  const ratio = clean(I_start / FLC);
  if (ratio > 6) {
    const text = `High starting current ratio (${ratio.toFixed(1)}× FLC). Verify supply impedance and voltage drop during start.`;
    list.push({ kind: 'warning', icon: '⚠', text });
  }
  // Strict as well: 50% passes without a word, while the 25% of a 50% tap is reported.
  if (startingTorquePct < 50) {
    const text = `Starting torque is ${startingTorquePct}% of DOL. Ensure load can start under reduced torque (high-inertia or constant-torque loads may not start).`;
    list.push({ kind: 'warning', icon: '⚠', text });
  }
  if (starter.type === 'VFD') {
    const text =
      'VFD provides full torque from 0 Hz. Size input cable/fuse for VFD rated input current, not motor FLC directly.';
    list.push({ kind: 'info', icon: 'ℹ', text });
  }
  // Present only when the relay needs a different setting in the motor leads. The circuit diagram
  // draws the relay directly before the motor, which is the place the text means by "as drawn".
  if (olDelta !== undefined) {
    const text = `Overload relay: ${olSet} A applies in the supply line. In the motor leads, as drawn, choose and set it for ${olDelta} A.`;
    list.push({ kind: 'warning', icon: '⚠', text });
  }
  // Shortfalls from the listed equipment come last, after the alerts about starting.
  return [...list, ...shortfallAlert(listed)];
}

/** A contactor as tables and drawings name it. */
export const contactorText = (rating: number | string | undefined, gap = ' ') =>
  typeof rating === 'number' ? `${rating}${gap}A` : `${rating}`;

/** The part that only this kind of starter has. */
function starterUnit({ starter, FLC, kw, I_start, I_motor = 0 }: Result): Equipment[] {
  // With an FLC of 27.69 A a soft starter is rated ≥ 28 A, and a drive's input is 27.69 × 1.05 =
  // 29.07, rounded up to 30 A. DOL and star-delta return an empty list, so the table gains no row.
  switch (starter.type) {
    case 'SS':
      return [
        {
          icon: '🎛',
          item: 'Soft Starter Unit',
          rating: `≥ ${Math.ceil(FLC)} A`,
          note: `Current limit: ${starter.limit}× FLC | Ramp: ${shortest(starter.ramp)}s`,
          standard: 'IEC 60947-4-2',
        },
      ];
    case 'VFD':
      return [
        {
          icon: '🔄',
          item: 'VFD Drive Unit',
          rating: `≥ ${kw.toFixed(1)} kW`,
          note: `Input: ${Math.ceil(FLC * 1.05)} A | Accel: ${shortest(starter.accel)}s`,
          standard: 'IEC 61800-5-1',
        },
      ];
    case 'AT':
      return [
        {
          icon: '🔁',
          item: 'Auto-Transformer',
          rating: `≥ ${kw.toFixed(1)} kW`,
          note: `Tap: ${starter.tap}% | Line I_start = ${I_start.toFixed(2)} A | Motor I_start = ${I_motor.toFixed(2)} A`,
          standard: 'IEC 60947-4',
        },
      ];
    default:
      return [];
  }
}

function contactors(result: Result): Equipment[] {
  const { starter, FLC, mainContactor, starContactor, deltaContactor, contactorNote } = result;
  const main = { icon: '🔶', rating: contactorText(mainContactor), standard: 'IEC 60947-4 / NEMA ICS2' };
  if (starter.type !== 'YD') return [{ ...main, item: 'Main Contactor', note: contactorNote }];
  // What the star and delta rows share. In delta a winding carries the line current divided by √3,
  // so 27.69 A in the line becomes 15.99 A.
  const branch = {
    icon: '🔷',
    note: `FLC/√3 = ${(FLC / Math.sqrt(3)).toFixed(2)} A — AC3`,
    standard: 'IEC 60947-4',
  };
  return [
    { ...main, item: 'Main Contactor K1', note: 'Must carry full FLC — AC3 duty' },
    { ...branch, item: 'Star Contactor K3', rating: contactorText(starContactor) },
    { ...branch, item: 'Delta Contactor K2', rating: contactorText(deltaContactor) },
  ];
}

export function components(result: Result): Markup {
  const { standard, fuseRating, mccbRating, olMin, olMax, olSet, tripClass } = result;
  // Picks the reference by the chosen standard. Rows that give a plain text instead keep the same
  // reference under both.
  const reference = (iec: string, nec: string) => (standard === 'IEC' ? iec : nec);
  return componentRows([
    {
      icon: '🔌',
      item: 'Supply Cable',
      rating: result.cableResult,
      note: result.cableLabel,
      standard: reference('IEC 60364', 'NEC 310'),
    },
    {
      icon: '🛡',
      item: 'Branch Circuit Fuse (gM/gG)',
      rating: `${fuseRating} A`,
      note: result.fuseNote,
      standard: reference('IEC 60947-2', 'NEC 430.52'),
    },
    {
      icon: '⚡',
      item: 'MCCB / Circuit Breaker',
      rating: `${mccbRating} A`,
      note: 'Adjustable magnetic trip, motor-rated',
      standard: reference('IEC 60947-2', 'NEC 430.52'),
    },
    ...contactors(result),
    {
      icon: '🌡',
      item: 'Overload Relay',
      rating: `${olMin}–${olMax} A`,
      note: `Set to: ${olSet} A | Class ${tripClass} | Covers FLC × (0.85–1.15)`,
      standard: reference('IEC 60947-4', 'NEC 430.32'),
    },
    ...starterUnit(result),
    {
      icon: '🔒',
      item: 'Auxiliary Contact Block',
      rating: '≥ 10 A',
      note: 'For control circuit interlocking and indication',
      standard: 'IEC 60947-5',
    },
  ]);
}
