/*
 * Draws whole Form 4 panels from lists of priced lines and compares the resulting sections, boxes,
 * notes and inside and front views with exact figures. Two sample line-ups, one of compartments
 * and one with ACBs, feed most cases, and a case changes the panel type, cable entry, stored
 * constants or single lines to bring out one rule. Since draw builds a new layout on each call,
 * the cases do not depend on their order. The figures belong together: changing a line's height,
 * current or place in a sample moves boxes or renames pids in many cases at once.
 */
import { describe, expect, it } from 'vitest';
import {
  busCoupler,
  feeder,
  form4Section,
  incomer,
  item,
  metering,
  panelRecord,
  starter,
} from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, type DrawOptions, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { Layout, LayoutView } from '../../base/layout.ts';
import type { PricedLine } from '../../base/record.ts';

interface Options extends Pick<DrawOptions, 'symbols'> {
  entry?: string;
  /**
   * Goes into the record as dead_front, unlike F4, which reaches the drawing through the rules.
   */
  deadFront?: boolean;
  /** Stored constants of the profile. */
  F4?: object;
}

/**
 * With only a type and lines the cables enter from the bottom and neither symbols nor stored
 * constants are given. The result is the automatic layout out of what drawPanel returns.
 */
function draw(type: string, lines: PricedLine[], { entry = 'Bottom', deadFront, F4, symbols }: Options = {}) {
  const record = panelRecord({ type, form: 'Form 4', cable_entry: entry }, lines, { dead_front: deadFront });
  return drawPanel(record, { symbols, rules: { profiles: { F4 } } }).auto;
}

/**
 * Boxes are x, y, width and height as drawn, so a device of 105 × 165 that is turned reads 165 ×
 * 105. They are compared as one object, so a failure shows the wrong boxes of a case together.
 */
function expectBoxes(layout: Layout, boxes: Record<string, number[]>) {
  expect(Object.fromEntries(Object.keys(boxes).map((pid) => [pid, boxOf(layout, pid)]))).toEqual(boxes);
}

/**
 * Keeps the order of the view's items, which some cases compare as well. A pattern must not have
 * the g flag, because test() would then start from the previous match.
 */
const pids = (view: LayoutView, pattern = /./) =>
  view.items.map(({ pid }) => pid).filter((pid) => pattern.test(pid));
/**
 * Primitives that are not placed items, such as links and bars drawn as plain shapes, are found by
 * their group name in extra.
 */
const group = (view: LayoutView, name: string) => view.extra.filter(({ g }) => g === name);
const codes = ({ notes }: Layout) => notes.map(({ code }) => code);

/** A compartment's height and the size of the device in it. */
const sized = (height: number, w: number, h: number) => ({ height, size: { w, h, d: 100, source: 'dim' } });

/** One section, its cable compartment on the right. From the top: starter 400, feeder 200, space 400, incomer 600. */
const oneSection = (everyBreaker: PricedLine = {}) => [
  form4Section('compartments'),
  form4Section('cables'),
  incomer('MCCB', 630, 4, { ...sized(600, 180, 260), ...everyBreaker }),
  feeder('MCCB', 250, 3, { ...sized(200, 105, 165), ...everyBreaker }),
  starter('DOL', 11, 'MPCB', { ...sized(400, 90, 300), ...everyBreaker }),
  metering('digital'),
];
/**
 * Begins as f4Space builds the key of an automatic door: section 1, height 400. That height is
 * what the three devices leave free: 1600 - 600 - 200 - 400 = 400.
 */
const SPACE = 'f4space:auto:1:400:0:0';

/** From the left: coupler, incomer and ACB feeder 800 each, then a compartment section and its cable compartment. */
const withAcbs = [
  form4Section('compartments'),
  form4Section('cables'),
  form4Section('acb', { qty: 3 }),
  incomer('ACB', 1600, 4, sized(1600, 400, 400)),
  feeder('ACB', 800, 3, sized(1600, 300, 400)),
  busCoupler('ACB', 1600, 4, sized(1600, 400, 400)),
  feeder('MCCB', 400, 3, sized(400, 140, 260)),
  metering('digital'),
];

