/*
 * Connects the page's fields and buttons to the lighting calculation and puts the result back on
 * the page. One successful calculation stores its result and first arrangement, then fills the
 * cards, status, alerts and tables, and lastly draws the diagrams from the stored pair. That
 * stored result is also the switch for live updating: until it exists, changes to inputs calculate
 * nothing. Reflectances and maintenance factor live in module variables instead of fields, so
 * their buttons and the reset must change both variable and mark.
 */
import { byId, fillMetric, markChoice, publish, showResults, writeAlerts } from '../frame/dom.ts';
import { nonZeroOr, numberOr, readChoice, setField } from '../frame/fields.ts';
import { type Corrections, recordInputsAtPrint } from '../frame/input-sheet.ts';
import { patch } from '../frame/patch.ts';
import { acceptInputs, refuse } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { themeSetter } from '../frame/theme-switch.ts';
import {
  type Arrangement,
  alerts,
  arrangements,
  designLighting,
  getUF,
  type LightingResult,
  withinLimit,
} from './compute.ts';
import { drawIllumChart, drawLayoutCanvas } from './diagrams.ts';
import { arrangementRows, benchmark, metrics } from './results.ts';
import { type LuminaireKey, lumData, type SpaceKey, spaceData } from './tables.ts';

/** The floor is chosen and shown; no formula reads it. */
const reflectance = { ceil: 0.7, wall: 0.5, floor: 0.2 };
/**
 * Maps the short keys used in `setRefl` calls to the ids of the choice groups in page.ts, which
 * are the ids `markChoice` needs.
 */
const REFLECTANCE_GROUPS = { ceil: 'ceiling', wall: 'walls', floor: 'floor' } as const;
type Surface = keyof typeof reflectance;

let MF = 0.75;
/**
 * Undefined before the first successful calculation and after a reset; `autoCalc`, `redraw` and
 * `overruledPresets` all test it.
 */
let lastResult: LightingResult | undefined;
let lastArr: Arrangement | undefined;

function redraw(): void {
  if (!lastResult) return;
  drawLayoutCanvas(lastResult, lastArr);
  drawIllumChart(lastResult);
}

function calculate(): void {
  if (!acceptInputs()) return;
  // Zero is a real work plane height (the floor), so `Hw` is read with `numberOr` while its
  // neighbours use `nonZeroOr`.
  const result = designLighting({
    L: nonZeroOr('L', 12),
    W: nonZeroOr('W', 8),
    H: nonZeroOr('H', 3),
    Hw: numberOr('Hw', 0.8),
    Em: nonZeroOr('Em', 500),
    phi: nonZeroOr('phi', 4000),
    watts: nonZeroOr('watts', 36),
    spaceType: readChoice('spaceType'),
    ceiling: reflectance.ceil,
    walls: reflectance.wall,
    MF,
  });
  // Refused before anything is stored, so the previous result stays in place. With H = 3 and Hw =
  // 3 the mounting height is 0, and the room index would divide by it.
  if (result.Hm <= 0) {
    refuse('Hw', `must be below the ceiling height of ${result.H} m.`);
    return;
  }
  const grids = arrangements(result);
  lastResult = result;
  // Undefined when no arrangement was found; `drawLayoutCanvas` is called with that too.
  lastArr = grids[0];

  for (const [id, numbers] of Object.entries(metrics(result))) fillMetric(id, numbers);
  const status = byId('status');
  const pass = withinLimit(result);
  status.textContent = pass ? '✓ PASS' : '! REVIEW';
  status.style.background = `var(--${pass ? 'success' : 'warning'})`;
  status.style.color = pass ? '#fff' : '#000';
  writeAlerts('alerts', alerts(result));
  patch('benchmark', benchmark(result));
  patch('arrangements', arrangementRows(grids));
  showResults(true);
  setTimeout(redraw, 50);
}

/** Results follow the inputs once there are any. */
function autoCalc(): void {
  if (lastResult) calculate();
}

/** The two lists only fill their fields: paper does not repeat values that were typed over. */
function overruledPresets(): Corrections {
  // Without a result nothing was calculated from the lists, so there is nothing to correct.
  if (!lastResult) return {};
  const { spaceType, Em, phi, watts } = lastResult;
  const type = readChoice<LuminaireKey>('lumType');
  // A custom luminaire has no listed values to contradict. An LED panel counts as listed at 4000
  // lm and 36 W, but not at 4200 lm.
  const listed = type === 'custom_lum' || (lumData[type].lumens === phi && lumData[type].watts === watts);
  const category = byId<HTMLSelectElement>('spaceType').selectedOptions[0].text;
  return {
    spaceType: spaceData[spaceType].lux === Em ? category : category.replace(/ \(.*\)$/, ''),
    lumType: listed ? undefined : null,
  };
}

function chooseReflectance(kind: Surface, value: number): void {
  reflectance[kind] = value;
  markChoice(REFLECTANCE_GROUPS[kind], value);
}

function chooseMaintenance(value: number): void {
  MF = value;
  markChoice('MF', value);
}

publish({
  calculate,
  autoCalc,
  setSpaceDefaults() {
    const key = readChoice<SpaceKey>('spaceType');
    // Custom leaves the target as it stands: going from car park to custom keeps 75 lux.
    if (key !== 'custom') setField('Em', spaceData[key].lux);
    autoCalc();
  },
  setLumDefaults() {
    const key = readChoice<LuminaireKey>('lumType');
    if (key !== 'custom_lum') {
      setField('phi', lumData[key].lumens);
      setField('watts', lumData[key].watts);
    }
    autoCalc();
  },
  setRefl(kind: Surface, value: number) {
    chooseReflectance(kind, value);
    autoCalc();
  },
  setMF(value: number) {
    chooseMaintenance(value);
    autoCalc();
  },
  getUF,
  drawLayoutCanvas,
  drawIllumChart,
  resetForm() {
    // Cleared first, so a redraw still waiting on its timer returns at once and `autoCalc` rests
    // until the next Calculate.
    lastResult = undefined;
    lastArr = undefined;
    const defaults = { L: 12, W: 8, H: 3, Hw: 0.8, spaceType: 'office', Em: 500 };
    const luminaire = { lumType: 'led_panel', phi: 4000, watts: 36 };
    for (const [id, value] of Object.entries({ ...defaults, ...luminaire })) setField(id, value);
    chooseReflectance('ceil', 0.7);
    chooseReflectance('wall', 0.5);
    chooseReflectance('floor', 0.2);
    chooseMaintenance(0.75);
    showResults(false);
  },
  setTheme: themeSetter({ stores: false, redraw, delay: 50 }),
});
recordInputsAtPrint(overruledPresets);
// Can be registered before any calculation, because `redraw` does nothing without a result.
followPage(redraw);
