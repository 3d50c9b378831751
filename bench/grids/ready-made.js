// Univer's phone interface with its formulas in a worker. JavaScript, since its packages are installed only for a
// benchmark and the types are checked without them.
import { LifecycleStages, LocaleType, mergeLocales, Univer } from '@univerjs/core';
import { FUniver } from '@univerjs/core/facade';
import designTexts from '@univerjs/design/locale/en-US';
import { UniverDocsPlugin } from '@univerjs/docs';
import { UniverDocsMobileUIPlugin } from '@univerjs/docs-ui';
import docsTexts from '@univerjs/docs-ui/locale/en-US';
import { UniverFormulaEnginePlugin } from '@univerjs/engine-formula';
import { UniverRenderEnginePlugin } from '@univerjs/engine-render';
import { UniverRPCMainThreadPlugin } from '@univerjs/rpc';
import { UniverSheetsPlugin } from '@univerjs/sheets';
import sheetsTexts from '@univerjs/sheets/locale/en-US';
import { UniverSheetsFormulaPlugin } from '@univerjs/sheets-formula';
import { UniverSheetsFormulaMobileUIPlugin } from '@univerjs/sheets-formula-ui';
import formulaTexts from '@univerjs/sheets-formula-ui/locale/en-US';
import { UniverSheetsNumfmtPlugin } from '@univerjs/sheets-numfmt';
import { UniverSheetsMobileUIPlugin } from '@univerjs/sheets-ui';
import gridTexts from '@univerjs/sheets-ui/locale/en-US';
import { UniverMobileUIPlugin } from '@univerjs/ui';
import uiTexts from '@univerjs/ui/locale/en-US';
import '@univerjs/sheets/facade';
import '@univerjs/sheets-ui/facade';
import '@univerjs/design/lib/index.css';
import '@univerjs/ui/lib/index.css';
import '@univerjs/docs-ui/lib/index.css';
import '@univerjs/sheets-ui/lib/index.css';
import '@univerjs/sheets-formula-ui/lib/index.css';
import { MONEY, until } from './contestant.ts';

/**
 * Starts Univer in the element with the id `grid` and answers its facade. No workbook exists yet;
 * `show` creates it afterwards.
 */
function start() {
  const texts = mergeLocales(designTexts, uiTexts, docsTexts, sheetsTexts, gridTexts, formulaTexts);
  const univer = new Univer({ locale: LocaleType.EN_US, locales: { [LocaleType.EN_US]: texts } });
  // Given to the engine, the sheets and the formula plugin alike, so that the page's thread leaves
  // computing to the worker.
  const inWorker = { notExecuteFormula: true };
  univer.registerPlugins([
    [UniverRenderEnginePlugin],
    [UniverFormulaEnginePlugin, inWorker],
    [UniverMobileUIPlugin, { container: 'grid' }],
    [
      UniverRPCMainThreadPlugin,
      { workerURL: new Worker(new URL('./ready-made-worker.js', import.meta.url), { type: 'module' }) },
    ],
    [UniverDocsPlugin],
    [UniverDocsMobileUIPlugin],
    [UniverSheetsPlugin, inWorker],
    [UniverSheetsMobileUIPlugin],
    [UniverSheetsNumfmtPlugin],
    [UniverSheetsFormulaPlugin, inWorker],
    [UniverSheetsFormulaMobileUIPlugin],
  ]);
  return FUniver.newAPI(univer);
}

/**
 * Gives the list the same size as in our grid, with 40 spare rows, 28 columns and two frozen rows,
 * so that both sides show equal work.
 */
function workbookOf(list) {
  const thin = { s: 1, cl: { rgb: '#808080' } };
  const bd = { l: thin, r: thin, t: thin, b: thin };
  // A cell names its style instead of carrying it. Without a look it falls back to `plain`, which
  // still has borders. `t` is 2 for a number and 1 for a text.
  const cellOf = ({ v, f, look = 'plain' }) => ({ v, f, s: look, t: typeof v === 'number' ? 2 : 1 });
  // Spreading the arrays into objects gives the cells keys by row and column: `cellData[2][0]` is
  // the first item's name.
  const prices = {
    id: 'prices',
    name: 'Prices',
    rowCount: list.length + 40,
    columnCount: 28,
    defaultColumnWidth: 100,
    defaultRowHeight: 20,
    freeze: { xSplit: 0, ySplit: 2, startRow: 2, startColumn: -1 },
    cellData: { ...list.map((row) => ({ ...row.map(cellOf) })) },
  };
  // The keys are the looks that the cells refer to by name, so a new look needs an entry here.
  const styles = {
    plain: { bd },
    money: { bd, n: { pattern: MONEY } },
    head: { bd, bl: 1, bg: { rgb: '#17365d' }, cl: { rgb: '#ffffff' } },
  };
  return { id: 'book', sheetOrder: ['prices'], sheets: { prices }, styles };
}

/**
 * Set by `show`; the other members work only after it.
 */
let api;
const sheet = () => api.getActiveWorkbook().getActiveSheet();

export const contestant = {
  async show(list) {
    // The first cells are there when the first item's name is drawn.
    const { fillText } = CanvasRenderingContext2D.prototype;
    // The canvas method is replaced before Univer starts, so that the first drawing cannot be
    // missed.
    const drawn = new Promise((settle) => {
      CanvasRenderingContext2D.prototype.fillText = function (text, ...place) {
        // The text is still drawn as usual, whatever it is.
        fillText.call(this, text, ...place);
        // Row 2 is the first below the total and the heads, so this waits for exactly `MCCB 36 A`.
        if (text !== list[2][0].v) return;
        // Put back at the first match, so that the wrapper adds nothing to the scrolling and edits
        // timed later.
        CanvasRenderingContext2D.prototype.fillText = fillText;
        settle();
      };
    });
    api = start();
    api.createWorkbook(workbookOf(list));
    await drawn;
  },
  // The stages are ordered numbers, so a later stage than Steady counts too. The check runs once a
  // frame.
  settled: () => until(() => api.getCurrentLifecycleStage() >= LifecycleStages.Steady),
  type: (r, c, value) => void sheet().getRange(r, c).setValue(value),
  insertRow: (before) => void sheet().insertRowBefore(before),
  cell: (r, c) => sheet().getSheet().getCellRaw(r, c) ?? {},
  // Turns the first row in view into pixels by the default row height, to compare with our grid's
  // `scrollTop`: row 35 gives 700, the least that the scroll measurement accepts.
  scrolled: () => sheet().getScrollState().sheetViewStartRow * 20,
};
