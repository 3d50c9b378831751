// The size of a breaker, by the first of these that gives one: its own SMDB row, the row of the nearest rating, the
// size that Orvel holds, another brand when the panel has none, the current rules. The metered panel sizes by it too.
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import { num, str, up } from '../../base/values.ts';
import { deviceBox } from '../../model/sizes.ts';
import { derived, type SmdbRow } from '../data/file.ts';
import { BRAND_ORDER, brandOf, idx, rowInBrand, type SpacedBox, spacedBox } from '../data/lookup.ts';
import { cellsOf, rowsOf } from '../data/tables.ts';
import { groupBy } from '../pieces/lists.ts';
import { drawnParts } from '../pieces/parts.ts';

export interface SizedDevice extends SpacedBox {
  p: PanelPart;
  /** The part's own row, also when the size came from elsewhere. */
  row: SmdbRow | null;
}

export interface PanelBrand {
  /** The brand that every part is sized in first, or empty. */
  brand: string;
  /** It is the panel's own, so no other is tried. */
  own: boolean;
}

/** The brand of one layout, and the tags of the parts that did not get their own row's size, in the order sized. */
export interface SmdbSizingContext extends PanelBrand {
  /** Drawn at the current rules' size. */
  est: string[];
  /** Drawn at the size of another rating. */
  borrowed: string[];
  /** Sized in another brand: "Q5 (ABB)". */
  other: string[];
  /** Drawn at the size that Orvel holds. */
  orvels: string[];
}

export function sizingContext({ brand, own }: PanelBrand): SmdbSizingContext {
  return { brand, own, est: [], borrowed: [], other: [], orvels: [] };
}

const smdbRow = (part: PanelPart, brand: string) => rowInBrand('smdb', part, brand);

/** The size cells, from the width on, of a row's first device of this kind. */
export function entryOfKind(row: SmdbRow | null, kind: string): readonly unknown[] | undefined {
  return rowsOf(row?.d)
    .find((entry) => entry[2] === kind)
    ?.slice(4);
}

/** A row's main device. A row without one sizes nothing. */
function smdbDevOf(row: SmdbRow | null): SpacedBox | null {
  const cells = entryOfKind(row, 'plateBreaker') ?? entryOfKind(row, 'railDevice');
  return cells ? spacedBox(cells) : null;
}

const rowsByBrand = derived(() => {
  const groups = groupBy(idx().smdb, ([key]) => key.split('|')[1] ?? '');
  return new Map([...groups].map(([brand, entries]) => [brand, entries.map(([, row]) => row)]));
});

const smdbBrandRows = (brand: string) => rowsByBrand().get(brand.toLowerCase()) ?? [];

/** The sized row of the same frame, type and poles whose rating is nearest; of two as near, the lower. */
function smdbBorrow(row: SmdbRow | null, part: PanelPart, brand: string): SmdbRow | null {
  if (!row?.fr || !row.bt) return null;
  const wanted = part.current || num(row.r);
  const isAlike = ({ fr, bt, p }: SmdbRow) =>
    str(fr) === str(row.fr) && str(bt) === str(row.bt) && num(p) === num(row.p);
  const distance = ({ r }: SmdbRow) => 2 * Math.abs(num(r) - wanted) + Number(num(r) >= wanted);
  const lenders = smdbBrandRows(brand).filter((other) => other !== row && isAlike(other) && smdbDevOf(other));
  return lenders.sort((a, b) => distance(a) - distance(b))[0] ?? null;
}

interface Sized {
  d: SpacedBox;
  row: SmdbRow | null;
  borrowed?: boolean;
  orvel?: boolean;
}

/** A part's size in one brand. */
function smdbSized(part: PanelPart, brand: string): Sized | null {
  const row = smdbRow(part, brand);
  const published = smdbDevOf(row);
  if (published) return { d: published, row };
  const borrowed = smdbDevOf(smdbBorrow(row, part, brand));
  if (borrowed) return { d: borrowed, row, borrowed: true };
  const held = spacedBox(cellsOf(row?.orvel).slice(0, 3));
  return row?.nr && held.w > 0 && held.h > 0 ? { d: held, row, orvel: true } : null;
}

/** The panel's own brand, else the first that sizes its incomer, else the first that sizes any of its parts. */
export function smdbPanelBrand(model: PanelModel): PanelBrand {
  const own = brandOf(model);
  if (own) return { brand: own, own: true };
  const firstToSize = (parts: PanelPart[]) =>
    BRAND_ORDER.find((brand) => parts.some((part) => smdbSized(part, brand)));
  const brand = firstToSize(model.incomer ? [model.incomer] : []) ?? firstToSize(drawnParts(model));
  return { brand: brand ?? '', own: false };
}

function publishedSize(part: PanelPart, context: SmdbSizingContext): Sized | null {
  const sized = context.brand ? smdbSized(part, context.brand) : null;
  if (sized?.borrowed) context.borrowed.push(part.tag);
  if (sized?.orvel) context.orvels.push(part.tag);
  if (sized || context.own) return sized;
  for (const brand of BRAND_ORDER) {
    const foreign = brand !== context.brand && smdbSized(part, brand);
    if (!foreign) continue;
    context.other.push(`${part.tag} (${brand})`);
    return foreign;
  }
  return null;
}

/** Sizes a part, and lists it in the context unless its own row gave the size. */
export function smdbDev(part: PanelPart, rules: Rules, context: SmdbSizingContext): SizedDevice {
  const sized = publishedSize(part, context);
  if (sized) return { p: part, ...sized.d, row: sized.row };
  context.est.push(part.tag);
  const { w, h } = deviceBox(part, rules);
  return { p: part, ...spacedBox([w, h]), row: smdbRow(part, context.brand) };
}

/** Shrinks, in place, each device that is bigger than a higher rating of its breaker type. Answers their tags. */
export function smdbClamp(devices: readonly (SizedDevice | null)[]): string[] {
  const present = devices.flatMap((device) => (device?.p ? [device] : []));
  const clamped: string[] = [];
  for (const ofType of groupBy(present, ({ row, p }) => up(row?.bt || p.device)).values()) {
    let [capW, capH] = [Infinity, Infinity];
    const falling = ofType.sort((a, b) => b.p.current - a.p.current);
    for (const ofRating of groupBy(falling, ({ p }) => p.current).values()) {
      for (const device of ofRating) {
        if (device.w <= capW + 0.01 && device.h <= capH + 0.01) continue;
        [device.w, device.h] = [Math.min(device.w, capW), Math.min(device.h, capH)];
        clamped.push(device.p.tag);
      }
      // Only now, so that devices of one rating never cap each other.
      for (const { w, h } of ofRating) [capW, capH] = [Math.min(capW, w), Math.min(capH, h)];
    }
  }
  return clamped;
}
