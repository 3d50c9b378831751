import { markChoice, publish, show, showResults, write } from '../frame/dom.ts';
import { equipmentRows } from '../frame/equipment.ts';
import { nonZeroOr, readChoice, setField } from '../frame/fields.ts';
import { firstAtLeast } from '../frame/lookup.ts';
import { followPage } from '../frame/surface.ts';
import { applyStoredTheme, themeSetter } from '../frame/theme-switch.ts';
import { writeReport } from '../frame/write-report.ts';
import {
  alerts,
  type Cooling,
  type Phases,
  type Standard,
  sizeTransformer,
  type TransformerResult,
} from './compute.ts';
import { drawCharts, drawSLD, tc } from './diagrams.ts';
import { addLoad, calcRow, getLoadData, removeLoad } from './loads.ts';
import { metrics, protection, tags } from './results.ts';
import { FIRST_LOADS } from './tables.ts';

let std: Standard = 'IEC';
let method: 'schedule' | 'direct' = 'schedule';
let growth = 0;
let phase: Phases = 3;
let cooling: Cooling = 'ONAN';
let lastR: TransformerResult | undefined;

const demand = () =>
  method === 'schedule' ? getLoadData().kVA : nonZeroOr('totalKVA', 500) * nonZeroOr('demandFactor', 0.8);

function calculate(): void {
  const result = sizeTransformer({
    std,
    demand: demand(),
    growth,
    phase,
    HV: Number(readChoice('HV')),
    LV: Number(readChoice('LV')),
    ukPct: nonZeroOr('ukCustom', 5),
    vector: readChoice('vector'),
    cooling,
  });
  lastR = result;
  showResults(true);
  writeReport({ tags: tags(result), metrics: metrics(result), alerts: alerts(result) });
  write('protection', equipmentRows(protection(result)));
  drawSLD(result);
  drawCharts(result);
}

const redraw = () => {
  if (lastR) drawCharts(lastR);
};

publish({
  setStd(value: Standard) {
    std = value;
    markChoice('standards', value);
  },
  setMethod(value: typeof method) {
    method = value;
    markChoice('method', value);
    show('scheduleSection', value === 'schedule');
    show('directSection', value === 'direct');
  },
  setPhase(value: Phases) {
    phase = value;
    markChoice('phase', value);
  },
  setGrowth(percent: number) {
    growth = percent;
    markChoice('growth', percent);
  },
  setUk(percent: number) {
    setField('ukCustom', percent);
    markChoice('uk', percent);
  },
  setCool(value: Cooling) {
    cooling = value;
    markChoice('cooling', value);
  },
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
