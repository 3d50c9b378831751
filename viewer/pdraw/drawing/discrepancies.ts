// Where a saved drawing no longer matches its panel. Both sides may come from the server, under several field names,
// so nothing of their shape is taken for granted.
import { fill } from '../base/texts.ts';
import { isObj, num, own, str } from '../base/values.ts';
import { vkLabel } from '../model/variants.ts';
import { isEstimate } from './facts.ts';

type Fields = Record<string, unknown>;
type Argument = string | number;

/** In the order of the answer. The English templates are also keys of the tool's dictionary. */
export const DISC = {
  lines_changed: {
    severity: 'warning',
    en: 'The panel’s items changed since this drawing',
    ar: 'تغيّرت بنود اللوحة منذ هذا الرسم',
  },
  variant_other: {
    severity: 'info',
    en: 'Drawn for another transformation (%1)',
    ar: 'رُسمت لتحويل آخر (%1)',
  },
  enclosure_diff: {
    severity: 'warning',
    en: 'Enclosure: drawing %1, offer %2',
    ar: 'الخزانة: في الرسم %1، في عرض السعر %2',
  },
  size_diff: { severity: 'info', en: '%1: drawn %2, size %3', ar: '%1: مرسوم %2، الحجم %3' },
  resized: { severity: 'info', en: '%1 was resized by hand', ar: 'غُيّر حجم %1 يدوياً' },
  not_drawn: { severity: 'warning', en: '%1 parts did not fit: %2', ar: 'قطع لا مكان لها (%1): %2' },
  estimate: { severity: 'info', en: 'Enclosure estimated by the website', ar: 'الخزانة مقدّرة من الموقع' },
  orvel_replaced: {
    severity: 'info',
    en: 'Orvel’s picture was replaced (EPLAN / AutoCAD draw)',
    ar: 'استُبدلت صورة Orvel (رسم EPLAN / AutoCAD)',
  },
} as const;

export type DiscrepancyCode = keyof typeof DISC;

export interface Discrepancy {
  code: DiscrepancyCode;
  severity: 'warning' | 'info';
  /** Filled in; `en` and `ar` repeat them, so that a discrepancy can be shown like a layout's note. */
  text: string;
  text_ar: string;
  en: string;
  ar: string;
  /** The English template and what fills it. */
  msg: string;
  args: Argument[];
}

/** Each check answers the arguments of every line that it has to report. */
const CHECKS: Record<DiscrepancyCode, (saved: Fields, now: Fields) => Argument[][]> = {
  lines_changed: (saved, now) =>
    once(saved.lines_hash && now.lines_hash && str(saved.lines_hash) !== str(now.lines_hash)),
  variant_other: otherVariant,
  enclosure_diff: otherEnclosure,
  size_diff: otherSizes,
  resized: (saved) => partsOf(saved).flatMap((part) => (part.resized ? [[nameOf(part)]] : [])),
  not_drawn: undrawn,
  estimate(saved, now) {
    const box = enclOf(now);
    return once(now.estimate || (box ? isEstimate(box.source) : saved.estimate));
  },
  orvel_replaced(saved, now) {
    const wasReplaced = [false, 0, '0'].some((no) => saved.orvel_current === no);
    return once(now.orvel_replaced || now.not_current || now.orvel_current === false || wasReplaced);
  },
};

/** `drawing` is a stored drawing or its facts; `now` the panel's facts now. */
export function discrepancies(drawing: unknown, now: unknown): Discrepancy[] {
  const record = fieldsOf(drawing);
  const saved = { ...record, ...fieldsOf(isObj(record.facts) ? record.facts : fieldsOf(record.scene).facts) };
  const codes = Object.keys(DISC) as DiscrepancyCode[];
  return codes.flatMap((code) => CHECKS[code](saved, fieldsOf(now)).map((args) => discrepancy(code, args)));
}

function discrepancy(code: DiscrepancyCode, args: Argument[]): Discrepancy {
  const { severity, en: msg } = DISC[code];
  const [en, ar] = [fill(msg, args), fill(DISC[code].ar, args)];
  return { code, severity, text: en, text_ar: ar, msg, args, en, ar };
}

/** One line without arguments, or none. */
const once = (applies: unknown): Argument[][] => (applies ? [[]] : []);
const fieldsOf = (value: unknown): Fields => (isObj(value) ? value : {});
const partsOf = ({ parts }: Fields): Fields[] => (Array.isArray(parts) ? parts.filter(isObj) : []);
const nameOf = (part: Fields) => str(part.tag || part.skey);

/** By more than a millimetre. */
const differ = (a: Fields, b: Fields, side: string) => Math.abs(num(a[side]) - num(b[side])) > 1;

/** Such as "800×1200×300". */
function wxh({ w, h, d }: Fields, withDepth = false): string {
  return [w, h, ...(withDepth && num(d) ? [d] : [])].map((length) => Math.round(num(length))).join('×');
}

function otherVariant(saved: Fields, now: Fields): Argument[][] {
  const key = str(saved.vk ?? saved.variant_key);
  const keyNow = now.vk ?? now.variant_key ?? fieldsOf(now.variant).key;
  if (keyNow == null || str(keyNow) === key) return [];
  return [[str(own(fieldsOf(now.labels), key)) || vkLabel(key)]];
}

/** The enclosure under any of its names, the stored record's columns last. */
function enclOf(side: Fields): Fields | undefined {
  const columns = { w: side.encl_w, h: side.encl_h, d: side.encl_d, source: side.encl_source };
  const boxes = [side.encl, side.enclosure, fieldsOf(side.variant).enclosure, columns];
  return boxes.filter(isObj).find((box) => num(box.w) > 0);
}

function otherEnclosure(saved: Fields, now: Fields): Argument[][] {
  const [drawn, offered] = [enclOf(saved), enclOf(now)];
  if (!drawn || !offered) return [];
  const sides = num(drawn.d) && num(offered.d) ? ['w', 'h', 'd'] : ['w', 'h'];
  return sides.some((side) => differ(drawn, offered, side)) ? [[wxh(drawn, true), wxh(offered, true)]] : [];
}

function otherSizes(saved: Fields, now: Fields): Argument[][] {
  const sizes = new Map<unknown, unknown>(
    Array.isArray(now.parts)
      ? partsOf(now).map((part) => [part.skey, part])
      : Object.entries(fieldsOf(now.sizes)),
  );
  const brand = now.brand_name ? ` (${str(now.brand_name)})` : '';
  return partsOf(saved).flatMap((part) => {
    const size = part.skey && !part.resized && sizes.get(part.skey);
    const changed = isObj(size) && (differ(part, size, 'w') || differ(part, size, 'h'));
    return changed ? [[nameOf(part), wxh(part), wxh(size) + brand]] : [];
  });
}

function undrawn({ not_drawn }: Fields): Argument[][] {
  const entries: unknown[] = Array.isArray(not_drawn) ? not_drawn : [];
  const names = entries.map((entry) => str(isObj(entry) ? entry.tag || entry.pid : entry)).filter(Boolean);
  return names.length ? [[names.length, names.join(', ')]] : [];
}
