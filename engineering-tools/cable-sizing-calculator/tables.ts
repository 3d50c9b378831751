// Sizes, ratings and factors of this page.

/** Reference installation methods. */
const METHODS = ['A1', 'A2', 'B1', 'B2', 'C', 'D1', 'D2', 'E', 'F', 'G'] as const;
/**
 * A union of the literal names, drawn from METHODS through `as const`. A method added there widens
 * this type, and every row of iecRows then needs a rating in the matching column. METHOD_GROUPS is
 * built of Partial records, so the compiler does not ask for a text there.
 */
export type Method = (typeof METHODS)[number];

/**
 * One conductor size with a rating for each method. The records are built from iecRows, where
 * sizes ascend, and one record serves both metals: the ratings are for copper, and only the
 * resistance is kept twice.
 */
export interface IecCable {
  /** mm² */
  size: number;
  /** Copper XLPE at 30 °C by reference method, A. */
  BASE: Record<Method, number>;
  /** Resistance at 70 °C and multicore reactance, mΩ/m. */
  R_CU: number;
  /**
   * Not in the table but derived from R_CU by the factor 1.64 and rounded to four decimals: at 25
   * mm² 0.863 becomes 1.41532, stored as 1.4153.
   */
  R_AL: number;
  /**
   * The last column of the row, one value for copper and aluminium alike.
   */
  X_MC: number;
}

/** Aluminium's resistance against copper's. */
const aluminium = (copper: number) => Number((copper * 1.64).toFixed(4));

// biome-ignore format: a table
const iecRows = [
  // mm²   A1    A2    B1    B2   C    D1   D2   E     F     G     R_CU    X_MC
  [1.5, 14.5, 14.5, 17.5, 17.5, 22, 25, 26, 23, 23, 24, 14.48, 0.115],
  [2.5, 19.5, 19.5, 24, 24, 30, 33, 34, 31, 31, 33, 8.71, 0.115],
  [4, 26, 26, 32, 32, 40, 43, 44, 42, 42, 45, 5.45, 0.115],
  [6, 34, 34, 41, 41, 51, 53, 56, 54, 54, 58, 3.63, 0.11],
  [10, 46, 46, 57, 57, 70, 70, 75, 75, 75, 80, 2.16, 0.11],
  [16, 61, 61, 76, 76, 94, 91, 97, 100, 100, 107, 1.36, 0.11],
  [25, 80, 80, 99, 99, 119, 116, 127, 127, 135, 138, 0.863, 0.105],
  [35, 99, 99, 121, 121, 148, 139, 152, 158, 169, 171, 0.627, 0.105],
  [50, 119, 119, 145, 145, 180, 164, 180, 192, 207, 209, 0.469, 0.105],
  [70, 151, 151, 183, 183, 232, 202, 226, 246, 268, 269, 0.328, 0.1],
  [95, 182, 182, 220, 220, 282, 239, 269, 298, 328, 328, 0.236, 0.1],
  [120, 210, 210, 253, 253, 328, 271, 306, 346, 383, 382, 0.188, 0.1],
  [150, 240, 240, 290, 290, 379, 300, 342, 399, 444, 441, 0.154, 0.095],
  [185, 273, 273, 329, 329, 434, 335, 384, 456, 510, 506, 0.123, 0.095],
  [240, 321, 321, 386, 386, 514, 385, 449, 538, 607, 599, 0.0965, 0.095],
  [300, 367, 367, 442, 442, 593, 434, 514, 621, 703, 693, 0.0795, 0.09],
  [400, 430, 430, 515, 515, 693, 494, 592, 754, 855, 843, 0.0601, 0.09],
  [500, 500, 500, 600, 600, 792, 554, 658, 868, 982, 966, 0.047, 0.09],
  [630, 590, 590, 700, 700, 908, 623, 745, 1005, 1138, 1119, 0.0366, 0.09],
];

/**
 * Rows are read by position: the size, then ten ratings in the order of METHODS, then copper
 * resistance and reactance. The column order and that of METHODS must change together. The order
 * of the rows carries over to the list.
 */
