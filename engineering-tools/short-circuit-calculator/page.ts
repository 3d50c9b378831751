/*
 * Describes the calculator page as data: the input sections, the empty containers for results, and
 * the page settings that tie them together. Nothing is calculated here. The link to main.ts is by
 * name alone: it reads fields and fills containers by their ids, and each `call` or onclick names
 * a function that it publishes. Renaming one side without the other breaks the page only when it
 * runs.
 */
import { card, componentTable, diagramArea, printButton } from '../frame/blocks.ts';
import { equipmentTable } from '../frame/equipment.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { choiceField, numberField, phaseField, section, selectField, toggleField } from '../frame/widgets.ts';
import { cableRun } from './cable-run.ts';
import { TRANSFORMERS, VOLTAGES } from './tables.ts';

/**
 * The preselected state has to agree with the starting variables in main.ts: factor 1.1, source
 * given as fault MVA, transformer and motor off, one copper run. That is why the R and X pair and
 * both switched groups start hidden. Several default values are repeated there too, as fallbacks
 * in readInputs and in resetForm, so a change of the 250 MVA here needs the same change in both
 * places. The preselected 400 V and 630 kVA must be entries of their tables.
 */
const sections = [
  section('System Parameters', [
    selectField({
      id: 'voltage',
      label: 'System Voltage',
      unit: 'V',
      options: VOLTAGES.map((volts) => [volts, volts < 1000 ? `${volts} V` : `${volts / 1000} kV`]),
      selected: 400,
    }),
    phaseField(),
    choiceField({
      id: 'factor',
      label: 'Voltage Factor c',
      hint: 'IEC 60909 §4.3',
      call: 'setCF',
      choices: [
        ['max', 'c=1.10 Max'],
        ['min', 'c=0.95 Min'],
      ],
    }),
  ]),
  section('Source / Utility', [
    choiceField({
      id: 'source',
      label: 'Input Method',
      call: 'setSrcMethod',
      choices: [
        ['MVA', 'Fault MVA'],
        ['Z', 'Impedance (R+jX)'],
      ],
    }),
    numberField({ id: 'faultMVA', label: 'Utility Fault Level', unit: 'MVA', value: 250, min: 1, step: 10 }),
    html`<div class="field-pair" id="sourceZ" hidden>${[
      numberField({ id: 'R1', label: 'Source R₁', unit: 'mΩ', value: 0.5, min: 0, step: 0.1 }),
      numberField({ id: 'X1', label: 'Source X₁', unit: 'mΩ', value: 5, min: 0, step: 0.1 }),
    ]}</div>`,
  ]),
  section('Transformer', [
    toggleField({ id: 'txOn', label: 'Include Transformer', call: 'toggleTx' }),
    html`<div id="txFields" hidden>${[
      selectField({
        id: 'txRating',
        label: 'Transformer Rating',
        unit: 'kVA',
        options: TRANSFORMERS.map((rating) => [rating, String(rating)]),
        selected: 630,
      }),
      numberField({
        id: 'uk',
        label: 'Impedance uk%',
        limits: { least: 0.1, most: 100 },
        unit: '%',
        value: 5,
        min: 2,
        max: 12,
        step: 0.25,
      }),
      selectField({
        id: 'vector',
        label: 'Vector Group',
        options: ['Dyn11', 'Dyn1', 'YNyn0'].map((group) => [group, group]),
      }),
    ]}</div>`,
  ]),
  section('Cable Runs (up to 3)', [
    html`<div id="runs">${cableRun(1, 50)}</div>`,
    html`<div class="run-buttons"><button type="button" onclick="addCable()">+ Add Section</button><button type="button" onclick="removeCable()">− Remove</button></div>`,
  ]),
  section('Motor Contribution', [
    toggleField({ id: 'motOn', label: 'Include Motor Contribution', call: 'toggleMot' }),
    html`<div id="motFields" hidden>${numberField({
      id: 'motor',
      label: 'Total Connected Motor Load',
      unit: 'kVA',
      value: 200,
      min: 0,
      step: 10,
    })}<div class="alert alert-info"><span>Im = 4 × Ifl_motors (IEC 60909 §3.8)</span></div></div>`,
  ]),
  section(
    'Fault Type',
    choiceField({
      id: 'fault',
      call: 'setFT',
      choices: [
        ['3ph', '3-Ph (Ik3)'],
        ['2ph', 'L-L (Ik2)'],
        ['1ph', 'L-N (Ik1)'],
        ['EF', 'Earth (IkE)'],
      ],
    }),
  ),
];

/**
 * Containers that renderResults fills after a calculation. The tag for c is the exception: it has
 * its text from the start, because only setCF writes it. The column headings must match the cells
 * built in results.ts, four for each equipment row and five for each impedance row. The kind of
 * each diagram area matters as well, since one drawing is written as vector markup and the other
 * is painted on a canvas.
 */
const results = html`<section class="card"><div class="results-header"><span class="tag" id="stdTag"></span><span class="tag" id="voltTag"></span><span class="tag" id="phaseTag"></span><span class="tag" id="cTag">c=1.10</span>${printButton('🖨 Print')}</div><div class="metrics-grid" id="metrics"></div></section>
<div class="alerts" id="alerts"></div>
${card(
  '🛡',
  'Equipment Rating Requirements',
  equipmentTable(['Equipment', 'Required Rating', 'Recommended Standard Size', 'Ref'], 'equipment'),
)}
<div class="diagram-pair">${card('🔌', 'Single-Line Diagram', diagramArea('sld', 'vector'))}${card('📊', 'Fault Current Comparison', diagramArea('charts', 'canvas'))}</div>
${card(
  '📋',
  'Impedance Breakdown',
  componentTable(['Component', 'R (mΩ)', 'X (mΩ)', '|Z| (mΩ)', '% of Total Z'], null, 'impedances'),
)}`;

/**
 * The first element of each standard entry is the value handed to setStandard, and main.ts
 * compares it with 'IEC' to choose the tag, so these codes are more than labels.
 */
export const page: CalculatorPage = {
  windowTitle: 'Short Circuit Calculator — Calvorin',
  logo: '⚡',
  standards: 'IEC 60909 / IEEE 141',
  hubLink: 'subtitle',
  standardSwitch: {
    call: 'setStandard',
    entries: [
      ['IEC', 'IEC 60909'],
      ['IEEE', 'IEEE 141'],
    ],
  },
  theme: 'dark',
  dotTips: true,
  content: {
    inputs: inputsCard({
      icon: '⚙',
      title: 'System Configuration',
      sections,
      calculate: '⚡ Calculate Fault Currents',
      reset: '↺ Reset',
    }),
    results,
    placeholder: { symbol: '⚡', lines: ['Configure system and click Calculate'] },
    inputsWidth: 380,
    stackAt: 900,
  },
};
