export const phases = ['3P', 'L1', 'L2', 'L3'] as const;
export type Phase = (typeof phases)[number];

/** Shown only; the type enters no computation. */
export const loadTypes = [
  'Motor',
  'Lighting',
  'HVAC',
  'UPS',
  'Socket',
  'Heater',
  'Compressor',
  'Pump',
  'Fan',
  'Other',
] as const;
export type LoadType = (typeof loadTypes)[number];

/** Breaker ratings, A. */
export const cbSizes: readonly number[] = [
  6, 10, 16, 20, 25, 32, 40, 50, 63, 80, 100, 125, 160, 200, 250, 315, 400, 500, 630, 800, 1000, 1250, 1600,
  2000,
];

// biome-ignore format: a table
const cables = [
  [1.5, 17.5], [2.5, 24], [4, 32], [6, 41], [10, 57], [16, 76], [25, 101], [35, 125], [50, 151], [70, 192], [95, 232],
  [120, 269], [150, 300], [185, 341], [240, 400], [300, 458], [400, 546],
];
/** Cable sizes in mm² with their current capacity in A. */
export const cableData: readonly { size: number; Iz: number }[] = cables.map(([size, Iz]) => ({ size, Iz }));

/** The same in every theme. */
export const PHASE_COLOURS: Record<Phase, string> = {
  L1: '#e74c3c',
  L2: '#f39c12',
  L3: '#3498db',
  '3P': '#9b59b6',
};

export type LoadValues = readonly [
  desc: string,
  phase: Phase,
  type: LoadType,
  kw: number,
  pf: number,
  qty: number,
  df: number,
];

/** The schedule that the page opens with. */
export const EXAMPLE: readonly LoadValues[] = [
  ['Air Conditioning', '3P', 'HVAC', 45, 0.85, 3, 0.75],
  ['Lighting — Office', 'L1', 'Lighting', 8, 1, 1, 0.9],
  ['Lighting — Warehouse', 'L2', 'Lighting', 12, 1, 1, 0.9],
  ['General Power Sockets', 'L3', 'Socket', 6, 0.9, 10, 0.3],
  ['Lift / Elevator', '3P', 'Motor', 22, 0.8, 2, 0.5],
  ['Fire Pump', '3P', 'Pump', 37, 0.85, 1, 1],
];
