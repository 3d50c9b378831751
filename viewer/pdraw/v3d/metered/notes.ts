// What the layout of a metered panel tells the user. The needed sizes are whole millimetres.
import { note } from '../../layout/placement.ts';

export const METERED_NOTES = {
  noBox: (height: number) =>
    note(
      'v3d_mp_nobox',
      `No stock box pair holds this MPANEL (needs ${height} mm high) — drawn on a 2000 mm pair.`,
      `لا يوجد زوج خزائن في المخزون يتسع لهذه اللوحة (تحتاج ${height} مم ارتفاعاً) — رُسمت على زوج 2000 مم.`,
    ),
  tooSmall: (width: number, height: number) =>
    note(
      'v3d_mp_small',
      `Varo 3D's MPANEL needs about ${width} × ${height} mm for the feeders; the box Orvel prices is smaller.`,
      `تحتاج لوحة MPANEL بأسلوب Varo 3D نحو \u2066${width} × ${height}\u2069 مم للمخارج؛ والخزانة التي يسعّرها Orvel أصغر.`,
    ),
};
