// The V3D data file that the stand-in's server hands out, for the definitions that the offer's lines use. The sizes
// and item codes are invented. Three brands are covered, with a few gaps that show the engine's fallbacks.
import type {
  ClassTuple,
  MccRow,
  MdbPartRow,
  Pair,
  SmdbEntry,
  SmdbRow,
  SpacedSize,
  V3dData,
} from '../../../viewer/pdraw/v3d/data/file.ts';
import {
  type Breaker,
  breakerDefinition,
  itemCode,
  STARTER_KINDS,
  type StarterKind,
  starter,
} from './lines.ts';

/** `taller` tells the brands' moulded breakers apart. */
const BRANDS = [
  { name: 'ABB', prefix: 'ABB', taller: 0 },
  { name: 'Schneider', prefix: 'SC', taller: 10 },
  { name: 'Siemens', prefix: 'SIE', taller: 5 },
];

/**
 * `pole` is the width of one pole, so a 3-pole breaker of frame 160 is 3 × 25.4 = 76.2 wide.
 * Within a kind each rating stands in one frame only, which keeps a breaker's size unambiguous.
 * `as const` keeps the kinds as literals, so they fit `Breaker`.
 */
const FRAMES = [
  {
    kind: 'MCCB',
    frame: '160',
    pole: 25.4,
    h: 130,
    d: 70,
    poles: [3, 4],
    ratings: [32, 40, 63, 80, 100, 125, 160],
  },
  { kind: 'MCCB', frame: '250', pole: 35, h: 160, d: 82, poles: [3, 4], ratings: [200, 250] },
  { kind: 'MCCB', frame: '630', pole: 46.5, h: 205, d: 103, poles: [3, 4], ratings: [400, 630] },
  { kind: 'MCCB', frame: '1600', pole: 70, h: 268, d: 154, poles: [3, 4], ratings: [800, 1000, 1250] },
  {
    kind: 'ACB',
    frame: '2500',
    pole: 95,
    h: 425,
    d: 383,
    poles: [3, 4],
    ratings: [800, 1250, 1600, 2000, 2500],
  },
  { kind: 'ACB', frame: '4000', pole: 135, h: 425, d: 383, poles: [3, 4], ratings: [3200, 4000] },
  {
    kind: 'MCB',
    frame: '63',
    pole: 17.5,
    h: 88,
    d: 69,
    poles: [1, 2, 3, 4],
    ratings: [6, 10, 16, 20, 32, 63],
  },
  { kind: 'RCBO', frame: '40', pole: 17.5, h: 85, d: 69, poles: [2, 4], ratings: [16, 20, 32] },
  { kind: 'RCCB', frame: '63', pole: 17.5, h: 85, d: 69, poles: [2, 4], ratings: [40, 63] },
] as const;

/** Every breaker of every brand. */
const BREAKERS = BRANDS.flatMap((brand) =>
  FRAMES.flatMap(({ kind, frame, pole, h, d, poles, ratings }) =>
    ratings.flatMap((amperes) =>
      poles.map((count) => ({
        key: rowKey(kind, amperes, count, brand.name),
        code: itemCode(brand.prefix, kind, amperes, count),
        brand: brand.name,
        kind,
        frame,
        amperes,
        poles: count,
        modular: kind !== 'MCCB' && kind !== 'ACB',
        w: Math.round(pole * count * 10) / 10,
        h: h + (kind === 'MCCB' ? brand.taller : 0),
        d,
      })),
    ),
  ),
);

/**
 * Taken from the list itself, so a field added to the breakers above appears here too.
 */
type CatalogueBreaker = (typeof BREAKERS)[number];

/** The breaker that a brand makes for a line's definition. */
export function breakerOfBrand(definition: number, brand: string): CatalogueBreaker | undefined {
  // The bar after the definition stops 12 from matching 123, and the one after the brand does the
  // same for names. The rating can be left out because the definition was made from it. A brand
  // outside `BRANDS` gives undefined.
  return BREAKERS.find(({ key }) => key.startsWith(`${definition}|${brand}|`));
}

/**
 * The format is definition, brand and rating, as in "…|ABB|125A"; `breakerOfBrand` relies on this
 * order. It must stay a function declaration: `BREAKERS` above calls it while the module loads,
 * when a `const` would not be set yet.
 */
function rowKey(kind: Breaker, amperes: number, poles: number, brand: string): string {
  return `${breakerDefinition(kind, amperes, poles)}|${brand}|${amperes}A`;
}

/**
 * Width, height and depth, then the space on the two sides and two zeros. Rail devices stand side
 * by side with 0, other breakers keep 2 up to 250 A and 5 above: 250 A gets 2, 400 A gets 5.
 */
function sizeOf({ modular, amperes, w, h, d }: CatalogueBreaker): SpacedSize {
  const side = modular ? 0 : amperes > 250 ? 5 : 2;
  return [w, h, d, side, side, 0, 0];
}

