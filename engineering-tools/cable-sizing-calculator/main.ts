/*
 * Connects the form to the computation: buttons change the shared choices object, and a
 * calculation combines it with the field values into Inputs, checks them, computes a Result and
 * writes it to the page. The last Result is kept so that the diagrams can be redrawn without
 * reading the form again. Changing a choice does not recalculate; shown results stay until the
 * next successful calculation or a reset. Functions that the markup calls by name are handed to
 * publish.
 */
import { alertBox, metricCard } from '../frame/blocks.ts';
import { diagramPalette } from '../frame/colours.ts';
import { byId, chooser, publish, show, showResults, write } from '../frame/dom.ts';
import { nonZeroOr, numberOr, readChoice, readNumber, setField, take } from '../frame/fields.ts';
import { recordInputs } from '../frame/input-sheet.ts';
import { html } from '../frame/markup.ts';
import { acceptInputs, refuse } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { optionList } from '../frame/widgets.ts';
import { shortNames } from './class-names.ts';
import {
  type Choices,
  closestKey,
  compute,
  currentOfPower,
  getCgIEC,
  getCgNEC,
  hottestAmbient,
  type Inputs,
  isBuried,
  type Result,
} from './compute.ts';
import { drawAltChart, drawDeratBars, drawVDChart } from './diagrams.ts';
import { alerts, components, formula, infoBar, metrics } from './results.ts';
import { type Method, methodDescription, VOLTAGES } from './tables.ts';

/**
 * These starting values must agree with the buttons the page shows as active and with the rows it
 * hides at load, since nothing synchronises them at startup. The object is changed in place
 * through choose, and readInputs copies it into each set of inputs.
 */
const choices: Choices = {
  std: 'IEC',
  phase: 3,
  mode: 'A',
  cond: 'Cu',
  cores: 'multi',
  ins: 'XLPE',
  arm: true,
  par: 1,
};
const choose = chooser(choices);
let lastResult: Result | undefined;

function fillVoltages(): void {
  const list = VOLTAGES[choices.std][choices.phase];
  write('voltage', html`${optionList(list.map((volts) => [volts, `${volts} V`]))}`);
}

/**
 * The choice is stored before fillVoltages runs, because that reads the standard from choices.
 * Only the unit texts change: a typed length of 80 stays 80 and from then on means feet.
 */
function setStd(std: Choices['std']): void {
  choose('std', std);
  byId('powerUnit').textContent = std === 'NEC' ? 'HP' : 'kW';
  byId('lengthUnit').textContent = std === 'NEC' ? 'ft' : 'm';
  fillVoltages();
}

function setPhase(phase: Choices['phase']): void {
  choose('phase', phase);
  fillVoltages();
}

function setMode(mode: Choices['mode']): void {
  choose('mode', mode);
  show('IbRow', mode === 'A');
  for (const row of ['powerRow', 'voltageRow', 'pfRow']) show(row, mode === 'P');
}

function onMethodChange(): void {
  const method = readChoice<Method>('method');
  byId('methodText').textContent = methodDescription(method);
  // The row is hidden for methods other than D1 and D2, for which the soil factor is 1 whatever
  // the field holds.
  show('soilResRow', isBuried(method));
}

function onCircTypeChange(): void {
  show('customVDRow', readChoice('circT') === 'custom');
}

/** The circuit's design current in A; undefined, with a message, when the main value is missing. */
function readDesignCurrent(volts: number, pf: number): number | undefined {
  // The comparison with 0 also turns away NaN, so an unreadable entry ends in the message too. For
  // power, 22 kW at 400 V, three-phase and 0.85 gives 22000 / (1.732 × 400 × 0.85) = 37.36 A.
  const given = readNumber(choices.mode === 'A' ? 'Ib' : 'power');
  if (given > 0) return choices.mode === 'A' ? given : currentOfPower(given, volts, pf, choices);
  alert(choices.mode === 'A' ? 'Enter a valid design current (A).' : 'Enter a valid load power.');
  return undefined;
}

