/*
 * Holds the list of loads and recomputes the whole schedule from it whenever an input changes. The
 * handlers in the markup change the list and then call calculate, which redraws the table first
 * and the summary after it, and leaves the charts to a short timer. Nothing computed is stored:
 * the schedule is derived afresh from the loads, the voltage and the diversity factor each time.
 */
import { fillMetric, publish, showResults, writeAlerts } from '../frame/dom.ts';
import { nonZeroOr } from '../frame/fields.ts';
import { recordInputsAtPrint } from '../frame/input-sheet.ts';
import { patch } from '../frame/patch.ts';
import { acceptInputs } from '../frame/refusal.ts';
import { followPage } from '../frame/surface.ts';
import { themeSetter } from '../frame/theme-switch.ts';
import { calcCurrent, computeSchedule, getCable, getCB, type Load, type Schedule } from './compute.ts';
import { drawPhase, drawPie } from './diagrams.ts';
import { renderLoads } from './load-table.ts';
import { alerts, metrics, summaryRows } from './results.ts';
import { EXAMPLE, type LoadType, type Phase } from './tables.ts';

let loads: Load[] = [];
/** The last id given out; none is used twice. */
let rowId = 0;

const getVoltage = () => Math.trunc(nonZeroOr('sysVolt', 400));
const schedule = (): Schedule => computeSchedule(loads, getVoltage(), nonZeroOr('sysDf', 0.8));

function drawCharts({ rows, kvaDemand, phases }: Schedule): void {
  drawPie(rows, kvaDemand);
  drawPhase(...phases);
}

/** Both charts, from the schedule as it is now. */
function redraw(): void {
  // The timer can fire after the last load has been removed, so the list is checked again here.
  if (loads.length > 0) drawCharts(schedule());
}

function renderTable(): void {
  renderLoads(schedule().rows);
}

/** The load table and the summary always change together. */
function calculate(): void {
  const result = schedule();
  renderLoads(result.rows);
  // The table is already redrawn at this point, so its rows follow the typing even when the inputs
  // are refused and the summary is not rewritten.
  if (!acceptInputs()) return;
  showResults(loads.length > 0);
  if (loads.length === 0) return;
  for (const [id, metric] of Object.entries(metrics(result))) fillMetric(id, metric);
  writeAlerts('alerts', alerts(result));
  patch('summary', summaryRows(result));
  // redraw computes its own schedule, so a change made during the 50 ms is drawn too.
  setTimeout(redraw, 50);
}

function addRow(
  desc = '',
  phase: Phase = '3P',
  type: LoadType = 'Motor',
  kw = 10,
  pf = 0.85,
  qty = 1,
  df = 0.8,
): void {
  rowId++;
  loads.push({ id: rowId, desc, phase, type, kw, pf, qty, df });
  calculate();
}

publish({
  addRow,
  updateLoad<Field extends keyof Load>(id: number, field: Field, value: Load[Field]) {
    const load = loads.find((entry) => entry.id === id);
    // An id that is no longer in the list changes nothing, but the schedule is still recalculated.
    if (load) load[field] = value;
    calculate();
  },
  removeLoad(id: number) {
    loads = loads.filter((load) => load.id !== id);
    calculate();
  },
  autoCalc: calculate,
  renderTable,
  calculate,
  getVoltage,
  calcCurrent: (kva: number) => calcCurrent(kva, getVoltage()),
  getCB,
  getCable,
  drawPie,
  drawPhase,
  setTheme: themeSetter({ stores: false, redraw, delay: 50 }),
});
// These two enter no result: on paper they would claim a check that was not made.
recordInputsAtPrint(() => ({ sysPF: null, sysVD: null }));
followPage(redraw);
// The tuples in EXAMPLE follow the parameter order of addRow, so the two must change together.
for (const load of EXAMPLE) addRow(...load);
