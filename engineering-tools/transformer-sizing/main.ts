/*
 * Connects the page's controls to the calculation. The buttons change a shared set of choices, and
 * calculate combines these with the fields, sizes the transformer, then writes the report and the
 * drawings. The last accepted result is kept so that a repaint needs no new calculation. At start
 * the handlers are published, the stored theme is applied and the first loads are added.
 */
import { chooser, markChoice, publish, show, showResults, write } from '../frame/dom.ts';
import { equipmentRows } from '../frame/equipment.ts';
import { nonZeroOr, readChoice, setField } from '../frame/fields.ts';
import { recordInputs } from '../frame/input-sheet.ts';
import { firstAtLeast } from '../frame/lookup.ts';
import { acceptInputs, refuse } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { writeReport } from '../frame/write-report.ts';
import {
  alerts,
  type Cooling,
  type Phases,
  type Standard,
  sizeTransformer,
  type TransformerInputs,
  type TransformerResult,
} from './compute.ts';
import { drawCharts, drawSLD, tc } from './diagrams.ts';
import { addLoad, calcRow, getLoadData, removeLoad } from './loads.ts';
import { metrics, protection, tags } from './results.ts';
import { FIRST_LOADS } from './tables.ts';

interface Choices extends Pick<TransformerInputs, 'std' | 'growth' | 'phase' | 'cooling'> {
  method: 'schedule' | 'direct';
}
const choices: Choices = { std: 'IEC', method: 'schedule', growth: 0, phase: 3, cooling: 'ONAN' };
const choose = chooser(choices);
let lastR: TransformerResult | undefined;

function calculate(): void {
  // The method only decides where the demand comes from, so it is split off and not passed to the
  // sizing.
  const { method, ...chosen } = choices;
  if (!acceptInputs()) return;
  // Direct entry multiplies the two fields: the defaults give 500 × 0.8 = 400 kVA, before growth.
  const result = sizeTransformer({
    ...chosen,
    demand:
      method === 'schedule' ? getLoadData().kVA : nonZeroOr('totalKVA', 500) * nonZeroOr('demandFactor', 0.8),
    HV: Number(readChoice('HV')),
    LV: Number(readChoice('LV')),
    ukPct: nonZeroOr('ukCustom', 5),
    vector: readChoice('vector'),
  });
  // Tested before lastR is set, so a refused run leaves the earlier result in place for repaints.
  if (result.demand === 0) {
    refuse('loads', 'needs a load above 0 kW.');
    return;
  }
  lastR = result;
  // The buttons only fill the field; what was typed there afterwards counts.
  recordInputs({ uk: `${result.ukPct}%`, ukCustom: null });
  showResults(true);
  writeReport({ tags: tags(result), metrics: metrics(result), alerts: alerts(result) });
  write('protection', equipmentRows(protection(result)));
  drawSLD(result);
  drawCharts(result);
}

/**
 * Does nothing before the first result or after a reset.
 */
const redraw = () => {
  if (!lastR) return;
  drawSLD(lastR);
  drawCharts(lastR);
};

// These names are called from inline handlers in the markup and named as strings in page.ts, so
// renaming one here breaks its button.
publish({
  setStd: (std: Standard) => choose('std', std),
  setMethod(method: Choices['method']) {
    choose('method', method);
    show('scheduleSection', method === 'schedule');
    show('directSection', method === 'direct');
  },
  setPhase: (phase: Phases) => choose('phase', phase),
  setGrowth: (percent: number) => choose('growth', percent),
  // The percentage is not kept in choices; calculate reads it back from the field.
  setUk(percent: number) {
    setField('ukCustom', percent);
    markChoice('uk', percent);
  },
  setCool: (cooling: Cooling) => choose('cooling', cooling),
  // No result depends on the frequency; the button shows what the sheet is for.
  setFreq: (hertz: number) => markChoice('frequency', hertz),
  addLoad,
  calcRow,
  removeLoad,
  getLoadData,
  calculate,
  drawSLD,
  drawCharts,
  tc,
  nextSize: firstAtLeast,
  resetForm() {
    lastR = undefined;
    showResults(false);
  },
  setTheme: themeSetter({ stores: true, redraw }),
});

applyStoredTheme();
for (const { description, kW, pf, qty, df } of FIRST_LOADS) addLoad(description, kW, pf, qty, df);
followPage(redraw);
