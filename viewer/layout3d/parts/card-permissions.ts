// What the card of a part offers. The rules differ for staff, who see part numbers, and customers.
import type { ModelPart } from '../../scene/record.ts';
import type { Layout3dState } from '../state.ts';

type Rights = Pick<Layout3dState, 'pns' | 'staffUi' | 'wiresOn' | 'cur'>;

/** Copper, rails and ducts are cut from stock: their card always tells the length. */
export const lenKind = ({ kind }: ModelPart): boolean => ['copper', 'rail', 'duct'].includes(kind);

/** The part may have a datasheet. */
export function dsAble(part: ModelPart, { pns }: Rights): boolean {
  if (pns) return part.pns.length > 0;
  if (part.group === 'enclosure' || part.group === 'door') return false;
  return part.tag !== '' || lenKind(part) || part.kind === 'device';
}

/** The server may know more of the part. */
export const infoAble = (part: ModelPart, rights: Rights): boolean =>
  rights.pns ? part.pns.length > 0 : dsAble(part, rights);

/** Part numbers of what holds or covers copper bars and is no bar itself. */
export const NOT_BAR = /HOLDER|INSULATOR|SHROUD|SUPPORT|SPACER|CLAMP/i;

/** The part is a copper bar with a bending card. */
export const bendAble = (part: ModelPart, { wiresOn, cur }: Rights): boolean =>
  wiresOn && cur !== null && part.kind === 'copper' && !part.pns.some((number) => NOT_BAR.test(number));

/** Wires may end on the part. */
export function wiresAble(part: ModelPart, { wiresOn, staffUi, cur }: Rights): boolean {
  if (!wiresOn || !staffUi || !cur || part.group === 'enclosure') return false;
  if (part.kind === 'plate' || part.kind === 'duct') return false;
  return ['device', 'copper', 'rail'].includes(part.kind) || part.dt !== '' || part.tag !== '';
}

/** Width and thickness in mm that a bar's part number names, such as 40X10; null when none does. */
export function pnSection({ pns }: ModelPart): [number, number] | null {
  for (const number of pns) {
    // A holder's number names the bar that it holds.
    if (NOT_BAR.test(number)) continue;
    const found = /(\d+(?:\.\d+)?)\s*[x×*]\s*(\d+(?:\.\d+)?)/i.exec(number);
    if (found) return [Number(found[1]), Number(found[2])];
  }
  return null;
}

/** The number with so many decimals, or "?" when there is none. */
export const num = (n: number, decimals: number): string => (Number.isFinite(n) ? n.toFixed(decimals) : '?');
