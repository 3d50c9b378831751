/*
 * Checks transformer sizing from load rows through to ratings, currents and alerts. All cases
 * start from one base set of inputs, whose demand is the sum of the opening load rows, and change
 * only what they are about. Expected values are written out as numbers, so a change to a rating
 * table or a loss factor shows up here.
 */
import { expect, test } from 'vitest';
import {
  alerts,
  loadDemand,
  sizeTransformer,
  type TransformerInputs,
  type TransformerResult,
} from './compute.ts';
import { FIRST_LOADS } from './tables.ts';

/**
 * Comes to about 85.8 kVA, the sum of the five rows listed in the first test.
 */
const schedule = FIRST_LOADS.reduce((sum, { kW, pf, qty, df }) => sum + loadDemand(kW, pf, qty, df).kVA, 0);

const size = (changes: Partial<TransformerInputs> = {}): TransformerResult =>
  sizeTransformer({
    std: 'IEC',
    demand: schedule,
    growth: 0,
    phase: 3,
    HV: 11000,
    LV: 400,
    ukPct: 5,
    vector: 'Dyn11',
    cooling: 'ONAN',
    ...changes,
  });

const texts = (r: TransformerResult) => alerts(r).map(({ text }) => text);

test('a load row counts 0 and empty fields with their fallbacks', () => {
  const rows = FIRST_LOADS.map(({ kW, pf, qty, df }) => loadDemand(kW, pf, qty, df).kVA.toFixed(1));
  expect(rows).toEqual(['38.8', '8.0', '31.8', '4.2', '3.0']);
  // The power factor falls back to 0.85 and quantity and demand factor to 1, so 17 / 0.85 = 20
  // kVA.
  expect(loadDemand(17, 0, Number.NaN, 0).kVA).toBe(20);
  expect(loadDemand(Number.NaN, 1, 1, 1).kVA).toBe(0);
});

// Growth of 20 % lifts 85.8 to about 103 kVA, past the 100 kVA size to 160. Fuse and breaker are
// chosen for 1.25 times the current: 250 A single-phase needs 312.5 A and gets 315. A demand equal
// to a rating takes that rating, and one beyond a table gets its last entry.
test.each<[name: string, changes: Partial<TransformerInputs>, expected: Partial<TransformerResult>]>([
  ['opening schedule', {}, { kVA_selected: 100, hvFuse: 10, lvMCCB: 200, lvIcu: 10 }],
  ['opening schedule, 20 % growth', { growth: 20 }, { kVA_selected: 160 }],
  ['single-phase', { phase: 1 }, { ILV: 250, hvFuse: 16, lvMCCB: 315 }],
  ['direct entry', { demand: 400 }, { kVA_selected: 400, hvFuse: 40, lvMCCB: 800, lvIcu: 16 }],
  ['demand equal to a rating', { demand: 630 }, { kVA_selected: 630, utilPct: 100 }],
  ['no load', { demand: 0 }, { kVA_selected: 25, utilPct: 0 }],
  ['beyond every table', { demand: 6000 }, { kVA_selected: 5000, hvFuse: 200, lvMCCB: 2500, lvIcu: 65 }],
])('%s', (_, changes, expected) => {
  expect(size(changes)).toMatchObject(expected);
});

test('currents, fault current and efficiency of the opening schedule', () => {
  const r = size();
  expect([r.kVA_demanded, r.utilPct, r.ILV, r.inrush].map((x) => x.toFixed(1))).toEqual([
    '85.8',
    '85.8',
    '144.3',
    '2041.2',
  ]);
  // Losses at 100 kVA are 0.3 and 1.2 kW, so the efficiency is 100 / 101.5, or 98.52 %.
  expect([r.IHV, r.Isc_LV, r.efficiency].map((x) => x.toFixed(2))).toEqual(['5.25', '2.89', '98.52']);
  expect(alerts(r)).toEqual([]);
});

test('a single-phase fault current has no √3 in it', () => {
  // 100 kVA at 400 V is 250 A, and dividing by 5 % impedance gives 5 kA.
  expect(size({ phase: 1 }).Isc_LV).toBeCloseTo(5, 9);
  const large = size({ phase: 1, demand: 1000 });
  expect(large).toMatchObject({ lvIcu: 50 });
  expect(large.Isc_LV).toBeCloseTo(50, 9);
  expect(texts(large)).toContain(
    'LV fault current 50.0 kA exceeds 25 kA. All LV switchgear must be rated for this fault level.',
  );
});

test('alerts speak of the load and name everything beyond its table', () => {
  expect(texts(size({ demand: 400 }))).toEqual([
    'Utilization 100% exceeds recommended 90% maximum. Consider next larger transformer size (500 kVA).',
  ]);
  expect(texts(size({ demand: 0 }))).toEqual([
    'Transformer is under-utilized (0%). Consider a smaller rating to improve efficiency and reduce losses.',
  ]);
  // No larger size exists, so the first text falls back to naming the selected 5000 kVA. The needs
  // quoted for fuse and breaker include the factor 1.25.
  expect(texts(size({ demand: 6000 }))).toEqual([
    'Utilization 120% exceeds recommended 90% maximum. Consider next larger transformer size (5000 kVA).',
    'LV fault current 144.3 kA exceeds 25 kA. All LV switchgear must be rated for this fault level.',
    'No listed size is large enough for: Selected Transformer (6000 kVA needed, largest 5000 kVA), ' +
      'HV Protection Fuse (328.0 A needed, largest 200 A), LV Main MCCB/ACB (9021 A needed, largest 2500 A), ' +
      'LV Main MCCB/ACB Icu (144.3 kA needed, largest 65 kA). The sizes shown are too small.',
  ]);
});
