/*
 * Describes the calculator's page: the input form, the results area and the page settings, joined
 * in the exported object. Nothing is calculated here. Controls name their operations as text, such
 * as `setET` or `setSoilPreset()`, and main.ts publishes functions under the same names, so a
 * rename has to be made in both. Ids are the second link: main.ts reads fields by id, and each
 * button group in the form has the id of its key in `choices`, because the chooser looks for the
 * group under that name.
 */
import { card, diagramArea } from '../frame/blocks.ts';
import { equipmentTable } from '../frame/equipment.ts';
import { html } from '../frame/markup.ts';
import { type CalculatorPage, inputsCard } from '../frame/page.ts';
import { reportHead } from '../frame/report.ts';
import { choiceField, numberField, section, selectField, sliderField } from '../frame/widgets.ts';

/**
 * Presets and fields start in step, 100 with 100 and 1000 with 1000; a preset is copied into its
 * field only when the list changes, so a new default has to be set in both places. Option values
 * are what gets copied, and main.ts compares 'custom' literally. The values of `layer` and
 * `condMat` are keys of the records in tables.ts. Clearing times are labelled with one decimal, so
 * 1 reads "1.0s", but an added 0.25 would read "0.3s" like its neighbour. The ids of the rod,
 * strip, ring and plate sections are the ones `setET` shows and hides; rod is the type chosen at
 * the start.
 */
const inputs = inputsCard({
  icon: '⚙',
  title: 'Earthing System Configuration',
  calculate: '🌍 Calculate Earthing System',
  reset: '↺ Reset',
  sections: [
    section(
      'Electrode Type',
      choiceField({
        id: 'electType',
        call: 'setET',
        choices: [
          ['rod', 'Vertical Rod'],
          ['strip', 'Strip'],
          ['ring', 'Ring'],
          ['plate', 'Plate'],
          ['combined', 'Rod+Ring'],
        ],
      }),
    ),
    section('Soil', [
      selectField({
        id: 'soilPreset',
        label: 'Soil Resistivity ρ',
        options: [
          [10, '10 Ω·m — Seawater / wet clay'],
          [30, '30 Ω·m — Moist clay / loam'],
          [100, '100 Ω·m — Average soil'],
          [300, '300 Ω·m — Dry soil / sandy'],
          [1000, '1000 Ω·m — Dry rock'],
          ['custom', 'Custom…'],
        ],
        selected: 100,
        onChange: 'setSoilPreset()',
      }),
      numberField({
        id: 'rho',
        label: 'ρ Custom Value',
        limits: { least: 0.1 },
        unit: 'Ω·m',
        value: 100,
        min: 1,
      }),
      selectField({
        id: 'layer',
        label: 'Surface Layer',
        options: [
          ['none', 'None (native soil)'],
          ['rock', '100mm Crushed Rock (ρs=3000 Ω·m)'],
          ['asphalt', '150mm Asphalt (ρs=10000 Ω·m)'],
        ],
      }),
    ]),
    section(
      'Rod Parameters',
      [
        choiceField({
          id: 'rodDiam',
          label: 'Rod Diameter',
          call: 'setRD',
          choices: [
            [0.0142, '14.2mm'],
            [0.016, '16mm'],
            [0.02, '20mm'],
          ],
        }),
        numberField({
          id: 'rodLength',
          label: 'Rod Length',
          limits: { least: 0.3, most: 300 },
          unit: 'm',
          value: 2.4,
          min: 0.5,
          step: 0.3,
        }),
        sliderField({ id: 'numRods', label: 'Number of Rods', value: 1, min: 1, max: 20, step: 1 }),
        numberField({
          id: 'rodSpacing',
          label: 'Rod Spacing',
          limits: { least: 0.1, most: 1000 },
          unit: 'm',
          value: 3,
          min: 1,
          step: 0.5,
        }),
      ],
      'rodSection',
    ),
    section(
      'Strip Parameters',
      [
        numberField({
          id: 'stripLength',
          label: 'Total Length',
          limits: { least: 1, most: 10000 },
          unit: 'm',
          value: 30,
          min: 1,
        }),
        numberField({
          id: 'stripDepth',
          label: 'Burial Depth',
          limits: { least: 0.05, most: 5 },
          unit: 'm',
          value: 0.6,
          min: 0.3,
          step: 0.1,
        }),
        numberField({
          id: 'stripWidth',
          label: 'Width',
          limits: { most: 0.5 },
          unit: 'm',
          value: 0.03,
          min: 0.01,
          step: 0.005,
        }),
      ],
      'stripSection',
      true,
    ),
    section(
      'Ring Parameters',
      [
        numberField({
          id: 'ringRadius',
          label: 'Ring Radius',
          limits: { least: 0.1, most: 1000 },
          unit: 'm',
          value: 5,
          min: 1,
        }),
        numberField({
          id: 'ringDepth',
          label: 'Burial Depth',
          limits: { most: 10 },
          unit: 'm',
          value: 0.6,
          min: 0.3,
          step: 0.1,
        }),
      ],
      'ringSection',
      true,
    ),
    section(
      'Plate Parameters',
      [
        numberField({
          id: 'plateSide',
          label: 'Plate Side Length',
          limits: { least: 0.1, most: 100 },
          unit: 'm',
          value: 1.2,
          min: 0.3,
          step: 0.1,
        }),
        numberField({
          id: 'plateDepth',
          label: 'Burial Depth (top edge)',
          limits: { most: 10 },
          unit: 'm',
          value: 0.6,
          min: 0.3,
          step: 0.1,
        }),
      ],
      'plateSection',
      true,
    ),
    section('Fault Parameters', [
      selectField({
        id: 'ifPreset',
        label: 'Earth Fault Current If',
        options: [
          ...[100, 200, 500, 1000, 5000, 10000].map((amperes) => [amperes, `${amperes} A`] as const),
          ['custom', 'Custom…'],
        ],
        selected: 1000,
        onChange: 'setIfPreset()',
      }),
      numberField({ id: 'faultCurrent', label: 'Fault Current If (A)', unit: 'A', value: 1000, min: 1 }),
      choiceField({
        id: 'tf',
        label: 'Fault Clearing Time tf',
        call: 'setTF',
        choices: [0.1, 0.2, 0.3, 0.5, 1].map((seconds) => [seconds, `${seconds.toFixed(1)}s`] as const),
        active: 0.3,
      }),
      choiceField({
        id: 'bodyR',
        label: 'Body Resistance',
        call: 'setBody',
        choices: [
          [1000, '1000 Ω (IEC/BS, IEEE 80)'],
          [1500, '1500 Ω'],
        ],
      }),
    ]),
    section(
      'Earthing Conductor',
      choiceField({
        id: 'condMat',
        label: 'Material',
        call: 'setMat',
        choices: [
          ['Cu', 'Copper'],
          ['GI', 'GI Steel'],
          ['SS', 'Stainless'],
        ],
      }),
    ),
  ],
});

