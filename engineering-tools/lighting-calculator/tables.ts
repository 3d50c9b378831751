/** A kind of space: target in lux, LPD guide and limit in W/m². */
export interface Space {
  /**
   * Text in the list. The bracketed lux at its end is cut off by `overruledPresets` when another
   * target was typed, so nothing else should stand in those last brackets.
   */
  option: string;
  /**
   * Shown in the benchmark table, without the lux.
   */
  name: string;
  /**
   * Copied into the target field when the space is chosen, except for `custom`.
   */
  lux: number;
  en12464: number;
  /**
   * At 2.6 W/m² a car park is below its guide of 3 but above this limit of 2, and the browser test
   * expects a review.
   */
  ashrae: number;
}

/**
 * `satisfies` checks each entry against `Space` while `as const` keeps the exact keys and values,
 * from which `SpaceKey` is derived. Key order is the order of the list on the page.
 */
export const spaceData = {
  office: {
    option: 'Office — General (500 lux)',
    name: 'Office (General)',
    lux: 500,
    en12464: 10,
    ashrae: 10.8,
  },
  office_task: {
    option: 'Office — Task Area (750 lux)',
    name: 'Office (Task)',
    lux: 750,
    en12464: 12,
    ashrae: 10.8,
  },
  classroom: { option: 'Classroom (300 lux)', name: 'Classroom', lux: 300, en12464: 10, ashrae: 10.5 },
  corridor: { option: 'Corridor / Walkway (100 lux)', name: 'Corridor', lux: 100, en12464: 4, ashrae: 5.4 },
  warehouse: {
    option: 'Warehouse / Storage (200 lux)',
    name: 'Warehouse',
    lux: 200,
    en12464: 7,
    ashrae: 6.6,
  },
  factory: {
    option: 'Factory / Workshop (500 lux)',
    name: 'Factory/Workshop',
    lux: 500,
    en12464: 12,
    ashrae: 14,
  },
  hospital_ward: {
    option: 'Hospital Ward (300 lux)',
    name: 'Hospital Ward',
    lux: 300,
    en12464: 10,
    ashrae: 9.4,
  },
  hospital_exam: {
    option: 'Hospital Exam Room (1000 lux)',
    name: 'Hospital Exam',
    lux: 1000,
    en12464: 15,
    ashrae: 11.8,
  },
  retail: { option: 'Retail — General (500 lux)', name: 'Retail', lux: 500, en12464: 12, ashrae: 15.9 },
  car_park: { option: 'Car Park (75 lux)', name: 'Car Park', lux: 75, en12464: 3, ashrae: 2 },
  custom: { option: 'Custom', name: 'Custom', lux: 300, en12464: 10, ashrae: 10 },
} as const satisfies Record<string, Space>;

export type SpaceKey = keyof typeof spaceData;

/** Luminaires that can be chosen by name: luminous flux in lm, power in W. */
export const lumData = {
  led_panel: { option: 'LED Panel 600×600mm', lumens: 4000, watts: 36 },
  led_linear: { option: 'LED Linear Batten', lumens: 5500, watts: 50 },
  led_downlight: { option: 'LED Downlight', lumens: 1200, watts: 15 },
  led_highbay: { option: 'LED High Bay', lumens: 20000, watts: 150 },
  fluorescent_t8: { option: 'Fluorescent T8 Twin', lumens: 3500, watts: 58 },
  metal_halide: { option: 'Metal Halide', lumens: 18000, watts: 250 },
  custom_lum: { option: 'Custom', lumens: 4000, watts: 36 },
} as const;

/**
 * Follows the table, so a new luminaire needs no change here. `custom_lum` is tested by name in
 * main.ts, and its figures are not copied into the fields.
 */
export type LuminaireKey = keyof typeof lumData;

/** Utilisation factor by room index, for a ceiling reflectance of 0.70 and walls of 0.50. */
export const UTILISATION: readonly (readonly [k: number, uf: number])[] = [
  [0.6, 0.38],
  [0.8, 0.44],
  [1.0, 0.49],
  [1.25, 0.54],
  [1.5, 0.58],
  [2.0, 0.64],
  [2.5, 0.68],
  [3.0, 0.71],
  [4.0, 0.75],
  [5.0, 0.78],
];
