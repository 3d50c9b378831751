import type { Alert } from '../frame/blocks.ts';
import { clean, fixed } from '../frame/numbers.ts';
import { type SpaceKey, spaceData, UTILISATION } from './tables.ts';

/** Lengths in m, illuminance in lux, flux in lm, power in W. */
export interface LightingInputs {
  L: number;
  W: number;
  /** Heights of the ceiling and of the working plane. */
  H: number;
  Hw: number;
  /** Target illuminance. */
  Em: number;
  /** Flux and power of one luminaire. */
  phi: number;
  watts: number;
  spaceType: SpaceKey;
  /** Reflectances of ceiling and walls, and the maintenance factor. */
  ceiling: number;
  walls: number;
  MF: number;
}

/** What one calculation found; the drawings are made from it alone. */
export interface LightingResult extends LightingInputs {
  /** Floor area, m². */
  A: number;
  /** Mounting height above the working plane, m. */
  Hm: number;
  /** Room index. */
  K: number;
  /** Utilisation factor. */
  UF: number;
  /** Number of luminaires. */
  N: number;
  /** Achieved maintained illuminance, lux. */
  Ea: number;
  /** Connected load, W, and lighting power density, W/m². */
  Wtotal: number;
  LPD: number;
}

/** Luminaires in a grid of r rows and c columns, with the spacings in m and the illuminance they give. */
export interface Arrangement {
  r: number;
  c: number;
  total: number;
  sx: string;
  sy: string;
  Ea: number;
}

const clamp = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);

/** Utilisation factor of a room index, for the reflectances of ceiling and walls. */
export function getUF(K: number, ceiling: number, walls: number): number {
  const k = clamp(K, UTILISATION[0]![0], UTILISATION.at(-1)![0]);
  const above = Math.max(
    1,
    UTILISATION.findIndex(([point]) => point >= k),
  );
  const [k0, uf0] = UTILISATION[above - 1]!;
  const [k1, uf1] = UTILISATION[above]!;
  const uf = uf0 + ((uf1 - uf0) * (k - k0)) / (k1 - k0);
  return clamp(uf + (ceiling - 0.7) * 0.06 + (walls - 0.5) * 0.04, 0.2, 0.9);
}

/** Illuminance in lux that n luminaires give. */
export const illuminance = (r: Pick<LightingResult, 'phi' | 'UF' | 'MF' | 'A'>, n: number): number =>
  (n * r.phi * r.UF * r.MF) / r.A;

/** Sizes a room's general lighting by the lumen method. */
export function designLighting(inputs: LightingInputs): LightingResult {
  const { L, W, Em, phi, MF, watts } = inputs;
  const A = L * W;
  const Hm = inputs.H - inputs.Hw;
  const K = A / (Hm * (L + W));
  const UF = getUF(K, inputs.ceiling, inputs.walls);
  const needed = (Em * A) / (phi * UF * MF);
  const N = Math.ceil(clean(needed)); // A whole quotient stays.
  const Wtotal = N * watts;
  return { ...inputs, A, Hm, K, UF, N, Ea: illuminance({ phi, UF, MF, A }, N), Wtotal, LPD: Wtotal / A };
}

/** Grids of up to ten rows that hold at least N luminaires and at most 60 % more. */
export function arrangements(result: LightingResult): Arrangement[] {
  const kept: Arrangement[] = [];
  for (let r = 1; r <= 10; r++) {
    const c = Math.ceil(result.N / r);
    const total = r * c;
    if (total < result.N || total > 1.6 * result.N) continue;
    const spacing = { sx: fixed(result.L / c, 1), sy: fixed(result.W / r, 1) };
    kept.push({ r, c, total, ...spacing, Ea: illuminance(result, total) });
  }
  return kept;
}

/** Whether the lighting power density keeps the limit of the space. */
export const withinLimit = (r: LightingResult): boolean => r.LPD <= spaceData[r.spaceType].ashrae;

/** How far the achieved illuminance lies above the target, in whole percent without a sign for "above". */
export const excess = (r: LightingResult): string => fixed((r.Ea / r.Em - 1) * 100, 0);

/** What the engineer has to know before using the result. */
export function alerts(r: LightingResult): Alert[] {
  const list: Alert[] = [];
  const Ea = fixed(r.Ea, 0);
  if (r.Ea < 0.9 * r.Em)
    list.push({
      kind: 'danger',
      icon: '⚠',
      text: `Achieved ${Ea} lux is more than 10% below target (${r.Em} lux). Add more luminaires or use higher-output fittings.`,
    });
  if (r.Ea > 1.3 * r.Em)
    list.push({
      kind: 'warning',
      icon: '💡',
      text: `Over-lit: ${Ea} lux vs ${r.Em} lux target (${excess(r)}% excess). Consider dimming controls or fewer luminaires.`,
    });
  if (!withinLimit(r))
    list.push({
      kind: 'warning',
      icon: '⚡',
      text: `LPD ${fixed(r.LPD, 1)} W/m² exceeds ASHRAE 90.1 limit (${spaceData[r.spaceType].ashrae} W/m²). Use higher-efficacy LED luminaires.`,
    });
  if (r.K < 0.8)
    list.push({
      kind: 'info',
      icon: 'ℹ',
      text: `Low room index K=${fixed(r.K, 2)} — room is small relative to height. Consider recessed or suspended luminaires for better UF.`,
    });
  return list;
}
