/*
 * Checks the sizing terms of a metered panel, the helpers behind them and the pairing of feeders
 * into rows against hand-worked figures. A test overrides a few fields of one base environment, or
 * calls a helper directly. Until a test publishes data, the expected numbers rest on the fallback
 * tables and defaults in `terms.ts`.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { SCHEMA, setData } from '../data/file.ts';
import { mpRows, poleKey } from './rows.ts';
import { mpBar, mpCover, mpTerms, round1e, type TermsDevices, type TermsEnvironment } from './terms.ts';

// Published data outlives a test, so without this reset later cases would read its tables instead
// of the fallbacks.
afterEach(() => setData(null));

const publish = (c: object) => setData({ schema: SCHEMA, mpanel: { c } });

const ENV: TermsEnvironment = {
  incomerA: 250,
  incomerH: 165,
  barW: 20,
  barT: 10,
  ctH: 0,
  bottom_zone_mm: 0,
  holderW: 48.39,
  holderH: 54.75,
  railTerminalCharge: 0,
  rowW: 800,
  rowH: 1000,
  faceW: 745,
  faceH: 975,
};

const terms = (env: Partial<TermsEnvironment>, dv: Partial<TermsDevices> = {}) =>
  mpTerms({ ...ENV, ...env }, { columnFeeders: [], rows: [], uprightFeeders: [], ...dv });

describe('the terms', () => {
  test.each([
    [399, 207.05], // the neutral's top is above the 150 of the table
    [400, 300],
    [630, 300],
    [631, 450],
  ])('%d A needs a cable zone of %d', (incomerA, zone) => {
    expect(terms({ incomerA }).zoneU1).toBeCloseTo(zone);
  });

  // With a 20.7 bar the phases need 38.7, and 38.5 plus the tolerance of 0.25 still reaches it. A
  // 40 bar needs 58, so the standing pitch gives way.
  test.each([
    ['the holder', 48.39, 20, 48.39],
    ['the standing pitch', 30.23, 20, 38.5],
    ['the standing pitch, within the shop tolerance', 30.23, 20.7, 38.5],
    ['the bar', 30.23, 40, 58],
  ])('the riser pitch is set by %s', (_, holderW, barW, pitch) => {
    expect(terms({ holderW, barW }).riserPitch).toBe(pitch);
  });

  // The riser gap is 2 × 48.39 + 20 + 2 × 20 = 156.78, and 120.5 is the plate inset of 27.5 plus
  // the duct chain of 93.
  test('columns alone stand on the neutral, whose top is rounded to the even tenth', () => {
    const T = terms({}, { columnFeeders: [{ w: 75, h: 130, d: 70 }], rows: [{ rowH: 75 }, { rowH: 75 }] });
    expect(T.u2Zone).toBe(217);
    expect(T.feederStack).toBeCloseTo(67.375 + 150 + 217 + 12.5);
    expect(T.feederWidthNeeded).toBeCloseTo(130 + 156.78 + 130 + 2 * 120.5);
    expect(T.requiredHeight).toBeCloseTo(207.05 + 118.51 + 165 + 350);
  });

  // The band of 2 × 20 + 60 exceeds the riser foot of 70 by 30. In a row the article height of 300
  // replaces `h`, so the zone is 300 + 150 + 70 + 30, and the width 3 × 180 + 2 × 120.5.
  test('a row of uprights under a wide bar sets the width and grows the gap above it', () => {
    const upright = { w: 140, h: 255, d: 100, sL: 20, sR: 20 };
    const T = terms({ barW: 60 }, { uprightFeeders: [upright, upright, { ...upright, articleHeight: 300 }] });
    expect(T).toMatchObject({
      subBarBand: 100,
      uprightGapGrowth: 30,
      uprightZone: 550,
      feederWidthNeeded: 781,
    });
  });

  test('a shallow box cannot stack its bars, and a published 0 is a value', () => {
    publish({ depth: [[null, 300]], nv: { 'mp.incomingRise': 50 }, p: { 'mp.incomingRise': 0 } });
    const T = terms({});
    expect(T.feederTopBand).toBeCloseTo(20 + 20 + 129.5 + 27.375);
    expect(T.incomerStack).toBeCloseTo(207.05 + 165 + 350);
  });
});

test('a half is rounded to the even tenth', () => {
  expect([199.05, 207.05, 207.15, 207.16, -0.15].map(round1e)).toEqual([199, 207, 207.2, 207.2, -0.2]);
});

// The match allows 1 mm, so 399 reaches the 400 box, while 200 falls back to the smallest.
test('the cover is that of the widest listed box within the width', () => {
  expect([200, 398, 399, 1000].map(mpCover)).toEqual([250, 250, 350, 400]);
});

test('the bar is bare, else tinned, else the last listed', () => {
  expect([400, 401].map((A) => mpBar(A).w)).toEqual([20, 40]);
  publish({
    bars: [[0, 250, 15, 5]],
    barsT: [
      [0, 630, 30, 10],
      [630, 800, 50, 10],
    ],
  });
  expect([250, 251, 4000].map((A) => mpBar(A).w)).toEqual([15, 30, 50]);
});

test('only feeders with the same three or four poles share a row', () => {
  const feeder = (tag: string, poles: number, stack: number, A = 100) => ({
    tag,
    stack,
    A,
    key: poleKey({ poles }),
  });
  const rows = mpRows([
    feeder('Q2', 3, 75),
    feeder('Q10', 3, 75),
    feeder('Q3', 3, 75, 63),
    feeder('Q4', 4, 100),
    feeder('Q5', 1, 25),
    feeder('Q6', 1, 25),
    feeder('Q7', 3, 90),
    feeder('Q8', 2, 80),
  ]);
  // Q7 leads its group, so the 75 row of Q10 and Q2 precedes the taller Q8.
  expect(rows.map(({ a, b, rowH }) => [a.tag, b?.tag, rowH].join())).toEqual([
    'Q4,,100',
    'Q7,Q3,90',
    'Q10,Q2,75',
    'Q8,,80',
    'Q5,,25',
    'Q6,,25',
  ]);
});
