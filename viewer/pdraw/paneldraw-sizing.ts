// The script of the sizing explanation: publishes it as VaroPanelDraw.sizing, in place of the stand-by.
//
//   sizing/screen/     the tab, the popup, and what both show
//   sizing/diagrams/   the five diagrams, as SVG text
//   sizing/model/      from the server's answer to the view model; Orvel's rules, recomputed
import { addArabic } from './base/texts.ts';
import { explainUrl } from './drawing/explain.ts';
import { SZ_AR } from './sizing/arabic.ts';
import { boards } from './sizing/diagrams/boards.ts';
import { fromOrvel, view } from './sizing/model/explanation.ts';
import { smdbConstants } from './sizing/model/formulas.ts';
import { mccRuleOf } from './sizing/model/mcc-rule.ts';
import { NOTES, noteText } from './sizing/model/notes.ts';
import { v3dCheck } from './sizing/model/plate-check.ts';
import { compute } from './sizing/model/recomputation.ts';
import { mccRuleHtml } from './sizing/screen/mcc-block.ts';
import { popup } from './sizing/screen/popup.ts';
import { prefGet, prefSet } from './sizing/screen/preference.ts';
import { mount } from './sizing/screen/tab.ts';

const PD = window.VaroPanelDraw;
if (PD) {
  addArabic(SZ_AR);
  PD.sizing_NOTES = NOTES;
  PD.sizing = {
    compute,
    fromOrvel,
    view,
    boards,
    mount,
    popup,
    prefGet,
    prefSet,
    mccRuleOf,
    mccRuleHtml,
    v3dCheck,
    smdbConstants,
    AR: SZ_AR,
    noteText,
    explainUrl,
    stub: false,
    version: 'P4',
  };
}
