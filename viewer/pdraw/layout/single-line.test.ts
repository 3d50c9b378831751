/*
 * Checks the single line diagram through its finished view: placed symbols, texts and lines with
 * their exact coordinates on paper. `diagram` turns priced lines into a model with rules and
 * symbols and passes them to `sld`; `boxes`, `texts` and `lines` reduce the view to bare rows that
 * can be compared. The cases go from one full panel to missing parts, then to the limits at which
 * circuits move to a second busbar or labels are cut.
 */
import { describe, expect, it } from 'vitest';
import {
  busCoupler,
  feeder,
  incomer,
  metering,
  panelRecord,
  starter,
} from '../../../devapp/sample/offer/lines.ts';
import { layoutInputs } from '../../../devapp/testing/drawing.ts';
import type { LayoutView } from '../base/layout.ts';
import type { PricedLine } from '../base/record.ts';
import { sld } from './single-line.ts';

function diagram(lines: PricedLine[], sheet = {}) {
  const { model, rules, lib } = layoutInputs(panelRecord('SMDB', lines), { rules: { sheet } });
  return sld(model, rules, lib);
}

const boxes = ({ items }: LayoutView) => items.map(({ pid, sym, x, y, w, h }) => [pid, sym, x, y, w, h]);
const texts = ({ extra }: LayoutView) => extra.filter((prim) => prim.t === 'text');
/**
 * Line weight tells the kinds apart here: `heavy` finds the busbars, `thin` the route between two
 * of them.
 */
const lines = ({ extra }: LayoutView, lw: string) =>
  extra.flatMap((p) => (p.t === 'line' && p.lw === lw ? [[p.x1, p.y1, p.x2, p.y2]] : []));
const feeders = (qty: number) => feeder('MCB', 16, 1, { qty });

