// A document laid over an automatic layout.
import { describe, expect, test } from 'vitest';
import { box, frozenMoves, layoutOf } from '../../../devapp/testing/hand-made-layout.ts';
import { dimPrims } from '../layout/dimensions.ts';
import { applyMovesV2 } from './apply-moves.ts';
import { indexKeys } from './key-index.ts';

const breaker = box('Q1', [100, 50, 40, 20], { attrs: { TAG: 'Q1', NAME: 'Pump' }, role: 'feeder' });
const label = box('Q1:label', [100, 75, 40, 8], { follow: 'in:Q1' });
/**
 * The ghost has exactly the breaker's box, so followLeader copies the leader's geometry onto it;
 * the label is lower and flatter, so it is only shifted.
 */
const ghost = box('ghost', [100, 50, 40, 20], { follow: 'in:Q1', layer: 'ghost' });
const auto = layoutOf([breaker, label], { front: [ghost], undrawn: [box('Q9', [0, 0, 30, 60])] });

/**
 * Goes through applyMovesV2 and not the bare applyDocument, so placed parts and locks take effect
 * too.
 */
const drawn = (fields: object, layout = auto) => applyMovesV2(layout, frozenMoves(fields));

test.each([
  ['an offset', { dx: 5.004, dy: '-10' }, { x: 105, y: 40, moved: true, edited: true }],
  ['a lock alone', { lock: 'true' }, { lock: 1 }],
  ['a lock that is off', { lock: '0' }, {}],
  ['a size', { w: 40.06, h: 20 }, { w: 40.06, resized: true, edited: true }],
  ['nearly the same size', { w: 40.04 }, { w: 40.04, edited: true }],
  ['no size and no turn', { w: 0, h: -5, rot: '' }, { edited: true }],
  ['a quarter turn', { rot: -270, w: 20, h: 40 }, { rot: 90, w: 20, h: 40, rotated: true, edited: true }],
  ['a quarter turn in the old box', { rot: 50 }, { rot: 50, rotated: true, resized: true, edited: true }],
  ['mirrors', { mx: true, my: 0 }, { mx: 1, my: 0, edited: true }],
  [
    'texts',
    { attrs: { TAG: 7, NAME: null } },
    { attrs: { TAG: '7', NAME: 'Pump' }, attr_edit: true, edited: true },
  ],
])('an item edit: %s', (_, edit, changes) => {
  expect(drawn({ items: { Q1: edit } }).views.inside.items[0]).toEqual({ ...breaker, ...changes });
});

describe('followers', () => {
  test('one on its leader takes its box, in another view too; one beside it keeps its distance and own offset', () => {
    const { views } = drawn({
      items: { Q1: { dx: 10, dy: -10, w: 20, h: 40, rot: 90 }, 'Q1:label': { dx: 1 } },
    });
    // The ghost stands in the front view and its leader inside, which works because every view is
    // edited before any follower is settled.
    expect(views.front.items[0]).toMatchObject({ x: 110, y: 40, w: 20, h: 40, rot: 90, moved: true });
    // The label's own offset gives 100 + 1, then the leader's shift of 10 makes 111; in y only the
    // shift counts, 75 - 10 = 65. Size and turn stay its own.
    expect(views.inside.items[1]).toMatchObject({ x: 111, y: 65, w: 40, h: 8, rot: 0, moved: true });
  });

  test('the follower of a follower moves too; one that follows itself or nothing stays', () => {
    // f0 follows the label, f1 follows itself and f2 follows a pid that no placement has.
    const others = ['in:Q1:label', 'in:f1', 'in:gone'].map((follow, i) =>
      box(`f${i}`, [i, 0, 1, 1], { follow }),
    );
    const { items } = drawn({ items: { Q1: { dx: 10 } } }, layoutOf([breaker, label, ...others])).views
      .inside;
    // The label is settled before f0 because it comes earlier in the list, so f0 sees a leader
    // that has already moved by 10. This needs the separate copy that editView makes of a
    // follower: with one shared object the label's automatic and drawn x would be equal and f0
    // would stay at 0.
    expect(items.map(({ x }) => x)).toEqual([110, 110, 10, 1, 2]);
  });
});

