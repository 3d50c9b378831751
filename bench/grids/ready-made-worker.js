// The worker that computes the formulas of ready-made.js.
import { LocaleType, Univer } from '@univerjs/core';
import { UniverFormulaEnginePlugin } from '@univerjs/engine-formula';
import { UniverRPCWorkerThreadPlugin } from '@univerjs/rpc/worker';
import { UniverSheetsPlugin } from '@univerjs/sheets';
import { UniverRemoteSheetsFormulaPlugin } from '@univerjs/sheets-formula/worker';

// A second Univer without any interface plugin. Its formula engine lacks the `notExecuteFormula`
// setting that the page's instance has, so the computing happens here, and the RPC plugin links
// the two.
new Univer({ locale: LocaleType.EN_US, locales: { [LocaleType.EN_US]: {} } }).registerPlugins([
  [UniverSheetsPlugin, { onlyRegisterFormulaRelatedMutations: true }],
  [UniverFormulaEnginePlugin],
  [UniverRPCWorkerThreadPlugin],
  [UniverRemoteSheetsFormulaPlugin],
]);
