/*
 * Describes the calculator's page as data: the input form, the results area and the frame settings
 * around them. Nothing is calculated here. The form's events name functions that main.ts
 * publishes, and main.ts in turn finds fields and result areas by the ids given here. Ids, option
 * values and function names are therefore a contract between the two files that the strings alone
 * hold together.
 */
import { card, componentTable, diagramArea, metricCard, printButton } from '../frame/blocks.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { choiceField, numberField, section, selectField } from '../frame/widgets.ts';
import { cableDB } from './tables.ts';

/**
 * Spread into each number field, so that typing recalculates at once. `autoCalc` does nothing
 * before the first calculation, so a half-filled form shows no results.
 */
const live = { onInput: 'autoCalc()' };

/**
 * The ids are those that `readInputs` reads and `resetForm` sets, and the number fields start with
 * the same values as that reset, so a changed default belongs in both places. `limits` is a range
 * apart from `min` and `max` and can be wider: the allowable drop has 100 as its limit but 10 as
 * its `max`, and the temperature goes down to -60 as against -10. The cable sizes come from
 * `cableDB`, so a size added there appears in the list by itself. Frequency calls
 * `updateCableData`, which main.ts publishes as another name for `autoCalc`.
 */
const inputs = inputsCard({
  icon: '⚙',
  title: 'Circuit Parameters',
  calculate: '⚡ Calculate Voltage Drop',
  reset: '↺ Reset to Defaults',
  sections: [
    section('System', [
      choiceField({
        id: 'sysType',
        label: 'System Type',
        call: 'setSys',
        choices: [
          ['3ph', '3-Phase'],
          ['1ph', '1-Phase'],
          ['dc', 'DC'],
        ],
      }),
      numberField({
        id: 'sysV',
        label: html`System Voltage (V<sub>n</sub>)`,
        limits: { least: 1 },
        unit: 'V',
        value: 400,
        min: 24,
        step: 1,
        ...live,
      }),
      selectField({
        id: 'freq',
        label: 'Frequency',
        options: [
          [50, '50 Hz'],
          [60, '60 Hz'],
          [0, 'DC'],
        ],
        onChange: 'updateCableData()',
      }),
    ]),
    section('Load', [
      numberField({
        id: 'Ib',
        label: html`Load Current (I<sub>b</sub>)`,
        unit: 'A',
        value: 100,
        min: 0.1,
        step: 1,
        ...live,
      }),
      numberField({
        id: 'pf',
        label: 'Power Factor (cos φ)',
        limits: { most: 1 },
        unit: 'lag',
        value: 0.85,
        min: 0.1,
        max: 1,
        step: 0.01,
        ...live,
      }),
      numberField({
        id: 'maxVD',
        label: 'Max Allowable Voltage Drop',
        limits: { most: 100 },
        unit: '%',
        value: 3,
        min: 0.5,
        max: 10,
        step: 0.5,
        ...live,
      }),
    ]),
    section('Cable', [
      choiceField({
        id: 'condType',
        label: 'Conductor Material',
        call: 'setCond',
        choices: [
          ['cu', 'Copper'],
          ['al', 'Aluminium'],
        ],
      }),
      selectField({
        id: 'cableSize',
        label: 'Cable Size',
        options: cableDB.map(({ size }) => [size, `${size} mm²`]),
        onChange: 'autoCalc()',
      }),
      numberField({
        id: 'length',
        label: 'Cable Length (one-way)',
        unit: 'm',
        value: 150,
        min: 1,
        step: 5,
        ...live,
      }),
      selectField({
        id: 'method',
        label: 'Installation Method',
        options: [
          ['B2', 'B2 — Conduit in wall/floor'],
          ['C', 'C — Clipped direct'],
          ['E', 'E — Free air'],
          ['D1', 'D1 — Underground duct'],
          ['F', 'F — Cable tray (trefoil)'],
        ],
        onChange: 'autoCalc()',
      }),
      numberField({
        id: 'Tamb',
        label: 'Ambient Temperature',
        limits: { least: -60, most: 60 },
        unit: '°C',
        value: 30,
        min: -10,
        max: 60,
        step: 5,
        ...live,
      }),
    ]),
  ],
});

/**
 * Only the empty places for results: main.ts fills the status tag, cards and alerts at each
 * calculation. The second argument of each card must be a key of the object that `metrics` in
 * results.ts returns, or its figures find no card. 'profile' is the name under which diagrams.ts
 * opens its drawing surface, and 'alternatives' the one by which the browser test reads the
 * table's rows.
 */
const results = html`<section class="card"><div class="results-header"><div class="results-title"><h2>Voltage Drop Results</h2><p>IEC 60364-5-52 / BS 7671 / AS/NZS 3008</p></div><span class="status-tag" id="status"></span>${printButton('🖨 Print')}</div><div class="metrics-grid">${[
  metricCard({ label: 'Voltage Drop', kind: 'primary' }, 'drop'),
  metricCard({ label: 'Receiving End Voltage', kind: 'success' }, 'received'),
  metricCard({ label: 'Cable R (mΩ/m)', kind: 'accent' }, 'resistance'),
  metricCard({ label: 'Cable X (mΩ/m)', kind: 'info' }, 'reactance'),
  metricCard({ label: 'Max Cable Length', kind: 'warning' }, 'longest'),
  metricCard({ label: 'Current Capacity', kind: 'success' }, 'capacity'),
]}</div></section>
<div class="alerts" id="alerts"></div>
${card('📈', 'Voltage Profile Along Cable', diagramArea('profile', 'canvas'))}
${card(
  '📊',
  'Cable Size Alternatives',
  componentTable(
    ['Size (mm²)', 'R (mΩ/m)', 'X (mΩ/m)', 'Iz (A)', 'VD (V)', 'VD (%)', 'Max Length (m)', 'Status'],
    null,
    'alternatives',
  ),
)}`;

/**
 * Joins the form and the results with the placeholder text and the frame's settings. The sizes
 * here concern the frame's layout, not the profile, whose dimensions are set in diagrams.ts.
 */
export const page: CalculatorPage = {
  windowTitle: 'Voltage Drop Calculator — Calvorin',
  logo: '⚡',
  standards: 'IEC 60364-5-52 / NEC 210.19 / AS/NZS 3008',
  hubLink: 'subtitle',
  theme: 'dark',
  dotTips: true,
  content: {
    inputs,
    results,
    placeholder: {
      symbol: '⚡',
      lines: [
        'Enter parameters and calculate',
        'Configure system voltage, load current, cable size and length to calculate voltage drop',
      ],
    },
    inputsWidth: 400,
    stackAt: 950,
  },
};
