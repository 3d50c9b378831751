/** Standard transformer ratings, kVA. */
export const TX_SIZES: readonly number[] = [
  25, 50, 100, 160, 200, 250, 315, 400, 500, 630, 800, 1000, 1250, 1600, 2000, 2500, 3150, 4000, 5000,
];

/** HV fuse ratings, A. */
export const HV_FUSES: readonly number[] = [2, 3, 4, 6, 10, 16, 25, 40, 63, 80, 100, 125, 160, 200];

/** LV main breaker ratings, A. */
export const LV_MCCB: readonly number[] = [
  100, 125, 160, 200, 250, 315, 400, 500, 630, 800, 1000, 1250, 1600, 2000, 2500,
];

/** Breaking capacities of the LV main breaker, kA. */
export const BREAKING_KA: readonly number[] = [10, 16, 25, 36, 50, 65];

/** One row of the load schedule as it is first written into the page. */
export interface LoadRow {
  description: string;
  kW: number;
  pf: number;
  qty: number;
  df: number;
}

/** The loads that stand in the schedule when the page opens. */
export const FIRST_LOADS: readonly LoadRow[] = [
  { description: 'Main Air Conditioning', kW: 22, pf: 0.85, qty: 2, df: 0.75 },
  { description: 'Lighting Circuits', kW: 8, pf: 1, qty: 1, df: 1 },
  { description: 'Process Motors', kW: 15, pf: 0.85, qty: 3, df: 0.6 },
  { description: 'Office Equipment', kW: 5, pf: 0.95, qty: 1, df: 0.8 },
  { description: 'Emergency Systems', kW: 3, pf: 1, qty: 1, df: 1 },
];
