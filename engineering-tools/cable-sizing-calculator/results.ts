/*
 * Turns one finished sizing result into what the page shows: a bar of tags, the worked formula,
 * metric tiles, alerts and a component table. The exported functions take the same Result, leave
 * it unchanged and do not depend on each other, so they can be called in any order. Tiles and
 * alerts read the same verdicts, result.qualified for capacity and dropPasses for voltage drop,
 * which keeps colours and messages in step. The small helpers above and between them supply
 * wording, totals and the extra alerts.
 */
import { type Alert, componentTable, type Metric } from '../frame/blocks.ts';
import { componentRows, type Equipment } from '../frame/equipment.ts';
import { html, type Markup } from '../frame/markup.ts';
import { clean } from '../frame/numbers.ts';
import { type Listed, shortfallAlert } from '../frame/shortfall.ts';
import { dropPasses, isBuried, type Result } from './compute.ts';
import { PROT_SIZES } from './tables.ts';

export const lengthUnit = ({ std }: Result) => (std === 'NEC' ? 'ft' : 'm');
const circuits = (count: number) => `${count} ${count > 1 ? 'circuits' : 'circuit'}`;
/**
 * Capacity of all parallel cables together in whole amperes: 95.3 A over 2 runs is 190.6 and reads
 * "191".
 */
const total = ({ Iz_derat, par }: Result) => (Iz_derat * par).toFixed(0);

export function infoBar(result: Result): Markup {
  const { std, phase, cond, ins, method, par, nCirc, arrang } = result;
  const tags = [std, `${phase}-Phase`, cond, ins, `Method ${method}`];
  if (par > 1) tags.push(`${par}× Parallel`);
  return html`${tags.map((text) => html`<span class="tag">${text}</span> `)}<span class="muted">${circuits(nCirc)}, ${arrang}</span>`;
}

export function formula({ std, IbPer, Ca, Cg, Cs, Cpvc, Cal, IzReq }: Result): Markup {
  // False for IEC, which relies on the html tag leaving false out; a plain template string would
  // print the word.
  const continuous = std === 'NEC' && '1.25 × ';
  // The factors are rounded for display only. IzReq below comes from the result instead of being
  // multiplied out again, so a check by hand from the printed figures can differ in the last
  // digits.
  const factors = `${Ca.toFixed(3)}×${Cg.toFixed(3)}×${Cs.toFixed(3)}×${Cpvc.toFixed(2)}×${Cal.toFixed(2)}`;
  // With IbPer = 40, Ca = 0.8 and the other factors 1, the NEC line reads 1.25 × 40 ÷ 0.8 = 62.5
  // A.
  return html`<b>Iz_required</b> = ${continuous}Ib/par ÷ (Ca×Cg×Cs×Cpvc×Cal) = ${continuous}${IbPer.toFixed(2)} ÷ (${factors}) = <b>${IzReq.toFixed(2)} A</b>`;
}

export function metrics(result: Result): Metric[] {
  const {
    Ib,
    IbPer,
    IzReq,
    cableLabel,
    Iz_base,
    Iz_derat,
    par,
    totalD,
    length,
    vd_pct,
    vd_V,
    vd_max,
    maxLen,
  } = result;
  // One verdict colours both the selected cable and its derated capacity; alerts tests the same
  // flag, so a red tile comes with a capacity alert.
  const capacity = result.qualified ? 'success' : 'danger';
  // There are six tiles whatever the input. Without a length the last two keep their place and
  // show a dash, while the maximum length tile still names the drop limit.
  return [
    {
      label: 'Design Current',
      value: Ib.toFixed(2),
      unit: 'A',
      sub: `${IbPer.toFixed(2)} A per cable`,
      kind: 'primary',
    },
    {
      label: 'Required Iz',
      value: IzReq.toFixed(2),
      unit: 'A',
      sub: 'After all derating factors',
      kind: 'warning',
    },
    { label: 'Selected Cable', value: cableLabel, sub: `Base Iz = ${Iz_base} A`, kind: capacity },
    {
      label: 'Derated Capacity',
      value: `${Iz_derat}`,
      unit: 'A',
      sub: par > 1 ? `Total: ${total(result)} A (${par}×)` : `Factor: ${totalD.toFixed(3)}`,
      kind: capacity,
    },
    length > 0
      ? {
          label: 'Voltage Drop',
          value: vd_pct.toFixed(2),
          unit: '%',
          sub: `${vd_V} V | Limit: ${vd_max}%`,
          kind: dropPasses(result) ? 'success' : 'danger',
        }
      : { label: 'Voltage Drop', value: '—', sub: 'Enter length', kind: 'info' },
    {
      label: 'Max Cable Length',
      ...(length > 0 ? { value: `${maxLen}`, unit: lengthUnit(result) } : { value: '—' }),
      sub: `For ${vd_max}% VD limit`,
      kind: 'teal',
    },
  ];
}

