// The placements that the SMDB patterns have in common: a sized device, a phase bar, a pole's link, the CTs.
import type { Phase, Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Rect } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { type PhaseCounter, phLinkW, phPhases } from '../../profiles/bars/phase-links.ts';
import { devSym, has, incomerTransformers, infra, type LayoutInputs, pl } from '../pieces/placements.ts';
import type { SizedDevice } from '../sizes/smdb-devices.ts';
import type { Board } from './board.ts';

type Device = Pick<SizedDevice, 'p' | 'w' | 'h'>;

/** A device with its top-left corner at `x`, `y`: upright, or quarter-turned by `fields.rot`. */
export function devicePl(
  { p, w, h }: Device,
  x: number,
  y: number,
  { model, rules, lib }: LayoutInputs,
  fields: Pick<Partial<Placement>, 'rot' | 'side'> = {},
): Placement {
  const [drawnW, drawnH] = fields.rot ? [h, w] : [w, h];
  return pl(p, devSym(p, rules, lib, model), x, y, drawnW, drawnH, { ...fields, dw: w, dh: h });
}

/** A bar in its phase's colour, or plain copper where the library has no symbol for that. */
export function phaseBar(
  pid: string,
  { x, y, w, h }: Rect,
  ph: Phase,
  lib: SymbolLibrary,
  fields: Partial<Placement>,
): Placement {
  if (has(lib, 'F4_BUS_LINE')) return infra(pid, 'F4_BUS_LINE', x, y, w, h, 'busline', { ph, ...fields });
  return infra(pid, w > h ? 'BUSBAR_H' : 'BUSBAR_V', x, y, w, h, 'busbar', fields);
}

/** Where a link meets its pole: `from` is measured from the device's first edge along its poles. */
export interface Pole {
  ph: Phase;
  from: number;
  thickness: number;
}

/** The poles of a device that get a link; a fourth, the neutral, gets none. */
export function linkedPoles({ p, w }: Device, board: Board, cycle: PhaseCounter): Pole[] {
  const phases = phPhases(p, cycle);
  const thickness = phLinkW(board.phaseSettings, board.rw, board.amps, p, { w }, p === board.I0.p);
  const pitch = w / phases.length;
  return phases.flatMap((ph, i) => (ph ? { ph, from: (i + 0.5) * pitch - thickness / 2, thickness } : []));
}

export function linkBar(
  part: PanelPart,
  ph: Phase,
  box: Rect,
  link: 'up' | 'side',
  lib: SymbolLibrary,
): Placement {
  return phaseBar(`in:link:${part.key}:${ph.toLowerCase()}`, box, ph, lib, {
    link,
    attrs: { TAG: part.tag },
  });
}

const CT = { w: 44, h: 63 };

/** The middle one `stagger` lower. */
export function currentTransformers(
  incomer: Pick<Placement, 'x' | 'w'>,
  { I0 }: Board,
  top: number,
  stagger: number,
): Placement[] {
  return incomerTransformers(incomer, I0.p?.poles ?? 3, CT, (phase) => top + (phase === 1 ? stagger : 0));
}