function readInputs(): Inputs | undefined {
  const nomV = nonZeroOr('voltage', choices.phase === 3 ? 400 : 230);
  const pf = readNumber('pf');
  const Ib = readDesignCurrent(nomV, pf);
  if (Ib === undefined) return undefined;
  // Zero, a negative number or NaN becomes undefined further down, which makes compute fall back
  // to the grouping tables; a 0 passed on would make the total factor 0 and the required capacity
  // infinite.
  const override = readNumber('override');
  const circT = readChoice<Inputs['circT']>('circT');
  return {
    ...choices,
    Ib,
    pf,
    nomV,
    method: readChoice<Method>('method'),
    ambTemp: numberOr('ambTemp', 30),
    nCirc: take('nCirc', Math.trunc(readNumber('nCirc')) || 1),
    arrang: readChoice<Inputs['arrang']>('arrang'),
    override: override > 0 ? override : undefined,
    length: numberOr('length', 0),
    soilRes: nonZeroOr('soilRes', 2.5),
    circT,
    VD_LIM: { lighting: 3, power: 5, custom: nonZeroOr('customVD', 5) }[circT],
  };
}

function renderDiagrams(result: Result): void {
  drawDeratBars(result);
  drawAltChart(result);
  drawVDChart(result);
}

function renderResults(result: Result): void {
  showResults(true);
  write('infoBar', infoBar(result));
  write('formulaBox', formula(result));
  // The page's own markup went through shortNames when it was built; class names in markup written
  // later need the same treatment to match.
  write('metricsGrid', shortNames(html`${metrics(result).map((metric) => metricCard(metric))}`));
  write('alertsBox', shortNames(html`${alerts(result).map(alertBox)}`));
  write('compTable', shortNames(components(result)));
  renderDiagrams(result);
}

function calculate(): void {
  const inputs = readInputs();
  // The fields are read before acceptInputs is asked, and it is not asked when the load is
  // missing, as that has already raised its own message.
  if (!inputs || !acceptInputs()) return;
  // closestKey takes the nearest entry, so a hotter value would silently get the table's last
  // factor. Returning here leaves lastResult and the displayed results as they were.
  const hottest = hottestAmbient(inputs);
  if (inputs.ambTemp > hottest) {
    refuse('ambTemp', `is above ${hottest} °C, where the derating table of this cable ends.`);
    return;
  }
  lastResult = compute(inputs);
  // The voltage drop takes the voltage and the power factor also while their fields are hidden.
  recordInputs({
    ...(inputs.mode === 'A' && { Ib: `${inputs.Ib} A` }),
    ...(inputs.length > 0 && { voltage: `${inputs.nomV} V`, pf: String(inputs.pf) }),
    ...(inputs.override === undefined && { override: null }),
  });
  renderResults(lastResult);
}

function redraw(): void {
  if (lastResult) renderDiagrams(lastResult);
}

/**
 * The standard is left as chosen, and setPhase refills the voltages for it. setPhase and setMode
 * are used instead of a bare choose because they also update the voltage list and the visible
 * rows.
 */
function resetForm(): void {
  const defaults = { Ib: '', power: '', ambTemp: 30, nCirc: 1, length: '', override: '' };
  for (const [id, value] of Object.entries(defaults)) setField(id, value);
  setPhase(3);
  setMode('A');
  choose('cond', 'Cu');
  choose('cores', 'multi');
  choose('ins', 'XLPE');
  choose('arm', true);
  choose('par', 1);
  showResults(false);
}

publish({
  calculate,
  resetForm,
  setStd,
  setPhase,
  setMode,
  // No unit, list or row depends on these choices, so storing the value is enough.
  setCond: (value: Choices['cond']) => choose('cond', value),
  setCores: (value: Choices['cores']) => choose('cores', value),
  setIns: (value: Choices['ins']) => choose('ins', value),
  setArm: (value: boolean) => choose('arm', value),
  setPar: (value: number) => choose('par', value),
  onMethodChange,
  onCircTypeChange,
  setTheme: themeSetter({ stores: true, redraw }),
  renderResults,
  renderDiagrams,
  drawDeratBars,
  drawAltChart,
  drawVDChart,
  getC: diagramPalette,
  closestKey,
  getCgIEC,
  getCgNEC,
});
followPage(redraw);

// After the Arabic switch: what is written here stays English.
document.addEventListener('DOMContentLoaded', () => {
  // The voltage list is empty in the markup, and the soil row starts visible there, so both are
  // brought in line with the initial choices here.
  fillVoltages();
  onMethodChange();
  applyStoredTheme();
});
