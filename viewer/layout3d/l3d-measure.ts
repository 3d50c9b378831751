// The script that publishes the measuring tool.
import { analyze } from './measure/analysis.ts';
import { AR } from './measure/arabic.ts';
import { draw, drawLegend, drawPrims } from './measure/canvas.ts';
import type { MeasureModule } from './measure/contract.ts';
import { layout } from './measure/layout.ts';
import { legendLines } from './measure/legend.ts';
import { DEF } from './measure/limits.ts';
import { VERSION } from './measure/record.ts';
import { svgOf } from './measure/svg.ts';
import { attach } from './measure/tool.ts';

const measuring: MeasureModule = {
  VERSION,
  analyze,
  layout,
  svgOf,
  drawPrims,
  drawLegend,
  legendLines,
  draw,
  attach,
  AR,
  DEF,
};
// Not `window`: what is pure also serves where there is no page.
Object.assign(globalThis, { VaroL3DMeasure: measuring });
