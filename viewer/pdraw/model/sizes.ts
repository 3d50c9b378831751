// The sizes of what is placed, plates and devices, and where each size comes from.
import { normDeg, plOwnSize } from '../base/frames.ts';
import { sha1 } from '../base/hashes.ts';
import type { Placement } from '../base/layout.ts';
import type { PanelModel, PanelPart } from '../base/model.ts';
import type { Size } from '../base/primitive.ts';
import type { Dimensions, PricedLine } from '../base/record.ts';
import type { BreakerSize, Rules, SizeTables } from '../base/rules.ts';
import { int, isObj, num, own, r2, up } from '../base/values.ts';

/** The mounting plate of a wall box: measured, or else a little smaller than the box. */
export function plateFace(
  w: number,
  h: number,
  d: number,
  rules?: Rules | null,
): Size & { measured: boolean } {
  const face = own(rules?.plate_faces, [w, h, d].map((length) => Math.round(num(length))).join('x'));
  if (Array.isArray(face) && num(face[0]) > 0 && num(face[1]) > 0)
    return { w: num(face[0]), h: num(face[1]), measured: true };
  const less = rules?.plate_face_fallback;
  return { w: num(w) - num(less?.dw, 55), h: num(h) - num(less?.dh, 25), measured: false };
}

/** The sizes of the top-level lines as one text. The server builds the same, character for character. */
export function sizesKey(lines?: readonly PricedLine[] | null): string {
  const listed: PricedLine[] = Array.isArray(lines) ? lines : [];
  const tenths = (length: unknown) => Math.round(num(length) * 10) / 10;
  return listed
    .filter((line) => isObj(line?.size) && !int(line.parent))
    .sort((a, b) => int(a.line_id) - int(b.line_id))
    .map(({ line_id, size }) => [int(line_id), tenths(size?.w), tenths(size?.h), tenths(size?.d)].join(':'))
    .join('|');
}

export function sizesHash(lines?: readonly PricedLine[] | null): string {
  const key = sizesKey(lines);
  return key && sha1(key);
}

/** Strongest first. Any other source counts as the last. */
const SRC_RANK = ['orvel_explain', 'transform_part', 'offer_line', 'dim+transform', 'dim', 'base', 'table'];

export function weakestSource(sources: readonly string[]): string {
  const rankOf = (source: string) => SRC_RANK.indexOf(SRC_RANK.includes(source) ? source : 'table');
  return SRC_RANK[sources.reduce((weakest, source) => Math.max(weakest, rankOf(source)), -1)] ?? '';
}

/** A device upright. `src` is the source of the server's size, "def" for the definition's, or "table". */
export interface DeviceBox extends Size {
  src: string;
}

/** What sizing reads of a part. */
export type SizedPart = Pick<PanelPart, 'role' | 'device' | 'poles' | 'current'> &
  Partial<Pick<PanelPart, 'size' | 'def_w' | 'def_h'>>;

/** A part in one of these roles is sized as an MCCB when its device has no size of its own. */
const BREAKER_LIKE = ['starter', 'incomer', 'feeder', 'buscoupler'];

export function deviceBox(part: SizedPart, { sizes }: Rules): DeviceBox {
  const { size } = part;
  if (size && part.role !== 'space' && (size.source !== 'base' || sizes.use_def_size))
    return { w: size.w, h: size.h, src: size.source || 'size' };
  const byKind = sizeByKind(part, sizes);
  if (byKind) return { ...byKind, src: 'table' };
  if (part.device !== 'mccb' && !BREAKER_LIKE.includes(part.role))
    return { w: sizes.other.w, h: sizes.other.h, src: 'table' };
  const [w, h] = [num(part.def_w), num(part.def_h)];
  if (sizes.use_def_size && w >= 40 && w <= 600 && h >= 60 && h <= 600) return { w, h, src: 'def' };
  return { ...mccbSize(part, sizes), src: 'table' };
}