test('a hidden part takes its followers with it, and its edit is no orphan', () => {
  const { views, hidden, orphans } = drawn({ removed: ['Q1', 'gone'], items: { Q1: { dx: 1 } } });
  // Hiding Q1 also empties the front, since hidden pids are shared by all views. The removed key
  // that matches nothing is no orphan either: orphans come from item edits alone.
  expect([views.inside.items, views.front.items, orphans]).toEqual([[], [], []]);
  // Only what was removed by its own key is listed, not the label or the ghost that went with it.
  expect(hidden).toEqual({
    inside: [{ skey: 'Q1', pid: 'in:Q1', sym: 'BOX', role: 'feeder', label: 'Q1' }],
    front: [],
  });
});

test('an edit without its part is an orphan until a layout brings the key back', () => {
  // Q1 does exist in the layout, but its entry is not an object and cannot be applied, so it is
  // kept as an orphan in its stored form.
  const items = { Q2: { dx: 5 }, Q1: 'junk' };
  expect(drawn({ items }).orphans).toEqual([
    { skey: 'Q2', edit: { dx: 5 } },
    { skey: 'Q1', edit: 'junk' },
  ]);
  expect(drawn({ items }, layoutOf([box('Q2', [300, 0, 9, 9])])).views.inside.items[0].x).toBe(305);
});

test('an added symbol has absolute geometry and its own lock; no item edit reaches it', () => {
  const entry = { pid: 'add:front:1', sym: 'LAMP', x: 1, y: 2, w: 3, h: 4 };
  // The null entry is skipped, so the two symbols follow the ghost directly. Their locks are read
  // from the symbols themselves.
  const { views, orphans } = drawn({
    added: { front: [entry, null, { ...entry, pid: 'add:front:2', lock: '1' }] },
    items: { 'add:front:1': { dx: 9, lock: 1 } },
  });
  const [, first, second] = views.front.items;
  expect(first).toMatchObject({
    ...entry,
    skey: entry.pid,
    layer: 'dev',
    attrs: {},
    added: true,
    movable: true,
  });
  // Keys count as used before the added symbols join the view, so the edit under the first
  // symbol's pid ends as the one orphan and its lock does not apply.
  expect([first.lock, second.lock, orphans.length]).toEqual([undefined, 1, 1]);
});

describe('a part that the layout left out', () => {
  test('is drawn where it was placed, turned, and then takes its edit', () => {
    const fields = { placed: { Q9: { x: 200, y: 100, rot: 450 } }, items: { Q9: { dx: 5, lock: 1 } } };
    const once = drawn(fields);
    // The turn of 450 comes to 90, which swaps the 30 by 60 box to 60 by 30. The part is placed
    // before edits are applied, so dx counts from the placed x: 200 + 5.
    const expected = { skey: 'Q9', x: 205, y: 100, w: 60, h: 30, rot: 90, placed: true, lock: 1 };
    expect(once.views.inside.items[2]).toMatchObject(expected);
    expect([once.notDrawn, once.orphans]).toEqual([[], []]);
  });

  test('is not drawn twice', () => {
    const holding = layoutOf([box('Q9', [1, 1, 30, 60])], { undrawn: [box('Q9', [0, 0, 30, 60])] });
    const { views, notDrawn } = drawn({ placed: { Q9: { x: 200, y: 100 } } }, holding);
    // The drawn Q9 keeps its x of 1, and its spare entry also leaves the undrawn list.
    expect([views.inside.items.map(({ x }) => x), notDrawn]).toEqual([[1], []]);
  });

  test('stays out when its entry is for the front', () => {
    // Q8 names no part at all and adds nothing.
    const { views, notDrawn } = drawn({ placed: { Q9: { view: 'front', x: 1, y: 1 }, Q8: { x: 1, y: 1 } } });
    expect([views.inside.items.length, notDrawn.length]).toEqual([2, 1]);
  });
});