/**
 * 250 A itself still gets the smaller bar.
 */
const barOf = ({ amperes }: CatalogueBreaker): Pair => (amperes > 250 ? [240, 30] : [160, 20]);

/**
 * Three outcomes, tested in this order: a row with an empty device list, a row with `nr` and a
 * size of its own, and a full row.
 */
function smdbRow(breaker: CatalogueBreaker): SmdbRow {
  const { brand, code, kind, frame, amperes, poles, modular, w, h, d } = breaker;
  const facts = { fr: frame, bt: kind, p: poles, r: amperes };
  // A row without a device borrows the size of its neighbour; a whole frame without a record takes Orvel's.
  if (kind === 'MCCB' && amperes === (brand === 'Schneider' ? 100 : 125)) return { ...facts, d: [] };
  // This takes out the 200 and 250 A breakers of Siemens, and those of 800 to 1250 A of the other
  // brands.
  if (frame === (brand === 'Siemens' ? '250' : '1600')) return { ...facts, nr: 1, orvel: [w, h, d] };
  // `sizeOf` supplies the last seven of the eleven values.
  const device: SmdbEntry = [code, 1, modular ? 'railDevice' : 'plateBreaker', '', ...sizeOf(breaker)];
  // Also eleven values: the pair from `barOf` stands for width and height, 10 for the depth, and
  // four zeros for the spaces.
  const bars: SmdbEntry = ['PE-N', 2, 'peN', '', ...barOf(breaker), 10, 0, 0, 0, 0];
  // Rail devices come without the bars.
  return { ...facts, d: modular ? [device] : [device, bars] };
}

/** The devices of one class, with the band left to be derived. */
const onRail = (items: Pair[]): ClassTuple => [0, 10, 10, 0, 0, items, 0];

/**
 * The first number is the height of the first contactor plus 108, so 86 gives 194. The other
 * contactors do not count, which suits the callers: they pass one, or two equal ones. An empty
 * list would throw.
 */
const withOverloads = (contactors: Pair[]): ClassTuple => [
  contactors[0][1] + 108,
  10,
  10,
  0,
  88,
  contactors,
  0,
];

/**
 * Every breaker can be the incomer, so `inc` and `pe` are in each row. What follows describes the
 * same breaker as an outgoing one.
 */
function mccBreakerRow(breaker: CatalogueBreaker): MccRow {
  const { amperes, poles, modular, w, h } = breaker;
  // The third number grows with the rating: 100 up to 100 A, 150 up to 250 A and 200 above. So 100
  // A gives 100 and 125 A gives 150.
  const asIncomer: MccRow = {
    inc: [w, h, amperes > 250 ? 200 : amperes > 100 ? 150 : 100],
    pe: [barOf(breaker)],
  };
  // Moulded breakers above 63 A get `pf` in place of a rail class and terminals. Those up to 63 A
  // go on with the modular ones.
  if (!modular && amperes > 63) return { ...asIncomer, pf: [[w, h]] };
  // One terminal more than poles. With 3 poles, 32 A gives 4 × 6.2 = 24.8 and 40 A gives 4 × 12 =
  // 48.
  const terminals = poles + 1;
  return {
    ...asIncomer,
    c: { breaker: onRail([[w, h]]) },
    t: [terminals, terminals * (amperes > 32 ? 12 : 6.2)],
  };
}

/**
 * The pairs are width and height. No power stands in two frames, so each kind, brand and power
 * leads to one row. A power that is not listed has no row.
 */
const MOTOR_FRAMES = [
  {
    powers: [0.75, 1.5, 2, 2.2, 3, 4, 5.5, 7.5],
    breaker: [45, 90],
    contactor: [45, 86],
    drive: [95, 205],
    terminal: 6.2,
  },
  { powers: [11, 15, 18.5, 22], breaker: [76.2, 130], contactor: [55, 125], drive: [170, 260], terminal: 12 },
  {
    powers: [30, 37, 45, 55, 75],
    breaker: [105, 160],
    contactor: [90, 150],
    drive: [210, 440],
    terminal: 20,
  },
] as const;

function starterRow(
  kind: StarterKind,
  { breaker, contactor, drive, terminal }: (typeof MOTOR_FRAMES)[number],
): MccRow {
  // All kinds are built and one is taken. The `Record` type makes the compiler ask for an entry
  // when a starter kind is added. For the 22 kW frame the soft starter is 170 × 0.6 = 102 by 260 ×
  // 0.8 = 208, and the first number of the VFD is 260 + 150 = 410.
  const switching: Record<StarterKind, MccRow['c']> = {
    DOL: { contactor: withOverloads([contactor]) },
    'STAR DELTA': { contactor: onRail([contactor, contactor, contactor]), relay: onRail([[22.5, 85]]) },
    SOFT: { softstarter: onRail([[drive[0] * 0.6, drive[1] * 0.8]]), relay: onRail([[22.5, 85]]) },
    VFD: { vfd: [drive[1] + 150, 75, 75, 0, 0, [drive], 0] },
    '2 SPEED': { contactor: withOverloads([contactor, contactor]) },
  };
  // The second number in `t` is the total width: at 22 kW, star delta takes 8 × 12 = 96 and DOL 5
  // × 12 = 60.
  const terminals = kind === 'STAR DELTA' || kind === '2 SPEED' ? 8 : 5;
  return { c: { breaker: onRail([breaker]), ...switching[kind] }, t: [terminals, terminals * terminal] };
}