/** Nothing tells how large the part is. */
export const hasNoSize = (part: SizedPart, { sizes }: Rules): boolean =>
  !part.size && part.device !== 'mccb' && !BREAKER_LIKE.includes(part.role) && !sizeByKind(part, sizes);

const byPoles = (row: BreakerSize, poles: number): Size => ({ w: poles >= 4 ? row.w4 : row.w3, h: row.h });

function mccbSize({ current, poles }: SizedPart, { mccb }: SizeTables): Size {
  return byPoles(mccb.find((row) => row.a >= (num(current) || 160)) ?? mccb[mccb.length - 1], poles);
}

/** The table size of the devices whose kind decides it, whatever their definition says. */
function sizeByKind(part: SizedPart, sizes: SizeTables): Size | null {
  const { device } = part;
  const poles = num(part.poles);
  const modules = (count: number) => ({ w: count * sizes.pole_w, h: sizes.din_h });
  const isMoulded = (device === 'isolator' || device === 'fuse') && part.current > 125;
  if (isMoulded || part.role === 'space') return mccbSize(part, sizes);
  switch (device) {
    case 'mcb':
      return modules(poles);
    case 'rcbo':
      return modules(poles < 3 ? 2 : 4);
    case 'isolator':
      return modules(Math.max(2, poles));
    case 'fuse':
    case 'spd':
      return modules(1);
    case 'rccb':
      return { w: sizes.rccb[poles >= 3 ? 4 : 2], h: sizes.din_h };
    case 'acb':
      return byPoles(sizes.acb, poles);
    case 'contactor':
    case 'ct':
      return { w: sizes[device].w, h: sizes[device].h };
    default:
      return null;
  }
}

/** The MCCB frame that a current needs. */
export function frameOf(amperes: number): number {
  return [160, 250, 630].find((frame) => num(amperes) <= frame) ?? 1600;
}

/** The model part that a placement draws. */
export function partOf(model?: PanelModel | null, pl?: Pick<Placement, 'pk'> | null): PanelPart | null {
  return (pl?.pk && model?.parts.find((part) => part.key === pl.pk)) || null;
}

/** The size that the line's definition names, if it names one. */
export function definitionSize({ def_w, def_h }: PanelPart): Dimensions | null {
  return def_w || def_h ? { w: def_w, h: def_h, d: 0 } : null;
}

export interface SizeInfo {
  /** The box that the layout should use. */
  used: Dimensions;
  source: string;
  /** The definition's own size. */
  base: Dimensions | null;
  /** The placement's own size and turn. */
  drawn: Size & { rot: number };
  /** The user resized it, or it is drawn more than 0.6 mm off its box. */
  resized: boolean;
  part: PanelPart;
}

/** What the drawing knows of a placed part's size; null for a placement that draws no part. */
export function sizeInfo(model: PanelModel, pl: Placement, rules: Rules): SizeInfo | null {
  const part = partOf(model, pl);
  if (!part) return null;
  const box =
    pl.size?.source === 'catalogue' && pl.size.w > 0
      ? { ...pl.size, src: 'catalogue' }
      : deviceBox(part, rules);
  const drawn = plOwnSize(pl);
  const base = part.size?.base;
  return {
    used: { w: r2(box.w), h: r2(box.h), d: r2(part.size?.d ?? 0) },
    source: box.src,
    base: isObj(base) ? { w: num(base.w), h: num(base.h), d: num(base.d) } : definitionSize(part),
    drawn: { w: r2(drawn.w), h: r2(drawn.h), rot: normDeg(pl.rot) },
    resized: Boolean(pl.resized) || Math.abs(drawn.w - box.w) > 0.6 || Math.abs(drawn.h - box.h) > 0.6,
    part,
  };
}

/** The labels that are not simply the code in capitals. */
const DEVICE_LABEL: Record<string, string> = {
  yd: 'Y-D',
  ss: 'SOFT STARTER',
  atst: 'ATS STARTER',
  other: '',
};

export function deviceLabel(code: string): string {
  return own(DEVICE_LABEL, code) ?? up(code);
}
