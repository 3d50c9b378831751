// Which symbol a door item is drawn with, and how large that symbol is.
import type { DoorKind } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { num, up } from '../../base/values.ts';

/** The symbol of the first front row for a door role that the library holds, or empty. */
export function doorSym(rules: Rules, lib: SymbolLibrary | null, role: string, device = ''): string {
  const row = rules.map.find(
    ({ view, when, sym }) =>
      view === 'front' && when?.role === role && (!when.device || when.device === device) && lib?.get(sym),
  );
  return up(row?.sym);
}

/** The symbol of a push button, selector, lamp or emergency stop. */
export function doorDeviceSym(rules: Rules, lib: SymbolLibrary | null, device: DoorKind): string {
  const colour = device.colour.toLowerCase();
  const asked = {
    estop: '',
    pb: `pb_${colour || 'k'}`,
    selector: device.hoa ? 'hoa' : '',
    lamp: `lamp_${colour || 'g'}`,
  };
  return doorSym(rules, lib, `door_${device.kind}`, asked[device.kind]) || device.sym;
}

/** The symbol's own size, or `w` × `h` when the library lacks it. */
export function naturalSize(lib: SymbolLibrary | null, sym: string, w: number, h = w): Size {
  const symbol = lib?.get(sym);
  return { w: num(symbol?.w, w), h: num(symbol?.h, h) };
}
