/*
 * Runs sample offers through the real rules, layout inputs and single line diagram, and checks the
 * finished pages by the position and wording of their primitives. `sheetsOf` builds the set of
 * sheets, while `textsOf` and `wordsOf` pick out texts by their group: 'title' for title block and
 * headings, 'table' for table cells, 'cap' for the offer picture. Most expected numbers follow
 * from the standard drawing area, which runs from x 14 to 406 and from y 14 to 239.
 */
import { describe, expect, it, onTestFinished } from 'vitest';
import {
  feeder,
  incomer,
  item,
  metering,
  panelRecord,
  starter,
  wallBox,
} from '../../../devapp/sample/offer/lines.ts';
import { layoutInputs } from '../../../devapp/testing/drawing.ts';
import { plainLayout } from '../../../devapp/testing/views.ts';
import type { Primitive } from '../base/primitive.ts';
import type { PricedLine } from '../base/record.ts';
import { sld } from '../layout/single-line.ts';
import { PD } from '../namespace.ts';
import { rulesWith } from '../rules/overrides.ts';
import { jpgPage } from './offer-picture.ts';
import type { SheetPage } from './page.ts';
import { sheets } from './sheets.ts';
import { logoBox, titleBlock } from './title-block.ts';

const inputs = (lines: PricedLine[], sheet = {}) =>
  layoutInputs(panelRecord({ type: 'SMDB', form: 'Form 4B' }, lines), { rules: { sheet } });

/**
 * The views come from `plainLayout`, not from the lines; the lines shape only the model, and
 * through it the diagram and the tables.
 */
function sheetsOf(lines: PricedLine[], sheet = {}, layout = plainLayout()): SheetPage[] {
  const { model, rules, lib } = inputs(lines, sheet);
  return sheets(model, layout, sld(model, rules, lib), rules, lib, {});
}

const textsOf = (prims: Primitive[], group: string) =>
  prims.filter((p) => p.t === 'text').filter((p) => p.g === group);
const wordsOf = (prims: Primitive[], group: string) => textsOf(prims, group).map(({ v }) => v);
/**
 * For positions that come out of divisions or text widths, where the last digits may differ.
 */
const near = (value: number) => expect.closeTo(value, 4);

describe('the title block', () => {
  const rules = rulesWith();

  it('stands in the lower right corner, under the drawing area, with each value in its cell', () => {
    const info = { project: 'P'.repeat(60), drawing_no: `PD-${'7'.repeat(40)}`, rev: 0, sheet: 2, sheets: 4 };
    const { prims, area } = titleBlock(rules, info);
    expect(area).toEqual({ x: 14, y: 14, w: 392, h: 225, tbx: 220, tby: 245 });
    expect(prims.slice(0, 2)).toMatchObject([
      { x: 10, y: 10, w: 400, h: 277, lw: 'thick' },
      { x: 220, y: 245, w: 190, h: 42, f: '#fff' },
    ]);
    // Leaves out the small texts of size 1.8, so that only the larger ones are compared.
    const values = textsOf(prims, 'title').filter(({ s }) => s !== 1.8);
    // A revision of 0 must show as "0" and not count as missing. The project's 60 letters are cut
    // to 51 and an ellipsis to stay within their cell.
    expect(values.map(({ v, x, y }) => [v, x, y])).toEqual([
      ['VARO', 242, 257],
      ['Varo Group', 242, 264.5],
      [`${'P'.repeat(51)}…`, near(265.2), near(253.9)],
      [info.drawing_no, near(355.72), near(274.9)],
      ['0', near(265.2), near(285.4)],
      ['IEC 61439-1/2', near(352.8), near(285.4)],
      ['2 / 4', near(386.86667), near(285.4)],
      ['FIT', near(221.2), near(285.39)],
    ]);
  });

  it('shows the logo in place of the name, never stretched', () => {
    const { prims } = titleBlock(rules, { logo: 'data:' });
    // The box is centred on x 242, where the name would stand: 227.61 + 28.79 / 2.
    expect(prims[2]).toMatchObject({ t: 'image', x: 227.61, y: 247, w: 28.79, h: 27.5, href: 'data:' });
    expect(wordsOf(prims, 'title')).not.toContain('VARO');
    PD.logoAr = 4;
    onTestFinished(() => void delete PD.logoAr);
    // With a ratio of 4 the width of 40 is the limit and the height becomes 10. In the next line
    // the ratio given with the logo wins over the one in `PD`, and the height is the limit.
    expect(logoBox({}, 40, 27.5)).toEqual({ w: 40, h: 10 });
    expect(logoBox({ logo_ar: 1 }, 40, 27.5)).toEqual({ w: 27.5, h: 27.5 });
  });
});

