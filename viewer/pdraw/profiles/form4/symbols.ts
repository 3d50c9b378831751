// How a compartment's part is shown: the symbol of its door, the box of its device, its rating label.
import type { Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Rect, Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { deviceBox } from '../../model/sizes.ts';
import { doorSym } from '../door/symbols.ts';
import { boxPl } from '../frame.ts';
import { partPl } from '../parts.ts';
import type { F4Part } from './parts.ts';

/** The symbol of each door role where the rules name none that the library holds. */
const F4_DOOR_FB = {
  f4_space: 'F4_SPACE_FRONT',
  f4_incomer: 'F4_INCOMER_FRONT',
  f4_starter: 'F4_STARTER_FRONT',
  f4_vfd: 'F4_VFD_FRONT',
  f4_apfc: 'F4_METER_FRONT',
  f4_meter: 'F4_METER_FRONT',
  f4_feeder: 'F4_FEEDER_FRONT',
  f4_acb: 'ACB_FACIA',
  f4_cc: 'F4_CC_FRONT',
  f4_fs: 'SECTION_FS_FRONT',
  f4_handle: 'F4_ROTARY_HANDLE',
};

export type DoorRole = keyof typeof F4_DOOR_FB;

/** The key when the library holds that symbol, else the fallback. */
export function f4Sym(lib: SymbolLibrary, key: string, fallback = 'GENERIC_BOX'): string {
  return lib.get(key) ? key : fallback;
}

export function f4DoorRole(part: F4Part): DoorRole {
  if (part.space) return 'f4_space';
  if (part.fn === 'Starter')
    return part.p?.device === 'vfd' || part.p?.device === 'ss' ? 'f4_vfd' : 'f4_starter';
  if (part.fn === 'APFC') return 'f4_apfc';
  if (part.acb) return 'f4_acb';
  return part.fn === 'Incomer' ? 'f4_incomer' : 'f4_feeder';
}

export function f4DoorSym(rules: Rules, lib: SymbolLibrary, role: DoorRole): string {
  return doorSym(rules, lib, role) || f4Sym(lib, F4_DOOR_FB[role], role === 'f4_handle' ? 'HANDLE' : 'DOOR');
}

/** The door of a feeder that has no rotary handle. */
export function handlelessDoorSym(rules: Rules, lib: SymbolLibrary): string {
  return (
    doorSym(rules, lib, 'f4_feeder_nh') ||
    f4Sym(lib, 'F4_FEEDER_FRONT_NH', f4DoorSym(rules, lib, 'f4_feeder'))
  );
}

/** The placement of a part on the front. */
export const frPl: typeof partPl = (part, ...rest) => ({ ...partPl(part, ...rest), pid: `fr:${part.key}` });

/** The device's own box. A Form 4 definition has the size of the compartment, which must not be taken for it. */
export function f4DevBox(
  part: PanelPart,
  sym: string,
  rules: Rules,
  lib: SymbolLibrary,
): Size & { src?: string } {
  const { size } = part;
  if (size && size.source !== 'base' && !(size.w >= 590 && size.h >= 140)) return { w: size.w, h: size.h };
  const symbol = part.role === 'starter' && sym !== 'GENERIC_BOX' && lib.get(sym);
  if (symbol) return { w: symbol.w, h: symbol.h };
  return deviceBox({ ...part, def_w: 0, def_h: 0, size: undefined }, rules);
}

/** The label that follows a part inside; `amperes` is its current as it is to be written. */
export function ratingLabel(
  part: PanelPart,
  lib: SymbolLibrary,
  box: Rect,
  sec: number,
  amperes = r2(part.current),
): Placement {
  const LOAD = part.current ? `${part.tag} ${amperes}A` : part.tag;
  return boxPl(`in:lbl:${part.key}`, f4Sym(lib, 'LABEL_PLATE', 'LABEL_STRIP'), box, {
    ...markFields('label', `in:${part.key}`, sec),
    attrs: { TAG: part.tag, NAME: part.rating, RATING: part.rating, LOAD },
  });
}

/** The fields of a mark that moves only with its leader: a label, an arrow, a cable. */
export function markFields(role: string, follow: string, sec: number): Partial<Placement> {
  return { layer: 'annot', movable: false, role, follow, sec };
}
