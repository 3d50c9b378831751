// The test view: a symbol as the engine draws it in a box of any size, with sample attributes.
import type { Size } from '../base/primitive.ts';
import type { SymbolRecord } from '../base/symbol.ts';
import { num } from '../base/values.ts';
import { mkPl } from '../layout/placement.ts';
import { renderSVG } from '../output/svg.ts';
import { flatten } from '../primitives/flatten.ts';
import type { BlockEditor } from './state.ts';

const SAMPLE_ATTRS = {
  TAG: 'Q1',
  NO: '1',
  RATING: '63A 3P',
  NAME: 'NAME',
  LOAD: 'LOAD',
  CABLE: '4x16',
  TYPE: 'A',
  PHASE: 'L1',
};

const LONGER_SIDE_PX = 160;

type TestSize = BlockEditor['testSize'];

/** Wider than the symbol, so that it shows how it stretches. */
export function firstTestSize(symbol: Size | null): TestSize {
  const [w, h] = symbol ? [symbol.w * 1.5, symbol.h] : [60, 60];
  return { w: String(Math.round(w)), h: String(Math.round(h)) };
}

/** SVG text. */
export function testPicture(symbol: SymbolRecord, typed: TestSize): string {
  const [w, h] = [num(typed.w, symbol.w), num(typed.h, symbol.h)].map((side) => Math.max(1, side));
  const prims = flatten(mkPl('test', symbol.key, 0, 0, w, h, { attrs: SAMPLE_ATTRS }), symbol);
  const longer = Math.max(w, h);
  const [width, height] = [w, h].map((side) => Math.max(1, Math.round((LONGER_SIDE_PX * side) / longer)));
  return renderSVG({ w, h, prims, lwScale: longer / 80 }, { width, height });
}
