/*
 * Runs the calculator in the browser. Button choices collect in `choices`, typed and listed values
 * stay in the page's fields, and `calculate` joins both into one input for `rateEarthing`. The
 * result feeds the report, the table and the drawings, and `lastR` keeps it so that the drawings
 * can be made again without a new calculation.
 */
import { chooser, publish, show, showResults, write } from '../frame/dom.ts';
import { equipmentRows } from '../frame/equipment.ts';
import { nonZeroOr, readChoice, setField } from '../frame/fields.ts';
import { recordInputs } from '../frame/input-sheet.ts';
import { firstAtLeast } from '../frame/lookup.ts';
import { acceptInputs } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { writeReport } from '../frame/write-report.ts';
import { alerts, type EarthingInputs, type EarthingResult, type Electrode, rateEarthing } from './compute.ts';
import { drawCharts, drawLayout, tc } from './diagrams.ts';
import { metrics, specification, tags } from './results.ts';
import { COND_STD_SIZES, type ConductorMaterial } from './tables.ts';

/**
 * These start values must agree with the buttons that the page marks at the start, such as
 * `active: 0.3` for `tf`: `choose` moves a mark only when a button is pressed.
 */
const choices: Pick<EarthingInputs, 'std' | 'electType' | 'rodDiam' | 'tf' | 'bodyR' | 'condMat'> = {
  std: 'BS',
  electType: 'rod',
  rodDiam: 0.0142,
  tf: 0.3,
  bodyR: 1000,
  condMat: 'Cu',
};
const choose = chooser(choices);
let lastR: EarthingResult | undefined;

const readInputs = (): EarthingInputs => ({
  ...choices,
  rho: nonZeroOr('rho', 100),
  layer: readChoice('layer'),
  rodLength: nonZeroOr('rodLength', 2.4),
  numRods: nonZeroOr('numRods', 1),
  rodSpacing: nonZeroOr('rodSpacing', 3),
  stripLength: nonZeroOr('stripLength', 30),
  stripDepth: nonZeroOr('stripDepth', 0.6),
  stripWidth: nonZeroOr('stripWidth', 0.03),
  ringRadius: nonZeroOr('ringRadius', 5),
  plateSide: nonZeroOr('plateSide', 1.2),
  If: nonZeroOr('faultCurrent', 1000),
});

function calculate(): void {
  // Refused input ends here, before `lastR` changes, so a redraw still uses the last accepted
  // result.
  if (!acceptInputs()) return;
  const result = rateEarthing(readInputs());
  lastR = result;
  // A preset only fills its field; what was typed there afterwards counts.
  recordInputs({
    ...(Number(readChoice('soilPreset')) === result.rho ? { rho: null } : { soilPreset: null }),
    ifPreset: `${result.If} A`,
    faultCurrent: null,
  });
  // After a press on Calculate this queues the scroll to the results as a microtask, which runs
  // only when the writing and drawing below are done.
  showResults(true);
  writeReport({ tags: tags(result), metrics: metrics(result), alerts: alerts(result) });
  write('specification', equipmentRows(specification(result)));
  drawLayout(result);
  drawCharts(result);
}

/**
 * Draws from the stored result, not from the fields, so input edited since the last calculation
 * does not leak into the drawings.
 */
const redraw = () => {
  if (!lastR) return;
  drawLayout(lastR);
  drawCharts(lastR);
};

/** Copies a list's value into a field; "Custom…" leaves what stands there. */
function applyPreset(list: string, field: string): void {
  const value = readChoice(list);
  if (value !== 'custom') setField(field, value);
}

// The names must match the `call` and `onChange` texts in page.ts, which look them up on the
// global object.
publish({
  setStd: (code: EarthingInputs['std']) => choose('std', code),
  setET(type: Electrode) {
    choose('electType', type);
    // 'combined' opens both the rod and the ring section. Hidden fields keep their values, and
    // `readInputs` still reads them.
    show('rodSection', type === 'rod' || type === 'combined');
    show('stripSection', type === 'strip');
    show('ringSection', type === 'ring' || type === 'combined');
    show('plateSection', type === 'plate');
  },
  setRD: (metres: number) => choose('rodDiam', metres),
  setTF: (seconds: number) => choose('tf', seconds),
  setBody: (ohms: number) => choose('bodyR', ohms),
  setMat: (material: ConductorMaterial) => choose('condMat', material),
  setSoilPreset: () => applyPreset('soilPreset', 'rho'),
  setIfPreset: () => applyPreset('ifPreset', 'faultCurrent'),
  nextCondSize: (need: number) => firstAtLeast(COND_STD_SIZES, need),
  calculate,
  drawLayout,
  drawCharts,
  tc,
  resetForm() {
    // Without this a later theme change would draw the discarded result again. Fields and choices
    // stay as they are.
    lastR = undefined;
    showResults(false);
  },
  setTheme: themeSetter({ stores: true, redraw }),
});

applyStoredTheme();
followPage(redraw);
