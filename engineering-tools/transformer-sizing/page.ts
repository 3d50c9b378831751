/*
 * Describes the transformer page as data: the input card, the results area and the page settings.
 * Nothing is calculated here. The controls name their handlers as strings, which main.ts
 * publishes, and the ids are the ones by which main.ts, loads.ts and diagrams.ts find fields and
 * drawing areas, so a rename has to be made on both sides.
 */
import { card, diagramArea } from '../frame/blocks.ts';
import { equipmentTable } from '../frame/equipment.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { reportHead } from '../frame/report.ts';
import { choiceField, numberField, phaseField, section, selectField } from '../frame/widgets.ts';

/**
 * The body starts empty, and addLoad appends the rows to the element with the id "loads". The
 * eight headings match the eight cells of such a row; the blank one stands over the remove button.
 */
const loadTable = html`<table class="loads"><thead><tr>${[
  '#',
  'Load Description',
  'kW',
  'PF',
  'Qty',
  'DF',
  'kVA',
  '',
].map(
  (text) => html`<th>${text}</th>`,
)}</tr></thead><tbody id="loads" aria-label="Load Schedule"></tbody></table><button type="button" class="add-load" onclick="addLoad()">+ Add Load</button>`;

/**
 * What the controls show at first must agree with the starting choices in main.ts: schedule, 0 %
 * growth, ONAN. The HV options are labelled in kV but carry volts, 11 becoming 11000, because
 * calculate passes the value on unconverted. The impedance buttons only fill the ukCustom field,
 * so their active 5 matches that field's starting value. setMethod shows either scheduleSection or
 * directSection.
 */
const inputs = inputsCard({
  icon: '⚙',
  title: 'Transformer Configuration',
  calculate: '⚡ Size Transformer',
  reset: '↺ Reset',
  sections: [
    section(
      'Load Input Method',
      choiceField({
        id: 'method',
        call: 'setMethod',
        choices: [
          ['schedule', 'Load Schedule'],
          ['direct', 'Direct kVA'],
        ],
      }),
      'methodSection',
    ),
    section('Load Schedule', loadTable, 'scheduleSection'),
    section(
      'Direct Entry',
      [
        numberField({ id: 'totalKVA', label: 'Total Connected kVA', unit: 'kVA', value: 500, min: 1 }),
        numberField({
          id: 'demandFactor',
          label: 'Diversity / Demand Factor',
          limits: { most: 1 },
          unit: '0–1',
          value: 0.8,
          min: 0.1,
          max: 1,
          step: 0.05,
        }),
      ],
      'directSection',
      true,
    ),
    section(
      'Future Growth',
      choiceField({
        id: 'growth',
        call: 'setGrowth',
        choices: [0, 10, 15, 20, 25, 30].map((percent) => [percent, `${percent}%`] as const),
      }),
    ),
    section(
      'Transformer Parameters',
      [
        phaseField(),
        selectField({
          id: 'HV',
          label: 'HV (Primary) Voltage',
          options: [3.3, 6.6, 11, 22, 33, 66, 132].map((kV) => [kV * 1000, `${kV} kV`] as const),
          selected: 11000,
        }),
        selectField({
          id: 'LV',
          label: 'LV (Secondary) Voltage',
          options: [400, 415, 480, 690].map((volts) => [volts, `${volts} V`] as const),
        }),
        choiceField({
          id: 'uk',
          label: 'Impedance uk%',
          call: 'setUk',
          choices: [4, 5, 5.5, 6, 6.25].map((percent) => [percent, `${percent}%`] as const),
          active: 5,
        }),
        numberField({
          id: 'ukCustom',
          label: 'uk% Custom',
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
          options: ['Dyn11', 'Dyn1', 'YNyn0', 'Dd0'].map((group) => [group, group] as const),
        }),
        choiceField({
          id: 'cooling',
          label: 'Cooling',
          call: 'setCool',
          choices: ['ONAN', 'ONAF', 'OFAF'].map((cooling) => [cooling, cooling] as const),
        }),
        choiceField({
          id: 'frequency',
          label: 'Frequency',
          call: 'setFreq',
          choices: [
            [50, '50 Hz'],
            [60, '60 Hz'],
          ],
        }),
      ],
      'parameters',
    ),
  ],
});

/**
 * calculate fills "protection" with equipment rows, drawSLD writes to "sld" as a vector drawing,
 * and drawCharts paints on the canvas "loading".
 */
const results = html`${reportHead()}
${card(
  '🛡',
  'Protection & Equipment',
  equipmentTable(['Item', 'Rating / Specification', 'Notes', 'Standard'], 'protection'),
)}
<div class="diagram-pair">${card('📐', 'Single-Line Diagram', diagramArea('sld', 'vector'))}${card(
  '📊',
  'Loading & Efficiency',
  diagramArea('loading', 'canvas'),
)}</div>`;

/**
 * The standard switch calls setStd; IEC, its first entry, is also the standard main.ts starts
 * with.
 */
export const page: CalculatorPage = {
  windowTitle: 'Transformer Sizing Calculator — Calvorin',
  logo: '🔌',
  standards: 'IEC 60076 / IEEE C57',
  hubLink: 'subtitle',
  standardSwitch: {
    call: 'setStd',
    entries: [
      ['IEC', 'IEC 60076'],
      ['IEEE', 'IEEE C57'],
    ],
  },
  theme: 'dark',
  dotTips: false,
  content: {
    inputs,
    results,
    placeholder: { symbol: '🔌', lines: ['Enter load data and click Size Transformer'] },
    inputsWidth: 400,
    stackAt: 900,
  },
};
