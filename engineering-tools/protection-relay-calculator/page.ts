/*
 * Describes the calculator page as data: the input form, the layout of the results and the page
 * settings. It calculates nothing. Handlers are given as strings that name functions published by
 * main.ts, and the ids are the ones by which main.ts reads fields and fills in results, so both
 * have to stay in step with that code. The curve lists come from tables.ts, which also supplies
 * them when the standard is switched.
 */
import { card, diagramArea } from '../frame/blocks.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { reportHead } from '../frame/report.ts';
import { choiceField, numberField, section, selectField, sliderField } from '../frame/widgets.ts';
import { CURVE_LISTS } from './tables.ts';

/**
 * Spread into fields that need no handling of their own beyond a new calculation.
 */
const live = { onInput: 'liveUpdate()' };

/**
 * Primary currents in amperes. The list must contain 400, which the select field names as its
 * starting value.
 */
const CT_RATINGS = [50, 75, 100, 150, 200, 300, 400, 500, 600, 800, 1000, 1200, 1500, 2000];

/**
 * In a choice field each entry holds a value, its text and, where the handler needs other
 * arguments, a list of them: 5P20 calls setCtClass with its name and the factor 20. The first
 * entry of each group agrees with the start values in main.ts. The delay starts hidden because the
 * first curve is NI, and chooseCurve shows it for DT. A field's limits can be wider than its min
 * and max: the instantaneous setting has limits of 1 to 1000 beside a range of 2 to 30, and the
 * upstream TMS a limit of 100 beside a max of 1.2.
 */
const inputs = inputsCard({
  icon: '⚙',
  title: 'Relay Configuration',
  calculate: '⚡ Calculate & Plot Curves',
  reset: '↺ Reset',
  sections: [
    section('CT Configuration', [
      selectField({
        id: 'ctP',
        label: 'CT Primary Current',
        options: CT_RATINGS.map((amperes) => [amperes, `${amperes} A`] as const),
        selected: 400,
        onChange: 'updateIs()',
      }),
      choiceField({
        id: 'ctSec',
        label: 'CT Secondary',
        call: 'setCtSec',
        choices: [
          [5, '5 A'],
          [1, '1 A'],
        ],
      }),
      choiceField({
        id: 'ctClass',
        label: 'CT Class (IEC)',
        call: 'setCtClass',
        choices: [
          ['5P10', '5P10', ['5P10', 10]],
          ['5P20', '5P20', ['5P20', 20]],
          ['10P20', '10P20', ['10P20', 20]],
        ],
      }),
    ]),
    section('Relay Function & Curve', [
      choiceField({
        id: 'fn',
        label: 'Relay Function',
        call: 'setFn',
        choices: [
          ['51', '51 — OC IDMT'],
          ['51N', '51N — Earth Fault'],
          ['50', '50 — Instantaneous'],
        ],
      }),
      selectField({
        id: 'curve',
        label: html`<span>Curve Type</span> <span class="hint" id="curveStandard">(IEC 60255-151)</span>`,
        options: CURVE_LISTS.IEC,
        onChange: 'chooseCurve()',
      }),
      sliderField({
        id: 'isX',
        label: 'Pickup Current Is',
        hint: '× CT secondary In',
        value: 1,
        min: 0.5,
        max: 2,
        step: 0.05,
        shown: { decimals: 2, suffix: ' × In' },
        onInput: 'updateIs()',
      }),
      html`<p class="muted" id="pickup"></p>`,
      sliderField({
        id: 'tms',
        label: 'Time Multiplier Setting (TMS)',
        value: 0.3,
        min: 0.025,
        max: 1.2,
        step: 0.025,
        shown: { decimals: 3 },
        onInput: 'updateTMS()',
      }),
      sliderField({
        id: 'delay',
        label: 'Definite Time Delay',
        value: 1,
        min: 0.1,
        max: 10,
        step: 0.1,
        shown: { decimals: 1, suffix: 's' },
        hidden: true,
        ...live,
      }),
    ]),
    section('Fault Current Data', [
      numberField({
        id: 'faultMax',
        label: 'Maximum Fault Current (3-ph)',
        limits: { most: 1000, needed: true, nonZero: true },
        unit: 'kA',
        value: 8,
        min: 0.1,
        step: 0.1,
        ...live,
      }),
      numberField({
        id: 'faultMin',
        label: 'Minimum Fault Current',
        limits: { most: 1000, needed: true, nonZero: true },
        unit: 'kA',
        value: 2,
        min: 0.1,
        step: 0.1,
        ...live,
      }),
      numberField({
        id: 'instMult',
        label: 'Instantaneous Setting (50)',
        limits: { least: 1, most: 1000, needed: true, nonZero: true },
        unit: '× Is',
        value: 8,
        min: 2,
        max: 30,
        step: 1,
        ...live,
      }),
    ]),
    section('Upstream Relay (Grading Check)', [
      selectField({
        id: 'upCurve',
        label: 'Upstream Curve',
        options: [
          ['NI', 'Normal Inverse'],
          ['VI', 'Very Inverse'],
          ['EI', 'Extremely Inverse'],
          ['none', 'Not Entered'],
        ],
        onChange: 'liveUpdate()',
      }),
      numberField({
        id: 'upTMS',
        label: 'Upstream TMS',
        limits: { most: 100, needed: true, nonZero: true },
        unit: 'TMS',
        value: 0.6,
        min: 0.025,
        max: 1.2,
        step: 0.025,
        ...live,
      }),
      numberField({
        id: 'upIs',
        label: 'Upstream Is (primary)',
        limits: { least: 1, needed: true, nonZero: true },
        unit: 'A',
        value: 800,
        min: 1,
        step: 10,
        ...live,
      }),
      choiceField({
        id: 'gradMargin',
        label: 'Grading Margin',
        call: 'setGM',
        choices: [
          [0.25, '0.25s Numerical'],
          [0.3, '0.30s EM'],
          [0.4, '0.40s Custom'],
        ],
      }),
    ]),
  ],
});

/**
 * The ids tie these empty places to the code that fills them: drawTCC opens the canvas tcc,
 * drawScheme writes the vector drawing scheme, and calculate writes the rows of summary.
 */
const results = html`${reportHead()}
${card('📈', 'Time-Current Characteristic (TCC) Curves', diagramArea('tcc', 'canvas'))}
<div class="diagram-pair">${card(
  '📋',
  'Relay Settings Summary',
  html`<table class="comp-table"><tbody id="summary"></tbody></table>`,
)}${card('📐', 'Protection Scheme', diagramArea('scheme', 'vector'))}</div>`;

/**
 * The codes of the standard switch are passed to setStd and serve as keys of CURVE_LISTS and
 * STANDARDS, so they must be spelled as in RelayStandard. IEC comes first, in line with the
 * starting choice in main.ts and the curve list that the form is built with.
 */
export const page: CalculatorPage = {
  windowTitle: 'Protection Relay Settings — Calvorin',
  logo: '🛡',
  standards: 'IEC 60255-151 / IEEE C37.112',
  hubLink: 'subtitle',
  standardSwitch: {
    call: 'setStd',
    entries: [
      ['IEC', 'IEC 60255'],
      ['IEEE', 'IEEE C37.112'],
    ],
  },
  theme: 'dark',
  dotTips: false,
  content: {
    inputs,
    results,
    placeholder: { symbol: '📈', lines: ['Configure relay and click Calculate to plot TCC curves'] },
    inputsWidth: 370,
    stackAt: 900,
    maxWidth: 1500,
  },
  print: { plainCards: true },
};