// By default all sets but the zones are drawn. The set's name is the second piece of the group, so
// dim:new:1 obeys the switch for new. A group without the dim prefix stays under any switch, and
// none overrules a set that is switched on.
test.each([
  [{}, ['dim', 'dim:sections', 'dim:new:1', 'link']],
  [{ overall: false, zones: true }, ['dim:sections', 'dim:zones', 'dim:new:1', 'link']],
  [{ new: false }, ['dim', 'dim:sections', 'link']],
  [{ none: true, overall: true }, ['link']],
])('automatic dimensions under %j', (auto_dims, groups) => {
  const extra = ['dim', 'dim:sections', 'dim:zones', 'dim:new:1', 'link'].map(
    (g) => dimPrims(0, 0, 9, 0, '9', true, g)[0],
  );
  const { views } = drawn({ auto_dims }, layoutOf([], { views: { extra } }));
  expect(views.front.extra.map(({ g }) => g)).toEqual(groups);
});

test("dimensions follow their parts, and take the view's style and unit unless they have their own", () => {
  // End b hangs on the corner of Q1, so its stored x of 100 gives way to 100 + 25 and the text
  // reads 125.
  const dim = { t: 'dim', dt: 'h', off: 20, a: { x: 0, y: 0 }, b: { k: 'Q1', ax: 0, ay: 0, x: 100, y: 50 } };
  const { shapes, userPrims } = drawn({
    items: { Q1: { dx: 25 } },
    view_opts: { inside: { dim_style: 'tick', dim_units: 'mm' } },
    shapes: {
      inside: [
        { ...dim, id: 's1', lock: '0' },
        7,
        { ...dim, id: 's2', style: 'arrow', units: '', lock: '1' },
      ],
    },
  }).views.inside;
  const summary = (id: string) =>
    userPrims.filter(({ g }) => g === id).map((p) => (p.t === 'text' ? p.v : p.t));
  // The first shape has no style or unit and takes both from the view: tick ends are lines, arrow
  // heads are polygons.
  expect(summary('s1')).toEqual(['line', 'line', 'line', 'line', 'line', '125mm']);
  // An empty unit is still a unit of its own, so the view's mm is not added.
  expect(summary('s2')).toEqual(['line', 'line', 'line', 'poly', 'poly', '125']);
  // The 7 among the shapes is dropped, and a lock of '0' ends as no lock.
  expect(shapes.map(({ lock }) => lock)).toEqual([undefined, 1]);
});

test('a missing layout gives one without views', () => {
  expect(applyMovesV2(null as never, null)).toMatchObject({ views: {}, hidden: {}, orphans: [] });
});

test('placements without a key get one from what they draw, or their pid', () => {
  const keyless = (pid: string, fields: object) => ({ ...box('', [0, 0, 1, 1], fields), pid });
  const part = { role: 'feeder', def_id: 12, attrs: { TAG: 'Q1' } };
  const items = [
    keyless('a', part),
    keyless('b', part),
    keyless('c', { role: 'meter', line_id: 3, designation: 'P1' }),
    keyless('add:inside:1', part),
    keyless('in:plate', {}),
  ];
  const { byPid, byKey } = indexKeys({ views: { inside: { items } } } as never);
  // A key is made of view, role, definition, name and a running number that separates equal parts.
  // A missing definition counts as 0, and the designation serves where there is no tag. The added
  // symbol keeps its pid although it describes the same part as the first two.
  expect(Object.values(byPid)).toEqual([
    'inside:feeder:12:Q1:1',
    'inside:feeder:12:Q1:2',
    'inside:meter:0:P1:1',
    'add:inside:1',
    'in:plate',
  ]);
  expect(byKey.inside?.['inside:feeder:12:Q1:2']).toBe(items[1]);
});
