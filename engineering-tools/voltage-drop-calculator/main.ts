/*
 * Connects the form to the calculation and its results to the page. A calculation reads the
 * fields, computes, keeps the result in `lastResult`, then fills the cards, status, alerts and
 * alternatives before the profile is drawn. The system type and conductor live in variables here,
 * not in fields, so both must be set through their choose functions. While `lastResult` is
 * undefined, automatic recalculation and redrawing do nothing.
 */
import { byId, fillMetric, markChoice, publish, setText, showResults, writeAlerts } from '../frame/dom.ts';
import { nonZeroOr, numberOr, readChoice, setField } from '../frame/fields.ts';
import { recordInputsAtPrint } from '../frame/input-sheet.ts';
import { acceptInputs } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { themeSetter } from '../frame/theme-switch.ts';
import { writeAlternatives } from './alternatives.ts';
import {
  calcMaxLen,
  calcVD,
  compute,
  derateFactor,
  getIz,
  type Inputs,
  passes,
  type Result,
  rTemp,
  type SystemType,
} from './compute.ts';
import * as diagrams from './diagrams.ts';
import { alerts, metrics } from './results.ts';
import type { CableRow, Conductor, Method } from './tables.ts';

let sysType: SystemType = '3ph';
let condType: Conductor = 'cu';
let lastResult: Result | undefined;

function drawProfile(): void {
  if (lastResult) diagrams.drawProfile(lastResult);
}

/**
 * The fallbacks match the values that `resetForm` sets. The temperature takes `numberOr` instead,
 * because 0 °C is a real input.
 */
function readInputs(): Inputs {
  return {
    sysType,
    condType,
    Vs: nonZeroOr('sysV', 400),
    Ib: nonZeroOr('Ib', 100),
    pf: nonZeroOr('pf', 0.85),
    maxVDpct: nonZeroOr('maxVD', 3),
    sizeVal: Number(readChoice('cableSize')),
    L: nonZeroOr('length', 150),
    method: readChoice<Method>('method'),
    Tamb: numberOr('Tamb', 30),
  };
}

function calculate(): void {
  if (!acceptInputs(sysType === 'dc' ? ['pf'] : [])) return;
  const result = compute(readInputs());
  lastResult = result;
  // The keys of `metrics` are the ids given to the cards in page.ts, so both must change together.
  for (const [id, metric] of Object.entries(metrics(result))) fillMetric(id, metric);
  const pass = passes(result, result);
  const status = byId('status');
  setText(status, pass ? '✓ PASS' : '✗ FAIL');
  status.style.background = `var(--${pass ? 'success' : 'danger'})`;
  writeAlerts('alerts', alerts(result));
  writeAlternatives(result);
  showResults(true);
  // Drawn only after the results are made visible. The timer reads `lastResult` when it fires, so
  // a Reset within the 50 ms leaves nothing to draw.
  setTimeout(drawProfile, 50);
}

/** Results follow the inputs once there are any. */
function autoCalc(): void {
  if (lastResult) calculate();
}

/**
 * Overwrites a voltage or frequency that the user has entered. It does not recalculate itself;
 * `setSys` does that afterwards, and `resetForm` relies on it not happening.
 */
function chooseSystem(type: SystemType): void {
  sysType = type;
  markChoice('sysType', type);
  setField('freq', type === 'dc' ? 0 : 50);
  setField('sysV', { '3ph': 400, '1ph': 230, dc: 48 }[type]);
}

function chooseConductor(type: Conductor): void {
  condType = type;
  markChoice('condType', type);
}

function resetForm(): void {
  // Cleared first, so that results stay away until Calculate is pressed again. Voltage and
  // frequency are missing from the defaults below because `chooseSystem` sets them.
  lastResult = undefined;
  chooseSystem('3ph');
  chooseConductor('cu');
  const defaults = { Ib: 100, pf: 0.85, maxVD: 3, cableSize: 35, length: 150, method: 'C', Tamb: 30 };
  for (const [id, value] of Object.entries(defaults)) setField(id, value);
  showResults(false);
}

// The page's markup calls these by name in strings such as 'autoCalc()', so renaming one here
// means renaming it in page.ts too.
publish({
  calculate,
  autoCalc,
  resetForm,
  setSys(type: SystemType) {
    chooseSystem(type);
    autoCalc();
  },
  setCond(type: Conductor) {
    chooseConductor(type);
    autoCalc();
  },
  updateCableData: autoCalc,
  setTheme: themeSetter({ stores: false, redraw: drawProfile, delay: 50 }),
  drawProfile,
  calcVD,
  calcMaxLen,
  // Fills in the conductor chosen at the time of the call.
  rTemp: (r70: number, Tamb: number) => rTemp(r70, Tamb, condType),
  derateFactor,
  getIz: (row: CableRow, method: Method, Tamb: number) => getIz(row, method, Tamb, condType, sysType),
});
recordInputsAtPrint(() => (sysType === 'dc' ? { pf: null, freq: null } : {}));
followPage(drawProfile);
