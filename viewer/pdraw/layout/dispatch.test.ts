/*
 * Runs the whole layout step on panels whose profile is a stub that hands back a prepared answer,
 * so what the tests see is what `layout` adds: keys, notes, palette and placements for undrawn
 * parts. `laidOut` registers the stub, normalizes a record of three equal feeders and lays it out.
 * The profile registry and `PD` are shared by the tests, so the order of the first test and the
 * cleanup after each one matter. The last test leaves `layout` aside and checks the dimension sets
 * directly.
 */
import { afterEach, expect, it } from 'vitest';
import { feeder, panelRecord } from '../../../devapp/sample/offer/lines.ts';
import type { LayoutResult, Placement } from '../base/layout.ts';
import type { PanelRecord } from '../base/record.ts';
import { normalize } from '../model/normalize.ts';
import { PD } from '../namespace.ts';
import { library } from '../rules/library.ts';
import { rulesWith } from '../rules/overrides.ts';
import { profiles } from '../rules/registry.ts';
import { applyAutoDims, dimPrims } from './dimensions.ts';
import { layout } from './dispatch.ts';
import { mkPl, note, viewBounds } from './placement.ts';

const unit = (n: number, x: number, y = 0) =>
  mkPl(`in:feeder:1:${n}`, 'S', x, y, 75, 130, { pk: `feeder:1:${n}` });
const view = (name: string, items: Placement[]) => ({
  name,
  w: 300,
  h: 400,
  bounds: viewBounds(300, 400),
  items,
  extra: [],
});

/**
 * The three undrawn entries differ on purpose: unit 1 may also be drawn by a test, unit 3 is not
 * drawn by the key test, and `fr:lamp` belongs to no part.
 */
const answer = (inside: Placement[], front: Placement[] = []): LayoutResult => ({
  views: { inside: view('inside', inside), front: view('front', front) },
  notDrawn: ['in:feeder:1:1', 'in:feeder:1:3', 'fr:lamp'].map((pid) => ({
    pid,
    tag: '',
    text: '',
    why: 'height',
  })),
  notes: [note('own', '', '')],
  size: { w: 300, h: 400, d: 200 },
});

/** Lays three equal feeders out by a profile that answers what it is given. */
function laidOut(result: LayoutResult, record: PanelRecord = {}, rules = {}, designation = '') {
  // Registered before `normalize` runs, since the model carries the name of its profile.
  // Registering again replaces the answer of the test before.
  profiles.register('TEST', { when: () => true, layout: () => result });
  const lines = [feeder('MCCB', 63, 3, { qty: 3, def_id: 1148, designation })];
  return layout(normalize(panelRecord('X', lines, record)), rulesWith(rules), library());
}

// One test installs an engine. Left in place, it would answer for later panels that ask for engine
// "new".
afterEach(() => delete PD.v3d);

// Must stay the first test: `laidOut` registers a profile that is not removed again, and then
// there would be something to draw with.
it('refuses a panel while no profile is loaded', () => {
  expect(() => layout(normalize(), rulesWith(), library())).toThrow(
    'paneldraw-profiles is not loaded (profile SMDB)',
  );
});

it('keys parts by what they are, followers by their leader, and undrawn parts after the drawn ones', () => {
  const follower = (pid: string, follow: string, fields: Partial<Placement>) =>
    mkPl(pid, 'S', 0, 0, 1, 1, { follow, ...fields });
  const { views, notDrawn } = laidOut(
    answer(
      [
        follower('in:lbl', 'in:feeder:1:1', { role: 'label' }),
        unit(2, 0),
        unit(1, 80),
        mkPl('in:nbar', 'S', 0, 0, 1, 1),
      ],
      [
        follower('fr:g', 'in:feeder:1:2', { layer: 'ghost', pk: 'feeder:1:2' }),
        { ...unit(1, 0), pid: 'fr:feeder' },
        follower('fr:arrow', 'fr:feeder', { skey_in: 1 }),
      ],
    ),
    {},
    {},
    'Q: 1',
  );
  // Numbers follow the order in the view, not the unit: unit 2 stands first and gets 1, unit 1
  // gets 2, and the label takes over its leader's 2. The front view counts from 1 again. The ghost
  // follows unit 2, so it ends in 1; the arrow has no role, hence `f`, and `skey_in` turns its
  // `fr:` into `in:`.
  expect([...views.inside.items, ...views.front.items].map(({ skey }) => skey)).toEqual([
    'in:feeder:1148:Q_1:2:label',
    'in:feeder:1148:Q_1:1',
    'in:feeder:1148:Q_1:2',
    'in:nbar',
    'fr:ghost:feeder:1148:Q_1:1',
    'fr:feeder:1148:Q_1:1',
    'in:feeder:1148:Q_1:1:f',
  ]);
  expect(views.inside.items[1]).toMatchObject({
    def_id: 1148,
    size: { w: 75, h: 130, d: 0, source: 'table', base: null },
  });
  // Unit 1 is drawn and the lamp has no part, so neither gets a placement. Unit 3 continues after
  // the two drawn feeders with 3.
  expect(notDrawn.map(({ pl }) => pl?.skey)).toEqual([undefined, 'in:feeder:1148:Q_1:3', undefined]);
  expect(JSON.stringify(notDrawn)).not.toContain('skey');
});

