/*
 * Builds the static markup of the calculator: the system fields, an empty load table and a hidden
 * results section, joined into one page object. The scripts fill it in later and find their
 * targets by element id, while the buttons and fields call published functions by name from inline
 * handlers. A renamed id or function must therefore be changed on both sides.
 */
import { card, componentTable, diagramArea, metricCard, printButton } from '../frame/blocks.ts';
import { html, type Markup, type Piece } from '../frame/markup.ts';
import type { CalculatorPage } from '../frame/page.ts';
import { numberField, selectField } from '../frame/widgets.ts';

/** A card with buttons beside its title. */
const cardWithButtons = (icon: string, title: string, buttons: Piece, body: Piece): Markup =>
  html`<section class="card"><div class="card-head"><h2 class="card-title"><span class="icon">${icon}</span><span>${title}</span></h2><div class="card-buttons">${buttons}</div></div>${body}</section>`;

/**
 * main.ts reads sysVolt and sysDf by these ids. The option values are the bare voltages, such as
 * 230, and the choice between single-phase and three-phase is worked out from that number, not
 * from the label.
 */
const system = html`<div class="system-fields">${[
  selectField({
    id: 'sysVolt',
    label: 'System Voltage',
    options: [
      [400, '400V 3-Phase'],
      [415, '415V 3-Phase'],
      [230, '230V Single-Phase'],
      [120, '120V Single-Phase'],
      [480, '480V 3-Phase'],
    ],
    onChange: 'autoCalc()',
  }),
  numberField({
    id: 'sysPF',
    label: 'Power Factor',
    limits: { most: 1 },
    unit: 'lagging',
    value: 0.85,
    min: 0.5,
    max: 1,
    step: 0.01,
    onInput: 'autoCalc()',
  }),
  numberField({
    id: 'sysDf',
    label: 'Diversity Factor',
    limits: { most: 1 },
    unit: 'overall',
    value: 0.8,
    min: 0.5,
    max: 1,
    step: 0.05,
    onInput: 'autoCalc()',
  }),
  numberField({
    id: 'sysVD',
    label: 'Voltage Drop Limit',
    limits: { most: 100 },
    unit: '%',
    value: 3,
    min: 1,
    max: 10,
    step: 0.5,
    onInput: 'autoCalc()',
  }),
]}</div>`;

/**
 * The headings match the cells of rowMarkup one for one: seven for input, six computed, and an
 * empty heading over the remove button. The body starts without rows, and renderLoads looks it up
 * as loadTable.
 */
const loads = html`<div class="load-table row-cards">${componentTable(
  [
    'Load Description',
    'Phase',
    'Type',
    'Rating (kW)',
    'PF',
    'Qty',
    'DF',
    'kVA (each)',
    'kW (demand)',
    'kVA (demand)',
    'Current (A)',
    'CB Size',
    'Cable mm²',
    '',
  ],
  null,
  'loadTable',
)}</div>`;

/**
 * Starts hidden and is shown once there are loads. The second argument of each metricCard is a key
 * of the record returned by metrics in results.ts, through which the card gets its value. The
 * summary headings must stay in step with summaryRows, whose totals row spans the first six
 * columns and fills the other six.
 */
const summary = html`<div class="results" id="results" hidden><div class="metrics-grid">${[
  metricCard({ label: 'Total Connected kVA', kind: 'primary' }, 'connected'),
  metricCard({ label: 'Total Demand kW', kind: 'success' }, 'demand'),
  metricCard({ label: 'Maximum Demand kVA', kind: 'accent' }, 'maximum'),
  metricCard({ label: 'Main Incomer Current', kind: 'warning' }, 'incomer'),
  metricCard({ label: 'Overall Power Factor', kind: 'info' }, 'overallPF'),
  metricCard({ label: 'Phase A Load', kind: 'success' }, 'phaseA'),
  metricCard({ label: 'Phase B Load', kind: 'warning' }, 'phaseB'),
  metricCard({ label: 'Phase C Load', kind: 'danger' }, 'phaseC'),
]}</div>
<div class="alerts" id="alerts"></div>
<div class="diagram-pair">${card('📊', 'Load Distribution', diagramArea('pieChart', 'canvas'))}${card('⚖', 'Phase Balance', diagramArea('phaseChart', 'canvas'))}</div>
${card(
  '📋',
  'Load Schedule Summary',
  html`<div class="summary-table row-cards">${componentTable(
    [
      '#',
      'Description',
      'Phase',
      'Type',
      'Qty',
      'kW/unit',
      'kVA connected',
      'kW demand',
      'kVA demand',
      'Current (A)',
      'CB (A)',
      'Cable (mm²)',
    ],
    null,
    'summary',
  )}</div>`,
)}</div>`;

/**
 * The add button calls addRow without arguments, so a new load takes that function's defaults: a
 * three-phase motor of 10 kW. The calculate button runs the same function that autoCalc names, so
 * pressing it gives nothing that typing has not already given.
 */
export const page: CalculatorPage = {
  windowTitle: 'Load Schedule Calculator — Calvorin',
  logo: '📋',
  standards: 'IEC 60364 / NEC Article 220',
  hubLink: 'subtitle',
  theme: 'dark',
  dotTips: true,
  content: {
    cards: html`${cardWithButtons(
      '⚙',
      'System Parameters',
      [
        html`<button type="button" class="btn-calc" onclick="calculate()">⚡ Calculate Schedule</button>`,
        printButton('🖨 Print'),
      ],
      system,
    )}${cardWithButtons(
      '📋',
      'Load Schedule',
      html`<button type="button" class="add" onclick="addRow()">+ Add Load</button>`,
      loads,
    )}${summary}`,
    maxWidth: 1500,
  },
};
