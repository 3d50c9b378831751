// The two house styles: the colours of the old drawing program for line-ups, plain black for wall boxes.
import type { Phase } from '../base/layout.ts';
import type { Primitive } from '../base/primitive.ts';
import { own, str } from '../base/values.ts';

type Slot = 'outline' | 'plinth' | 'ink' | 'fill' | 'R' | 'Y' | 'B' | 'G' | 'A' | 'W';

export const PALETTES: Record<string, Record<Slot, string>> = {
  drovik: {
    outline: '#00b000',
    plinth: '#d000d0',
    ink: '#000',
    fill: '#e8e8e8',
    R: '#e00000',
    Y: '#e0c000',
    B: '#0040e0',
    G: '#00b000',
    A: '#e08000',
    W: '#ffffff',
  },
  mono: {
    outline: '#000',
    plinth: '#000',
    ink: '#000',
    fill: '#e8e8e8',
    R: '#000',
    Y: '#000',
    B: '#000',
    G: '#000',
    A: '#000',
    W: '#ffffff',
  },
};

/** Bars and links that carry a phase have these colours on every palette. */
export const PHASE_COLOURS: Record<Phase, [fill: string, edge: string]> = {
  R: ['#e00000', '#9a0000'],
  Y: ['#e0c000', '#8a7000'],
  B: ['#0040e0', '#002a8a'],
  N: ['#111111', '#000000'],
};

/** The roles of symbol primitives that take a colour of their own. */
export const ROLE_COL: Record<string, Slot> = {
  ph_r: 'R',
  ph_y: 'Y',
  ph_b: 'B',
  ph_n: 'ink',
  lamp_r: 'R',
  lamp_y: 'Y',
  lamp_b: 'B',
  lamp_g: 'G',
  lamp_a: 'A',
  lamp_w: 'W',
  pb_r: 'R',
  pb_g: 'G',
  spd_ok: 'G',
  pe: 'G',
  reset: 'B',
  plinth: 'plinth',
  section: 'outline',
};

const OUTLINE_ROLES = new Set(['enclosure', 'door', 'hinge', 'section', 'compartment', 'window', 'plate']);

/** Paper white and light greys, which every palette leaves. */
function isLight(colour: string): boolean {
  if (!/^#([0-9a-f]{3}){1,2}$/i.test(colour)) return false;
  const digits = colour.length === 4 ? colour.slice(1).replace(/./g, '$&$&') : colour.slice(1);
  const rgb = Number.parseInt(digits, 16);
  return (rgb >> 16) + ((rgb >> 8) & 255) + (rgb & 255) > 690;
}

function placementSlot({ role = '', layer }: { role?: string; layer?: string }): Slot {
  if (role === 'plinth') return 'plinth';
  return layer === 'encl' || OUTLINE_ROLES.has(role) ? 'outline' : 'ink';
}

/** Recolours the primitives of one placement in place. A name that is no palette leaves the symbol's own colours. */
export function recolour(
  prims: Primitive[],
  name: string | undefined,
  pl: { role?: string; layer?: string },
) {
  const palette = own(PALETTES, str(name));
  if (!palette) return prims;
  const plain = placementSlot(pl ?? {});
  for (const prim of prims) {
    if (prim.ds || prim.pc) continue;
    const slot = prim.pr ? own(ROLE_COL, prim.pr) : undefined;
    const fill = prim.f === 'none' ? '' : prim.f;
    if (name === 'mono' && slot && /^(lamp|pb)_/.test(prim.pr!)) {
      // Filled black, a lamp would hide its letter.
      if (fill) prim.f = palette.W;
      prim.c = palette.ink;
      continue;
    }
    prim.c = palette[slot ?? plain];
    if (fill && !isLight(fill)) prim.f = slot || prim.t === 'text' ? prim.c : palette.fill;
  }
  return prims;
}