describe('the sheets', () => {
  // View captions are told from the title block's texts by their height on the page, y 18.
  const captions = ({ prims }: SheetPage) =>
    textsOf(prims, 'title').flatMap(({ v, x, y }) => (y === 18 ? [[v, x]] : []));
  const numbered = (pages: SheetPage[]) =>
    pages.map(({ name, prims }) => `${name} ${wordsOf(prims, 'title').find((v) => v.includes(' / '))}`);

  it('are the arrangement, the single line diagram and the tables', () => {
    const pages = sheetsOf([]);
    expect(numbered(pages)).toEqual(['layout 1 / 3', 'sld 2 / 3', 'tables 3 / 3']);
    // The plain views are 800 by 1200, so the height is the limit: 217 mm are left from y 22 to
    // the area's end at 239. Subtracting 400 × `s` puts the middle of the view under its caption.
    const s = 217 / 1200;
    expect(pages[0].fits).toMatchObject({
      front: { s, tx: near(109.5 - 400 * s), ty: near(22) },
      inside: { s, tx: near(310.5 - 400 * s) },
    });
    expect(captions(pages[0])).toEqual([
      ['FRONT VIEW (DOOR)', 109.5],
      ['INSIDE VIEW (MOUNTING LAYOUT)', 310.5],
    ]);
    // The empty diagram is limited by its width instead, and as a paper view it sits at the top,
    // at y 16, rather than in the middle.
    expect(pages[1].fits?.sld).toMatchObject({ s: 392 / 396, tx: near(14), ty: 16 });
  });

  it.each([
    ['as it is', 'Pump', 50, 258],
    ['as it is where long labels hang beside the title block', 'H'.repeat(40), 30, 258],
    // The second row's labels begin at y 206.21, and 40 H of 2.6 mm are 75.09 long.
    ['smaller where labels would run under the title block', 'H'.repeat(40), 50, 281.298],
  ])('show a single line diagram %s', (_, load_name, qty, height) => {
    // One load name per starter, so each of the `qty` units carries a label of the length under
    // test.
    const pages = sheetsOf([starter('DOL', 4, 'MPCB', { qty, loads: Array(qty).fill({ load_name }) })]);
    // 223 is the room from y 16 to 239. A height of 258 gives a scale of about 0.86; the long
    // labels end at 206.21 + 75.09 and bring it down to about 0.79.
    expect(pages[1].fits?.sld.s).toEqual(near(223 / height));
  });

  it('show a dead front with its covers on, and then off', () => {
    // An empty list of cover parts is enough to get the extra sheet.
    const pages = sheetsOf(
      [],
      {},
      plainLayout({}, { dead_front: true, f4cov: { parts: [], aw: 44, lw: 26 } }),
    );
    expect(numbered(pages)).toEqual(['layout 1 / 4', 'layout2 2 / 4', 'sld 3 / 4', 'tables 4 / 4']);
    // The view with the covers off has its sheet to itself, so its caption stands at 210, the
    // middle of the area.
    expect(pages.flatMap(captions)).toEqual([
      ['FRONT VIEW (DEAD FRONT DOOR)', 109.5],
      ['INSIDE VIEW (DOOR OPEN, COVERS ON)', 310.5],
      ['INSIDE VIEW (MOUNTING LAYOUT, COVERS OFF)', 210],
    ]);
  });
});

