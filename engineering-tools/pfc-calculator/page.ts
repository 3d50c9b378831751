/*
 * Describes the calculator's page as data: the card of inputs, the markup of the results and the
 * settings of the frame around them, joined in the exported `page`. The build plugin imports that
 * export and hands it to `renderPage` with the styles and scripts. Ids and `call` names are the
 * contract with main.ts, which reads fields by id and publishes a function under each `call` name,
 * so a rename has to be made on both sides.
 */
import { card, componentTable, diagramArea } from '../frame/blocks.ts';
import { equipmentTable } from '../frame/equipment.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { reportHead } from '../frame/report.ts';
import {
  choiceField,
  numberField,
  phaseField,
  section,
  selectField,
  sliderField,
  toggleField,
} from '../frame/widgets.ts';
import { HARMONIC_ORDERS } from './tables.ts';

/**
 * The opening state is held twice and has to agree with main.ts: `apparentPower` starts hidden
 * because `method` starts as 'kW', and `resetForm` repeats the values 500, 0.75 and 0.95.
 * Distortion is in percent here and divided by 100 in `calculate`. The `harmonicInputs` block
 * starts hidden because the harmonics flag starts false, and its fields enter the calculation only
 * while that flag is on.
 */
const inputs = inputsCard({
  icon: '⚙',
  title: 'Load & System Parameters',
  calculate: '⚡ Calculate PFC Requirements',
  reset: '↺ Reset',
  sections: [
    section('Load Data', [
      choiceField({
        id: 'method',
        label: 'Input Method',
        call: 'setInputMethod',
        choices: [
          ['kW', 'Active Power (kW)'],
          ['kVA', 'Apparent (kVA+PF)'],
        ],
      }),
      numberField({
        id: 'activePower',
        label: 'Active Power P',
        limits: { least: 0.1, needed: true, nonZero: true },
        unit: 'kW',
        value: 500,
        min: 1,
        step: 10,
      }),
      numberField({
        id: 'apparentPower',
        label: 'Apparent Power S',
        limits: { least: 0.1, needed: true, nonZero: true },
        unit: 'kVA',
        value: 625,
        min: 1,
        step: 10,
        hidden: true,
      }),
      sliderField({
        id: 'pf1',
        label: 'Existing Power Factor (cos φ₁)',
        value: 0.75,
        min: 0.5,
        max: 0.99,
        step: 0.01,
        shown: { decimals: 2 },
      }),
      sliderField({
        id: 'pf2',
        label: 'Target Power Factor (cos φ₂)',
        value: 0.95,
        min: 0.8,
        max: 1,
        step: 0.01,
        shown: { decimals: 2 },
      }),
    ]),
    section('System Parameters', [
      selectField({
        id: 'V',
        label: 'System Voltage',
        options: [230, 400, 415, 480, 690].map((volts) => [volts, `${volts} V`] as const),
        selected: 400,
      }),
      phaseField('phases'),
      choiceField({
        id: 'frequency',
        label: 'Frequency',
        call: 'setFreq',
        choices: [
          [50, '50 Hz'],
          [60, '60 Hz'],
        ],
      }),
      numberField({
        id: 'tariff',
        label: 'Electricity Tariff',
        hint: '(for savings estimate)',
        unit: '$/kVAR/yr',
        value: 5,
        min: 0,
        step: 0.5,
      }),
    ]),
    section('Harmonic Analysis', [
      toggleField({ id: 'harmonics', label: 'Include Harmonic Derating', call: 'toggleHarm' }),
      html`<div id="harmonicInputs" hidden>${[
        sliderField({
          id: 'thd',
          label: 'Total Harmonic Distortion (THD)',
          value: 10,
          min: 0,
          max: 40,
          step: 1,
          shown: { suffix: '%' },
        }),
        choiceField({
          id: 'order',
          label: 'Dominant Harmonic Order',
          call: 'setHarm',
          choices: HARMONIC_ORDERS.map((order) => [order, `${order}th`] as const),
        }),
        numberField({
          id: 'faultLevel',
          label: 'System Fault Level',
          limits: { least: 0.1, needed: true, nonZero: true },
          hint: '(for resonance check)',
          unit: 'MVA',
          value: 250,
          min: 10,
          step: 10,
        }),
      ]}</div>`,
    ]),
  ],
});

/**
 * The tables start without data: `renderResults` in main.ts writes rows into 'equipment' and
 * 'steps' after a calculation. The four headings of the steps table must keep the order of the
 * four cells that `stepRows` builds.
 */
const results = html`${reportHead()}
${card(
  '🔧',
  'Recommended Equipment',
  equipmentTable(['Component', 'Specification', 'Notes', 'Standard'], 'equipment'),
)}
<div class="diagram-pair">${card('📐', 'Power Triangle', diagramArea('triangle', 'canvas'))}${card(
  '📊',
  'Before / After Comparison',
  diagramArea('compare', 'canvas'),
)}</div>
${card(
  '🔋',
  'Capacitor Bank Steps',
  componentTable(['Step', 'Size (kVAR)', 'Cumulative (kVAR)', '% of Total Qc'], null, 'steps'),
)}`;

/**
 * The plugin's generated entry imports this by the name `page`, so the export cannot be renamed
 * here alone.
 */
export const page: CalculatorPage = {
  windowTitle: 'Power Factor Correction Calculator — Calvorin',
  logo: '⚡',
  standards: 'IEC 60831 / IEC 61921',
  hubLink: 'subtitle',
  theme: 'dark',
  dotTips: true,
  content: {
    inputs,
    results,
    placeholder: { symbol: '🔋', lines: ['Enter load data and click Calculate'] },
    inputsWidth: 380,
    stackAt: 900,
  },
};