/** What the cable fails to carry, as the capacity alert names it. */
function unmetNeed({ std, IbPer, Iz_derat, need }: Result): string {
  // Has a meaning only for a cable that is not qualified, which is when alerts calls it.
  if (std === 'NEC') return `125% of the design current ${need.toFixed(1)}`;
  // A cable can carry the load and still fall short of the breaker. With 90 A per cable and a need
  // of 100 A, a derated 95 A names the device rating 100.0, and a derated 85 A names the design
  // current 90.0.
  return Iz_derat >= IbPer
    ? `protective device rating ${need.toFixed(1)}`
    : `design current ${IbPer.toFixed(1)}`;
}

/** What the tables of the page were asked for. */
const listed = ({ need, Iz_derat, qualified, Ib }: Result): Listed[] => [
  ...(qualified ? [] : [{ item: 'Cable', need, largest: Iz_derat, unit: 'A' }]),
  { item: 'MCB / MCCB', need: Ib, largest: PROT_SIZES[PROT_SIZES.length - 1], unit: 'A' },
];

/** Why a size that carries the load was passed over: the standard breaker above the load would not protect it. */
function breakerReason({ std, candidates, selIdx, IbPer, par }: Result): Alert[] {
  // Looks only at candidates before the selected one, so a selection at index 0 finds nothing. The
  // load is compared per cable, as derated is the capacity of a single run.
  const smaller = candidates.slice(0, selIdx).find(({ derated }) => clean(derated) >= clean(IbPer));
  if (std !== 'IEC' || !smaller) return [];
  // Rounded down, since the setting may not exceed what the smaller cables carry: 47.9 A over 2
  // runs is 95.8, which gives 95. Rounding to 96 would be more than they bear.
  const setting = Math.floor(clean(smaller.derated * par));
  const text = `${smaller.size} mm² carries the load too, but only a breaker set to ${setting} A or less protects it.`;
  return [{ kind: 'info', icon: 'ℹ', text }];
}

/** Parallel cables heat each other as circuits do, but nobody counts them as such. */
function uncountedCables({ std, par, nCirc, override }: Result): Alert[] {
  // Three runs with one circuit entered give the warning. It stays away once the circuit count
  // reaches the number of runs, or when an override is set and the count no longer matters to the
  // reader.
  if (std !== 'IEC' || par <= nCirc || override !== undefined) return [];
  const text = `Parallel cables laid together count as circuits. Set Number of Circuits to ${par} or more, unless they run apart.`;
  return [{ kind: 'warning', icon: '⚠', text }];
}

/**
 * The checks are independent, so several alerts can stand together, in the order they are added:
 * capacity and voltage drop failures first, then advice on the installation.
 */
export function alerts(result: Result): Alert[] {
  const { std, cond, selSize, Iz_derat, vd_pct, vd_max, maxLen, totalD, par, IbPer } = result;
  const list: Alert[] = [];
  if (!result.qualified) {
    const text = html`Derated cable capacity <b>${Iz_derat} A</b> < ${unmetNeed(result)} A. Select larger cable or increase parallel runs.`;
    list.push({ kind: 'danger', icon: '✖', text });
  }
  // The same test colours the voltage drop tile, so both agree on borderline values.
  if (!dropPasses(result)) {
    const text = html`Voltage drop <b>${vd_pct.toFixed(2)}%</b> exceeds limit of ${vd_max}%. Max allowed length: <b>${maxLen} ${lengthUnit(result)}</b>. Consider next cable size up.`;
    list.push({ kind: 'danger', icon: '⚠', text });
  }
  // Tests the unrounded factor: 0.4996 raises the alert although it prints as 0.500, and exactly
  // 0.5 does not.
  if (totalD < 0.5) {
    const text = `Combined derating ${totalD.toFixed(3)} is very low. Review installation — consider cable tray or reducing circuit grouping.`;
    list.push({ kind: 'warning', icon: '⚠', text });
  }
  if (par > 1) {
    const text = html`Parallel runs: each cable carries <b>${IbPer.toFixed(1)} A</b>. All cables must be identical type, length, and routed the same way. Equal impedance between phases required.`;
    list.push({ kind: 'info', icon: 'ℹ', text });
  }
  // The limit is in mm², hence the check for IEC first. Text such as "14 AWG" would become NaN,
  // which is never below 25. A 16 mm² cable is warned about, a 25 mm² one is not.
  if (std === 'IEC' && cond === 'Al' && Number(selSize) < 25) {
    const text =
      'Aluminium conductors are not recommended below 25 mm². Verify with local wiring regulations.';
    list.push({ kind: 'warning', icon: '⚠', text });
  }
  // The shortfall check comes last. It is handed the breaker entry every time, with Ib against the
  // largest listed rating, but the cable entry only when the cable is not qualified.
  return [...list, ...breakerReason(result), ...uncountedCables(result), ...shortfallAlert(listed(result))];
}

