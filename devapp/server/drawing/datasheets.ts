// The item codes of a priced line, and what the archive has for each. Breakers have a datasheet and a terminal cover
// without one, enclosures are our own make, and a code is unchecked until somebody asks with `fetch` 1.
//
// The page's address may say `datasheets=`: busy (the archive, every second time), error, limit, refused, no_answer,
// or unsafe (addresses that are no web addresses).
import type { ServerReads } from '../../../viewer/pdraw/actions.ts';
import type { DatasheetCode } from '../../../viewer/pdraw/base/orvel.ts';
import type { PricedLine } from '../../../viewer/pdraw/base/record.ts';
import { int, str, yes } from '../../../viewer/pdraw/base/values.ts';
import { vk, vkParse } from '../../../viewer/pdraw/model/variants.ts';
import { badgeOf } from '../../sample/offer/variants.ts';
import { type Context, refuse, type Service } from '../types.ts';
import { noSuchPanel, panelOf, recordOf } from './store.ts';

/**
 * A read names a panel, a line and perhaps a variant. The handler finds the line in that variant's
 * record, codesOf turns it into item codes, and lookUp adds what the archive answers for each. The
 * set of checked codes and the busy flag are kept per room, so a code fetched once is answered in
 * later reads without `fetch`. This number is the material taken when the request names no
 * variant.
 */
const ASSUMED_BRAND = 9;

const ASSUMED_NOTE = {
  code: 'brand_assumed',
  en: 'Brand assumed: ABB — choose the brand',
  ar: 'العلامة التجارية المفترضة: ABB — اختر العلامة التجارية',
};

const COVER = 'COVER';

const archiveOf = ({ room }: Context) =>
  room.part('pdraw-archive', () => ({ checked: new Set<string>(), wasBusy: false }));

/** A breaker of a brand without a catalogue has none. */
function codesOf(line: PricedLine, material: number, [transformation]: number[]): DatasheetCode[] {
  // The order of the tests counts: an enclosure is settled before the poles are looked at, and a
  // line without poles gets one plain code and no cover.
  const { def_id, dpoles, enclosure, mto, function: desc } = line;
  if (enclosure) return [{ code: `VARO-${def_id}`, desc, qty: 1, reason: 'local' }];
  if (!dpoles) return [{ code: `ITEM-${def_id}`, desc, qty: 1 }];
  // Only a missing `mto` falls back to the assumed brand. An empty list of rows stays empty, and
  // then the cover is left out as well.
  const devices = mto?.rows ?? (material === ASSUMED_BRAND ? [{ code: `ABB-${def_id}`, desc, qty: 1 }] : []);
  // Only the first transformation counts. With ids [4, 7] the cover carries `transform_id` 4 and
  // the standard cover's code as the one it replaces.
  const replaced = transformation ? { from_code: `${COVER}-STD`, transform_id: transformation } : {};
  const cover = { code: `${COVER}-${dpoles}P`, desc: 'Terminal cover', qty: 2, ...replaced };
  return devices.length ? [...devices, cover] : [];
}

function inArchive(code: string, unsafe: boolean): DatasheetCode {
  const address = (path: string) =>
    unsafe ? 'javascript:alert(1)' : `https://example.com/${path}/${encodeURIComponent(code)}`;
  if (code.startsWith(COVER)) return { reason: 'none', shop_url: address('shop') };
  // The size follows from the code's length, so it is the same at each read: ABB-1234 has 8
  // characters and gives 560,000.
  return { found: true, url: address('datasheets'), name: `${code}.pdf`, size: code.length * 70_000 };
}

function lookUp(ctx: Context, codes: DatasheetCode[], fetch: boolean): DatasheetCode[] {
  const archive = archiveOf(ctx);
  const trouble = str(ctx.query.get('datasheets'));
  // This flips once per fetching request, before the codes are walked, so all unchecked codes of
  // one request share the answer. Reads without `fetch` leave the flag alone.
  if (fetch) archive.wasBusy = trouble === 'busy' && !archive.wasBusy;
  return codes.map((entry) => {
    const code = str(entry.code);
    // A reason set by codesOf, such as `local`, is final: the code never reaches the archive.
    if (entry.reason) return entry;
    if (!archive.checked.has(code)) {
      if (!fetch) return entry;
      if (archive.wasBusy) return { ...entry, reason: 'busy', retry_after: 3 };
      if (trouble === 'error' || trouble === 'limit') return { ...entry, reason: trouble };
      // The failures above return before this, so their codes stay unchecked and a later fetch can
      // succeed. Once a code is in the set, busy, error and limit no longer touch it.
      archive.checked.add(code);
    }
    return { ...entry, ...inArchive(code, trouble === 'unsafe') };
  });
}

export const reads: Service<Pick<ServerReads, '/paneldraw/datasheets'>> = {
  '/paneldraw/datasheets'({ orvel_id, line_id, variant, web_project_id, fetch }, ctx) {
    const panel = panelOf(ctx.room, orvel_id);
    if (!panel) return noSuchPanel();
    const trouble = ctx.query.get('datasheets');
    if (trouble === 'no_answer') return refuse('bridge', 'The connection was lost.', 'انقطع الاتصال.');
    if (trouble === 'refused')
      return refuse(
        'forbidden',
        'Item codes need Orvel right 189',
        'أكواد البنود تتطلب الصلاحية 189 في Orvel',
        403,
      );
    const named = vkParse(variant).key;
    // `named` stays empty when the assumed brand steps in, because the notes below depend on that
    // difference.
    const { key, material, ids } = vkParse(named || vk(ASSUMED_BRAND));
    const line = recordOf(panel, key).lines?.find((one) => int(one.line_id) === int(line_id));
    if (!line)
      return refuse('line_gone', 'This item is no longer in the panel.', 'لم يعد هذا البند في اللوحة.', 404);
    const { en: label, ar: label_ar } = badgeOf(key);
    // The first match wins: a web project makes the source `offer` even if the variant has
    // transformations.
    const source = int(web_project_id) ? 'offer' : ids.length ? 'variant' : 'brand_base';
    return {
      source,
      variant: { key, label, label_ar, material },
      notes: named || source === 'offer' ? [] : [ASSUMED_NOTE],
      codes: lookUp(ctx, codesOf(line, material, ids), yes(fetch)),
    };
  },
};
