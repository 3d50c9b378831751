/*
 * Describes the calculator's page as data: the input card, the results area and the settings of
 * the frame around them. Nothing is calculated here. The controls name their handlers as text,
 * such as `autoCalc()`, and main.ts publishes functions under those names. The element ids are the
 * other link, since main.ts reads fields and fills cards and tables by id, so renaming one here
 * means renaming it there as well.
 */
import { card, componentTable, diagramArea, metricCard, printButton } from '../frame/blocks.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { choiceField, numberField, section, selectField } from '../frame/widgets.ts';
import { lumData, spaceData } from './tables.ts';

/**
 * Spread into each number field, so typing recalculates. The two lists have handlers of their own,
 * which fill fields first and then call `autoCalc` themselves.
 */
const live = { onInput: 'autoCalc()' };

/**
 * Builds one row of reflectance buttons. `id` names the group whose mark moves, while `kind` is
 * the key main.ts stores the value under, so the ceiling has id `ceiling` but kind `ceil`. A
 * choice of 0.7 is shown as 0.70 and carries the arguments `ceil` and 0.7 for `setRefl`.
 */
const reflectance = (id: string, kind: string, label: string, values: readonly number[], active: number) =>
  choiceField({
    id,
    label,
    call: 'setRefl',
    choices: values.map((value) => [value, value.toFixed(2), [kind, value]] as const),
    active,
  });

/**
 * The starting values here are repeated in `resetForm` and, for reflectance and maintenance
 * factor, in the variables of main.ts; change them together, or a reset will not return to the
 * state the page opens in. The lists take their options from tables.ts in key order, which puts
 * `office` and `led_panel` first, matching the 500 lux, 4000 lm and 36 W given here.
 */
const inputs = inputsCard({
  icon: '⚙',
  title: 'Room & Lighting Parameters',
  calculate: '💡 Calculate Lighting Design',
  reset: '↺ Reset to Defaults',
  sections: [
    section('Room Dimensions', [
      numberField({
        id: 'L',
        label: 'Room Length (L)',
        limits: { least: 0.1, most: 1000 },
        unit: 'm',
        value: 12,
        min: 1,
        step: 0.5,
        ...live,
      }),
      numberField({
        id: 'W',
        label: 'Room Width (W)',
        limits: { least: 0.1, most: 1000 },
        unit: 'm',
        value: 8,
        min: 1,
        step: 0.5,
        ...live,
      }),
      numberField({
        id: 'H',
        label: 'Ceiling Height (H)',
        limits: { most: 100 },
        unit: 'm',
        value: 3,
        min: 1.5,
        step: 0.1,
        ...live,
      }),
      numberField({
        id: 'Hw',
        label: 'Work Plane Height (Hw)',
        limits: { most: 100 },
        unit: 'm',
        value: 0.8,
        min: 0,
        step: 0.1,
        ...live,
      }),
    ]),
    section('Space Type & Illuminance', [
      selectField({
        id: 'spaceType',
        label: 'Space Category',
        options: Object.entries(spaceData).map(([key, { option }]) => [key, option] as const),
        onChange: 'setSpaceDefaults()',
      }),
      numberField({
        id: 'Em',
        label: 'Target Illuminance (Em)',
        limits: { least: 1, most: 100000 },
        unit: 'lux',
        value: 500,
        min: 50,
        step: 50,
        ...live,
      }),
    ]),
    section('Luminaire Data', [
      selectField({
        id: 'lumType',
        label: 'Luminaire Type',
        options: Object.entries(lumData).map(([key, { option }]) => [key, option] as const),
        onChange: 'setLumDefaults()',
      }),
      numberField({
        id: 'phi',
        label: 'Lumens per Luminaire (Φ)',
        limits: { least: 1 },
        unit: 'lm',
        value: 4000,
        min: 100,
        step: 100,
        ...live,
      }),
      numberField({
        id: 'watts',
        label: 'Wattage per Luminaire',
        limits: { least: 0.1, most: 100000 },
        unit: 'W',
        value: 36,
        min: 1,
        step: 1,
        ...live,
      }),
    ]),
    section('Reflectance & Maintenance', [
      reflectance('ceiling', 'ceil', 'Ceiling Reflectance (ρc)', [0.7, 0.5, 0.3], 0.7),
      reflectance('walls', 'wall', 'Wall Reflectance (ρw)', [0.7, 0.5, 0.3], 0.5),
      reflectance('floor', 'floor', 'Floor Reflectance (ρf)', [0.3, 0.2, 0.1], 0.2),
      choiceField({
        id: 'MF',
        label: 'Maintenance Factor (MF)',
        call: 'setMF',
        choices: [0.8, 0.75, 0.67, 0.6].map((value) => [value, value.toFixed(2)] as const),
        active: 0.75,
      }),
    ]),
  ],
});

