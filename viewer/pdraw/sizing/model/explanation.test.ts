/*
 * Pins how an explain answer is asked for, told apart by its source and read into the view model.
 * Raw answers, many with fields left out or of the wrong kind, go through `view` or `fromOrvel`,
 * and the expectations look at the items, candidates, notes and plate check that come out. The
 * SMDB case follows one answer through the whole reading, while the smaller ones cover the MCC
 * branch, the notes and the fields of the MCC sizer.
 */
import { describe, expect, it } from 'vitest';
import { explainUrl } from '../../drawing/explain.ts';
import { fromOrvel, view } from './explanation.ts';
import { mccRuleOf } from './mcc-rule.ts';

const box = (def_id: number, w: number, h: number, d: number, ok = true) => ({ def_id, w, h, d, ok });

describe('the explain request and its answer', () => {
  // The material asked for is one less than in the key (10 becomes 9), and the transformations go
  // out in ascending order. An empty key, or one whose list is not made of numbers, asks for 0 and
  // 0.
  it.each([
    ['10|41,34', 'material=9&transformation=34%2C41'],
    ['', 'material=0&transformation=0'],
    ['9|x&y', 'material=0&transformation=0'],
  ])('asks for the variant %j', (key, query) => {
    expect(explainUrl('1207', key)).toBe(`/paneldraw/explain?orvel_id=1207&${query}`);
  });

  // A failed answer gives no view even when it holds an explanation. An array in place of the
  // explanation, or a missing source, leads to the recomputation.
  it.each([
    [null, undefined],
    [{ ok: false, source: 'orvel', explain: {} }, undefined],
    [{ source: 'orvel', explain: {} }, 'orvel'],
    [{ source: 'orvel', explain: [] }, 'website'],
    [{ explain: {} }, 'website'],
  ])('reads %j as coming from %s', (answer, source) => {
    expect(view(answer)?.source).toBe(source);
  });
});

describe("Orvel's explanation", () => {
  it('of an SMDB keeps its totals, marks its breakers and checks its box', () => {
    // Used twice below, yet each use becomes an item of its own, so marking one leaves the other
    // alone.
    const feeder = { def_id: 2, name: 'Feeder', qty: '2', dcurrent: '63 A', used: { w: 75, h: 130, d: 90 } };
    const vm = fromOrvel({
      branch: 'SMDB',
      items: [
        { def_id: 1, name: 'Incomer', qty: 1, dcurrent: 250, used: { w: 105, h: 165 } },
        feeder,
        feeder,
        { ...feeder, is_auto: true },
      ],
      terms: {
        SMDB: {
          incomer: { def_id: 1, w: 105, h: 165 },
          feeder_used: { def_id: 2, h: 130 },
          FeedersHeight: 301,
          min_height: 150,
          min_width: 200,
          min_ct_add: 120,
          min_add_in_between_feeders: 90,
          AdditionalPanelHeight: 120,
          SMDB_Width: 660,
          SMDB_Height: 800,
          box_before_varo3d: box(6, 800, 800, 150),
          box_after_varo3d: box(7, 800, 1200, 300),
        },
      },
      candidates: { SMDB: [box(5, 600, 700, 250, false), box(7, 800, 1200, 300)] },
      chosen: [{ w: 0 }, box(7, 800, 1200, 300)],
      varo3d: {
        result: { Checked: true, NeedFaceH: 620.2, Part: { Number: 'A', FaceW: 745 } },
        box_def_id: 7,
      },
    });
    // These are Orvel's stated 660 and 800, not the sums of the terms below, which come to 655 and
    // 787.
    expect(vm.smdb).toMatchObject({ W: 660, H: 800, fits_compact: true });
    // Across: 105, 2 × 130, 200 and 90. Down: 165, its half cut to 82, 301 halved to 150, then
    // 150, 120 and 120. The absent extra width leaves no term.
    expect([vm.smdb!.wseg, vm.smdb!.hseg].map((terms) => terms.map(({ v }) => v))).toEqual([
      [105, 260, 200, 90],
      [165, 82, 150, 150, 120, 120],
    ]);
    // Two of the user's lines have definition 2 and the last one is marked; the automatic line
    // after it is passed over.
    expect(vm.items.map((item) => item.role || item.used_as_feeder)).toEqual([
      'incomer',
      undefined,
      true,
      undefined,
    ]);
    expect(vm.candidates).toMatchObject([
      { ok: false, chosen: false, area: 420_000, why: [{ k: 'w', have: 600, need: 660 }, { k: 'h' }] },
      { ok: true, chosen: true, why: [] },
    ]);
    expect(vm.notes).toEqual([{ code: 'raised', a: '800×800×150', b: '800×1200×300' }]);
    // Two lines of two feeders make two rows of 75, so 150. The automatic line would have added a
    // third row.
    expect(vm.stack?.stack).toMatchObject({ column: 150, ct_band: 136 });
    // DepthOk is absent here, and only an explicit false would clear `depth_ok`.
    expect(vm.varo3d_orvel).toMatchObject({ checked: true, depth_ok: true, need_h: 620.2, part: { w: 745 } });
  });

  it('of a split MCC lists twelve boxes', () => {
    const tried = Array.from({ length: 14 }, (_, i) => ({ ...box(i, 800, 2000, 600), usable: 50 * i }));
    const vm = fromOrvel({
      branch: 'MCC',
      terms: { MCC: { total_area: 100, boxes: [tried[2], null, tried[3]] } },
      candidates: { MCC: tried },
      chosen: [{ ...tried[2], name: 'FREE standing' }],
    });
    expect(vm.candidates).toHaveLength(12);
    // A usable 50 is short of the needed 100, while exactly 100 is enough.
    expect(vm.candidates.slice(1, 3)).toMatchObject([
      { why: [{ k: 'area' }], chosen: false },
      { why: [], chosen: true },
    ]);
    expect(vm).toMatchObject({ chosen: { kind: 'fs', qty: 1 }, notes: [{ code: 'mcc_split', a: 2 }] });
  });

  // The `constructor` case guards the lookup of readers by branch name: an inherited property must
  // not be taken for a reader.
  it.each([
    [{ panel: { type: 'db' } }, ['db_ways']],
    [{ branch: 'NONE', panel: { type: 'SMDB' } }, ['not_sized']],
    [{ branch: 'SMDB' }, []],
    [{ branch: 'constructor', terms: { constructor: {} } }, []],
    [{ branch: 'SMDB', terms: { SMDB: { fits_compact: false } } }, ['upgraded']],
    [
      { branch: 'ZANTOR', hand_added: true, notes: ['', 'x'], status: 0, error: 'y' },
      ['hand', 'orvel_not_itemised', 'orvel', 'orvel_error'],
    ],
  ])('%j has the notes %j', (explain, codes) => {
    expect(fromOrvel(explain).notes.map(({ code }) => code)).toEqual(codes);
  });

  it('tells of the one-box MCC sizer only when it names it', () => {
    expect(mccRuleOf({ total_area: 1 })).toBeNull();
    const terms = {
      sizer: ' new',
      new_rule_twin: true,
      new_rule_rails: { relay: 0, vfd: '2' },
      new_rule_flags: [' ', 'x'],
    };
    expect(mccRuleOf(terms)).toEqual({
      sizer: 'NEW',
      box: '',
      twin: '',
      need: 0,
      face: 0,
      rails: [{ k: 'vfd', n: 2 }],
      flags: ['x'],
    });
  });
});