/**
 * The brand enters the key alone: the starter sizes are the same for all three. The definition
 * comes from `starter`, so the keys follow the priced lines.
 */
const STARTER_ROWS = BRANDS.flatMap(({ name }) =>
  STARTER_KINDS.flatMap((kind) =>
    MOTOR_FRAMES.flatMap((frame) =>
      frame.powers.map(
        (kw) => [`${starter(kind, kw).def_id}|${name}|${kw}kW`, starterRow(kind, frame)] as const,
      ),
    ),
  ),
);

/**
 * The letter goes with the rating: an ACB is "a" at any rating, an MCCB "c" up to and including
 * 160 A and "v" above.
 */
function mdbPart({ kind, amperes, w, h }: CatalogueBreaker): MdbPartRow {
  if (kind === 'ACB') return ['a', amperes, w, h, 30, 30, 0, 0];
  return amperes > 160 ? ['v', amperes, w, h, 25, 25, 0, 0] : ['c', amperes, w, h, 10, 10, 25, 75];
}

/**
 * `by` picks the property that becomes the key: the MCC and SMDB rows go by definition, brand and
 * rating, the MDB parts and measures by item code. Of two breakers with the same key the later one
 * would stay.
 */
function table<Row>(
  breakers: CatalogueBreaker[],
  by: 'key' | 'code',
  rowOf: (breaker: CatalogueBreaker) => Row,
) {
  return Object.fromEntries(breakers.map((breaker) => [breaker[by], rowOf(breaker)]));
}

/**
 * MCCBs are in both lists. ACBs are left out of the first, modular devices out of the second.
 */
const WALL_BREAKERS = BREAKERS.filter(({ kind }) => kind !== 'ACB');
const POWER_BREAKERS = BREAKERS.filter(({ modular }) => !modular);

/** Shared: copy it before changing it. */
// biome-ignore format: a table reads best on one line
export const sampleV3dData: V3dData = {
  schema: 'varo-v3d2d/1',
  build: '4.12',
  mcc: {
    rows: { ...table(WALL_BREAKERS, 'key', mccBreakerRow), ...Object.fromEntries(STARTER_ROWS) },
    c: {
      ductBands: [[1, 25, 25], [5, 40, 40], [null, 60, 60]],
      incomerClearanceByA: [[100, 100], [250, 150], [null, 200]],
      p: { rail_fill_percent: 95, 'terminals.rowClearGap': 50 },
    },
  },
  smdb: {
    rows: table(WALL_BREAKERS, 'key', smdbRow),
    c: {
      bigBreakerAtOrAboveA: 250,
      copper: [[160, 15], [250, 20], [400, 25], [630, 32], [null, 50]],
      neLen: { pitch: 20, foot: 50 },
      bottomZoneByIncomerA: [[160, 150], [400, 200], [null, 300]],
      sideGap: [[8, 60], [null, 80]],
      p: { 'layout.feederGap': 10 },
    },
  },
  mpanel: {
    c: {
      bars: [[0, 250, 20, 5], [250, 400, 25, 10], [400, 630, 32, 10], [630, 1000, 50, 10]],
      barsT: [[1000, 1600, 80, 10]],
      stock: [1600, 1800, 2000].flatMap((h) => [300, 400, 600, 800, 1000].map((w) => [w, h, 600, w - 101, h - 104])),
    },
  },
  mdb: {
    c: {
      stock: [[600, 560, 1], [800, 760, 1], [1000, 960, 1]],
      resBar: [[0, 630, 40], [630, 1250, 60], [1250, 2500, 80], [2500, null, 120]],
      riser: [[0, 400, 40], [400, 1000, 60], [1000, null, 80]],
    },
    parts: table(POWER_BREAKERS, 'code', mdbPart),
  },
  enclosures: [
    [400, 500, 200, 350, 470],
    [500, 700, 250, 450, 670],
    [600, 800, 250, 545, 775],
    [600, 1000, 250, 545, 975],
    [800, 1000, 250, 745, 975],
    [800, 1200, 300, 745, 1175],
    [1000, 1200, 300, 945, 1175],
    [1000, 1400, 400, 894, 1294],
    [1200, 1600, 400, 1094, 1494],
    [1200, 2000, 600, 1099, 1896],
  ],
  meas: table(BREAKERS, 'code', sizeOf),
};
