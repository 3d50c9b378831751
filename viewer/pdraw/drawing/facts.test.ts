import { describe, expect, it } from 'vitest';
import { feeder, panelRecord, wallBox } from '../../../devapp/sample/offer/lines.ts';
import { layoutInputs } from '../../../devapp/testing/drawing.ts';
import { plainLayout } from '../../../devapp/testing/views.ts';
import { sha1 } from '../base/hashes.ts';
import type { Placement } from '../base/layout.ts';
import { mkPl } from '../layout/placement.ts';
import { rulesWith } from '../rules/overrides.ts';
import { discrepancies } from './discrepancies.ts';
import { drawingFacts, estimateEnclosure, nowFacts } from './facts.ts';

describe('the facts of a drawing', () => {
  const lines = [
    wallBox(800, 1200, 300, { def_id: 7 }),
    feeder('MCCB', 100, 3, { qty: 2, size: { w: 80, h: 140, source: 'dim' } }),
  ];
  const record = panelRecord('SMDB', lines, { lines_hash: 'abc' });
  const { model, rules } = layoutInputs(record);
  const unit = (n: number, w: number, h: number, fields?: Partial<Placement>) =>
    mkPl(`in:${n}`, 'MCCB_3P', 0, 0, w, h, { pk: `feeder:2:${n}`, skey: `k${n}`, ...fields });
  const scaledByLayout = unit(1, 40, 70);
  const auto = plainLayout(
    { items: [mkPl('in:plate', 'MOUNT_PLATE', 0, 0, 9, 9), scaledByLayout, unit(2, 80, 140)] },
    { profile: 'SMDB2', mode: 'drovik', notDrawn: [{ pid: 'fr:kwh', tag: '', text: '', why: 'door' }] },
  );

  it('call only those parts resized that the user resized', () => {
    const drawn = plainLayout({ items: [scaledByLayout, unit(2, 150, 90, { rot: 90, resized: true })] });
    expect(drawingFacts(model, auto, drawn, record, rules)).toEqual({
      v: 1,
      vk: '',
      lines_hash: 'abc',
      sizes_hash: sha1('2:80:140:0'),
      size_source: 'dim',
      brand: '',
      encl: { w: 800, h: 1200, d: 300, def_id: 7, source: 'orvel_lines' },
      parts: [
        { skey: 'k1', tag: 'Q1', w: 80, h: 140, src: 'dim', resized: 0 },
        { skey: 'k2', tag: 'Q2', w: 80, h: 140, src: 'dim', resized: 1, dw: 90, dh: 150 },
      ],
      not_drawn: [],
      estimate: 0,
      profile: 'SMDB2',
      mode: 'drovik',
    });
  });

  it('differ from those of the unchanged panel only in what was not drawn', () => {
    const saved = { scene: { facts: drawingFacts(model, auto, null, record, rules) } };
    expect(discrepancies(saved, nowFacts(model, auto, record, rules))).toEqual([
      {
        code: 'not_drawn',
        severity: 'warning',
        msg: '%1 parts did not fit: %2',
        args: [1, 'fr:kwh'],
        text: '1 parts did not fit: fr:kwh',
        en: '1 parts did not fit: fr:kwh',
        text_ar: 'قطع لا مكان لها (1): fr:kwh',
        ar: 'قطع لا مكان لها (1): fr:kwh',
      },
    ]);
  });

  it('take the box that the pricing system named, and are an estimate without any', () => {
    const encl = { w: 600, h: 800, d: 250, source: 'orvel_explain' };
    const bare = { orvel: { warning: 'not_current' } };
    const now = (known = {}) => nowFacts(layoutInputs(bare).model, auto, bare, rules, known);
    expect(now()).toMatchObject({
      encl: { w: 800, source: 'website_estimate' },
      estimate: true,
      orvel_replaced: true,
    });
    expect(now({ encl })).toMatchObject({ encl, estimate: false });
  });
});

describe('discrepancies', () => {
  const box = (w: number, d = 300) => ({ w, h: 1200, d });
  const part = (skey: string, w: number, fields = {}) => ({
    skey,
    tag: skey.toUpperCase(),
    w,
    h: 130,
    ...fields,
  });
  const REPLACED = 'Orvel’s picture was replaced (EPLAN / AutoCAD draw)';

  it.each<[unknown, unknown, string[]]>([
    [null, 'nothing', []],
    [{ parts: [null], not_drawn: 'Q1', encl: [] }, { parts: 7, sizes: null, variant: 'x' }, []],
    [{ lines_hash: 'a' }, { lines_hash: 'b' }, ['The panel’s items changed since this drawing']],
    [{ lines_hash: 'a' }, { lines_hash: '' }, []],
    [
      { variant_key: '9|0' },
      { vk: '', labels: { '9|0': 'Old' } },
      ['Drawn for another transformation (Old)'],
    ],
    [{}, { variant: { key: '9|0' } }, ['Drawn for another transformation (Panel default)']],
    [{ vk: '9|0' }, {}, []],
    [{ encl: box(800) }, { enclosure: box(801, 0) }, []],
    [
      { encl_w: '800', encl_h: 1200, encl_d: 300 },
      { encl: box(801.5, 0) },
      ['Enclosure: drawing 800×1200×300, offer 802×1200'],
    ],
    [
      { facts: { parts: [part('a', 75, { resized: 1 }), part('%2', 75), part('c', 75), part('gone', 75)] } },
      { sizes: { a: part('a', 90), '%2': part('b', 90), c: part('c', 76) }, brand_name: 'ABB' },
      ['%2: drawn 75×130, size 90×130 (ABB)', 'A was resized by hand'],
    ],
    [{ not_drawn: ['Q3', { tag: 'Q4' }, { pid: 'p9' }, ''] }, {}, ['3 parts did not fit: Q3, Q4, p9']],
    [{ estimate: 1 }, {}, ['Enclosure estimated by the website']],
    [{ estimate: 1 }, { encl: box(800) }, []],
    [{ orvel_current: '0', facts: {} }, {}, [REPLACED]],
    [{ orvel_current: null }, { orvel_current: 0 }, []],
  ])('of %j against %j', (saved, now, texts) => {
    expect(discrepancies(saved, now).map(({ text }) => text)).toEqual(texts);
  });
});

// The plate of 500 × 700 is 445 × 675, that of 600 × 800 × 250 is 545 × 775, that of 600 × 1000 × 300 is 550 × 970.
it.each([
  [300, 445, 'no depth'],
  [250, 446, 'shallow'],
  [300, 446, 'deep'],
  [401, 446, undefined],
])('estimates the box for %i A and a plate %i wide', (incomer_a, need_w, name) => {
  const candidates = [
    { name: 'cubicle', w: 800, h: 1800, d: 600 },
    { name: 'deep', w: 600, h: 1000, d: 300 },
    { name: 'shallow', w: 600, h: 800, d: 250 },
    { name: 'no depth', w: '500', h: 700 },
    null,
  ];
  expect(
    estimateEnclosure({ varo3d: { incomer_a, need_w, need_h: 600 } }, candidates, rulesWith())?.name,
  ).toBe(name);
});
