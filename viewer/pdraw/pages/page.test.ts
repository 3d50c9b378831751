/*
 * Checks by worked numbers how a view is scaled and moved, both into a rectangle and onto a page
 * of its own, and that a replaced `viewPrims` reaches both ways.
 */
import { expect, it, onTestFinished } from 'vitest';
import { plainView } from '../../../devapp/testing/views.ts';
import { PD } from '../namespace.ts';
import { library } from '../rules/library.ts';
import { fitView, viewPage } from './page.ts';

const lib = library([], '');
const rect = { x: 10, y: 20, w: 200, h: 300 };
const model = plainView('inside', 670, 250, {
  bounds: { x0: -80, y0: -70, x1: 720, y1: 330 },
  extra: [{ t: 'line', x1: 0, y1: 0, x2: 720, y2: 330 }],
});
const paper = plainView('sld', 100, 50, { paper: true });

it('fits a view into the middle of a rectangle; a paper view keeps its size and sits at the top', () => {
  // The width decides: 200 / 800 is 0.25, against 300 / 400. `ty` is 20 + 100 to centre + 70 ×
  // 0.25 for the bounds that begin at -70.
  expect(fitView(model, lib, rect)).toMatchObject({
    s: 0.25,
    tx: 30,
    ty: 137.5,
    prims: [{ x2: 210, y2: 220 }],
  });
  expect(fitView(paper, lib, rect)).toMatchObject({ s: 1, tx: 60, ty: 20 });
});

it('makes a page of one view, with line weights for its size', () => {
  expect(viewPage(model, lib)).toMatchObject({
    w: 800,
    h: 400,
    lwScale: 2,
    tx: 80,
    ty: 70,
    prims: [{ x1: 80, y1: 70 }],
  });
  // 40 / 400 and 30 / 277 both lie below the floor of 0.2.
  expect(viewPage(plainView('front', 40, 30), lib).lwScale).toBe(0.2);
  expect(viewPage(paper, lib).lwScale).toBe(1);
});

it('draws through a replaced viewPrims', () => {
  PD.viewPrims = () => [{ t: 'text', x: 0, y: 0, s: 1, v: 'replaced' }];
  // `PD` is shared by the tests here, so the replacement must go.
  onTestFinished(() => void delete PD.viewPrims);
  for (const { prims } of [viewPage(model, lib), fitView(model, lib, rect)])
    expect(prims).toMatchObject([{ v: 'replaced' }]);
});
