// Stable keys. Stored edits find their placement by what it draws, since the pricing system renumbers its lines.
import type { LayoutResult, LayoutView, Placement, PlacementSize } from '../base/layout.ts';
import type { PanelModel, PanelPart } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import { clone, int, isObj, own, r2, str } from '../base/values.ts';
import { definitionSize, deviceBox } from '../model/sizes.ts';

const VIEW_PREFIX: Record<string, string> = { inside: 'in', front: 'fr' };

/** A Form 4 definition this wide or wider measures a compartment. */
const COMPARTMENT_FROM_W = 300;

/** A text as one component of a key. */
function skeyPart(value: unknown): string {
  return str(value).replace(/[:\s]+/g, '_');
}

/** A part's key without its running number. */
export function keyBase(viewName: string, pl: Placement, part?: PanelPart): string {
  const role = pl.role || part?.role || 'part';
  const name = part?.designation || part?.tag || pl.attrs?.TAG;
  return [own(VIEW_PREFIX, viewName) ?? viewName, skeyPart(role), part?.def_id ?? 0, skeyPart(name)].join(
    ':',
  );
}

/** The size that the rules give a part, with the definition's size as far as the server sent it. */
export function sizeUsed(part: PanelPart, rules: Rules): PlacementSize {
  const box = deviceBox(part, rules);
  const base = isObj(part.size?.base) ? clone(part.size.base) : null;
  return { w: r2(box.w), h: r2(box.h), d: r2(part.size?.d ?? 0), source: box.src, base };
}

/** Fills in what the editor's Properties show of a part, where the layout left it out. */
function describePart(pl: Placement, part: PanelPart, model: PanelModel, rules?: Rules): void {
  pl.def_id ??= part.def_id;
  pl.designation ??= part.designation;
  if (!pl.size && rules) {
    pl.size = sizeUsed(part, rules);
    pl.size.base ??= definitionSize(part);
  }
  const { size } = pl;
  if (!size) return;
  if (size.source === 'transform_part' && part.size && !size.trf_name) {
    const { trf_id, trf_name, trf_code } = part.size;
    Object.assign(size, { trf_id: int(trf_id), trf_name: str(trf_name), trf_code: str(trf_code) });
  }
  const fromDefinition = size.source === 'def' || size.source === 'base';
  if (model.profile === 'F4' && fromDefinition && part.def_w >= COMPARTMENT_FROM_W)
    Object.assign(size, { source: 'compartment', compartment: true });
}

function followerKey(pl: Placement, leaderKey: string): string {
  const key =
    pl.layer === 'ghost'
      ? `fr:ghost:${leaderKey.replace(/^in:/, '')}`
      : `${leaderKey}:${skeyPart(pl.role) || 'f'}`;
  // These arrows once stood in the inside view, and edits are stored under that key.
  return pl.skey_in ? key.replace(/^fr:/, 'in:') : key;
}

const placementsOf = (layout: Pick<LayoutResult, 'views'>) =>
  Object.values<LayoutView>(layout.views).flatMap((view) => view.items ?? []);

/** Gives every placement of the layout itself its `skey`. */
export function assignSkeys<L extends Pick<LayoutResult, 'views'>>(
  layout: L,
  model: PanelModel,
  rules?: Rules,
): L {
  const parts = new Map(model.parts.map((part) => [part.key, part]));
  for (const [name, view] of Object.entries(layout.views)) {
    const counts = new Map<string, number>();
    for (const pl of view.items ?? []) {
      if (pl.skey || pl.follow) continue;
      if (!pl.pk) {
        pl.skey = pl.pid;
        continue;
      }
      const part = parts.get(pl.pk);
      if (part) describePart(pl, part, model, rules);
      pl.skey = nextKey(counts, keyBase(name, pl, part));
    }
  }
  const placements = placementsOf(layout);
  const byPid = new Map(placements.map((pl) => [pl.pid, pl]));
  for (const pl of placements)
    if (!pl.skey && pl.follow) pl.skey = followerKey(pl, byPid.get(pl.follow)?.skey || pl.follow);
  return layout;
}

/** The base with its next running number, which is counted. */
export function nextKey(counts: Map<string, number>, base: string): string {
  const count = (counts.get(base) ?? 0) + 1;
  counts.set(base, count);
  return `${base}:${count}`;
}

export function pidSkeyMap(layout: Pick<LayoutResult, 'views'>): Record<string, string> {
  return Object.fromEntries(placementsOf(layout).map((pl) => [pl.pid, pl.skey || pl.pid]));
}
