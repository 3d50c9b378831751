export type Material = 'Cu' | 'Al';

/** Copper conductors: resistance and reactance in Ω/km, which are mΩ/m. Aluminium has `ALUMINIUM` times the resistance. */
export const CABLE_TBL: readonly { size: number; r: number; x: number }[] = [
  { size: 10, r: 2.197, x: 0.118 },
  { size: 16, r: 1.374, x: 0.115 },
  { size: 25, r: 0.87, x: 0.113 },
  { size: 35, r: 0.627, x: 0.11 },
  { size: 50, r: 0.466, x: 0.107 },
  { size: 70, r: 0.328, x: 0.105 },
  { size: 95, r: 0.236, x: 0.101 },
  { size: 120, r: 0.188, x: 0.1 },
  { size: 150, r: 0.153, x: 0.099 },
  { size: 185, r: 0.123, x: 0.096 },
  { size: 240, r: 0.0953, x: 0.093 },
  { size: 300, r: 0.0762, x: 0.09 },
];
export const ALUMINIUM = 1.64;

/** Fault ratings of switchgear, kA. */
export const SC_RATINGS: readonly number[] = [10, 16, 25, 36, 50, 65, 80, 100];

/** Transformer ratings offered, kVA. */
export const TRANSFORMERS: readonly number[] = [
  100, 160, 250, 315, 400, 500, 630, 800, 1000, 1250, 1600, 2000, 2500,
];

/** System voltages offered, V. */
export const VOLTAGES: readonly number[] = [230, 400, 415, 480, 690, 3300, 6600, 11000, 33000];
