// A panel's enclosures: what the words of an enclosure line tell, and how a variant's box replaces them.
import type { EnclosureInfo, EnclosureText, PanelModel } from '../base/model.ts';
import type { Dimensions, PricedCubicle, PricedLine, RecordVariant, VariantBox } from '../base/record.ts';
import { clone, int, isObj, num, str, up } from '../base/values.ts';
import { quantityOf } from './parts.ts';
import { anyOf, firstMatch, word } from './text-patterns.ts';

/**
 * Reads width, height and depth in that order. The depth may have two digits, the others need at
 * least three.
 */
const SIZE = /(\d{3,4})\s*[x×*]\s*(\d{3,4})\s*[x×*]\s*(\d{2,4})/i;
/**
 * The kind is caught only between the number and WAY: "12 tp-ways" yields tp, "24 WAY TP DB"
 * yields none.
 */
const WAYS = /(\d+)\s*(SP|TP|DP)?\s*-?\s*WAY/i;

/**
 * The first match wins, so a distribution board that also reads as free standing is a db. No match
 * means a wall box.
 */
const KINDS: [RegExp, EnclosureText['kind']][] = [
  [anyOf('FINAL BRANCH', word('DB', 'WAYS?'), 'MODULE'), 'db'],
  [anyOf('FREE~STANDING', 'CUBICLE'), 'floor'],
];
const MOUNTS: [RegExp, EnclosureText['mount']][] = [
  [/FLUSH/i, 'flush'],
  [/SURFACE/i, 'surface'],
];
const PHASES: [RegExp, EnclosureText['phases']][] = [
  [/SINGLE PHASE/i, 1],
  [/THREE PHASE|3 PHASE/i, 3],
];

/**
 * A size written in the text wins over the line's fields. Fields without both a width and a height
 * give zeros throughout, so a depth never stands alone.
 */
function sizeOf(text: string, line: PricedLine): Dimensions {
  const written = text.match(SIZE);
  if (written) return { w: int(written[1]), h: int(written[2]), d: int(written[3]) };
  const defined = { w: num(line.width), h: num(line.height), d: num(line.depth) };
  return hasArea(defined) ? defined : { w: 0, h: 0, d: 0 };
}

export function parseEnclosure(line: PricedLine): EnclosureText {
  const text = `${str(line.function)} ${str(line.description)}`;
  const ip = text.match(/IP ?(\d\d)/i);
  const ways = text.match(WAYS);
  const modules = text.match(/(\d+)\s*MODULE/i);
  const rows = text.match(/(\d+)\s*ROW/i);
  const mount = firstMatch(text, MOUNTS);
  const phases = firstMatch(text, PHASES);
  // A spread of null adds nothing, so details that the text lacks are absent keys, not empty
  // values.
  return {
    text: str(line.function),
    ...sizeOf(text, line),
    ip: ip ? `IP${ip[1]}` : '',
    kind: firstMatch(text, KINDS) ?? 'wall',
    ...(ways && { ways: int(ways[1]), way_kind: up(ways[2]) }),
    ...(modules && { modules: int(modules[1]) }),
    ...(rows && { rows: int(rows[1]) }),
    ...(mount && { mount }),
    ...(phases && { phases }),
  };
}

const hasArea = (box: unknown) => isObj(box) && num(box.w) > 0 && num(box.h) > 0;
/**
 * Anything but an array counts as empty. A box needs a positive width and height, while its depth
 * may be 0.
 */
const withArea = <Box>(boxes: Box[] | undefined) => (Array.isArray(boxes) ? boxes.filter(hasArea) : []);

/** The sources of a variant's box that come with priced cubicles. An estimate replaces only the box. */
const PRICED_SOURCES = ['orvel_explain', 'offer_line', 'transform_encl'];

/** From this height on a cubicle stands on the floor. */
const FLOOR_FROM_H = 1800;

/**
 * Text, IP rating and kind survive from the priced line, as the box brings only sizes, source and
 * transformation. A definition of 0 falls back to the priced one.
 */
function boxOver(priced: EnclosureInfo | null, box: VariantBox): EnclosureInfo {
  return {
    ...(priced ?? { text: '', kind: 'wall', ip: '' }),
    ...(Array.isArray(box.trf_boxes) && {
      trf_boxes: withArea(box.trf_boxes).map((offered) => ({
        ...offered,
        w: num(offered.w),
        h: num(offered.h),
      })),
    }),
    w: num(box.w),
    h: num(box.h),
    d: num(box.d),
    def_id: int(box.def_id) || (priced?.def_id ?? 0),
    src: str(box.source),
    trf_id: int(box.trf_id),
    trf_name: str(box.trf_name),
    trf_code: str(box.trf_code),
  };
}

/**
 * Each cubicle gets its own clone, so nested lists such as `trf_boxes` are not shared between
 * sections. A height of 2000 makes it floor standing; below 1800 it keeps the enclosure's kind.
 */
function cubicleOver(enclosure: EnclosureInfo, cubicle: PricedCubicle): EnclosureInfo {
  return {
    ...clone(enclosure),
    w: num(cubicle.w),
    h: num(cubicle.h),
    d: num(cubicle.d),
    def_id: int(cubicle.def_id),
    qty: quantityOf(cubicle),
    section: int(cubicle.section, 1),
    kind: num(cubicle.h) >= FLOOR_FROM_H ? 'floor' : enclosure.kind,
  };
}

/** The panel's enclosure and sections: the priced lines, or the box that a variant brings. */
export function enclosuresOf(
  priced: EnclosureInfo[],
  variant: RecordVariant,
): Pick<PanelModel, 'enclosure' | 'enclosures'> {
  const box = variant.enclosure;
  const source = str(box?.source);
  const isPriced = PRICED_SOURCES.includes(source);
  // The priced lines stand unless the variant has a key and a box with an area from a known
  // source.
  if (!str(variant.key) || !box || !hasArea(box) || !(isPriced || source === 'website_estimate'))
    return { enclosure: priced[0] ?? null, enclosures: priced };
  const enclosure = boxOver(priced[0] ?? null, box);
  // An estimate's cubicles are ignored even when the variant lists some.
  const cubicles = isPriced ? withArea(variant.enclosures) : [];
  if (cubicles.length)
    return { enclosure, enclosures: cubicles.map((cubicle) => cubicleOver(enclosure, cubicle)) };
  // Without cubicles, several priced sections stay as they are, though `enclosure` is already the
  // new box. A single one, or none, gives way to the box.
  return { enclosure, enclosures: priced.length > 1 ? priced : [enclosure] };
}