it('completes a bare answer, and lists a part whose symbol cannot be chosen without a placement', () => {
  const bare = laidOut({ views: { front: view('front', []) }, sections: 0 } as never);
  expect(bare).toMatchObject({ profile: 'TEST', palette: 'mono', sections: [] });

  // With `map` null no symbol can be chosen. The part must still be listed, and the layout must
  // not throw.
  profiles.register('TEST', { when: () => true, layout: () => answer([]) });
  const model = normalize(panelRecord('X', [feeder('MCCB', 63)]));
  const { notDrawn } = layout(model, { ...rulesWith(), map: null as never }, library());
  expect([notDrawn[0].pid, notDrawn[0].pl]).toEqual(['in:feeder:1:1', undefined]);
});

it('asks the other engine only for engine "new", and says when that does not cover the panel', () => {
  const codes = (engine: string) => laidOut(answer([]), { engine }).notes.map(({ code }) => code);
  expect(codes('new')).toEqual(['no_enclosure', 'v3d_current', 'own']);
  PD.v3d = { familyFor: () => 'any', layout: () => ({ ...answer([]), notes: [note('other', '', '')] }) };
  expect([codes('new'), codes('current')]).toEqual([
    ['no_enclosure', 'other'],
    ['no_enclosure', 'own'],
  ]);
});

it('gives both views the layout’s palette, unless the rules force one', () => {
  const palette = (own: string, forced: string) =>
    laidOut({ ...answer([]), palette: own }, {}, { sheet: { palette: forced } }).views.front.palette;
  // An empty palette from the rules counts as `auto`, and an empty one from the layout becomes
  // `mono`.
  expect([palette('', 'auto'), palette('drovik', ''), palette('drovik', 'native')]).toEqual([
    'mono',
    'drovik',
    'native',
  ]);
});

// Half a millimetre is allowed. Touching: unit 1 ends at 74.5 and unit 2 starts at 74, which
// shares 0.5. Overlapping: 75 - 74.4 shares 0.6. Leaving: 271 + 130 = 401 in a box 400 high. The
// tags come in the order of the view, so Q3 stands before Q1.
it.each<[string, Placement[], string?]>([
  ['touch', [unit(1, -0.5), unit(2, 74), unit(3, 0, 130)]],
  ['overlap', [unit(3, 74.4), unit(2, 200), unit(1, 0)], 'Q3, Q1'],
  ['leave the box', [unit(1, 0), unit(2, 100, 271)], 'Q2'],
])('warns last when parts %s', (_, items, tags) => {
  const last = laidOut(answer(items)).notes.at(-1);
  if (!tags) return expect(last?.code).toBe('own');
  expect(last).toEqual({
    code: 'parts_clash',
    sev: 'warn',
    en: `Some parts overlap or lie outside the enclosure — check them: ${tags}`,
    ar: `بعض القطع متداخلة أو خارج الخزانة — راجعها: ${tags.replace(',', '،')}`,
  });
});

// The link line has no `ds`, so no switch removes it; `none` wins even over a set that is switched
// on.
it.each([
  [undefined, ['dim', 'link']],
  [{ zones: true, overall: false }, ['dim:zones', 'link']],
  [{ none: true, overall: true }, ['link']],
])('shows the dimension sets of %j', (switches, groups) => {
  const result = answer([]);
  const width = dimPrims(0, 100, 600, 250, 600, true);
  // The fourth primitive is the text, after the line and its two ticks: halfway at (0 + 600) / 2
  // and 6 above the line. The 250 has no effect on a horizontal dimension.
  expect(width[3]).toMatchObject({ x: 300, y: 94, v: '600', s: 22 });
  const link = { t: 'line', x1: 0, y1: 0, x2: 1, y2: 1, g: 'link' } as const;
  result.views.inside.extra = [...width, ...dimPrims(0, 0, 0, 50, '50', false, null, 'zones'), link];
  expect([...new Set(applyAutoDims(result, switches).views.inside.extra.map(({ g }) => g))]).toEqual(groups);
});