describe('the tables', () => {
  const tablesOf = (lines: PricedLine[], sheet = {}) =>
    sheetsOf(lines, sheet).filter(({ name }) => name === 'tables');
  const worded = (text: string) => feeder('MCB', 16, 1, { function: text });
  // The description column begins at 14 + 34 + 34 + 14 = 96, and its text 1.2 further in; leaving
  // out bold text drops the header.
  const description = (text: string) =>
    textsOf(tablesOf([worded(text)])[0].prims, 'table').filter(({ x, b }) => x === 97.2 && !b);

  // The accessories name the incomer as their parent, so they turn up in its description and get
  // no row. Tags count on across lines: eight feeders take Q1 to Q8, the next two Q9 and Q10.
  it('describe the enclosure, and list each priced line once', () => {
    const main = incomer('MCCB', 630, 4);
    const [{ prims }] = tablesOf([
      wallBox(800, 1200, 300),
      main,
      item('SHUNT TRIP', { parent: main.def_id }),
      item('KEY LOCK', { parent: main.def_id }),
      metering('lamps'),
      feeder('MCB', 32, 3, { qty: 8 }),
      feeder('MCB', 16, 1, { qty: 2, section: 2 }),
    ]);
    expect(wordsOf(prims, 'table')).toEqual(
      [
        ['Item', 'Value'],
        ['Enclosure', 'WALL MOUNTED ENCLOSURE 800X1200X300 IP54'],
        ['Dimensions (W × H × D)', '800 × 1200 × 300 mm'],
        ['Protection', 'IP54'],
        ['Form of separation', 'Form 4b'],
        ['Cable entry', 'Bottom'],
        ['Main incomer', 'Q0 — MCCB 4P 630A 25KA'],
        ['Main busbar', '630 A, 3P+N, 25 kA'],
        ['Metering', 'PHASE INDICATION LAMPS R/Y/B'],
        ['Function', 'Designation', 'Qty', 'Description', 'Section'],
        ['Incomer', 'Q0', '1', 'MCCB 4P 630A 25KA — Included options: SHUNT TRIP; KEY LOCK', '1'],
        ['Feeder', 'Q1..Q8', '8', 'MCB 3P 32A 10KA', '1'],
        ['Feeder', 'Q9, Q10', '2', 'MCB 1P 16A 10KA', '2'],
      ].flat(),
    );
  });

  it('wrap a long text to four lines and mark the cut', () => {
    const lines = description('word '.repeat(300));
    // A full line holds 46 words, which is 46 × 4 letters and 45 spaces, or 229; the last has the
    // ellipsis on top.
    expect(lines.map(({ v, y, s }) => [v.length, y, s])).toEqual(
      [99.9, 102.9, 105.9, 108.9].map((y, i) => [i < 3 ? 229 : 230, near(y), 2.4]),
    );
    expect(lines[3].v).toMatch(/word…$/);
  });

  // The emoji is two UTF-16 units. It must move to the next line whole, as half of it would not be
  // a valid character.
  it('cut an endless word between characters', () => {
    expect(description(`${'i'.repeat(232)}😀`)[0].v).toBe('i'.repeat(232));
  });

  // The size drops from 2.4 to 289.6 / 166.6, rounded to 1.74.
  it('set a cell of capitals smaller rather than let it run into the next', () => {
    // 200 M are 166.6 text sizes wide, and the cell has 289.6 mm for them.
    expect(description('M'.repeat(200))[0].s).toBe(1.74);
  });

  const [oneLine, fourLines] = [worded('MCB'), worded('word '.repeat(300))];
  const times = (count: number, line: PricedLine) => Array<PricedLine>(count).fill(line);

  // Under the enclosure the parts begin at y 90 (97 with metering), on further sheets at 23.
  it.each([
    ['no row', [], {}, [[0, 96.5]]],
    ['21 rows at their full height', times(21, oneLine), {}, [[21, 233]]],
    ['22 rows a little lower', times(22, oneLine), {}, [[22, 239]]],
    ['26 rows beside metering', [metering('digital'), ...times(26, oneLine)], {}, [[26, 239]]],
    [
      '27 rows',
      times(27, oneLine),
      {},
      [
        [26, 239],
        [1, 36],
      ],
    ],
    [
      'tall rows',
      times(26, fourLines),
      {},
      [
        [10, 239],
        [15, 239],
        [1, 45],
      ],
    ],
    [
      'more rows than the rules allow',
      times(3, oneLine),
      { parts_rows_per_page: 2 },
      [
        [2, 109.5],
        [1, 36],
      ],
    ],
    [
      'rules that allow none',
      times(2, oneLine),
      { parts_rows_per_page: 0 },
      [
        [1, 103],
        [1, 36],
      ],
    ],
  ])('end within the drawing area with %s', (_, lines, sheet, expected) => {
    // For each sheet, the number of feeder rows and the lower edge of the lowest table cell. With
    // 21 rows that edge is 90 + 22 × 6.5 = 233, the header included.
    const found = tablesOf(lines, sheet).map(({ prims }) => [
      wordsOf(prims, 'table').filter((v) => v === 'Feeder').length,
      Math.max(...prims.map((p) => (p.t === 'rect' && p.g === 'table' ? p.y + p.h : 0))),
    ]);
    expect(found).toEqual(expected.map(([rows, bottom]) => [rows, near(bottom)]));
    for (const [, bottom] of found) expect(bottom).toBeLessThanOrEqual(239);
  });

  // The title block takes the whole height here. The first sheet then lists no part and the two
  // others one each, which makes three.
  it('come to an end on a sheet that has no room at all', () => {
    expect(tablesOf(times(2, oneLine), { title_h: 290 })).toHaveLength(3);
  });
});