describe('the single line diagram', () => {
  it('draws supply, incomer, metering and each circuit in its place', () => {
    const view = diagram([
      incomer('MCCB', 630, 4, { loads: [{ load_name: 'TR-1', cable_name: '4x240' }] }),
      metering('digital'),
      feeder('MCB', 16, 1, { loads: [{ cable_name: '3x2.5' }] }),
      starter('DOL', 4),
    ]);
    // Supply, incomer and transformer share the centre line x = 60 and stack without gaps: 6 + 12
    // = 18, 18 + 22 = 40. The starter was priced after the feeder but stands left of it, with its
    // three devices stacked at 60, 82 and 104. Circuit centres lie 30 apart, at 29 and 59.
    expect(boxes(view)).toEqual([
      ['sld:supply', 'SLD_SUPPLY', 54, 6, 12, 12],
      ['sld:incomer:1:1', 'SLD_MCCB', 52.75, 18, 14.5, 22],
      ['sld:ct', 'SLD_CT', 54, 40, 12, 10],
      ['sld:meter0', 'SLD_METER', 74, 41, 9, 9],
      ['sld:lamp0', 'SLD_LAMP', 90, 42, 7, 7],
      ['sld:lamp1', 'SLD_LAMP', 99, 42, 7, 7],
      ['sld:lamp2', 'SLD_LAMP', 108, 42, 7, 7],
      ['sld:starter:4:1', 'SLD_MCCB', 21.75, 60, 14.5, 22],
      ['sld:starter:4:1:k', 'SLD_CONTACTOR', 21.75, 82, 14.5, 22],
      ['sld:starter:4:1:ol', 'SLD_OVERLOAD', 21.75, 104, 14.5, 17.11],
      ['sld:feeder:3:1', 'SLD_MCB', 51.75, 60, 14.5, 22],
    ]);
    // Circuit labels begin 5 below the last device, at 82 + 5 = 87 for the feeder, and each
    // further line of a label moves 2.99 to the right.
    expect(texts(view).map(({ v, x, y, s, b }) => [v, x, y, s, b])).toEqual([
      ['INCOMING SUPPLY', 70, 9, 3.2, 1],
      ['TR-1 — 4x240', 70, 13.5, 2.6, 0],
      ['Q0  MCCB', 69, 25, 3.2, 1],
      ['630A 4P 25kA', 69, 29.5, 2.8, 0],
      ['MCCB 4P 630A 25KA', 69, 33.5, 2.4, 0],
      ['DIGITAL MULTIFUNCTION METER WITH 3 X CT', 120, 46, 2.4, 0],
      ['BUSBAR  630 A  3P+N  25 kA', 14, 54.4, 2.8, 1],
      ['S1 DOL', 24.84, 126.11, 2.6, 1],
      ['4 kW 8A 3P', 27.83, 126.11, 2.6, 0],
      ['Q1 MCB', 54.84, 87, 2.6, 1],
      ['16A 1P 10kA C', 57.83, 87, 2.6, 0],
      ['3x2.5', 60.82, 87, 2.6, 0],
    ]);
    // Two circuits at a pitch of 30 make the bar 60 long, from 14 to 74.
    expect(lines(view, 'heavy')).toEqual([[14, 56, 74, 56]]);
    expect(view).toMatchObject({ w: 396, h: 164, paper: true, notes: [] });
  });

  it('names a second incomer and a bus coupler, and draws no load behind them', () => {
    const view = diagram([
      incomer('ACB', 2500, 4),
      incomer('MCCB', 630, 4, { loads: [{ load_name: 'Generator' }] }),
      busCoupler('ACB', 2500, 4),
      feeder('MCB', 16, 1),
    ]);
    // Rotated and bold together pick the first label line of each circuit; the supply and busbar
    // titles drop out.
    const labels = texts(view).filter(({ rot, b }) => rot && b);
    expect(labels.map(({ v }) => v)).toEqual(['BUS COUPLER Q2 ACB', 'INCOMER Q1 MCCB', 'Q3 MCB']);
    // Three circuits but one polygon: only the plain feeder ends in a load.
    expect(view.extra.filter(({ t }) => t === 'poly')).toHaveLength(1);
  });

  it('draws a bare busbar for a panel without parts, and says that the incomer is missing', () => {
    const view = diagram([]);
    // With no incomer a plain line bridges the 22 that its symbol would take, from the supply at
    // 18 down to 40.
    expect(lines(view, 'normal')[0]).toEqual([60, 18, 60, 40]);
    expect(lines(view, 'heavy')).toEqual([[14, 46, 64, 46]]);
    expect(texts(view).map(({ v }) => v)).toEqual(['INCOMING SUPPLY', 'BUSBAR']);
    expect(view).toMatchObject({ h: 154, notes: [{ code: 'no_incomer' }] });
  });

  it.each([
    ['analog', ['A', 'V']],
    ['ammeter', ['A']],
    ['lamps', []],
  ] as const)('shows %s metering as the meters %j', (kind, meters) => {
    // Items without a `TYPE` yield an empty array, which `flatMap` drops, so only the meters
    // remain.
    expect(diagram([metering(kind)]).items.flatMap(({ attrs }) => attrs.TYPE ?? [])).toEqual(meters);
  });

  it('keeps up to 26 circuits on one busbar', () => {
    // Each count is tried, since the spacing depends on it. 154 is the height with a single
    // busbar, and the message names the count that fails.
    for (let count = 1; count <= 26; count++) expect(diagram([feeders(count)]).h, `${count}`).toBe(154);
  });

  it('continues further circuits on a second busbar, joined by a dashed route', () => {
    // The first bar is 378 - 14 = 364 long, which is 26 circuits at a pitch of 14; the other four
    // take 56 on the second bar.
    const view = diagram([feeders(30)]);
    expect(lines(view, 'heavy')).toEqual([
      [14, 46, 378, 46],
      [14, 150, 70, 150],
    ]);
    // The route leaves the first bar 4 beyond its right end, runs back 6 above the second one and
    // enters that from 4 left of its start.
    expect(lines(view, 'thin').join(' ')).toBe(
      '378,46,382,46 382,46,382,144 382,144,10,144 10,144,10,150 10,150,14,150',
    );
    expect(texts(view).map(({ v }) => v)).toContain('BUSBAR  (continued)');
  });

  it('follows the pitch limits of the rules, and survives senseless ones', () => {
    // A tighter pitch also shrinks the label text, to 2 from the 2.6 of a roomy diagram.
    expect(texts(diagram([feeders(40)], { sld_min_pitch: 10 })).at(-1)?.s).toBe(2);
    // Four items are the supply and the three breakers: limits of zero must not lose a circuit.
    expect(diagram([feeders(3)], { sld_min_pitch: 0, sld_max_pitch: 0 }).items).toHaveLength(4);
  });

  // 46 characters fit; from 47 on, 44 are kept before the ellipsis. Each emoji takes two UTF-16
  // units, so 43 + 4 = 47 is too long, and a cut at 44 would split the first emoji. It is dropped
  // whole, which leaves 43.
  it.each([
    ['x'.repeat(46), 'x'.repeat(46)],
    ['x'.repeat(47), `${'x'.repeat(44)}…`],
    [`${'x'.repeat(43)}😀😀`, `${'x'.repeat(43)}…`],
  ])('shortens the label %s', (load_name, shown) => {
    expect(texts(diagram([feeder('MCB', 16, 1, { loads: [{ load_name }] })])).at(-1)?.v).toBe(shown);
  });
});