/**
 * The ids of the metric cards must equal the keys returned by `metrics` in results.ts, because
 * main.ts loops over those keys to fill them. Dashes and formulas stand until the first result.
 * `status`, `alerts`, `benchmark` and `arrangements` are likewise filled by id. Both tables start
 * without rows, and their headings must keep the order and number of the cells built in
 * results.ts: five for the benchmark, six for the arrangements.
 */
const results = html`<section class="card"><div class="results-header"><div class="results-title"><h2>Lumen Method Results</h2><p>CIBSE SLL / EN 12464-1 / IES RP-1</p></div><span class="status-tag" id="status">PASS</span>${printButton('🖨 Print')}</div><div class="metrics-grid">${[
  metricCard(
    { label: 'Room Index (K)', kind: 'primary', value: '—', sub: 'K = L×W / Hm×(L+W)' },
    'roomIndex',
  ),
  metricCard(
    { label: 'Utilisation Factor', kind: 'success', value: '—', sub: 'From K & reflectance table' },
    'utilisation',
  ),
  metricCard(
    { label: 'Luminaires Required', kind: 'accent', value: '—', sub: 'N = ⌈Em×A / (Φ×UF×MF)⌉' },
    'luminaires',
  ),
  metricCard({ label: 'Achieved Illuminance', kind: 'info', value: '—', sub: 'vs target' }, 'achieved'),
  metricCard({ label: 'Total Connected Load', kind: 'warning', value: '—', sub: 'N × watts' }, 'connected'),
  metricCard({ label: 'LPD (W/m²)', kind: 'success', value: '—', sub: 'Lighting power density' }, 'density'),
]}</div></section>
<div class="alerts" id="alerts"></div>
<div class="diagram-pair">${card('📐', 'Room Layout Plan', diagramArea('layout', 'canvas'))}${card(
  '📊',
  'Illuminance vs Luminaire Count',
  diagramArea('illuminance', 'canvas'),
)}</div>
${card(
  '⚡',
  'LPD Benchmark Comparison',
  html`<div class="row-cards">${componentTable(
    ['Space Type', 'Your LPD', 'EN 12464 Guide', 'ASHRAE 90.1 Limit', 'Status'],
    null,
    'benchmark',
  )}</div>`,
)}
${card(
  '💡',
  'Luminaire Arrangement Options',
  componentTable(['Arrangement', 'Rows', 'Cols', 'Total', 'Spacing', 'Achieved (lux)'], null, 'arrangements'),
)}`;

/**
 * `content` joins the two parts built above with the text to show while there are no results.
 */
export const page: CalculatorPage = {
  windowTitle: 'Lighting Design Calculator — Calvorin',
  logo: '💡',
  standards: 'CIBSE / EN 12464 / IES Lumen Method',
  hubLink: 'subtitle',
  theme: 'dark',
  dotTips: true,
  content: {
    inputs,
    results,
    placeholder: {
      symbol: '💡',
      lines: [
        'Enter parameters and calculate',
        'Configure room dimensions, space type, and luminaire data to get your lighting design results',
      ],
    },
    inputsWidth: 380,
    stackAt: 900,
  },
};
