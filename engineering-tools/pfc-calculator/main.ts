import { markChoice, publish, show, showResults, turn, write } from '../frame/dom.ts';
import { equipmentRows } from '../frame/equipment.ts';
import { nonZeroOr, readChoice, readNumber, setField } from '../frame/fields.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { writeReport } from '../frame/write-report.ts';
import { alerts, calculateSteps, correctPowerFactor, type PfcResult, type Phases } from './compute.ts';
import { drawCompare, drawTriangle, tc } from './diagrams.ts';
import { equipment, metrics, stepRows, tags } from './results.ts';
import type { HarmonicOrder } from './tables.ts';

let method: 'kW' | 'kVA' = 'kW';
let phases: Phases = 3;
let frequency = 50;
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
  const pf1 = readNumber('pf1');
  lastR = correctPowerFactor({
    P: method === 'kW' ? readNumber('activePower') : readNumber('apparentPower') * pf1,
    pf1,
    pf2: readNumber('pf2'),
    V: Number(readChoice('V')),
    phases,
    frequency,
    tariff: nonZeroOr('tariff', 5),
    harmonics: harmonics ? { thd: readNumber('thd') / 100, faultLevel: readNumber('faultLevel') } : undefined,
  });
  showResults(true);
  renderResults(lastR);
}

const redraw = () => {
  if (lastR) drawDiagrams(lastR);
};

function analyseHarmonics(on: boolean): void {
  harmonics = on;
  turn('harmonics', on);
  show('harmonicInputs', on);
}

publish({
  setInputMethod(value: typeof method) {
    method = value;
    markChoice('method', value);
    show('activePowerRow', value === 'kW');
    show('apparentPowerRow', value === 'kVA');
  },
  setPhase(value: Phases) {
    phases = value;
    markChoice('phases', value);
  },
  setFreq(hertz: number) {
    frequency = hertz;
    markChoice('frequency', hertz);
  },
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
