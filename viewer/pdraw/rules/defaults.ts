// The built-in rules. Only a profile's registration writes into them.
import type { Rules } from '../base/rules.ts';
import { PLATE_FACES } from './plate-faces.ts';
import { SYMBOL_MAP } from './symbol-map.ts';

/**
 * One shared object, which `register` extends and `rulesWith` merges overrides over. The values
 * also serve as the pattern for stored overrides: a number here admits numbers or numeric texts,
 * and a list or an object admits its own kind. Changing the kind of a value therefore changes
 * which stored overrides still apply. What is stored under a key that is absent here is kept
 * unchecked, as with the entries of `defs` and `acad`. While those two are empty, the choice of a
 * symbol falls through to `map`.
 */
export const DEFAULT_RULES: Rules = {
  map: SYMBOL_MAP,
  defs: {},
  acad: {},
  sizes: {
    use_def_size: true,
    pole_w: 18,
    din_h: 90,
    rccb: { 2: 36, 4: 72 },
    mccb: [
      { a: 160, w3: 75, w4: 100, h: 130 },
      { a: 250, w3: 105, w4: 140, h: 165 },
      { a: 630, w3: 140, w4: 185, h: 255 },
      { a: 1e9, w3: 210, w4: 280, h: 280 },
    ],
    acb: { w3: 280, w4: 360, h: 330 },
    contactor: { w: 45, h: 80 },
    ct: { w: 40, h: 40 },
    other: { w: 60, h: 60 },
  },
  profiles: {},
  plate_faces: PLATE_FACES,
  plate_face_fallback: { dw: 55, dh: 25 },
  sheet: {
    w: 420,
    h: 297,
    margin: 10,
    title_w: 190,
    title_h: 42,
    standard: 'IEC 61439-1/2',
    company: 'Varo Group',
    jpg_w: 1600,
    jpg_h: 1200,
    jpg_target: 256000,
    jpg_max: 2000000,
    jpg_q: [0.86, 0.78, 0.7, 0.62, 0.54, 0.46, 0.4],
    jpg_views: 'front+inside',
    pdf_dpi: 200,
    sld_min_pitch: 14,
    sld_max_pitch: 30,
    parts_rows_per_page: 26,
    palette: 'auto',
    thumb_w: 320,
    engine: 'new',
  },
};
