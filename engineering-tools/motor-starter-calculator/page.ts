/*
 * Describes the calculator page as data: the input sections, the result areas and the frame
 * settings around them. The markup holds empty places that main.ts fills by id, and names handlers
 * as text that main.ts publishes. An id or handler name changed on one side must therefore change
 * on the other.
 */
import { card, diagramArea, printButton } from '../frame/blocks.ts';
import { equipmentTable } from '../frame/equipment.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { numberField, phaseField, section, selectField, sliderField } from '../frame/widgets.ts';
import { STARTERS } from './tables.ts';

/**
 * The voltage list starts empty because it depends on standard and phase, and the starterOptions
 * box because it depends on the type. The service factor starts hidden and appears under NEC.
 * Starter types are listed in the order of STARTERS. The start values 0.85, 0.92 and 40 stand
 * again in resetForm, so change both together. The efficiency is stored as a fraction and only
 * shown as a percentage: 0.92 reads 92%.
 */
const sections = [
  section('Motor Parameters', [
    numberField({
      id: 'kw',
      label: 'Power Rating',
      hint: '*',
      unit: 'kW',
      unitId: 'powerUnit',
      placeholder: 'e.g. 15',
      min: 0.1,
      step: 0.1,
    }),
    selectField({ id: 'voltage', label: 'Supply Voltage', hint: '*', unit: 'V', options: html`` }),
    phaseField('phase', 'ph'),
    sliderField({
      id: 'pf',
      label: 'Power Factor',
      hint: '(cos φ)',
      min: 0.6,
      max: 0.99,
      step: 0.01,
      value: 0.85,
    }),
    sliderField({
      id: 'eff',
      label: 'Motor Efficiency',
      hint: '(η)',
      min: 0.7,
      max: 0.99,
      step: 0.01,
      value: 0.92,
      shown: { times: 100, decimals: 0, suffix: '%' },
    }),
    sliderField({
      id: 'sf',
      label: 'Service Factor',
      hint: '(NEC)',
      min: 1,
      max: 1.25,
      step: 0.05,
      value: 1,
      shown: { decimals: 2 },
      hidden: true,
    }),
    selectField({
      id: 'duty',
      label: 'Duty Cycle',
      options: [
        ['S1', 'S1 — Continuous Running'],
        ['S2', 'S2 — Short Time'],
        ['S3', 'S3 — Intermittent Periodic'],
        ['S4', 'S4 — Intermittent Periodic + Starting'],
        ['S5', 'S5 — Intermittent + Electric Braking'],
      ],
    }),
    numberField({
      id: 'ambTemp',
      label: 'Ambient Temperature',
      limits: { least: -60, most: 60 },
      unit: '°C',
      value: 40,
      min: 20,
      max: 60,
      step: 5,
    }),
  ]),
  section('Starter Type', [
    selectField({
      id: 'starterType',
      options: Object.entries(STARTERS).map(([type, { option }]) => [type, option] as const),
      onChange: 'updateStarterOptions()',
    }),
    html`<div id="starterOptions"></div>`,
  ]),
  section('Installation', [
    selectField({
      id: 'cableMethod',
      label: 'Cable Installation Method',
      options: [
        ['free_air', 'Free Air / Tray'],
        ['conduit', 'Conduit / Duct'],
        ['buried', 'Direct Buried'],
        ['wall', 'On Wall / Surface'],
      ],
    }),
    selectField({
      id: 'insulation',
      label: 'Insulation Type',
      options: [
        ['XLPE', 'XLPE (90°C)'],
        ['PVC', 'PVC (70°C)'],
      ],
    }),
  ]),
];

/**
 * Empty shells for renderResults: infoBar, formulaBox, metricsGrid, alertsBox and compTable take
 * text and tables, and the three diagram areas take the drawings. The circuit's area receives a
 * finished drawing, while the two chart areas get a new canvas at each draw, so nothing else
 * placed inside them can be expected to survive.
 */
const results = html`<section class="card"><div class="results-header"><div class="info-bar" id="infoBar"></div>${printButton('🖨 Print / PDF')}</div><div class="formula-box" id="formulaBox"></div></section>
${card('📊', 'Key Results', html`<div class="metrics-grid" id="metricsGrid"></div>`)}
<div class="alerts" id="alertsBox"></div>
${card(
  '🔧',
  'Recommended Components',
  equipmentTable(['Component', 'Recommended Rating', 'Notes', 'Standard Ref.'], 'compTable'),
)}
${card(
  '📐',
  'Diagrams',
  html`<div class="diagram-pair"><div><h3 class="diagram-title">Circuit Diagram</h3>${diagramArea('circuitDiagram', 'vector')}</div><div><h3 class="diagram-title">Starting Current Profile</h3>${diagramArea('currentChart', 'vector')}</div></div>
<h3 class="diagram-title">Starter Comparison (Starting Current)</h3>${diagramArea('comparisonChart', 'vector')}`,
)}`;

/**
 * The standard switch calls setStandard by name, and the first item of each entry must be a value
 * of the Standard type, since it selects the voltage list. The light theme and IEC are where the
 * page starts; main.ts begins with the same standard.
 */
export const page: CalculatorPage = {
  windowTitle: 'Motor Starter Calculator',
  logo: '⚡',
  standards: 'IEC / NEC/NEMA — Professional Edition',
  hubLink: 'none',
  standardSwitch: {
    call: 'setStandard',
    entries: [
      ['IEC', 'IEC'],
      ['NEC', 'NEC'],
    ],
  },
  theme: 'light',
  dotTips: true,
  content: {
    inputs: inputsCard({
      icon: '⚙',
      title: 'Motor & Starter Configuration',
      sections,
      calculate: '⚡ Calculate',
      reset: '↺ Reset to Defaults',
    }),
    results,
    placeholder: { symbol: '⚡', lines: [html`Enter motor parameters and click <b>Calculate</b>`] },
    inputsWidth: 380,
    stackAt: 900,
  },
};