export const IEC_CABLES: readonly IecCable[] = iecRows.map(([size, ...values]) => {
  // Skips the ten ratings and leaves the last two numbers; for 25 mm² these are 0.863 and 0.105.
  const [R_CU, X_MC] = values.slice(METHODS.length);
  // Pairs each method with the value at its own index: for 25 mm², D1 is at index 5 and gets 116.
  // Object.fromEntries forgets which keys it was given, hence the cast, so the compiler does not
  // notice a row of the wrong length. A row one rating short would put its resistance under G.
  const BASE = Object.fromEntries(METHODS.map((method, i) => [method, values[i]])) as IecCable['BASE'];
  return { size, BASE, R_CU, R_AL: aluminium(R_CU), X_MC };
});

/**
 * One conductor size in one metal. The metal is chosen by the key of NEC_CABLES, so ampacity and r
 * belong together, unlike IecCable with its two resistances. The two lists do not run in parallel:
 * index 0 is 14 AWG in copper but 12 AWG in aluminium, because rows without an aluminium rating
 * are dropped.
 */
export interface NecCable {
  /**
   * A name to show, not a number to compare: AWG numbers fall as the conductor grows, then come
   * 1/0 to 4/0 and kcmil. The order by size lies in the order of the rows.
   */
  label: string;
  /** Ampacity at 75 °C, A. */
  ampacity: number;
  /** mΩ/m */
  r: number;
}

// biome-ignore format: a table
const necRows: readonly [label: string, copper: number, aluminium: number | null, r: number][] = [
  ['14 AWG', 20, null, 10.3],
  ['12 AWG', 25, 20, 6.49],
  ['10 AWG', 35, 30, 4.07],
  ['8 AWG', 50, 40, 2.55],
  ['6 AWG', 65, 50, 1.61],
  ['4 AWG', 85, 65, 1.01],
  ['3 AWG', 100, null, 0.802],
  ['2 AWG', 115, 90, 0.636],
  ['1 AWG', 130, 100, 0.505],
  ['1/0 AWG', 150, 120, 0.4],
  ['2/0 AWG', 175, 135, 0.317],
  ['3/0 AWG', 200, 155, 0.251],
  ['4/0 AWG', 230, 180, 0.199],
  ['250 kcmil', 255, 205, 0.169],
  ['300 kcmil', 285, 230, 0.141],
  ['350 kcmil', 310, 250, 0.12],
  ['400 kcmil', 335, 270, 0.105],
  ['500 kcmil', 380, 310, 0.0846],
  ['600 kcmil', 420, 340, 0.0702],
  ['750 kcmil', 475, 385, 0.0561],
];

/** Some conductors are not made in aluminium. */
export const NEC_CABLES: Record<'Cu' | 'Al', readonly NecCable[]> = {
  Cu: necRows.map(([label, ampacity, , r]) => ({ label, ampacity, r })),
  Al: necRows.flatMap(([label, , ampacity, r]) =>
    ampacity === null ? [] : [{ label, ampacity, r: aluminium(r) }],
  ),
};

/** Factors by key. Of two equally near keys the first one listed holds. */
export type FactorTable = readonly (readonly [key: number, factor: number])[];

// biome-ignore format: a table
export const CA_XLPE: FactorTable = [
  [0, 1.22], [5, 1.2], [10, 1.17], [15, 1.13], [20, 1.09], [25, 1.04], [30, 1], [35, 0.96], [40, 0.91], [45, 0.87],
  [50, 0.82], [55, 0.76], [60, 0.71], [65, 0.65], [70, 0.58], [75, 0.5], [80, 0.41], [-10, 1.26], [-5, 1.24],
];
// biome-ignore format: a table
export const CA_PVC: FactorTable = [
  [0, 1.22], [5, 1.19], [10, 1.16], [15, 1.12], [20, 1.07], [25, 1.04], [30, 1], [35, 0.94], [40, 0.87], [45, 0.79],
  [50, 0.71], [55, 0.61], [60, 0.5], [-10, 1.28], [-5, 1.25],
];
// biome-ignore format: a table
export const CA_NEC75: FactorTable = [
  [10, 1.2], [15, 1.15], [20, 1.11], [25, 1.05], [30, 1], [35, 0.94], [40, 0.88], [45, 0.82], [50, 0.75], [55, 0.67],
  [60, 0.58], [70, 0.33],
];
/**
 * Keys are soil resistivity in K·m/W, with 2.5 as the reference where the factor is 1. Drier soil
 * conducts heat worse and lowers the factor. By the rule for equally near keys, 1.25 lies midway
 * between 1 and 1.5 and takes 1.18, the first listed.
 */
