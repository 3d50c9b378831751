/*
 * Checks the symbols against what layouts, rules and palettes ask of them. The records are made
 * once and shared by the tests through `symbols` and `lib`, so a test that changes records has to
 * make its own. For most checks `drawn` places a symbol at its own size and flattens it, `boxOf`
 * measures the result, and `expectNone` gathers the faults by key. Text widths come from
 * Helvetica's metrics, so fit is judged without rendering a page.
 */
import { StandardFontEmbedder, StandardFonts } from '@cantoo/pdf-lib';
import { describe, expect, test } from 'vitest';
import type { Placement } from '../../../viewer/pdraw/base/layout.ts';
import type { Point, Primitive, TextPrimitive } from '../../../viewer/pdraw/base/primitive.ts';
import { mkPl } from '../../../viewer/pdraw/layout/placement.ts';
import { flatten } from '../../../viewer/pdraw/primitives/flatten.ts';
import { library, polesToken } from '../../../viewer/pdraw/rules/library.ts';
import { ROLE_COL, recolour } from '../../../viewer/pdraw/rules/palettes.ts';
import { SYMBOL_MAP } from '../../../viewer/pdraw/rules/symbol-map.ts';
import { sampleSymbols } from './index.ts';

const symbols = sampleSymbols();
const lib = library(symbols);
/**
 * Without the trim, a list that opens with a line break would yield an empty first key.
 */
const words = (list: string) => list.trim().split(/\s+/);
const matching = (pattern: RegExp) => symbols.filter(({ key }) => pattern.test(key));

/** The keys that layouts ask for by name; the others come from the rules' map. */
const NAMED = words(`
  GENERIC_BOX OVERLOAD DIN_RELAY TERMINAL_4MM
  ENCL_FRONT ENCL_INSIDE DB_FRAME DB_WINDOW DOOR MOUNT_PLATE PLINTH HANDLE HINGE LOCK
  LOGO_VARO CUSTOMER_LOGO NAMEPLATE AMMETER VOLTMETER AMMETER_96 VOLTMETER_96 SELECTOR
  DIN_RAIL DUCT CHANNEL COMB_BUSBAR BUSBAR_H BUSBAR_V BUSBAR_SHROUD BUSBAR_RISER_3P BUSBAR_RISER_4P
  MCCB_LINK_3P MCCB_LINK_4P N_BAR PE_BAR LABEL_STRIP LABEL_PLATE COVER_PLATE
  F4_FEEDER_FRONT_NH F4_SECTION_INSIDE F4_CC_INSIDE SECTION_FS_INSIDE
  F4_BUS_LINE F4_POWER_ARROW F4_CABLE_RYB F4_METER_M
  SLD_SUPPLY SLD_OVERLOAD SLD_CT SLD_METER SLD_LAMP`);

/** As long as the values that layouts really write. */
const LONG = {
  TAG: 'Q12',
  RATING: '100A 3P 25kA C',
  KW: '18.5kW',
  LOAD: 'CHILLER PUMP NO 2',
  NAME: 'PE',
  NO: '128',
  TYPE: 'MFM',
};

function drawn(key: string, fields: Partial<Placement> = {}): Primitive[] {
  const symbol = lib.get(key)!;
  // The placement's box is the one seen on the sheet, so a quarter turn swaps the sides: 14.5 × 22
  // at 90° or 270° becomes 22 × 14.5, while 180° leaves it alone.
  const [w, h] = (fields.rot ?? 0) % 180 ? [symbol.h, symbol.w] : [symbol.w, symbol.h];
  // `fields` comes last, so attributes given there replace LONG as a whole and are not merged with
  // it.
  return flatten(mkPl('it', key, 0, 0, w, h, { attrs: LONG, ...fields }), symbol);
}

type Box = [left: number, top: number, right: number, bottom: number];

function around(points: Point[]): Box {
  const [xs, ys] = [points.map(([x]) => x), points.map(([, y]) => y)];
  return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
}

const [regular, bold] = [StandardFonts.Helvetica, StandardFonts.HelveticaBold].map((name) =>
  StandardFontEmbedder.for(name as never),
);

/** From the baseline to the top of the capitals; texts are level or read from the right. */
function textBox({ x, y, s, v, b, anchor, rot }: TextPrimitive): Box {
  const length = (b ? bold : regular)!.widthOfTextAtSize(v, s);
  // The part of the text that lies before its anchor point.
  const before = length * { start: 0, middle: 0.5, end: 1 }[anchor ?? 'start'];
  // Turned text runs upwards, with its letters to the left of the baseline. At x 50, y 100, size
  // 10 and length 30, anchored in the middle, the box is 42.8, 85, 50, 115.
  return rot
    ? [x - 0.72 * s, y + before - length, x, y + before]
    : [x - before, y - 0.72 * s, x - before + length, y];
}

