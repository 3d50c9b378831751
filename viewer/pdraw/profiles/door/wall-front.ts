// The front view of a hinged wall box.
import type { LayoutView } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rect } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { mkPl } from '../../layout/placement.ts';
import { overallDims, viewOf } from '../frame.ts';
import { DOOR_DEFAULTS, type DoorProfile } from './defaults.ts';
import { bareFront, doorLeaves } from './furniture.ts';
import { type DoorItems, doorItems } from './items.ts';

export interface WallFront extends Omit<DoorItems, 'items'> {
  view: LayoutView;
  leaves: Rect[];
}

export function wallFront(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  w: number,
  h: number,
  profile?: DoorProfile | null,
): WallFront {
  // A profile without door constants falls back to the defaults, yet `doorLeaves` still gets the
  // profile itself.
  const D = profile?.door ?? DOOR_DEFAULTS;
  const leaves = doorLeaves(w, h, D, profile);
  const { items: mounted, notes, notDrawn, bottom } = doorItems(model, rules, lib, { D, leaves });
  const items = [...bareFront(w, h, leaves), ...mounted];
  // The logo is 80 × 35 with its lower edge 36 above the bottom of the box: with h = 800, y is 729
  // and the logo ends at 764.
  if (model.customer_logo)
    items.push(mkPl('fr:clogo', 'CUSTOMER_LOGO', 36, h - 36 - 35, 80, 35, { role: 'logo' }));
  // The identity function passes the lengths on as they are, so a width of 600.5 is not rounded
  // here.
  const unrounded = overallDims({ w, h }, (length) => length);
  return { view: viewOf('front', { w, h }, items, unrounded), notes, notDrawn, leaves, bottom };
}