export const CS_SOIL: FactorTable = [
  [0.5, 1.28],
  [1, 1.18],
  [1.5, 1.1],
  [2, 1.05],
  [2.5, 1],
  [3, 0.96],
];

/** Grouping factors by number of circuits. */
// biome-ignore format: a table
export const CG_TOUCH: FactorTable = [
  [1, 1], [2, 0.8], [3, 0.7], [4, 0.65], [5, 0.6], [6, 0.57], [7, 0.54], [8, 0.52], [9, 0.5], [10, 0.48], [12, 0.45],
  [14, 0.43], [16, 0.41], [18, 0.39], [20, 0.38], [25, 0.35], [30, 0.33], [50, 0.3],
];
// biome-ignore format: a table
export const CG_SPACED: FactorTable = [
  [1, 1], [2, 0.88], [3, 0.82], [4, 0.77], [5, 0.73], [6, 0.68], [7, 0.66], [8, 0.64], [9, 0.62], [10, 0.6], [12, 0.57],
  [14, 0.54], [16, 0.52], [18, 0.5], [20, 0.49], [25, 0.46], [30, 0.44], [50, 0.4],
];

/** Fuse and breaker ratings, A. */
export const PROT_SIZES: readonly number[] = [
  6, 10, 13, 16, 20, 25, 32, 40, 50, 63, 80, 100, 125, 160, 200, 250, 315, 400, 500, 630, 800, 1000,
];

/** Supply voltages offered, V. */
export const VOLTAGES = {
  IEC: { 3: [380, 400, 415, 440, 690], 1: [220, 230, 240] },
  NEC: { 3: [208, 240, 460, 480, 575, 600], 1: [115, 120, 208, 240] },
} as const;

/**
 * The two texts of one method: a short one for the choice, and a sentence that methodDescription
 * returns.
 */
interface MethodText {
  /**
   * Repeats the method's code at its start for the reader; lookups go by the key of the record,
   * not by this text.
   */
  option: string;
  description: string;
}

/** Installation methods by option group. */
export const METHOD_GROUPS: Record<string, Partial<Record<Method, MethodText>>> = {
  'In Conduit / Trunking (Most Restrictive)': {
    A1: {
      option: 'A1 — Single-core in conduit, insulated wall',
      description: 'Single-core in conduit embedded in thermally insulating wall. Most restrictive.',
    },
    A2: {
      option: 'A2 — Multicore in conduit, insulated wall',
      description: 'Multicore cable in conduit embedded in thermally insulating wall.',
    },
    B1: {
      option: 'B1 — Single-core in conduit on wall/ceiling',
      description: 'Single-core cables in conduit on wall or ceiling.',
    },
    B2: {
      option: 'B2 — Multicore in conduit on wall/ceiling',
      description: 'Multicore cable in conduit on wall, ceiling, or in trunking.',
    },
  },
  'Surface Mounted': {
    C: {
      option: 'C — Clipped direct to surface',
      description: 'Single or multicore cable clipped directly to a non-metallic surface.',
    },
  },
  Buried: {
    D1: {
      option: 'D1 — In duct/conduit in ground',
      description: 'Cables in duct or conduit buried in the ground.',
    },
    D2: {
      option: 'D2 — Direct buried in ground',
      description: 'Cables direct buried in the ground. Better heat dissipation than D1.',
    },
  },
  'Free Air / Tray (Highest Rating)': {
    E: {
      option: 'E — Multicore on tray / free air',
      description: 'Multicore cable on perforated tray, ladder, or in free air.',
    },
    F: {
      option: 'F — Single-core flat/touching, free air',
      description: 'Single-core cables flat/touching formation on tray or free air.',
    },
    G: {
      option: 'G — Single-core trefoil/spaced, free air',
      description: 'Single-core cables in trefoil or spaced (≥1 dia) formation, free air. Highest rating.',
    },
  },
};

/** What a method means, as the form tells it. */
export function methodDescription(method: Method): string {
  // A group holds only its own methods, so the entry is tested before it is read. For D2 the first
  // two groups have none and the third, Buried, answers. Each method stands in a single group, so
  // the order of the groups does not affect the result.
  for (const group of Object.values(METHOD_GROUPS)) if (group[method]) return group[method].description;
  // All ten methods have a text in the groups above, but their Partial type cannot prove it, and
  // the function must return a string on every path.
  return '';
}
