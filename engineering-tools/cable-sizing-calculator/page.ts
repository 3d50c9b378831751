/*
 * Describes the calculator's page as data and markup: the input form, the empty containers for
 * results and the frame's settings. It computes nothing and is built once when the module loads.
 * The link to the running code is by name: ids given here are the ones main.ts reads and the
 * diagrams draw into, and the strings under call and onChange name functions that main.ts
 * publishes. Renaming either side alone breaks the connection without a type error.
 */
import { card, diagramArea, printButton } from '../frame/blocks.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import {
  choiceField,
  numberField,
  optionList,
  phaseField,
  section,
  selectField,
  sliderField,
} from '../frame/widgets.ts';
import { shortNames } from './class-names.ts';
import { METHOD_GROUPS } from './tables.ts';

/**
 * Builds one optgroup per group of methods, with the method's code as the option value, which is
 * what readChoice later returns and isBuried compares with D1 and D2.
 */
const methods = Object.entries(METHOD_GROUPS).map(([group, entries]) => {
  const options = Object.entries(entries).map(([method, { option }]) => [method, option] as const);
  // B2 is passed to every group as the starting choice, but it can match only where a method of
  // that code is listed.
  return html`<optgroup label="${group}">${optionList(options, 'B2')}</optgroup>`;
});

/**
 * The initial look has to match the starting choices in main.ts. Power, voltage and power factor
 * are hidden because the mode starts as A, and the custom limit because the circuit type starts as
 * power. Construction names its active entry explicitly, since its first entry is false while arm
 * starts as true. The voltage select has no options until fillVoltages supplies them, and the
 * units kW and m are those of IEC until setStd rewrites them. In some fields limits is wider than
 * min and max: circuits have 1 to 50 there, but 1 to 1000 in limits.
 */
const sections = [
  section('Load Input', [
    choiceField({
      id: 'mode',
      label: 'Input Mode',
      call: 'setMode',
      choices: [
        ['A', 'Current (A)'],
        ['P', 'Power (kW/HP)'],
      ],
    }),
    numberField({
      id: 'Ib',
      label: 'Design Current',
      hint: '*',
      placeholder: 'e.g. 45',
      min: 0.1,
      step: 0.1,
    }),
    numberField({
      id: 'power',
      label: 'Load Power',
      hint: '*',
      unit: 'kW',
      placeholder: 'e.g. 22',
      min: 0.1,
      step: 0.1,
      hidden: true,
    }),
    selectField({ id: 'voltage', label: 'Supply Voltage', unit: 'V', options: html``, hidden: true }),
    sliderField({ id: 'pf', label: 'Power Factor', min: 0.6, max: 1, step: 0.01, value: 0.85, hidden: true }),
    phaseField(),
  ]),
  section('Cable Properties', [
    choiceField({
      id: 'cond',
      label: 'Conductor',
      call: 'setCond',
      choices: [
        ['Cu', 'Copper'],
        ['Al', 'Aluminium'],
      ],
    }),
    choiceField({
      id: 'cores',
      label: 'Cores',
      call: 'setCores',
      choices: [
        ['multi', 'Multicore'],
        ['single', 'Single-Core'],
      ],
    }),
    choiceField({
      id: 'ins',
      label: 'Insulation',
      call: 'setIns',
      choices: [
        ['XLPE', 'XLPE 90°C'],
        ['PVC', 'PVC 70°C'],
      ],
    }),
    choiceField({
      id: 'arm',
      label: 'Construction',
      call: 'setArm',
      choices: [
        [false, 'Unarmoured'],
        [true, 'Armoured (SWA)'],
      ],
      active: true,
    }),
  ]),
  section('Installation Method', [
    selectField({
      id: 'method',
      label: 'IEC Reference Method',
      options: html`${methods}`,
      onChange: 'onMethodChange()',
    }),
    html`<div class="alert alert-info method"><span id="methodText"></span></div>`,
    numberField({
      id: 'ambTemp',
      label: 'Ambient Temperature',
      limits: { least: -60, most: 80 },
      unit: '°C',
      value: 30,
      min: -10,
      max: 80,
      step: 5,
    }),
    numberField({
      id: 'soilRes',
      label: 'Soil Thermal Resistivity',
      limits: { most: 10 },
      unit: 'K·m/W',
      value: 2.5,
      min: 0.5,
      max: 3,
      step: 0.5,
    }),
  ]),
  section('Grouping / Bunching', [
    numberField({
      id: 'nCirc',
      label: 'Number of Circuits',
      limits: { least: 1, most: 1000 },
      hint: '(including this cable)',
      value: 1,
      min: 1,
      max: 50,
    }),
    selectField({
      id: 'arrang',
      label: 'Arrangement',
      options: [
        ['touching', 'Touching / Bunched (more restrictive)'],
        ['spaced', 'Spaced ≥ 1 cable-dia apart'],
      ],
    }),
    numberField({
      id: 'override',
      label: 'Group Factor Override',
      limits: { least: 0.01, most: 2 },
      hint: '(leave blank = auto)',
      placeholder: 'Auto',
      min: 0.1,
      max: 1,
      step: 0.01,
    }),
  ]),
  section('Voltage Drop', [
    numberField({ id: 'length', label: 'Cable Length', unit: 'm', placeholder: 'e.g. 80', min: 1, step: 1 }),
    selectField({
      id: 'circT',
      label: 'Circuit Type',
      options: [
        ['power', 'Power / Motor (5% limit)'],
        ['lighting', 'Lighting (3% limit)'],
        ['custom', 'Custom limit'],
      ],
      onChange: 'onCircTypeChange()',
    }),
    numberField({
      id: 'customVD',
      label: 'Custom Max VD%',
      limits: { most: 100 },
      unit: '%',
      value: 4,
      min: 0.5,
      max: 10,
      step: 0.5,
      hidden: true,
    }),
  ]),
  section(
    'Parallel Runs',
    choiceField({
      id: 'par',
      label: 'Number of Parallel Cables',
      call: 'setPar',
      choices: [1, 2, 3, 4, 6].map((count) => [count, String(count)] as const),
    }),
  ),
];

