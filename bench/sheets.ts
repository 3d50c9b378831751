// The page of the drawing engine alone: from a panel's record to the SVG text of all its sheets.
import { panelRecord } from '../devapp/sample/offer/lines.ts';
import { largeBoardLines } from '../devapp/sample/offer/panels.ts';
import { drawPanel, sheetsOf } from '../devapp/testing/drawing.ts';
import { renderSVG } from '../viewer/pdraw/output/svg.ts';

/** Milliseconds for drawing a board of so many parts so many times, with each of the two engines. */
function timeSheets(parts: number, times: number): number {
  const record = panelRecord('MDB', largeBoardLines(parts));
  const start = performance.now();
  for (let i = 0; i < times; i++)
    for (const engine of ['new', 'current'] as const) {
      const drawn = drawPanel(record, { engine });
      if (drawn.auto.notDrawn.length)
        throw new Error(`The ${engine} engine left parts out: the boards do not compare`);
      for (const sheet of sheetsOf(drawn)) renderSVG(sheet);
    }
  return performance.now() - start;
}

declare global {
  interface Window {
    timeSheets: typeof timeSheets;
  }
}

window.timeSheets = timeSheets;
