/**
 * The server's symbol library, from which the drawing tool makes its views. A device is its front face,
 * flat and of no brand; what the hand moves is solid ink, which tells devices apart at 1 : 10.
 */

import type { SymbolRecord } from '../../../viewer/pdraw/base/symbol.ts';
import { breakers } from './breakers.ts';
import { controlGear } from './control-gear.ts';
import { doorItems } from './door.ts';
import { enclosures } from './enclosures.ts';
import { form4Fronts, form4Sections, mimic } from './form4.ts';
import { labels, plateItems } from './plate.ts';
import type { Drawing } from './shapes.ts';
import { singleLine } from './single-line.ts';
import { starters } from './starters.ts';

const GROUPS: [SymbolRecord['kind'], SymbolRecord['stretch'], Drawing[]][] = [
  ['device', 'scale', [...breakers, ...controlGear, ...starters]],
  ['front', 'fixed', [...doorItems, ...form4Fronts]],
  ['infra', 'scale', plateItems],
  ['enclosure', 'scale', [...enclosures, ...form4Sections]],
  ['annot', 'fixed', [...labels, ...mimic]],
  ['sld', 'fixed', singleLine],
];

/** A copy with every number to a hundredth of a millimetre, as the block editor would store it. */
function rounded<T>(value: T): T {
  return JSON.parse(JSON.stringify(value, (_, v) => (typeof v === 'number' ? Math.round(v * 100) / 100 : v)));
}

/** The symbols as GET /paneldraw/symbols lists them: new records at every call, the caller's to change. */
export function sampleSymbols(): SymbolRecord[] {
  return GROUPS.flatMap(([kind, stretch, drawings]) =>
    drawings.map((drawing) => ({ kind, stretch, ...drawing })),
  ).map(({ key, name, kind, size, stretch, shapes, ports = [], slots = [] }, i) => ({
    id: i + 1,
    key,
    brand: '',
    name: name[0],
    name_ar: name[1],
    kind,
    w: size[0],
    h: size[1],
    stretch,
    ver: 1,
    geom: rounded({ prims: shapes, ports, attrs: slots }),
  }));
}
