/*
 * Wires the page's controls to the power factor calculation and shows what comes out. The choice
 * buttons update `choices` and the switch a flag, whereas typed fields are read only when
 * `calculate` runs. Its result stays in `lastR`, from which `redraw` can repaint both diagrams
 * without calculating again.
 */
import { chooser, markChoice, publish, show, showResults, turn, write } from '../frame/dom.ts';
import { equipmentRows } from '../frame/equipment.ts';
import { nonZeroOr, readChoice, readNumber, setField } from '../frame/fields.ts';
import { recordInputs } from '../frame/input-sheet.ts';
import { acceptInputs } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { writeReport } from '../frame/write-report.ts';
import {
  alerts,
  calculateSteps,
  correctPowerFactor,
  type PfcInputs,
  type PfcResult,
  type Phases,
} from './compute.ts';
import { drawCompare, drawTriangle, tc } from './diagrams.ts';
import { equipment, metrics, stepRows, tags } from './results.ts';
import type { HarmonicOrder } from './tables.ts';

interface Choices extends Pick<PfcInputs, 'phases' | 'frequency'> {
  /** Which power is given. */
  method: 'kW' | 'kVA';
}
const choices: Choices = { method: 'kW', phases: 3, frequency: 50 };
const choose = chooser(choices);
let harmonics = false;
let lastR: PfcResult | undefined;

function drawDiagrams(r: PfcResult): void {
  drawTriangle(r);
  drawCompare(r);
}

function renderResults(r: PfcResult): void {
  writeReport({ tags: tags(r), metrics: metrics(r), alerts: alerts(r) });
  write('equipment', equipmentRows(equipment(r)));
  write('steps', stepRows(r));
  drawDiagrams(r);
}

function calculate(): void {
  // Refused inputs end the run here, so `lastR` keeps the last accepted result.
  if (!acceptInputs()) return;
  const { method, ...chosen } = choices;
  const pf1 = readNumber('pf1');
  // Apparent power becomes active power first: 625 kVA at 0.75 gives 468.75 kW. Distortion is
  // entered in percent and passed as a fraction, 10 becoming 0.1.
  lastR = correctPowerFactor({
    ...chosen,
    P: method === 'kW' ? readNumber('activePower') : readNumber('apparentPower') * pf1,
    pf1,
    pf2: readNumber('pf2'),
    V: Number(readChoice('V')),
    tariff: nonZeroOr('tariff', 5),
    harmonics: harmonics ? { thd: readNumber('thd') / 100, faultLevel: readNumber('faultLevel') } : undefined,
  });
  recordInputs();
  showResults(true);
  renderResults(lastR);
}

const redraw = () => {
  // There is nothing to draw before the first calculation or after a reset.
  if (lastR) drawDiagrams(lastR);
};

/**
 * Keeps the flag, the switch and the visibility of the extra fields in step; change them only
 * through here.
 */
function analyseHarmonics(on: boolean): void {
  harmonics = on;
  turn('harmonics', on);
  show('harmonicInputs', on);
}

publish({
  setInputMethod(method: Choices['method']) {
    choose('method', method);
    show('activePowerRow', method === 'kW');
    show('apparentPowerRow', method === 'kVA');
  },
  setPhase: (phases: Phases) => choose('phases', phases),
  setFreq: (hertz: number) => choose('frequency', hertz),
  // All orders are tested for resonance, whichever dominates.
  setHarm: (order: HarmonicOrder) => markChoice('order', order),
  toggleHarm: () => analyseHarmonics(!harmonics),
  calculate,
  calculateSteps,
  renderResults,
  drawTriangle,
  drawCompare,
  tc,
  resetForm() {
    // Otherwise a later redraw would paint the discarded result. Phases, frequency and input
    // method keep their choice.
    lastR = undefined;
    setField('activePower', 500);
    setField('pf1', 0.75);
    setField('pf2', 0.95);
    analyseHarmonics(false);
    showResults(false);
  },
  setTheme: themeSetter({ stores: true, redraw }),
});

applyStoredTheme();
followPage(redraw);