/**
 * The containers stay empty until renderResults fills them by id. The comparison chart has a
 * canvas of its own from the start, whereas the voltage drop has just an area: drawVDChart puts
 * either a hint or a new canvas with the id vdChart into it, depending on whether a length was
 * given. Giving that area the id vdChart itself would clash with the canvas inside.
 */
const results = html`<section class="card"><div class="results-header"><div class="info-bar" id="infoBar"></div>${printButton('🖨 Print / PDF')}</div><div class="formula-box" id="formulaBox"></div></section>
${card('📊', 'Key Results', html`<div class="metrics-grid" id="metricsGrid"></div>`)}
<div class="alerts" id="alertsBox"></div>
${card('🔧', 'Sizing Summary', html`<div class="equipment" id="compTable"></div>`)}
${card(
  '📐',
  'Diagrams',
  html`<div class="diagram-pair"><div><h3 class="diagram-title">Derating Factors</h3><div id="deratBars"></div></div><div><h3 class="diagram-title">Cable Alternatives (Derated Iz)</h3>${diagramArea('altChart', 'canvas')}</div></div>
<h3 class="diagram-title">Voltage Drop Profile</h3>${diagramArea('vdChartArea', 'vector')}`,
)}`;

/**
 * The standard switch calls setStd with the first item of the chosen entry, so these must stay the
 * exact values of the std type; IEC comes first, as in the starting choices. Both the form and the
 * results pass through shortNames here, and main.ts applies it again to the metrics, alerts and
 * summary it writes later, so a class name changed in one place has to be followed in the other.
 */
export const page: CalculatorPage = {
  windowTitle: 'Cable Sizing Calculator — Calvorin',
  logo: '🔌',
  standards: 'IEC 60364-5-52 / BS 7671 / NEC 310',
  hubLink: 'button',
  standardSwitch: {
    call: 'setStd',
    entries: [
      ['IEC', 'IEC'],
      ['NEC', 'NEC'],
    ],
  },
  theme: 'light',
  dotTips: true,
  content: {
    inputs: shortNames(
      inputsCard({
        icon: '⚙',
        title: 'Cable Configuration',
        sections,
        calculate: '🔌 Calculate Cable Size',
        reset: '↺ Reset',
      }),
    ),
    results: shortNames(results),
    placeholder: { symbol: '🔌', lines: [html`Enter parameters and click <b>Calculate</b>`] },
    inputsWidth: 400,
    stackAt: 960,
  },
};
