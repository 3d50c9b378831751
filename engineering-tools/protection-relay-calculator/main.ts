/*
 * Connects the form to the calculation and the drawings. Button choices live in one object, the
 * other inputs are read from the page at each calculation, and the last accepted result is kept
 * for redrawing. The first result comes from calculate; from then on each handler that ends in
 * liveUpdate calculates again, until resetForm clears the result.
 */
import { byId, chooser, markChoice, publish, show, showResults, write } from '../frame/dom.ts';
import { readChoice, readNumber, showSliderValue } from '../frame/fields.ts';
import { recordInputs } from '../frame/input-sheet.ts';
import { html } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import { acceptInputs, refuse } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { optionList } from '../frame/widgets.ts';
import { writeReport } from '../frame/write-report.ts';
import { alerts, operatingTime, type RelayInputs, type RelayResult, setRelay } from './compute.ts';
import { drawScheme, drawTCC, tc } from './diagrams.ts';
import { metrics, STANDARDS, summary, tags } from './results.ts';
import { CURVE_LISTS, type CurveCode, type RelayStandard } from './tables.ts';

/**
 * The start values match the first button of each group in page.ts and have to change together
 * with them.
 */
const choices: Pick<RelayInputs, 'std' | 'fn' | 'ctSec' | 'ctALF' | 'gradMargin'> = {
  std: 'IEC',
  fn: '51',
  ctSec: 5,
  ctALF: 10,
  gradMargin: 0.25,
};
const choose = chooser(choices);
/**
 * Set once a calculation is accepted. While it is undefined, liveUpdate and redraw do nothing.
 */
let lastR: RelayResult | undefined;

const readInputs = (): RelayInputs => ({
  ...choices,
  ctP: Number(readChoice('ctP')),
  curve: readChoice('curve'),
  isX: readNumber('isX'),
  tms: readNumber('tms'),
  delay: readNumber('delay'),
  Imax: readNumber('faultMax') * 1000,
  Imin: readNumber('faultMin') * 1000,
  instMult: readNumber('instMult'),
  upCurve: readChoice('upCurve'),
  upTMS: readNumber('upTMS'),
  upIs: readNumber('upIs'),
});

function calculate(): void {
  const inputs = readInputs();
  const alone = inputs.upCurve === 'none';
  // A refusal returns before lastR is replaced, so the next edit still triggers a calculation and
  // can bring the results back.
  if (!acceptInputs(alone ? ['upTMS', 'upIs'] : [])) return;
  // Equal currents are accepted.
  if (inputs.Imin > inputs.Imax) {
    refuse('faultMin', 'cannot be above the maximum fault current.');
    return;
  }
  const result = setRelay(inputs);
  lastR = result;
  recordInputs(alone ? { upTMS: null, upIs: null } : {});
  showResults(true);
  writeReport({ tags: tags(result), metrics: metrics(result), alerts: alerts(result) });
  write('summary', summary(result));
  drawScheme(result);
  drawTCC(result);
}

/** Results follow the inputs once there are any. */
function liveUpdate(): void {
  if (lastR) calculate();
}

/**
 * Draws from the kept result without reading the form, so a change of theme needs no valid inputs.
 */
const redraw = () => {
  if (!lastR) return;
  drawScheme(lastR);
  drawTCC(lastR);
};

/**
 * Shows the primary pickup even before the first calculation: 1.5 × In on a 400 A CT gives 600 A.
 */
function updateIs(): void {
  showSliderValue(byId('isX'));
  const primary = readNumber('isX') * Number(readChoice('ctP'));
  byId('pickup').textContent = `Primary: ${fixed(primary, 0)} A`;
  liveUpdate();
}

/** The delay belongs to the definite time curve alone. */
function chooseCurve(): void {
  show('delayRow', readChoice('curve') === 'DT');
  liveUpdate();
}

// The markup of page.ts calls these by name from strings, which the type checker cannot follow, so
// a renamed handler must be renamed there too.
publish({
  setStd(code: RelayStandard) {
    choose('std', code);
    // The new list must be in place before chooseCurve reads the selection. IEEE offers no DT, so
    // switching to it also hides the delay.
    write('curve', html`${optionList(CURVE_LISTS[code])}`);
    byId('curveStandard').textContent = `(${STANDARDS[code]})`;
    chooseCurve();
  },
  setCtSec(amperes: number) {
    choose('ctSec', amperes);
    liveUpdate();
  },
  setCtClass(name: string, limitFactor: number) {
    // The class name is needed for the mark because 5P20 and 10P20 share the factor 20.
    choices.ctALF = limitFactor;
    markChoice('ctClass', name);
    liveUpdate();
  },
  setFn(code: RelayInputs['fn']) {
    choose('fn', code);
    liveUpdate();
  },
  setGM(seconds: number) {
    choose('gradMargin', seconds);
    liveUpdate();
  },
  updateIs,
  updateTMS() {
    showSliderValue(byId('tms'));
    liveUpdate();
  },
  chooseCurve,
  liveUpdate,
  calcTime: (M: number, tms: number, curve: CurveCode) =>
    operatingTime(M, tms, curve, { std: choices.std, delay: readNumber('delay') }),
  calculate,
  drawScheme,
  drawTCC,
  tc,
  resetForm() {
    lastR = undefined;
    showResults(false);
  },
  setTheme: themeSetter({ stores: true, redraw }),
});

applyStoredTheme();
updateIs();
followPage(redraw);
