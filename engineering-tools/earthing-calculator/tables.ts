export type ConductorMaterial = 'Cu' | 'GI' | 'SS';

/** Material factor k of the adiabatic formula, A·√s/mm². */
export const K_VALUES: Readonly<Record<ConductorMaterial, number>> = { Cu: 228, GI: 78, SS: 66 };

/** Standard earthing conductor cross-sections, mm². */
export const COND_STD_SIZES: readonly number[] = [16, 25, 35, 50, 70, 95, 120];

/** Surface layers that may lie over the native soil: resistivity in Ω·m, thickness in m. */
export const SURFACE_LAYERS = {
  none: null,
  rock: { rho: 3000, thickness: 0.1 },
  asphalt: { rho: 10000, thickness: 0.15 },
} as const;

export type SurfaceLayer = keyof typeof SURFACE_LAYERS;
