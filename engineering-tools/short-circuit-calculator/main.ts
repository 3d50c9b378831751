/*
 * Connects the page's controls to the calculation and shows what comes out. Choices made with
 * buttons and switches live in the variables below, while typed and selected values are read from
 * their fields only when a calculation starts. A calculation checks the fields, computes, refuses
 * a zero impedance, and otherwise keeps the result and renders it. The kept result lets the
 * drawings be repeated without computing again. The published functions are what the page's markup
 * calls by name.
 */
import { metricCard } from '../frame/blocks.ts';
import { smallPalette } from '../frame/colours.ts';
import { byId, markChoice, publish, show, showResults, turn, write, writeAlerts } from '../frame/dom.ts';
import { nonZeroOr, numberOr, readChoice, setField } from '../frame/fields.ts';
import { recordInputs } from '../frame/input-sheet.ts';
import { html } from '../frame/markup.ts';
import { acceptInputs, refuse } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { cableRun } from './cable-run.ts';
import { type CableRun, compute, type Inputs, nextSC, type Result } from './compute.ts';
import { drawCharts, drawSLD } from './diagrams.ts';
import { alerts, equipmentRows, impedanceRows, metrics, voltageText } from './results.ts';
import type { Material } from './tables.ts';

let standard: Inputs['standard'] = 'IEC';
/** Shown in the tags only. */
let phase: 3 | 1 = 3;
/**
 * Starts at the value that page.ts writes into the tag as c=1.10; setCF later changes variable and
 * tag together.
 */
let c = 1.1;
let sourceMethod: 'MVA' | 'Z' = 'MVA';
let hasTransformer = false;
let hasMotor = false;
/** Material of each cable run on the page. */
let materials: Material[] = ['Cu'];
/**
 * The last accepted result, undefined before the first calculation and after Reset. A refused
 * calculation leaves it as it was.
 */
let lastResult: Result | undefined;

const MOST_RUNS = 3;

/**
 * Gathers one set of inputs from the variables above and the fields. Only the active source method
 * contributes, and a transformer or motor that is switched off becomes undefined, not 0. Field ids
 * of cable runs count from 1, so the material at index 0 goes with size1 and length1.
 */
function readInputs(): Inputs {
  return {
    standard,
    c,
    Un: Number(readChoice('voltage')),
    source:
      sourceMethod === 'MVA'
        ? { MVA: nonZeroOr('faultMVA', 250) }
        : { R: numberOr('R1', 0.5), X: numberOr('X1', 5) },
    transformer: hasTransformer
      ? { rating: Number(readChoice('txRating')), uk: nonZeroOr('uk', 5) }
      : undefined,
    runs: materials.map(
      (material, i): CableRun => ({
        material,
        size: Number(readChoice(`size${i + 1}`)),
        length: numberOr(`length${i + 1}`, 0),
      }),
    ),
    motor: hasMotor ? numberOr('motor', 200) : undefined,
  };
}

function renderResults(result: Result): void {
  showResults(true);
  byId('stdTag').textContent = result.inputs.standard === 'IEC' ? 'IEC 60909' : 'IEEE 141';
  byId('voltTag').textContent = voltageText(result.inputs.Un);
  byId('phaseTag').textContent = `${phase}-Phase`;
  write('metrics', html`${metrics(result).map((metric) => metricCard(metric))}`);
  writeAlerts('alerts', alerts(result));
  write('equipment', equipmentRows(result));
  write('impedances', impedanceRows(result));
  drawSLD(result);
  drawCharts(result);
}

function calculate(): void {
  if (!acceptInputs()) return;
  const result = compute(readInputs());
  // Reached for instance with R1 and X1 both 0, no transformer and cables of length 0. Later steps
  // divide by Ztot, so the result must be neither kept nor shown.
  if (result.Ztot === 0) {
    refuse('X1', 'cannot be 0 when nothing else limits the fault current.');
    return;
  }
  lastResult = result;
  recordInputs(standard === 'IEC' ? {} : { factor: null });
  renderResults(lastResult);
}

function redraw(): void {
  if (!lastResult) return;
  drawSLD(lastResult);
  drawCharts(lastResult);
}

function includeTransformer(on: boolean): void {
  hasTransformer = on;
  turn('txOn', on);
  show('txFields', on);
}

function includeMotor(on: boolean): void {
  hasMotor = on;
  turn('motOn', on);
  show('motFields', on);
}

publish({
  setStandard(value: Inputs['standard']) {
    standard = value;
    markChoice('std', value);
  },
  setPhase(value: 3 | 1) {
    phase = value;
    markChoice('phase', value);
  },
  setCF(value: 'max' | 'min') {
    c = value === 'max' ? 1.1 : 0.95;
    markChoice('factor', value);
    byId('cTag').textContent = `c=${c.toFixed(2)}`;
  },
  setSrcMethod(value: 'MVA' | 'Z') {
    sourceMethod = value;
    markChoice('source', value);
    show('faultMVARow', value === 'MVA');
    show('sourceZ', value === 'Z');
  },
  toggleTx: () => includeTransformer(!hasTransformer),
  toggleMot: () => includeMotor(!hasMotor),
  // The material is added first, so that the new length is also the new run's number: the second
  // run gets number 2 and starts with 30 m.
  addCable() {
    if (materials.length === MOST_RUNS) return;
    materials.push('Cu');
    byId('runs').insertAdjacentHTML('beforeend', cableRun(materials.length, 30).text);
  },
  // Takes away the last run, and one always remains. The element has to be found before the list
  // shrinks, because its id comes from the current length.
  removeCable() {
    if (materials.length === 1) return;
    byId(`run${materials.length}`).remove();
    materials = materials.slice(0, -1);
  },
  setCMat(run: number, material: Material) {
    materials[run - 1] = material;
    markChoice(`material${run}`, material);
  },
  // What kind of fault is looked at changes no result: all kinds are always shown.
  setFT: (fault: string) => markChoice('fault', fault),
  calculate,
  renderResults,
  drawSLD,
  drawCharts,
  getThemeColors: smallPalette,
  nextSC,
  // Cable runs, standard, phase, voltage factor and source method keep their state. Clearing the
  // result also stops redraw from drawing again what is now hidden.
  resetForm() {
    setField('voltage', 400);
    setField('faultMVA', 250);
    includeTransformer(false);
    includeMotor(false);
    lastResult = undefined;
    showResults(false);
  },
  setTheme: themeSetter({ stores: true, redraw }),
});

applyStoredTheme();
// May fire before anything was calculated; redraw then returns without drawing.
followPage(redraw);
