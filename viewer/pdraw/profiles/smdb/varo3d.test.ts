/*
 * Checks the Varo 3D drawing of an SMDB from record to placed parts: the stack on the plate, the
 * mirrored form for top entry, the pairing of feeders, and the notes when the plate is too small.
 * The cases draw a 600 by 800 box and differ in their lines, the cable entry and the symbols. Most
 * expected numbers follow from the plate of 545 by 775 mm at 27.5, 12.5.
 */
import { describe, expect, it } from 'vitest';
import { feeder, incomer, metering, panelRecord, wallBox } from '../../../../devapp/sample/offer/lines.ts';
import { boxOf, drawPanel, placed } from '../../../../devapp/testing/drawing.ts';
import type { Layout } from '../../base/layout.ts';
import type { PricedLine } from '../../base/record.ts';

const record = (lines: PricedLine[], cable_entry = 'Bottom') =>
  panelRecord({ type: 'SMDB', cable_entry }, [wallBox(600, 800, 250), ...lines], { layout_mode: 'varo3d' });

const main = incomer('MCCB', 250);
const lines = [main, feeder('MCCB', 200), feeder('MCCB', 100, 3, { qty: 2 }), metering('digital')];

/**
 * Zone dimensions are told from links and overall dimensions by their ds mark, which also keeps
 * them out of the mirroring.
 */
const zones = ({ views }: Layout) => views.inside.extra.filter(({ ds }) => ds === 'zones');
const zoneTexts = (auto: Layout) => zones(auto).flatMap((prim) => (prim.t === 'text' ? prim.v : []));
const columnTags = ({ views }: Layout) =>
  views.inside.items.flatMap(({ side, attrs }) => (side ? attrs.TAG : []));

describe('three feeders and a meter on a measured plate', () => {
  const { auto } = drawPanel(record(lines));

  it('places everything, in drawing order', () => {
    // The flat 100 A pair comes first, then the 200 A feeder, which faces a SPACE of its own size.
    // The columns start at 12.5 + 10 + 30.23 + 10 = 62.73 and are 75 + 105 = 180 high; with the CT
    // band of 136 the incomer lands at 378.73.
    expect(auto.views.inside.items.map(({ pid, x, y, w, h }) => [pid, x, y, w, h])).toEqual([
      ['in:encl', 0, 0, 600, 800],
      ['in:plate', 27.5, 12.5, 545, 775],
      ['in:duct1', 27.5, 12.5, 45, 775],
      ['in:duct2', 527.5, 12.5, 45, 775],
      ['in:risers', 247.5, 22.5, 105, 356.23],
      ['in:holder', 237.5, 22.5, 125, 30.23],
      ['in:feeder:4:1', 107.5, 62.73, 130, 75],
      ['in:feeder:4:2', 362.5, 62.73, 130, 75],
      ['in:feeder:3:1', 72.5, 137.73, 165, 105],
      ['in:space:feeder:3:1', 362.5, 137.73, 165, 105],
      ['in:ct1', 248.38, 242.73, 33.25, 63],
      ['in:ct2', 283.38, 305.73, 33.25, 63],
      ['in:ct3', 318.38, 242.73, 33.25, 63],
      ['in:incomer:2:1', 247.5, 378.73, 105, 165],
      ['in:nbar', 377.5, 378.73, 16, 378.77],
      ['in:pebar', 206.5, 378.73, 16, 378.77],
      ['in:mrail', 413.5, 443.73, 104, 35],
      ['in:mfuse1', 418.5, 416.23, 18, 90],
      ['in:mfuse2', 436.5, 416.23, 18, 90],
      ['in:mfuse3', 454.5, 416.23, 18, 90],
    ]);
  });

  it('tells the stack and that the plate is too narrow', () => {
    // The width needed is twice the longest feeder, the incomer, two gaps and two side ducts: 330
    // + 105 + 20 + 120 = 575. Too narrow a plate brings a note but refuses no feeder.
    expect(auto.varo3d).toMatchObject({
      face: { w: 545, h: 775, measured: true },
      need_h: 650.23,
      need_w: 575,
      stack: { riser: 30.23, col_a: 180, col_b: 180, ct_band: 136, bottom: 243.77 },
    });
    expect(zoneTexts(auto)).toEqual(['10', '40', '180', '136', '165', '244']);
    expect(auto.notes.map(({ en }) => en)).toEqual([
      'Varo 3D needs a plate 575 mm wide; this one is 545 mm.',
    ]);
  });

  it('mirrors parts and links for top entry, but no dimension', () => {
    const top = drawPanel(record(lines, 'Top')).auto;
    // Mirrored about the plate's middle at y 400, the incomer goes to 800 - 378.73 - 165 = 256.27.
    // The duct is part of the frame and keeps its place.
    expect(['in:incomer:2:1', 'in:holder', 'in:duct1'].map((pid) => placed(top, pid).y)).toEqual([
      256.27, 747.27, 12.5,
    ]);
    // Links come first in extra, so this is the link of the first left feeder, from its inner edge
    // to the centre of the incomer's first pole.
    expect(top.views.inside.extra[0]).toMatchObject({ x1: 237.5, x2: 265, y1: 699.77, y2: 699.77 });
    expect(zones(top)).toEqual(zones(auto));
  });
});

it('pairs only feeders of the same poles, in the text order of their tags', () => {
  const named = ['Q2', 'Q10', 'Q3'].map((designation) => feeder('MCCB', 63, 3, { designation }));
  const { auto } = drawPanel(record([main, feeder('MCCB', 63, 4, { designation: 'A' }), ...named]));
  // The 4-pole feeder A may not fill the free place beside Q3, so both rows end in a SPACE.
  expect(columnTags(auto)).toEqual(['Q10', 'Q2', 'Q3', 'SPACE', 'A', 'SPACE']);
});

it('drops rows from the end until the rest fits, and says what all would need', () => {
  const { auto } = drawPanel(record([main, feeder('MCCB', 100, 3, { qty: 13 })]));
  // Thirteen feeders make seven rows of 75 mm. Six rows would need 794 mm and five need 719, so
  // the last two rows go. As texts, Q7 to Q9 sort behind Q13.
  expect(auto.notDrawn.map(({ tag }) => tag)).toEqual(['Q7', 'Q8', 'Q9']);
  expect(auto.notes.map(({ en }) => en)).toEqual(['Varo 3D needs a plate 869 mm high; this one is 775 mm.']);
  expect(zones(auto).at(-1)).toMatchObject({ v: 'needs 869 mm, plate 775 mm', c: '#d00000', x: 662 });
});

it('draws single risers and flat bars for a board without incomer and library', () => {
  const { auto } = drawPanel(record([feeder('MCCB', 100), metering('digital')]), { symbols: [] });
  expect(auto.views.inside.items.some(({ role }) => role === 'ct' || role === 'fuse')).toBe(false);
  // The incomer's place is planned even without an incomer, so the risers still have a pitch of
  // 35: the third bar starts at 247.5 + 2.5 * 35 - 5 = 330. Neutral and earth have nothing to
  // stand beside and lie flat.
  expect(['in:bar3', 'in:nbar', 'in:pebar'].map((pid) => boxOf(auto, pid))).toEqual([
    [330, 22.5, 10, 251.23],
    [87.5, 691.5, 425, 16],
    [87.5, 731.5, 425, 16],
  ]);
});