describe('the Form 4 profile', () => {
  // Type and form must both fit: the MDB is refused for its form and the DB for its type.
  it.each([
    ['MDB', 'Form 2 / 4', true],
    ['MCC', 'FORM4B', true],
    ['MDB', 'Form 2b', false],
    ['DB', 'Form 4', false],
  ])('takes a %s of %s: %s', (type, form, taken) => {
    expect(drawPanel(panelRecord({ type, form }, [])).model.profile === 'F4').toBe(taken);
  });

  it('answers its sections and dimensions', () => {
    // In pids such as starter:5:1 the first number is the line's place in the list, counted from
    // 1. Inserting a line into a sample therefore renames the devices after it.
    const layout = draw('MCC', oneSection());
    expect(layout).toMatchObject({
      size: { w: 1200, h: 2000, d: 600 },
      notes: [],
      f4: { swaps: [], spares: 0 },
      f4cov: null,
    });
    // Section 1 with cables from the bottom starts at the right end, so interleave gives its first
    // section side R and puts the cable compartment at x 600. The compartments run without a gap
    // from 300: 300 + 400 = 700, then 900, 1300 and 1900.
    expect(layout.sections).toMatchObject([
      {
        x: 0,
        kind: 'comp',
        side: 'R',
        comps: [{ y: 300, orvel: true }, { y: 700 }, { y: 900, key: SPACE, orvel: false }, { y: 1300 }],
      },
      { x: 600, kind: 'cc', comps: [] },
    ]);
    expect(layout.views.front.bounds).toEqual({ x0: -140, y0: -140, x1: 1250, y1: 2230 });
    const texts = layout.views.inside.extra.flatMap((prim) =>
      prim.ds && prim.t === 'text' ? `${prim.v} ${prim.s}` : [],
    );
    expect(texts).toEqual(['1200 60', '2000 60', '600mm 50', '600mm 50']);
  });

  it('draws only dimensions for an empty panel, and estimates when no definition is a section', () => {
    // An empty panel must still give a layout of width 0 instead of failing.
    expect(draw('MDB', [])).toMatchObject({ size: { w: 0 }, sections: [], views: { inside: { items: [] } } });
    // The lines still contain compartment sections; without defs they are not recognised as such,
    // so the section is marked est.
    expect(draw('MCC', oneSection(), { F4: { defs: null } }).sections).toMatchObject([{ est: true }]);
  });
});