/**
 * Bounds follow the geometry and leave out the stroke's width. What no branch catches is measured
 * as a rectangle, so a new kind of primitive needs a branch of its own.
 */
function boxOf(p: Primitive): Box {
  if (p.t === 'text') return textBox(p);
  if (p.t === 'poly') return around(p.pts);
  if (p.t === 'ellipse') return [p.cx - p.rx, p.cy - p.ry, p.cx + p.rx, p.cy + p.ry];
  if (p.t === 'line')
    return [Math.min(p.x1, p.x2), Math.min(p.y1, p.y2), Math.max(p.x1, p.x2), Math.max(p.y1, p.y2)];
  return [p.x, p.y, p.x + p.w, p.y + p.h];
}

/** False for a number that is not finite, too. */
const within = (box: Box, w: number, h: number) =>
  box[0] >= -0.02 && box[1] >= -0.02 && box[2] <= w + 0.02 && box[3] <= h + 0.02;

/**
 * Both directions must overlap by more than 0.3, so boxes that merely touch do not count: 0 to 10
 * beside 9.8 to 20 share only 0.2.
 */
const overlap = (a: Box, b: Box) =>
  Math.min(a[2], b[2]) - Math.max(a[0], b[0]) > 0.3 && Math.min(a[3], b[3]) - Math.max(a[1], b[1]) > 0.3;

/** The texts that lie on another text, or on what a black-and-white sheet fills with ink. */
function unreadable(prims: Primitive[]): string[] {
  // The test `other !== p` below goes by identity and so relies on `recolour` handing back the
  // same objects; with copies, each text would lie on itself.
  const obstacles = recolour(prims, 'mono', {}).filter((p) => p.t === 'text' || p.f === '#000');
  return prims.flatMap((p) =>
    p.t === 'text' && obstacles.some((other) => other !== p && overlap(boxOf(p), boxOf(other))) ? p.v : [],
  );
}

test('the library holds exactly what the rules and the layouts ask for, each once', () => {
  const mapped = SYMBOL_MAP.flatMap((row) => [1, 2, 3, 4].map((poles) => polesToken(row.sym, poles)));
  // Equality works both ways: a symbol nobody asks for fails just like a missing one. The set
  // removes keys that several rows or pole counts share.
  expect(lib.all.map(({ key }) => key).sort()).toEqual([...new Set([...mapped, ...NAMED])].sort());
  expect(new Set(symbols.map(({ id }) => id)).size).toBe(symbols.length);
  // The Arabic name has to start with an Arabic letter, which also catches a pair of names written
  // in the wrong order.
  expect(symbols.filter(({ name, name_ar }) => !name || !/^[\u0621-\u064a]/.test(name_ar))).toEqual([]);
});

test('a caller may change its records without changing the next answer', () => {
  // The drawings are constants of their modules, so only the copy made by `rounded` keeps this
  // change out of later answers.
  sampleSymbols()[0]!.geom.prims[0]!.f = '#123456';
  expect(JSON.stringify(sampleSymbols())).not.toContain('#123456');
});

