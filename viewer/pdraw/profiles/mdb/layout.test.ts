/*
 * Lays out invented panels of type MDB from sample price lines and compares the resulting
 * coordinates, notes and refusals with fixed numbers. Each case goes through the whole chain from
 * record to layout, so a changed default in the profile or a changed sample size shifts many of
 * the numbers at once. The cases cover how sections come about, then the single cubicle in rows,
 * both Drovik drawings and the line-up. A breaker is found by its id, which counts the price line
 * and then the piece within its quantity: `in:feeder:2:3` is the third piece of the second line.
 */
import { describe, expect, test } from 'vitest';
import {
  cubicle,
  feeder,
  incomer,
  metering,
  panelRecord,
  wallBox,
} from '../../../../devapp/sample/offer/lines.ts';
import { sampleSymbols } from '../../../../devapp/sample/symbols/index.ts';
import { boxOf, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { Layout } from '../../base/layout.ts';
import type { PricedLine } from '../../base/record.ts';
import type { StoredSymbol } from '../../base/symbol.ts';
import type { MdbConstants } from './defaults.ts';

/**
 * Keys other than `entry` and `symbols` are constants of the profile, so a test names just those
 * that it changes.
 */
type Options = Partial<MdbConstants> & { entry?: string; symbols?: StoredSymbol[] };

function draw(lines: PricedLine[], { entry = 'Bottom', symbols, ...MDB2 }: Options = {}) {
  // The rest of the options goes in as stored rules under the key `MDB2`, the same key by which
  // the layout asks for its constants.
  const record = panelRecord({ type: 'MDB', cable_entry: entry }, lines);
  return drawPanel(record, { symbols, rules: { profiles: { MDB2 } } }).auto;
}

/**
 * Keeps the order of refusal, so the tests that compare the whole list also fix the order in which
 * parts were tried.
 */
const refused = ({ notDrawn }: Layout) => notDrawn.map(({ pid, why }) => `${pid} ${why}`);

/**
 * Links drawn as bare lines, each as x1, y1, x2, y2. Links drawn with a symbol are placements
 * among the view's items and do not show up here.
 */
const plainLinks = ({ views }: Layout) =>
  views.inside.extra.flatMap((p) => (p.t === 'line' && p.g === 'in:links' ? [[p.x1, p.y1, p.x2, p.y2]] : []));

/**
 * Gives a line its own size, which lets a test sit one millimetre on either side of a limit.
 */
const sized = (w: number, h: number): PricedLine => ({ size: { w, h, d: 0, source: 'dim' } });

describe('sections', () => {
  const unsized = (text: string): PricedLine => ({ name: 'ENCLOSURES', enclosure: 1, function: text });

  // Boxes are pairs of x and width. Unsized lines count as 800 mm each (`est_w`) when no line has
  // a size; beside a sized one they are left out and a note says so.
  test.each<[string, PricedLine[], number[][], string[]]>([
    [
      'a quantity',
      [cubicle(800, 2000, 600, { qty: 3 })],
      [
        [0, 800],
        [800, 800],
        [1600, 800],
      ],
      [],
    ],
    [
      'a line without a size',
      [cubicle(1000, 2200, 600), unsized('SIDE WALLS')],
      [[0, 1000]],
      ['encl_no_size'],
    ],
    [
      'no size at all',
      [unsized('CUBICLE'), unsized('CUBICLE')],
      [
        [0, 800],
        [800, 800],
      ],
      [],
    ],
    ['no enclosure', [], [[0, 800]], ['no_enclosure']],
  ])('from %s', (_, lines, boxes, codes) => {
    const { sections, notes } = draw([incomer('MCCB', 250), ...lines]);
    expect(sections.map(({ x, w }) => [x, w])).toEqual(boxes);
    expect(notes.map(({ code }) => code)).toEqual(codes);
  });

  // Without the cap, a quantity of 1e9 would ask for that many section objects.
  test('a mistyped quantity is cut short, with a note', () => {
    const { sections, notes } = draw([cubicle(800, 2000, 600, { qty: 1e9 })]);
    expect(sections).toHaveLength(1000);
    expect(notes.at(-1)?.en).toContain('only 1000 of them');
  });
});

/**
 * Ids follow the position here, while placing goes by current: the 250 A feeder is `3:1` but is
 * placed before the three of `2`.
 */
const BREAKERS = [incomer('MCCB', 630), feeder('MCCB', 100, 3, { qty: 3 }), feeder('MCCB', 250)];

describe('one cubicle', () => {
  const lines = [...BREAKERS, cubicle(800, 2000, 600)];

  // The five breakers are 470 wide together, and four gaps of 30 make 590; centred in 800, the row
  // starts at 105. The incoming cable is 8 wide, twice `line_w`, and runs from 80 above the
  // enclosure to the busbar's top at 60.
  test.each<[string, number[]]>([
    ['in:feeder:2:2', [105, 270, 75, 130]],
    ['in:feeder:3:1', [210, 270, 105, 165]],
    ['in:incomer:1:1', [345, 270, 140, 255]],
    ['in:feeder:2:1', [515, 270, 75, 130]],
    ['in:hbar', [50, 60, 700, 37.33]],
    ['in:link:incomer:1:1:r', [349.67, 97.33, 37.33, 172.67]],
    ['in:link:feeder:2:1:y', [548.5, 97.33, 8, 172.67]],
    ['in:cablelink:feeder:3:1:y', [255.1, 435, 14.81, 90]],
    ['in:incable', [411, -80, 8, 140]],
    ['in:plate1', [25, 25, 750, 1950]],
    ['in:nbar', [60, 1904, 680, 16]],
    ['in:pebar', [60, 1944, 680, 16]],
    ['fr:handle1', [754, 940, 24, 120]],
  ])('has its breakers in a row from the middle out, whatever the entry: %s', (pid, box) => {
    // Drawn with top entry on purpose: the N and PE bars still lie at the bottom, at 2000 - 80 -
    // 16 = 1904 and 2000 - 40 - 16 = 1944.
    expect(boxOf(draw(lines, { entry: 'Top' }), pid)).toEqual(box);
  });

  test('a row that is too tall is dropped whole, and a lower one takes its place', () => {
    const tall = feeder('MCCB', 250, 3, { qty: 2, ...sized(290, 720) });
    const result = draw([
      tall,
      feeder('MCCB', 100),
      feeder('MCCB', 63, 3, sized(581, 100)),
      wallBox(600, 1200, 300),
    ]);
    expect(refused(result)).toEqual(['in:feeder:3:1 width', 'in:feeder:1:2 height', 'in:feeder:1:1 height']);
    // With the tall row gone, the 100 A feeder stands alone in the middle: (600 - 75) / 2 = 262.5.
    expect(boxOf(result, 'in:feeder:2:1')).toEqual([262.5, 270, 75, 130]);
    // A single box of 1200 is below `floor_from_h`, so it hangs on a wall: no plinth is added to
    // the view's height, and the palette is mono.
    expect(result).toMatchObject({ palette: 'mono', views: { front: { h: 1200 } } });
  });

  test('in a tight row the gaps shrink and the bar grows to the outer links; lower rows are linked first', () => {
    const result = draw([feeder('MCCB', 100, 1, { qty: 8 }), cubicle(600, 2000, 600)]);
    // The sixth feeder is the leftmost, as even ones go to the left of the first; it stands
    // exactly at `row_edge`.
    expect(boxOf(result, 'in:feeder:1:6')[0]).toBe(10);
    expect(boxOf(result, 'in:hbar')).toEqual([21.5, 60, 557, 40]);
    const links = result.views.inside.items.filter(({ link }) => link === 'up');
    expect(links.slice(0, 3).map(({ pid }) => pid.slice(-3))).toEqual(['8:y', '6:r', '4:y']);
  });

  test('without phase links it takes the bar symbols that the library has, else lines', () => {
    const result = draw(lines, { phase_links: false });
    // The three-bar busbar is 90 high from y 60, so the links start at 150 and reach the row at
    // 270 after `link_len`.
    expect(placed(result, 'in:hbar')).toMatchObject({ sym: 'BUSBAR_RISER_3P', rot: 90, h: 90 });
    expect(placed(result, 'in:link:feeder:3:1')).toMatchObject({
      sym: 'MCCB_LINK_3P',
      x: 210,
      y: 150,
      h: 120,
    });
    // A breaker below `rst_from_a` gets a plain strip as wide as `line_w`, centred on it: 515 + 75
    // / 2 - 2 = 550.5.
    expect(boxOf(result, 'in:link:feeder:2:1')).toEqual([550.5, 150, 4, 120]);
    expect(plainLinks(draw(lines, { symbols: [] }))[2]).toEqual([415, 150, 415, 270]);
  });
});

describe('the Drovik drawings', () => {
  test('one cubicle hangs the feeders left and right of the incomer', () => {
    const lines = [...BREAKERS, cubicle(800, 2000, 600)];
    const bottom = draw(lines, { single: 'drovik' });
    // The line lies at 0.25 * 2000 - 300 = 200 and the incomer stands on it. Being 255 tall, it
    // starts at -55, above the enclosure's top.
    expect(boxOf(bottom, 'in:incomer:1:1')).toEqual([330, -55, 140, 255]);
    expect(placed(bottom, 'in:feeder:3:1')).toMatchObject({ x: 165, y: 200, w: 165, h: 105, rot: 270 });
    expect(boxOf(bottom, 'in:feeder:2:1')).toEqual([470, 200, 130, 75]);
    // Each breaker counts 5 more than its width. After four of them 585 is used; another 135 makes
    // 720, over the 700 that the cubicle allows.
    expect(refused(bottom)).toEqual(['in:feeder:2:3 width']);

    const top = draw(lines, { single: 'drovik', entry: 'Top' });
    // With top entry the line is at 0.75 * 2000 - 85 = 1415 and the incomer hangs below it. The
    // feeders end 235 above the bottom, so the 105 high one starts at 1660.
    expect(['incomer:1:1', 'feeder:3:1', 'hbar', 'nbar'].map((id) => placed(top, `in:${id}`).y)).toEqual([
      1415, 1660, 1900, 30,
    ]);
    expect(plainLinks(top)[0]).toEqual([400, 1670, 400, 1900]);
  });

  // A difference of 1 mm still counts as an exact fit; at 2 mm the same section is taken, with a
  // note.
  test.each([
    [799, []],
    [798, ['Q0: no section exactly its width — placed in a 800 mm section.']],
  ])('a line-up gives an ACB %d wide its own section', (width, notes) => {
    const lines = [incomer('ACB', 1600, 3, sized(width, 400)), feeder('MCCB', 100, 3, { qty: 4 })];
    const result = draw([...lines, cubicle(600, 2000, 600), cubicle(800, 2000, 600)], { lineup: 'drovik' });
    expect(result.notes.map(({ en }) => en)).toEqual(notes);
    expect(placed(result, 'in:incomer:1:1')).toMatchObject({ y: 1500, sec: 1 });
    expect(boxOf(result, 'in:feeder:2:2')).toEqual([185, 200, 130, 75]);
    // In the 600 section the feeders start at 50, 185 and 320. A fourth would end at 585, past the
    // 550 that remains, and the ACB's section takes no others.
    expect(refused(result)).toEqual(['in:feeder:2:4 width']);
    // The logo is beyond x 600, on the door of the incomer's section, although that is the second
    // one.
    expect(boxOf(result, 'fr:logo')[0]).toBe(646);
  });
});

describe('a line-up', () => {
  const feeders = [feeder('MCCB', 250, 3, { qty: 2 }), feeder('MCCB', 100, 3, { qty: 5 })];
  const cubicles = cubicle(800, 2000, 600, { qty: 2 });
  const lines = [incomer('ACB', 1600, 4), ...feeders, cubicles, metering('analog')];
  const LINE = 'fr:incline:incomer:1:1';

  // The fifth small feeder has a lower row to itself, centred on its section: 1162.5 + 75 / 2 =
  // 1200.
  test.each<[string, number[]]>([
    ['in:incomer:1:1', [220, 935, 360, 330]],
    ['in:lbl:incomer:1:1', [10, 310, 138, 30]],
    ['in:feeder:2:1', [870, 320, 105, 165]],
    ['in:feeder:3:5', [1162.5, 555, 75, 130]],
    ['in:bus2', [814, 130, 772, 40]],
    ['in:link:incomer:1:1:b', [425, 170, 40, 765]],
    ['in:nbar', [20, 1904, 1560, 16]],
    ['fr:incomer:1:1', [295, 935, 210, 330]],
    ['fr:bus2', [830, 137, 740, 26]],
    ['fr:arrow:sec2', [1160.5, 1811, 79, 79]],
    ['fr:pline:sec2', [1187, 150, 26, 1661]],
    ['fr:logo', [30, 50.5, 110, 36]],
    ['fr:name', [1456, 52.5, 114, 32]],
    // The ACB's line stops behind the lamps and the meters.
    [LINE, [387, 150, 26, 108]],
    [`${LINE}:b`, [387, 502, 26, 433]],
    [`${LINE}:2`, [387, 1265, 26, 510]],
  ])('%s', (pid, box) => expect(boxOf(draw(lines), pid)).toEqual(box));

  // The bar's lower edge is at 163.5. The link goes down at 1147.5, crosses at 543, which is 12
  // above the breaker, and ends at its top, 555.
  test('reaches a lower row down the gap at its left, and lists the tags by section', () => {
    const result = draw(lines);
    expect(plainLinks(result)).toEqual([
      [1147.5, 163.5, 1147.5, 543],
      [1147.5, 543, 1200, 543],
      [1200, 543, 1200, 555],
    ]);
    expect(result.sections[0]).toEqual({ x: 0, w: 800, h: 2000, acb: true, parts: ['Q0'] });
  });

  // This piece, from 287 to 347, lies in the stretch between 258 and 502 that the default leaves
  // open.
  test('may show the line between the door items', () => {
    expect(boxOf(draw(lines, { mimic_gap: 'items' }), `${LINE}:1`)).toEqual([387, 287, 26, 60]);
  });

  test('without the line symbol keeps plain links and a drawn mimic', () => {
    const result = draw(lines, { symbols: sampleSymbols().filter(({ key }) => key !== 'F4_BUS_LINE') });
    expect(placed(result, 'in:bus1')).toMatchObject({ sym: 'BUSBAR_H', y: 136.5, h: 27 });
    expect(plainLinks(result)[0]).toEqual([400, 163.5, 400, 935]);
    expect(result.views.front.extra.filter(({ top }) => top)).toHaveLength(6);
  });

  test("an ACB's own digital meter is the M on its line, not a second meter", () => {
    const { views } = draw([incomer('ACB', 1600), cubicles, metering('digital')]);
    const meters = views.front.items.filter(({ role }) => role === 'meter' || role === 'lamp');
    expect(meters.map(({ pid }) => pid)).toEqual(['fr:meter:incomer:1:1']);
  });

  test('with top entry the marks are at the top: a cable beside an arrow, and an arrow for each leaf', () => {
    const many = feeder('MCCB', 100, 3, { qty: 8 });
    const result = draw([incomer('MCCB', 630), many, cubicle(600, 2000, 600), cubicle(1000, 2000, 600)], {
      entry: 'Top',
    });
    // The arrow is 79 wide and would start at 260.5 if centred in the 600 section; beside the
    // cable it starts at 380.5.
    expect(placed(result, 'fr:cable:incomer:1:1')).toMatchObject({ x: 112, y: 20, rot: 180 });
    expect(placed(result, 'fr:arrow:sec1')).toMatchObject({ x: 380.5, y: 20, rot: 270 });
    expect(boxOf(result, 'fr:pline:sec2_2')).toEqual([1335, 99, 26, 51]);
    expect(placed(result, 'in:pebar').y).toBe(60);
  });

  test('shrinks a wide ACB, and refuses what has no section, no row or no height', () => {
    const acbs = incomer('ACB', 1600, 3, { qty: 2, ...sized(1000, 130) });
    const odd = [
      feeder('MCCB', 400, 3, sized(461, 100)),
      feeder('MCCB', 250, 3, { qty: 2, ...sized(300, 800) }),
    ];
    const result = draw([acbs, ...odd, cubicle(500, 2000, 600), cubicle(800, 1800, 600)]);
    // The ACB is scaled by 0.72 to nine tenths of the 800 section, so its height goes from 130 to
    // 93.6 while its middle stays at 1100.
    expect(boxOf(result, 'in:incomer:1:1')).toEqual([540, 1053.2, 720, 93.6]);
    // The lower section stands on the common floor, so its top is at 2000 - 1800 = 200.
    expect(boxOf(result, 'in:sec2')).toEqual([500, 200, 800, 1800]);
    expect(refused(result)).toEqual(['in:incomer:1:2 width', 'in:feeder:2:1 width', 'in:feeder:3:2 height']);
  });

  test('refuses an ACB where the zones leave it no height', () => {
    expect(refused(draw([incomer('ACB', 1600), wallBox(800, 400, 300, { qty: 2 })]))).toContain(
      'in:incomer:1:1 height',
    );
  });
});