describe('the inside of a line-up', () => {
  it('turns outgoing devices to a dropper and feeds the incomer from the rear', () => {
    const layout = draw('MCC', oneSection());
    const { inside } = layout.views;
    // The joined string checks the order of the items too: each section brings its frame, bar and
    // plinth, then its compartments from the top. The incomer has no dropper in this list.
    expect(pids(inside).join(' ').replaceAll('in:', '')).toBe(
      'sec1 bus1 plinth1 drop1_1 starter:5:1 lbl:starter:5:1 drop1_2 feeder:4:1 lbl:feeder:4:1 ' +
        'incomer:3:1 lbl:incomer:3:1 sec2 bus2 plinth2 cc2',
    );
    // The dropper runs from 10 below the compartment's top to 10 above its bottom: 700 + 10 = 710,
    // and 200 - 20 = 180. The turned feeder is centred on the same compartment, at 747.5 + 105 / 2
    // = 800.
    expectBoxes(layout, {
      'in:bus2': [614, 136.5, 572, 27],
      'in:drop1_2': [33.5, 710, 27, 180],
      'in:starter:5:1': [90.5, 455, 300, 90],
      'in:feeder:4:1': [90.5, 747.5, 165, 105],
      'in:incomer:3:1': [210, 1470, 180, 260],
      'in:lbl:feeder:4:1': [452, 710, 138, 30],
    });
    expect(placed(layout, 'in:starter:5:1')).toMatchObject({ rot: 90, my: 1, sec: 0, comp: 0 });
    // The link bridges the gap between dropper and device: 33.5 + 27 = 60.5 to 90.5, at the
    // compartment's middle.
    expect(group(inside, 'in:link:feeder:4:1')).toMatchObject([{ x1: 60.5, x2: 90.5, y1: 800 }]);
    // Four poles share the width of 180, so they are 45 apart and the first is centred at 210 +
    // 22.5 = 232.5. The label stands over the second, at 277.5.
    const rear = group(inside, 'in:rear:incomer:3:1');
    expect(rear.slice(0, 2)).toMatchObject([
      { x: 225.5, y: 1400, w: 14, h: 70, pc: 1 },
      { cx: 232.5, cy: 1400, rx: 15.6 },
    ]);
    expect(rear.at(-1)).toMatchObject({ x: 277.5, y: 1376.4, v: 'TO BUSBAR (REAR)' });
  });

  it('mirrors a section whose cables leave on the left, and shrinks a device to its room', () => {
    const second = { section: 2 };
    // An even section number starts at the left end, which gives side L. The feeder then keeps
    // 90.5 from the right wall, 600 - 309.5 - 200, as it does from the left wall on side R.
    const layout = draw('MCC', [
      form4Section('compartments', second),
      feeder('MCCB', 250, 3, { ...second, ...sized(200, 340, 400) }),
    ]);
    // Turned, the breaker would be 400 × 340 in a compartment 200 high. Both sides are halved to
    // 200 × 170, so its proportions stay.
    expectBoxes(layout, {
      'in:feeder:2:1': [309.5, 1715, 200, 170],
      'in:lbl:feeder:2:1': [10, 1710, 138, 30],
    });
    expect(placed(layout, 'in:feeder:2:1').rot).toBe(270);
  });

  it.each([
    { source: 'base', w: 500, h: 400 },
    { source: 'dim+transform', w: 600, h: 400 },
  ])('does not take a compartment for the size of its breaker: $source', (size) => {
    const boxWith = (fields: PricedLine) =>
      boxOf(draw('MCC', [feeder('MCCB', 250, 3, { height: 400, ...fields })]), 'in:feeder:1:1');
    // The reference box comes from a feeder without width or size, so equality means that the
    // given size was ignored. Both sizes are 400 high, just like the compartment.
    expect(boxWith({ width: 600, size: { ...size, d: 100 } })).toEqual(boxWith({}));
  });

  it('gives an MDB a red bar, phase bars, N and PE bars and the route through its coupler', () => {
    const layout = draw('MDB', withAcbs);
    // The main bar is 40 high, from 130 to 170, where the links to the devices begin. The
    // incomer's neutral leaves at 1300 and ends on the N bar: 1300 + 490 = 1790. The 800 A feeder
    // has bars of 20, half the main bar's width, as its current is half the incomer's 1600 A.
    expectBoxes(layout, {
      'in:bus1': [14, 130, 66, 40],
      'in:bc1:x': [40, 1360, 430, 40],
      'in:bc1:t': [230, 130, 590, 40],
      'in:bc1:pn': [530, 1300, 40, 490],
      'in:bus2': [800, 130, 800, 40],
      'in:bus5': [3000, 130, 586, 40],
      'in:link:incomer:4:1:r': [1030, 170, 40, 730],
      'in:link:incomer:4:1:n:n': [1330, 1300, 40, 490],
      'in:link:feeder:5:1:b': [2090, 170, 20, 730],
      'in:riser4:r': [2681, 170, 10, 130],
      'in:link:feeder:7:1:r': [2439.25, 448.33, 51.25, 10],
    });
    // The coupler is left out of the ACBs that get links from the main bar; its in:bc1 pieces
    // carry the route instead.
    expect(pids(layout.views.inside, /drop|link:buscoupler/)).toEqual([]);
    expect(['l', 'pb:y', 'pn'].map((piece) => placed(layout, `in:bc1:${piece}`).ph)).toEqual(['R', 'Y', 'N']);
    // Three touching ACB sections make one stretch from 0 to 2400, and a margin of 60 at both ends
    // leaves 2280.
    expect(group(layout.views.inside, 'in:nepe1')[0]).toMatchObject({ x: 60, y: 1790, w: 2280, h: 16 });
  });

  it('sizes risers by the priced vertical busbar, and can run them down beside the breakers', () => {
    // verticalBusbarCurrent needs both parts of this line: the name says what it is, and the
    // function text gives the amperes.
    const priced = draw('MDB', [...withAcbs, item('COPPER 1000 A', { name: 'VERTICAL BUSBAR' })]);
    // 1000 A of 1600 A would make a riser 25 wide, but the band beside the devices has room for
    // (72.5 - 2 × 4) / 3 = 21.5.
    expectBoxes(priced, { 'in:riser4:r': [2663.75, 170, 21.5, 130] });
    // Without riser_mid the risers stand in the band and reach the lowest link's lower edge, 170 +
    // 381.67 = 551.67, and the R link runs to its own riser. With ne_pe at cc there is no N bar,
    // so the neutral goes on to the zone's bottom: 1300 + 600 = 1900.
    expectBoxes(draw('MDB', withAcbs, { F4: { riser_mid: false, ne_pe: 'cc' } }), {
      'in:riser4:r': [2425.25, 170, 10, 381.67],
      'in:link:feeder:7:1:r': [2425.25, 448.33, 65.25, 10],
      'in:link:incomer:4:1:n:n': [1330, 1300, 40, 600],
    });
  });

  it('puts the bars of an upright incomer on its pins, within its compartment', () => {
    // The pins stop 10 inside the compartment of 1300 to 1900, hence 1310 and 1730 + 160 = 1890.
    // They are no wider than the section's risers, 21.5, although the main bar is 36.
    expectBoxes(draw('MDB', oneSection()), {
      'in:bus1': [14, 132, 586, 36],
      'in:link:incomer:3:1:t:r': [221.75, 1310, 21.5, 160],
      'in:link:incomer:3:1:b:y': [266.75, 1730, 21.5, 160],
      'in:link:incomer:3:1:n:n': [356.75, 1730, 21.5, 160],
    });
  });

  it('routes a plain busbar through the coupler without colours', () => {
    // Leaving MDB out of phase_types turns the phase colours off for this panel, so the leg has no
    // phase.
    const leg = placed(draw('MDB', withAcbs, { F4: { phase_types: ['MCC'] } }), 'in:bc1:l');
    expect([leg.sym, leg.w, leg.ph]).toEqual(['BUSBAR_V', 27, undefined]);
  });

  it('shows arrows and the incoming cable when the rules move them here from the front', () => {
    const layout = draw('MCC', oneSection(), { F4: { arrows: 'inside', incomer_line: 'inside' } });
    // Arrow and cable have the same boxes here as on the front by default; only the view changes.
    // The line starts at the device's edge, 90.5 + 165 = 255.5, and ends at the arrow.
    expectBoxes(layout, {
      'in:arrow:feeder:4:1': [546, 778, 44, 44],
      'in:cable:incomer:3:1': [232, 1775, 136, 115],
    });
    expect(group(layout.views.inside, 'in:pline:feeder:4:1')).toMatchObject([{ x: 255.5, y: 787, w: 290.5 }]);
    expect(pids(layout.views.front, /arrow|cable|line|vbus/)).toEqual([]);
  });
});

