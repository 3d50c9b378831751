// The size that a part should be drawn at, and in words where that size and the enclosure's come from.
import { isolated } from '../../../kit/texts.ts';
import type { Placement } from '../../base/layout.ts';
import type { EnclosureInfo, PanelModel, PanelPart } from '../../base/model.ts';
import type { Dimensions, LineSize, PricedLine, Transformed } from '../../base/record.ts';
import type { Rules } from '../../base/rules.ts';
import type { Translate } from '../../base/texts.ts';
import { int, isObj, num, own, str } from '../../base/values.ts';
import { deviceBox, partOf as partByKey } from '../../model/sizes.ts';
import type { Editor } from '../state.ts';

/** The brands of the pricing system's size slots. */
export const BRAND_SLOT: Record<string, string> = {
  2: 'Siemens',
  3: 'Schneider',
  4: 'Eaton',
  5: 'ABB',
  6: 'Hager',
};

type SizeRecord = Omit<Partial<LineSize>, 'w' | 'h' | 'd'> & { transform_names?: string[] };

export interface SizeInfo extends Dimensions {
  source: string;
  /** The record that the size comes from, and its base size. */
  sz?: SizeRecord;
  base?: Dimensions;
}

/** By `pk`, since the pid of a starter's device goes on behind its part's key; else by the pid. */
export function partOf(model: PanelModel | null | undefined, pl: Placement): PanelPart | null {
  return partByKey(model, pl) ?? partByKey(model, { pk: pl.pid.replace(/^(in|fr):/, '') });
}

export function lineOf(lines: readonly PricedLine[] | undefined, pl: Placement): PricedLine | null {
  const id = int(pl.line_id);
  return (id !== 0 && Array.isArray(lines) && lines.find((line) => int(line?.line_id) === id)) || null;
}

const dimensionsOf = ({ w, h, d }: { w?: unknown; h?: unknown; d?: unknown }): Dimensions => ({
  w: num(w),
  h: num(h),
  d: num(d),
});

const hasArea = ({ w, h }: Dimensions) => w > 0 && h > 0;

export function sizeInfo(
  pl: Placement,
  part: PanelPart | null,
  line: PricedLine | null,
  rules?: Rules | null,
): SizeInfo | null {
  const sz = pl.size ?? line?.size;
  if (sz && hasArea(dimensionsOf(sz))) {
    const base = isObj(sz.base) ? dimensionsOf(sz.base) : undefined;
    // The layout copies a line's size into the placement without its brand slot and transformations.
    const details = line?.size?.source === sz.source ? { ...line?.size, ...sz } : sz;
    return { ...dimensionsOf(sz), source: str(sz.source) || 'base', sz: details, base };
  }
  const defined = dimensionsOf({ w: line?.width, h: line?.height, d: line?.depth });
  if (hasArea(defined)) return { ...defined, source: 'base' };
  if (!part || !rules) return null;
  const { w, h } = deviceBox(part, rules);
  return { w, h, d: 0, source: 'table' };
}

/** Of a placement of the open panel. Null without a model part or a priced line of its own. */
export function sizeUsed({ S }: Editor, pl: Placement): SizeInfo | null {
  const [part, line] = [partOf(S.model, pl), lineOf(S.data?.lines, pl)];
  // A starter's lamps and push buttons carry the starter's line, whose size is not theirs.
  const isOnAnothersLine = !part && S.model?.parts.some(({ line_id }) => line_id === pl.line_id);
  return (part || line) && !isOnAnothersLine ? sizeInfo(pl, part, line, S.rules) : null;
}

/**
 * Whether the placement is meant to be drawn at the size. A part's door or facia on the front is not, and nor is one
 * device of a starter, unless the size was given for that very thing.
 */
export function isDrawnToSize({ pid, pk }: Placement, { source }: SizeInfo): boolean {
  const showsAPiece = !!pk && (pid.startsWith('fr:') || pid.startsWith(`in:${pk}:`));
  return !showsAPiece || source === 'catalogue' || source === 'compartment';
}

const listOf = (value: unknown): string[] => (Array.isArray(value) ? value.map(str) : []);

/** The text, and behind it the transformations that changed the size. */
function withTransformations(T: Translate, text: string, sz: SizeRecord): string {
  const names = listOf(sz.transform_names);
  const list = (names.length ? names : listOf(sz.transform_ids_applied).map((id) => `#${id}`)).join(T(', '));
  return list ? `${text} · ${T('transformed by %1', isolated(list))}` : text;
}

const transformationName = ({ trf_name, trf_id }: Transformed) =>
  isolated(str(trf_name) || `#${str(trf_id) || '?'}`);

const SOURCES: Record<string, string> = {
  catalogue: 'catalogue size (DIN layout rules)',
  offer_line: 'Orvel offer line (description)',
  table: 'size table (no definition size)',
  base: 'definition (base)',
  def: 'definition (base)',
  compartment: 'Compartment size (Form 4 definition)',
  '': 'not known',
};

export function sourceText(T: Translate, { source, sz = {} }: Pick<SizeInfo, 'source' | 'sz'>): string {
  const slot = str(sz.brand_slot);
  const fromSlot = () => T('%1 size (DIM slot %2)', own(BRAND_SLOT, slot) ?? '?', slot || '?');
  switch (source) {
    case 'dim':
      return fromSlot();
    case 'dim+transform':
      return withTransformations(T, fromSlot(), sz);
    case 'orvel_explain':
      return withTransformations(T, T('Orvel sizing'), sz);
    case 'transform_part': {
      const code = sz.trf_code ? ` (${isolated(str(sz.trf_code))})` : '';
      return T('the replacement part in transformation %1', transformationName(sz)) + code;
    }
  }
  const text = own(SOURCES, source);
  return text ? T(text) : source;
}

const ENCLOSURE_SOURCES: Record<string, string> = {
  orvel_explain: 'Orvel sizing for this brand and transformation',
  offer_line: 'the enclosure as priced in the offer',
  website_estimate: 'a website estimate (Orvel confirms it when the offer is generated)',
  transform_encl: 'the replacement enclosure in transformation %1',
};

/** Empty when the box is simply that of the panel's own enclosure line. */
export function enclosureSourceText(T: Translate, enclosure: EnclosureInfo | null | undefined): string {
  const text = own(ENCLOSURE_SOURCES, str(enclosure?.src));
  return text && enclosure ? T(text, transformationName(enclosure)) : '';
}
