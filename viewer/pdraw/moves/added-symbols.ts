// Symbols that the user added: a stored entry as a placement.
import type { Layer, Placement } from '../base/layout.ts';
import { num, str, yes } from '../base/values.ts';
import { attributeTexts, bit, mm, recordOf } from './stored-values.ts';

const LAYERS: readonly unknown[] = ['encl', 'infra', 'dev', 'ghost', 'annot', 'user'] satisfies Layer[];
const PHASES: readonly unknown[] = ['R', 'Y', 'B', 'N'];
const OPTIONAL_TEXTS = ['role', 'pk', 'follow', 'designation'] as const;

/** Whatever the entry holds, the placement is one that can be drawn, picked and saved. */
export function addedPlacement(entry: object): Placement {
  // These three are taken out first, so their raw values cannot slip in with the plain fields;
  // each returns below only in checked form.
  const { attrs, lock, ph, ...stored } = recordOf(entry);
  // This drops nested objects and arrays, and null too, since its typeof is also "object".
  const plainFields = Object.entries(stored).filter(([, value]) => typeof value !== 'object');
  // The stored fields are spread first so that the checked values after them win. A negative width
  // becomes 0, and an unknown layer becomes "dev".
  const pl: Placement = {
    ...Object.fromEntries(plainFields),
    pid: str(stored.pid),
    sym: str(stored.sym),
    x: mm(stored.x),
    y: mm(stored.y),
    w: Math.max(0, mm(stored.w)),
    h: Math.max(0, mm(stored.h)),
    rot: num(stored.rot),
    mx: bit(stored.mx),
    my: bit(stored.my),
    attrs: attributeTexts(attrs),
    layer: LAYERS.includes(stored.layer) ? (stored.layer as Layer) : 'dev',
    skey: str(stored.skey) || str(stored.pid),
    added: true,
    movable: true,
  };
  // Only fields already present are turned into text, so an absent one stays absent.
  for (const field of OPTIONAL_TEXTS) if (field in pl) pl[field] = str(pl[field]);
  if (PHASES.includes(ph)) pl.ph = ph as Placement['ph'];
  if (yes(lock)) pl.lock = 1;
  return pl;
}
