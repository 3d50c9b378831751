/*
 * Connects the page's controls to the calculation and its output. The standard, the phase and the
 * last result live in module variables, while the other inputs are read from the fields when
 * calculate runs. Calculate checks the input, passes it to compute, keeps the result and renders
 * text, tables and diagrams from it. The kept result lets the diagrams be redrawn without
 * calculating again. Handlers reach the page through publish, under the names its markup calls.
 */
import { metricCard } from '../frame/blocks.ts';
import { diagramPalette } from '../frame/colours.ts';
import { byId, markChoice, publish, show, showResults, write, writeAlerts } from '../frame/dom.ts';
import { readChoice, readNumber, setField, take } from '../frame/fields.ts';
import { recordInputs } from '../frame/input-sheet.ts';
import { firstAtLeast } from '../frame/lookup.ts';
import { html } from '../frame/markup.ts';
import { acceptInputs } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { themeSetter } from '../frame/theme-switch.ts';
import { optionList } from '../frame/widgets.ts';
import { compute, getContactorSize, type Result } from './compute.ts';
import { drawCircuit, drawComparison, drawCurrentProfile } from './diagrams.ts';
import { alerts, components, formula, infoBar, metrics } from './results.ts';
import { getSelectedTap, readStarter, starterOptions } from './starter-options.ts';
import {
  type CableMethod,
  type Insulation,
  STARTERS,
  type Standard,
  type StarterType,
  VOLTAGES,
} from './tables.ts';

let currentStandard: Standard = 'IEC';
let currentPhase: 3 | 1 = 3;
let calcResults: Result | undefined;

/** Refills the voltages. The chosen one stays when the new list holds it. */
function updateVoltageOptions(): void {
  const { list, standard } = VOLTAGES[currentStandard][currentPhase];
  // Number makes the field's text comparable with the list. An empty field, or a voltage that the
  // new list lacks, falls back to the standard one: going from one phase to three under NEC turns
  // 120 into 480.
  const chosen = list.find((volts) => volts === Number(readChoice('voltage'))) ?? standard;
  const options = list.map((volts) => [volts, `${volts} V`] as const);
  write('voltage', html`${optionList(options, chosen)}`);
}

/** Shows the settings of the chosen starter type, with their defaults. */
function updateStarterOptions(): void {
  write('starterOptions', starterOptions[readChoice<StarterType>('starterType')]());
}

function updatePowerUnit(): void {
  byId('powerUnit').textContent = currentStandard === 'NEC' ? 'HP' : 'kW';
}

function updateServiceFactorVisibility(): void {
  show('sfRow', currentStandard === 'NEC');
}

function setStandard(standard: Standard): void {
  currentStandard = standard;
  markChoice('std', standard);
  updateVoltageOptions();
  updateServiceFactorVisibility();
  updatePowerUnit();
}

function setPhase(phase: 3 | 1): void {
  currentPhase = phase;
  markChoice('phase', phase);
  updateVoltageOptions();
  // Star-delta needs three phases, so a single-phase motor falls back to DOL before the option is
  // disabled.
  if (phase === 1 && readChoice('starterType') === 'YD') setField('starterType', 'DOL');
  const starDelta = byId('starterType').querySelector<HTMLOptionElement>('[value=YD]')!;
  // Writes only when the state really changes, so choosing the same phase twice leaves the
  // option's present text alone.
  if (starDelta.disabled !== (phase === 1)) {
    starDelta.disabled = phase === 1;
    starDelta.textContent = phase === 1 ? 'Star-Delta (3-phase only)' : STARTERS.YD.option;
  }
  // Must follow the possible change to DOL, or the settings of star-delta would remain on show. It
  // also puts the settings back to their defaults on every phase change.
  updateStarterOptions();
}

function renderDiagrams(result: Result): void {
  drawCircuit(result);
  drawCurrentProfile(result);
  drawComparison(result);
}

function renderResults(result: Result): void {
  // Comes first so that the rest is written and drawn into a section already on show.
  showResults(true);
  write('infoBar', infoBar(result));
  write('formulaBox', formula(result));
  write('metricsGrid', html`${metrics(result).map((metric) => metricCard(metric))}`);
  writeAlerts('alertsBox', alerts(result));
  write('compTable', components(result));
  renderDiagrams(result);
}

function calculate(): void {
  const power = readNumber('kw');
  // Written as a negation so that NaN is refused too; power <= 0 would let it through. Refused
  // input leaves the earlier result in place.
  if (!(power > 0)) {
    alert('Please enter a valid power rating.');
    return;
  }
  if (!acceptInputs()) return;
  // kw_input is the number as typed, which means HP under NEC and kW under IEC.
  calcResults = compute({
    standard: currentStandard,
    phase: currentPhase,
    kw_input: power,
    voltage: Number(readChoice('voltage')),
    pf: readNumber('pf'),
    eff: readNumber('eff'),
    serviceFactor: readNumber('sf'),
    duty: readChoice('duty'),
    ambTemp: take('ambTemp', Math.trunc(readNumber('ambTemp')) || 40),
    starter: readStarter(readChoice<StarterType>('starterType')),
    cableMethod: readChoice<CableMethod>('cableMethod'),
    insulation: readChoice<Insulation>('insulation'),
  });
  recordInputs();
  renderResults(calcResults);
}

function redraw(): void {
  if (calcResults) renderDiagrams(calcResults);
}

function resetForm(): void {
  const defaults = {
    kw: '',
    pf: 0.85,
    eff: 0.92,
    ambTemp: 40,
    starterType: 'DOL',
    cableMethod: 'free_air',
    insulation: 'XLPE',
    duty: 'S1',
  };
  for (const [id, value] of Object.entries(defaults)) setField(id, value);
  // Comes after the fields are set, so the starter settings are rebuilt for DOL. The standard is
  // left alone, and the voltages refill from its own three-phase list.
  setPhase(3);
  showResults(false);
}

publish({
  calculate,
  resetForm,
  setStandard,
  setPhase,
  setTap: (tap: number) => markChoice('tap', tap),
  getSelectedTap,
  updateVoltageOptions,
  updateStarterOptions,
  updatePowerUnit,
  updateServiceFactorVisibility,
  // Reads the standard at the time of the call, so the answer follows a later switch.
  getContactorSize: (current: number) => getContactorSize(current, currentStandard),
  getNextSize: (need: number, list: readonly number[]) => firstAtLeast(list, need),
  setTheme: themeSetter({ stores: false, redraw }),
  getColors: diagramPalette,
  renderResults,
  renderDiagrams,
  drawCircuit,
  drawCurrentProfile,
  drawComparison,
});
followPage(redraw);

// After the Arabic switch: what is written here stays English.
document.addEventListener('DOMContentLoaded', () => {
  // The page arrives with an empty voltage list and an empty settings box, and both are filled
  // here. The power unit needs no call, since the markup already says kW for the initial IEC.
  updateVoltageOptions();
  updateStarterOptions();
  updateServiceFactorVisibility();
});
