export type Standard = 'IEC' | 'NEC';
export type StarterType = 'DOL' | 'YD' | 'SS' | 'VFD' | 'AT';
export type CableMethod = 'free_air' | 'conduit' | 'buried' | 'wall';
export type Insulation = 'XLPE' | 'PVC';

/** Supply voltages offered, V, with the one taken when the chosen voltage is not among them. */
export const VOLTAGES = {
  IEC: {
    3: { list: [380, 400, 415, 440, 690, 1000], standard: 400 },
    1: { list: [220, 230, 240], standard: 230 },
  },
  NEC: {
    3: { list: [208, 240, 460, 480, 575, 600], standard: 480 },
    1: { list: [115, 120, 208, 240], standard: 120 },
  },
} as const;

/** Starter types: the text of the option and the name in the results. */
export const STARTERS: Record<StarterType, { option: string; name: string }> = {
  DOL: { option: 'Direct-On-Line (DOL)', name: 'Direct-On-Line' },
  YD: { option: 'Star-Delta (Y-Δ)', name: 'Star-Delta (Y-Δ)' },
  SS: { option: 'Soft Starter', name: 'Soft Starter' },
  VFD: { option: 'Variable Frequency Drive (VFD)', name: 'VFD Drive' },
  AT: { option: 'Auto-Transformer', name: 'Auto-Transformer' },
};

/** Contactor ratings for AC3 duty, A. */
export const IEC_CONTACTORS: readonly number[] = [
  9, 12, 16, 25, 32, 40, 50, 65, 80, 95, 115, 140, 185, 225, 265, 300, 400, 500, 630,
];

/** NEMA sizes with their largest current, A. */
export const NEMA_SIZES: readonly { size: string; max: number }[] = [
  { size: '00', max: 9 },
  { size: '0', max: 18 },
  { size: '1', max: 27 },
  { size: '2', max: 45 },
  { size: '3', max: 90 },
  { size: '4', max: 135 },
  { size: '5', max: 270 },
  { size: '6', max: 540 },
  { size: '7', max: 810 },
];

/** Ratings of fuses and breakers, A. */
export const FUSE_SIZES: readonly number[] = [
  6, 10, 16, 20, 25, 32, 40, 50, 63, 80, 100, 125, 160, 200, 250, 315, 400, 500, 630, 800, 1000,
];

export interface Cable {
  label: string;
  /** Current capacity, A; under IEC that of XLPE. */
  Iz: number;
}

// biome-ignore format: a table
const iecCables = [
  [1.5, 26], [2.5, 34], [4, 44], [6, 56], [10, 75], [16, 100], [25, 130], [35, 159], [50, 190], [70, 241], [95, 290],
  [120, 334], [150, 380], [185, 431], [240, 500], [300, 576],
];
export const IEC_CABLES: readonly Cable[] = iecCables.map(([size, Iz]) => ({ label: `${size} mm²`, Iz }));

// biome-ignore format: a table
const necCables: [string, number][] = [
  ['14 AWG', 15], ['12 AWG', 20], ['10 AWG', 30], ['8 AWG', 40], ['6 AWG', 55], ['4 AWG', 70], ['2 AWG', 95],
  ['1 AWG', 110], ['1/0 AWG', 125], ['2/0 AWG', 145], ['3/0 AWG', 165], ['4/0 AWG', 195], ['250 kcmil', 215],
  ['300 kcmil', 240], ['350 kcmil', 260], ['400 kcmil', 280], ['500 kcmil', 320], ['600 kcmil', 355],
];
export const NEC_CABLES: readonly Cable[] = necCables.map(([label, Iz]) => ({ label, Iz }));

/** Temperatures that the factors are looked up by, °C. Up to 40 °C the first factor holds. */
export const TEMPERATURES: readonly number[] = [20, 25, 30, 35, 40, 45, 50, 55, 60];

type Factors = readonly [at40: number, at45: number, at50: number, at55: number, at60: number];

export const DERATING: Record<CableMethod, Factors> = {
  free_air: [1, 0.91, 0.82, 0.71, 0.58],
  conduit: [0.87, 0.79, 0.71, 0.61, 0.5],
  buried: [0.94, 0.88, 0.81, 0.74, 0.65],
  wall: [0.95, 0.86, 0.78, 0.67, 0.55],
};

/** Buried and on a wall, a PVC cable counts as in free air. */
export const PVC_DERATING: Partial<Record<CableMethod, Factors>> & { free_air: Factors } = {
  free_air: [1, 0.91, 0.82, 0.71, 0.58],
  conduit: [0.84, 0.76, 0.67, 0.57, 0.45],
};