describe('the front of a line-up', () => {
  it('has a door for each compartment, under a mimic that is broken at the handles', () => {
    const layout = draw('MCC', oneSection());
    // Lines stop at the handle and go on behind it: the feeder's first piece ends at 47 + 209 =
    // 256 and the second starts at 256 + 88 = 344. The space door has no handle, so its line is
    // one piece of 499. The incomer's last piece fills the gap from the handle's lower edge at
    // 1745 to the cable at 1775.
    expectBoxes(layout, {
      'fr:bot1': [0, 1900, 600, 100],
      'fr:feeder:4:1': [0, 700, 600, 200],
      'fr:hinge1_1_2': [592, 600, 8, 40],
      'fr:hinge1_2_1': [592, 780, 8, 40],
      'fr:handle:feeder:4:1': [256, 760, 88, 80],
      'fr:handle:incomer:3:1': [256, 1665, 88, 80],
      'fr:lamps': [247, 1410, 94, 29],
      'fr:meter': [246, 1499, 96, 96],
      'fr:bus2': [630, 137, 540, 26],
      'fr:vbus1': [34, 320, 26, 793],
      'fr:pline:starter:5:1': [344, 487, 202, 26],
      'fr:pline:feeder:4:1': [47, 787, 209, 26],
      'fr:pline:feeder:4:1:2': [344, 787, 202, 26],
      'fr:arrow:feeder:4:1': [546, 778, 44, 44],
      [`fr:pline:${SPACE}`]: [47, 1087, 499, 26],
      'fr:incline:incomer:3:1': [34, 1692, 222, 26],
      'fr:incline:incomer:3:1:2': [34, 1100, 26, 618],
      'fr:incline:incomer:3:1:3': [287, 1745, 26, 30],
      'fr:cable:incomer:3:1': [232, 1775, 136, 115],
    });
    expect(placed(layout, `fr:space:${SPACE}`)).toMatchObject({ notext: 1, mx: 1, comp: 2 });
    expect(layout.views.front.extra.filter(({ top }) => top)).toMatchObject([
      { v: 'SPACE', x: 300, y: 1064, s: 31.11 },
    ]);
    expect(placed(layout, 'fr:arrow:feeder:4:1').skey).toBe(`${placed(layout, 'in:feeder:4:1').skey}:arrow`);
  });

  it('leaves the lines whole where the handles are removed', () => {
    const layout = draw('MCC', oneSection({ handle: 'no' }));
    expect(pids(layout.views.front, /handle/)).toEqual([]);
    expect(placed(layout, 'fr:feeder:4:1').sym).toBe('F4_FEEDER_FRONT_NH');
    // The feeder's two pieces become one, from 47 to the arrow at 546. The incomer's last piece
    // now begins at the middle of its horizontal line, 1692 + 13 = 1705.
    expectBoxes(layout, {
      'fr:pline:feeder:4:1': [47, 787, 499, 26],
      'fr:pline:starter:5:1': [300, 487, 246, 26],
      'fr:incline:incomer:3:1': [34, 1692, 279, 26],
      'fr:incline:incomer:3:1:3': [287, 1705, 26, 70],
    });
    expect(layout.notes).toMatchObject([{ code: 'f4_no_handle', en: expect.stringMatching(/^3 breaker/) }]);
  });

  it('gives an ACB one door and a line from the busbar to its cable or arrow', () => {
    const layout = draw('MDB', withAcbs);
    // The incomer's pieces leave out the meter and the breaker: 150 to 320, 390 to 935, and 1265
    // to 1775, where the cable starts. The feeder has no meter, so its line runs unbroken from 150
    // to 935.
    expectBoxes(layout, {
      'fr:door2_1': [800, 0, 800, 2000],
      'fr:lock2_1': [1560, 990, 20, 20],
      'fr:incomer:4:1': [1095, 935, 210, 330],
      'fr:meter:incomer:4:1': [1165, 320, 70, 70],
      'fr:incline:incomer:4:1': [1187, 150, 26, 170],
      'fr:incline:incomer:4:1:2': [1187, 390, 26, 545],
      'fr:incline:incomer:4:1:3': [1187, 1265, 26, 510],
      'fr:cable:incomer:4:1': [1132, 1775, 136, 115],
      'fr:pline:feeder:5:1': [1987, 150, 26, 785],
      'fr:arrow:feeder:5:1': [1960.5, 1811, 79, 79],
    });
    expect(pids(layout.views.front, /top|meter|line:buscoupler/)).toEqual([
      'fr:meter:incomer:4:1',
      'fr:top4',
    ]);
  });

  it('turns that line round for cables from the top', () => {
    const layout = draw('MDB', withAcbs, { entry: 'Top' });
    // The line now leaves the breaker upwards and meets the cable at 310 + 115 = 425, and the
    // meter moves below the breaker.
    expectBoxes(layout, {
      'fr:cable:incomer:4:1': [1132, 310, 136, 115],
      'fr:incline:incomer:4:1': [1187, 425, 26, 510],
      'fr:meter:incomer:4:1': [1165, 1305, 70, 70],
    });
    expect(placed(layout, 'fr:arrow:feeder:5:1')).toMatchObject({ y: 310, rot: 270 });
  });

  it.each([
    ['MFM METER 96X96', ['fr:meter:feeder:5:1']],
    ['METERING SET OF 3 CT', []],
  ])('marks the ACB that has the accessory %s', (text, marks) => {
    // The parent is the ACB feeder, at index 4 of the sample. The sample's own metering line is
    // dropped, since it would put a mark on the incomer.
    const accessory = metering('digital', { function: text, parent: withAcbs[4].def_id });
    expect(pids(draw('MDB', [...withAcbs.slice(0, -1), accessory]).views.front, /meter/)).toEqual(marks);
  });

  it('points the lines at the nearest cable compartment, whatever side a section was given', () => {
    // Height 1600 fills a whole section, so each of the five units takes one and the view has one
    // arrow per section.
    const full = feeder('MCCB', 100, 3, { height: 1600, qty: 5 });
    const layout = draw('MCC', [form4Section('compartments', { qty: 5 }), form4Section('cables'), full]);
    const toLeft = layout.views.front.items.filter(({ role }) => role === 'arrow').map(({ mx }) => mx);
    // Three sections end up left of the single cable compartment and two right of it. The
    // outermost right one has side R from interleave, yet its arrow must point left.
    expect(toLeft).toEqual([0, 0, 0, 1, 1]);
  });

  it('gives capacitors a controller, a tall part its own door, and covers what stays free', () => {
    const layout = draw('MCC', [
      form4Section('whole'),
      form4Section('compartments'),
      starter('VFD', 90, 'MCCB', { height: 1400 }),
      { name: 'APFC', function: 'CAPACITOR STEP 50KVAR', height: 999 },
    ]);
    // Parts stand at the bottom and the cover takes the rest: 1900 - 999 = 901 for the capacitors
    // and 1900 - 1400 = 500 for the drive.
    expectBoxes(layout, {
      'fr:pfc:apfc:4:1': [60, 1352.5, 96, 96],
      'fr:free1': [0, 300, 600, 601],
      'fr:free2': [600, 300, 600, 200],
    });
    expect(placed(layout, 'fr:starter:3:1').sym).toBe('SECTION_FS_FRONT');
    expect(pids(layout.views.front, /handle|arrow|lock/)).toEqual(['fr:lock2_1']);
  });

  it('hides the breakers of a dead front behind one door that keeps the metering', () => {
    const layout = draw('MCC', oneSection(), { deadFront: true });
    expect(pids(layout.views.front).join(' ').replaceAll('fr:', '')).toBe(
      'plinth1 door1_df hinge1_df_1 hinge1_df_2 lock1_df lamps meter plinth2 cc2',
    );
    expectBoxes(layout, {
      'fr:hinge1_df_2': [592, 1580, 8, 40],
      'fr:lock1_df': [20, 990, 20, 20],
      'fr:lamps': [247, 1350, 94, 29],
    });
    expect(codes(layout)).toEqual(['f4_dead_front']);
    // Keeps what the hidden breakers' covers need, with the arrow and line sizes of the normal
    // front, 44 and 26. Only the outgoing devices have an arrow, so the incomer's is false.
    expect(layout.f4cov).toMatchObject({
      aw: 44,
      lw: 26,
      parts: [
        { pid: 'in:starter:5:1', sx: 0, sw: 600, busRight: false, arrow: true },
        { key: 'feeder:4:1' },
        { arrow: false },
      ],
    });
  });

  it.each([
    ['no metering', oneSection().slice(0, -1)],
    ['only an ACB incomer', withAcbs],
  ])('lists the door devices of a panel with %s, which has no door for them', (_, lines) => {
    const stops = item('EMERGENCY STOP PUSH BUTTON', { def_id: 90, line_id: 50, qty: 2 });
    // A quantity of 2 gives two entries, one per unit, so that no device goes missing unreported.
    expect(draw('MDB', [...lines, stops]).notDrawn).toEqual(
      [1, 2].map((unit) => ({
        pid: `fr:dd:90:50:${unit}`,
        tag: 'E-STOP',
        text: stops.function,
        why: 'door',
      })),
    );
    expect(draw('MDB', [...oneSection(), stops]).notDrawn).toEqual([]);
  });

  it('keeps plinth and mimic as plain shapes when the library is empty', () => {
    // An MDB is drawn here because it has phase colours otherwise. Its bar falls back to BUSBAR_H,
    // as phase bars also depend on the library.
    const layout = draw('MDB', oneSection(), { symbols: [] });
    expect(group(layout.views.front, 'fr:plinth')).toHaveLength(2);
    expect(group(layout.views.front, 'fr:vbus1')).toMatchObject([{ x: 34, y: 320, h: 793, top: 1 }]);
    expect(
      ['fr:feeder:4:1', 'fr:handle:feeder:4:1', 'in:bus1'].map((pid) => placed(layout, pid).sym),
    ).toEqual(['DOOR', 'HANDLE', 'BUSBAR_H']);
  });
});