describe('every symbol', () => {
  /** Fails with what `find` has found, under each symbol's key. */
  function expectNone(find: (symbol: (typeof symbols)[number]) => unknown[], among = symbols) {
    // A pattern that no longer matches any key would otherwise pass without checking anything.
    expect(among.length).toBeGreaterThan(0);
    const found = among.map((symbol) => [symbol.key, find(symbol)] as const);
    // Comparing with an empty object makes the failure print each key with its faults.
    expect(Object.fromEntries(found.filter(([, faults]) => faults.length))).toEqual({});
  }

  test('stays inside its box, with long texts too', () =>
    expectNone(({ key, w, h }) => drawn(key).filter((p) => !within(boxOf(p), w, h))));

  test('keeps its texts readable', () => expectNone(({ key }) => unreadable(drawn(key))));

  // Both quarter turns are tried because the artwork turns while the letters keep reading from the
  // right, so a text may clear a lever one way and hit it the other.
  test.each([90, 270])('that layouts lay on its side keeps them readable at %i°', (rot) =>
    expectNone(
      ({ key }) => unreadable(drawn(key, { rot })),
      matching(/^(MCC?B|RCBO|RCCB|ISO)_\dP$|^(SPACE|SPD|FUSE_HOLDER|VFD_DRIVE)$|_STARTER(_MP?CB)?$/),
    ),
  );

  // A slot with an angle of its own keeps it when the device is turned.
  test.each([90, 270])('of a modular breaker keeps its texts off its neighbours at %i°', (rot) =>
    expectNone(
      ({ key, w, h }) => drawn(key, { rot }).filter((p) => !within(boxOf(p), h, w)),
      matching(/^(MCB|RCBO|RCCB|ISO)_\dP$/),
    ),
  );

  // The primitive is copied before recolouring; if its fill were changed in place, it would be
  // compared with itself and always pass.
  test('has only roles and fills that the palettes keep', () =>
    expectNone(({ key }) =>
      drawn(key).filter((p) =>
        p.pr ? !(p.pr in ROLE_COL) : recolour([{ ...p }], 'drovik', {})[0]!.f !== p.f,
      ),
    ));

  // The slice holds the primitives beyond the limit, so it is empty within it: 33 in a miniature
  // breaker would report the last three.
  test('is light enough for a board of hundreds of parts', () =>
    expectNone(({ key, geom }) =>
      geom.prims.slice(key === 'TERMINAL_4MM' ? 4 : /^(MCB|RC|ISO)/.test(key) ? 30 : 70),
    ));

  test('of a breaker has a port on the middle of each pole, where the layouts end their copper', () =>
    expectNone(({ key, w, h, geom }) => {
      // The digit before the final P, so MCCB_LINK_3P gives 3.
      const poles = Number(key.at(-2));
      // The tolerance covers coordinates rounded to hundredths, which are off by 0.005 at most.
      const at = (id: string, x: number, y: number) =>
        geom.ports!.some((port) => port.id === id && Math.hypot(port.x - x, port.y - y) < 0.01);
      return [1, 2, 3, 4].slice(0, poles).filter((n) => {
        // Three poles on a width of 105 give 17.5, 52.5 and 87.5.
        const x = ((n - 0.5) * w) / poles;
        return !at(`l${n}`, x, 0) || !at(`t${n}`, x, h);
      });
    }, matching(/_\dP$/)));

  test('in a circuit of the single line meets the conductors above and below it', () =>
    expectNone(
      ({ key, w, h }) => {
        // Only line ends and polyline points count as meeting a conductor; the edge of a rectangle
        // or circle does not.
        const ends = drawn(key).flatMap((p): Point[] =>
          p.t === 'poly'
            ? p.pts
            : p.t === 'line'
              ? [
                  [p.x1, p.y1],
                  [p.x2, p.y2],
                ]
              : [],
        );
        // Compared exactly, so half the width must itself be a whole number of hundredths. The
        // result names the edge that is missed, 0 for the top.
        return [0, h].filter((edge) => !ends.some(([x, y]) => x === w / 2 && y === edge));
      },
      matching(/^SLD_(?!SUPPLY|METER|LAMP)/),
    ));

  // Any filled rectangle wider than nine tenths of the symbol counts, white included; other filled
  // shapes are not looked at.
  test('that is laid over hinges or a busbar does not paint them out', () =>
    expectNone(
      ({ key, w }) => drawn(key).filter((p) => p.t === 'rect' && p.f && p.w > 0.9 * w),
      matching(/^F4_(?!CC).*_FRONT|^SECTION_FS_|^F4_CC_INSIDE/),
    ));

  // The attribute is given alone, with a value no other slot can supply, so a symbol that lacks
  // the slot is reported by the attribute's name.
  test.each<[string, RegExp]>([
    [
      'TAG',
      /^(ACB|MCC?B|RCBO|RCCB|ISO)_\dP$|STARTER|^(MPCB|CONTACTOR|OVERLOAD|CT|SPACE|LABEL_STRIP|ACB_FACIA)$/,
    ],
    ['RATING', /^(ACB|MCC?B|RCBO|RCCB|ISO)_\dP$|^(MPCB|CONTACTOR|VFD_DRIVE)$/],
    ['NAME', /^(NAMEPLATE|N_BAR|PE_BAR|BUSBAR_H|F4_CC_FRONT)$/],
    ['LOAD', /^LABEL_PLATE$/],
    ['NO', /^TERMINAL_4MM$/],
    ['TYPE', /^(SLD_METER|F4_METER_FRONT)$/],
  ])('that layouts give a %s shows it', (attribute, keys) =>
    expectNone(
      ({ key }) =>
        drawn(key, { attrs: { [attribute]: '?' } }).some((p) => p.t === 'text' && p.v === '?')
          ? []
          : [attribute],
      matching(keys),
    ),
  );
});

// Layouts place these at the size that the library gives, or count on their proportions.
test.each([
  ['METER_DIGITAL', 96, 96],
  ['METER_GROUP_ANALOG', 240, 155],
  ['METER_AMMETER_1', 70, 70],
  ['LAMP_GROUP_3', 94, 29],
  ['HANDLE', 24, 120],
  ['F4_ROTARY_HANDLE', 88, 80],
  ['F4_CABLE_RYB', 136, 115],
  ['SLD_MCB', 14.5, 22],
])('%s is %d × %d and keeps its shape', (key, w, h) => {
  // Only size and stretch are pinned; the artwork inside may change freely.
  expect(lib.get(key)).toMatchObject({ w, h, stretch: 'fixed' });
});