/**
 * This markup stands in the page from the start, and each accepted calculation fills it.
 * `specification` is the id under which main.ts writes the table rows, whose four columns follow
 * the headings given here. The two diagram areas differ in kind: `layout` is an empty box that
 * receives vector markup, while `profile` is a canvas that is painted on. Changing a kind means
 * changing the drawing code as well.
 */
const results = html`${reportHead()}
${card(
  '📋',
  'Electrode & Conductor Specification',
  equipmentTable(['Item', 'Specification', 'Notes', 'Standard'], 'specification'),
)}
<div class="diagram-pair">${card('📐', 'Electrode Layout (Plan View)', diagramArea('layout', 'vector'))}${card(
  '📈',
  'Voltage Profile from Electrode',
  diagramArea('profile', 'canvas'),
)}</div>`;

/**
 * The codes in `standardSwitch` reach `choices.std` through `setStd`, so they must be values that
 * `EarthingInputs['std']` allows; the labels beside them are free text. 'BS' is also the start
 * value in main.ts. The placeholder stands where the results will appear and comes back on Reset,
 * since `showResults(false)` hides the results and shows it again.
 */
export const page: CalculatorPage = {
  windowTitle: 'Earthing / Grounding Calculator — Calvorin',
  logo: '🌍',
  standards: 'BS 7430 / IEEE 80 / IEC 60364-5-54',
  hubLink: 'subtitle',
  standardSwitch: {
    call: 'setStd',
    entries: [
      ['BS', 'BS 7430'],
      ['IEEE', 'IEEE 80'],
      ['IEC', 'IEC'],
    ],
  },
  theme: 'dark',
  dotTips: false,
  content: {
    inputs,
    results,
    placeholder: { symbol: '🌍', lines: ['Configure electrode and click Calculate'] },
    inputsWidth: 380,
    stackAt: 900,
  },
  print: { plainCards: true },
};