describe('the offer picture', () => {
  // The extra rectangle covers the whole view, so its place on the page shows how the view was
  // fitted.
  const layout = plainLayout({ extra: [{ t: 'rect', x: 0, y: 0, w: 800, h: 1200 }] });
  const placed = ({ prims }: SheetPage) => textsOf(prims, 'cap').map(({ v, x, y }) => [v, x, y]);

  it('shows both views over the panel’s name and facts', () => {
    const { model, rules, lib } = inputs([incomer('MCCB', 250)]);
    const page = jpgPage(model, layout, rules, lib, { panel: 'N'.repeat(45), logo: 'data:' });
    expect(page).toMatchObject({ name: 'jpg', w: 400, h: 300, lwScale: 0.55 });
    // The height is the limit: 270 / 1200 makes the view 180 wide, and centring it in the 188 from
    // x 204 puts it at 208.
    expect(page.prims[0]).toMatchObject({ x: 208, y: 10, w: 180, h: 270 });
    expect(placed(page)).toEqual([
      ['FRONT', 102, 8],
      ['INSIDE', 298, 8],
      [`${'N'.repeat(39)}…`, 8, 291],
      ['SMDB  ·  Form 4B  ·  800 × 1200 × 300 mm  ·  250A 3P 25kA', 8, 297],
    ]);
    // The logo ends at 392, the right end of the band, and comes last in the list.
    expect(page.prims.at(-1)).toMatchObject({ t: 'image', x: 378.39, y: 285.5, w: 13.61, h: 13 });
  });

  // An empty record has no type, form or incomer, so the facts shrink to the size, and a depth of
  // 0 is dropped from that as well.
  it('shows the door alone when the rules say so, and leaves out what is not known', () => {
    const { model, rules, lib } = layoutInputs({}, { rules: { sheet: { jpg_views: 'front' } } });
    const page = jpgPage(model, { ...layout, size: { w: 800, h: 1200, d: 0 } }, rules, lib, { panel: 'N' });
    expect(placed(page)).toEqual([
      ['FRONT', 200, 8],
      ['N', 8, 291],
      ['800 × 1200 mm', 8, 297],
      ['VARO', 392, 295],
    ]);
  });
});
