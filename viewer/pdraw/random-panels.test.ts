// What must hold for every layout, tried on a few hundred random panels under every choice that changes a layout.
// A failure names its seed: /devapp/sheets/index.html?seed=N shows the panel.
import { describe, expect, it } from 'vitest';
import { samplePanels } from '../../devapp/sample/offer/panels.ts';
import { randomPanel } from '../../devapp/sample/offer/random-panel.ts';
import { type DrawOptions, drawPanel, layoutInputs, sheetsOf } from '../../devapp/testing/drawing.ts';
import * as check from '../../devapp/testing/layout-checks.ts';
import type { PanelRecord } from './base/record.ts';
import { layout } from './layout/dispatch.ts';
import { renderSVG } from './output/svg.ts';

/**
 * Seeds count up from 1, so a longer run repeats the seeds of a shorter one: SEEDS=1000 tries 1 to
 * 1000, and a seed that failed among the first 300 is still in it.
 */
const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 300) }, (_, i) => i + 1);

/**
 * Each row holds the title of its group, the record fields forced on the random panel, and the
 * options of the drawing. The forced fields are spread last, so they win over what the seed chose.
 */
const SETTINGS: [string, PanelRecord, DrawOptions][] = [
  ['the new engine', {}, { engine: 'new' }],
  ['the new engine without its data file', {}, { engine: 'new', v3dData: null }],
  ['the new engine and an empty library', {}, { engine: 'new', symbols: [] }],
  ['the profiles', {}, { engine: 'current' }],
  ['the profiles and an empty library', { layout_mode: 'drovik' }, { engine: 'current', symbols: [] }],
  ['the profiles, forced to Varo 3D and a dead front', { layout_mode: 'varo3d', dead_front: true }, {}],
];

/**
 * Answers the faults as texts, and an empty list for a sound panel. It makes three layouts to
 * compare: two from the same inputs, and one of the same panel with other line ids.
 */
function faultsOf(record: PanelRecord, options: DrawOptions): string[] {
  // The record is frozen before the inputs are made from it. Module code is strict, so writing to
  // a frozen object throws, and `bySeed` turns that into a fault of the seed.
  const { model, rules, lib } = layoutInputs(check.frozen(record), options);
  // Both calls of `layout` below share these objects. A layout that changed them would hand the
  // second call other inputs than the first had.
  check.frozen([model, rules, lib.all]);
  const auto = layout(model, rules, lib);
  // The new ids are distinct and fall as the list goes on: 9000, 8993, 8986. A layout that sorted
  // by id, or built its keys from ids, would answer other keys than before.
  const renumbered = {
    ...record,
    lines: record.lines?.map((line, i) => ({ ...line, line_id: 9000 - 7 * i })),
  };
  // Compares the written form, so the order of properties counts too. JSON turns NaN into null and
  // drops undefined members, which is why broken values need a check of their own.
  const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
  // The order matters to `bySeed`, which keeps the first three faults of a seed: broken values
  // come first, ahead of the clashes and notes that may follow from them.
  return [
    ...check.brokenValues(auto),
    ...check.lostUnits(auto, model),
    ...check.brokenKeys(auto),
    ...check.clashes(auto, model),
    ...check.incompleteNotes(auto),
    ...(same(auto, layout(model, rules, lib)) ? [] : ['A second layout differs']),
    ...(same(check.partKeys(auto), check.partKeys(drawPanel(renumbered, options).auto))
      ? []
      : ['Keys depend on line ids']),
  ];
}

/**
 * Runs a check on the panel of each seed and gathers the faults in one list. Three texts a seed at
 * the most keep one bad panel from burying the others.
 */
function bySeed(seeds: number[], faults: (record: PanelRecord) => string[]): string[] {
  return seeds.flatMap((seed) => {
    try {
      return faults(randomPanel(seed))
        .slice(0, 3)
        .map((fault) => `seed ${seed}: ${fault}`);
    } catch (failure) {
      // A throw becomes the single entry of its seed and the remaining seeds still run. The stack
      // tells where in the layout it happened.
      return [`seed ${seed}: ${(failure as Error).stack}`];
    }
  });
}

describe.each(SETTINGS)('with %s', (_, choices, options) => {
  it('every random panel is laid out soundly', () => {
    // Comparing with an empty list, not testing a length, makes the failure print the seeds and
    // their faults.
    expect(bySeed(SEEDS, (record) => faultsOf({ ...record, ...choices }, options))).toEqual([]);
  }, 240_000);

  // Searches the finished SVG, because a missing number that is joined into a text raises no
  // error: it is simply written as "undefined" or "NaN".
  it('no sheet shows a missing value', () => {
    const written = (record: PanelRecord) =>
      sheetsOf(drawPanel({ ...record, ...choices }, options)).map((sheet) => renderSVG(sheet));
    // The forty characters before the word show which element it stands in. Without the g flag,
    // `match` answers the first hit of a sheet and its group, so one hit gives two entries: the
    // context and the bare word. A sheet with no hit gives null, hence the empty list.
    const missing = (record: PanelRecord) =>
      written(record).flatMap((svg) => svg.match(/.{40}(undefined|NaN|Infinity)/) ?? []);
    // Takes seeds 3, 6, 9 and so on, 100 of the usual 300, since here the sheets of each panel are
    // rendered as well.
    expect(
      bySeed(
        SEEDS.filter((seed) => seed % 3 === 0),
        missing,
      ),
    ).toEqual([]);
  }, 240_000);
});

it('the sample panels reach every layout, and have a symbol for everything that they place', () => {
  const reached = new Set<string>();
  for (const engine of ['new', 'current'] as const)
    for (const { name, record } of samplePanels) {
      const { auto, lib } = drawPanel(record, { engine });
      // The family names the layout where there is `v3d` data, else the profile and its mode.
      // `trim` removes the blank left by an absent mode, so profile DB without one is listed as
      // "DB".
      reached.add(auto.v3d?.family ?? `${auto.profile} ${auto.mode ?? ''}`.trim());
      const placements = [...auto.views.inside.items, ...auto.views.front.items];
      // A placement counts as a box if it shows the plain box or names a symbol that the library
      // lacks.
      const boxes = placements
        // The twin boxes' sealed compartment is meant to be a plain box.
        .filter(({ sym, pid }) => (sym === 'GENERIC_BOX' && pid !== 'in:kwh') || !lib.get(sym))
        .map(({ pid }) => pid);
      // The name and the engine stand on both sides so that a failure shows which sample it
      // belongs to.
      expect({ name, engine, boxes, faults: faultsOf(record, { engine }) }).toEqual({
        name,
        engine,
        boxes: [],
        faults: [],
      });
    }
  // The list is exact in both directions: a layout that loses its last sample fails here, and so
  // does a new one until it is added. The default sort puts capitals before small letters.
  expect([...reached].sort()).toEqual([
    'DB',
    'DIN din',
    'F4 drovik',
    'GENERIC generic',
    'MCC2 drovik',
    'MDB2 drovik',
    'SMDB2 drovik',
    'SMDB2 twin',
    'SMDB2 varo3d',
    'mcc1box',
    'mdbF2',
    'mpanel',
    'smdbA',
    'smdbB',
    'smdbC',
  ]);
}, 240_000);