/** The whole table: its headings stay English with its rows, although some of their words are in the dictionary. */
export function components(result: Result): Markup {
  const { std, par, cableLabel, Iz_derat, Iz_base, method, fuseR, mccbR, Ib, Ca, Cg, Cg_auto, Cs } = result;
  const { ambTemp, ins, nCirc, arrang, soilRes, length, vd_pct, vd_V, vd_max, maxLen } = result;
  const iec = std === 'IEC';
  const parallel = par > 1;
  // False for NEC whatever the method, so the soil row then reads "Not buried / N/A".
  const buried = iec && isBuried(method);
  // False when the factor in use is the automatic one. The note is a plain string, so it needs the
  // `|| ''` below to keep the word "false" out.
  const override = Cg !== Cg_auto && ` (user override: auto was ${Cg_auto.toFixed(3)})`;
  const unit = lengthUnit(result);
  const rows: Equipment[] = [
    {
      icon: '🔌',
      item: `Cable${parallel ? ` (×${par})` : ''}: ${cableLabel}`,
      rating: cableLabel,
      note: `Derated Iz = ${Iz_derat} A${parallel ? ` ×${par} = ${total(result)} A total` : ''} | Base Iz = ${Iz_base} A | Method ${method}`,
      standard: iec ? 'IEC 60364-5-52' : 'NEC 310',
    },
    {
      icon: '🛡',
      item: 'Branch Fuse (gG/gM)',
      rating: fuseR === undefined ? '—' : `${fuseR} A`,
      note: `Must be ≤ cable derated Iz (${Iz_derat} A)`,
      standard: iec ? 'IEC 60947-2' : 'NEC 240',
    },
    {
      icon: '⚡',
      item: 'MCB / MCCB',
      rating: `${mccbR} A`,
      note: `Sized to load current ${Ib.toFixed(1)} A with motor/overload characteristic`,
      standard: iec ? 'IEC 60947-2' : 'NEC 240.6',
    },
    {
      icon: '🌡',
      item: 'Temperature Derating (Ca)',
      rating: Ca.toFixed(3),
      note: `${ambTemp}°C | ${ins} ${ins === 'PVC' ? '70°C' : '90°C'} | Reference 30°C`,
      standard: 'IEC 60364 Table B.52.14',
    },
    {
      icon: '📦',
      item: 'Grouping Factor (Cg)',
      rating: Cg.toFixed(3),
      note: `${circuits(nCirc)}, ${arrang}${override || ''}`,
      standard: 'IEC 60364 Table B.52.17',
    },
    {
      icon: '🌱',
      item: 'Soil Correction (Cs)',
      rating: Cs.toFixed(3),
      note: buried ? `Soil resistivity: ${soilRes} K·m/W | Ref: 2.5 K·m/W` : 'Not buried / N/A',
      standard: 'IEC 60364 Table B.52.16',
    },
  ];
  // Without a length the row is left out altogether, where the tile of the same name shows a dash.
  if (length > 0) {
    rows.push({
      icon: '📏',
      item: 'Voltage Drop',
      rating: `${vd_pct.toFixed(2)}%`,
      note: `${vd_V} V over ${length} ${unit} | Limit: ${vd_max}% | Max length: ${maxLen} ${unit}`,
      standard: iec ? 'IEC 60364-5-52 Annex I' : 'NEC 210.19',
    });
  }
  return componentTable(['Item', 'Value', 'Notes', 'Standard'], componentRows(rows));
}
