// The page pictures that the drawing pane asks for, each with the hits of one item's tag; the next ones ahead of time.
import { createPageCache, type PageAnswer } from '../../workshop/page-cache.ts';
import { call } from '../base/app.ts';
import { F } from '../state.ts';

const cache = createPageCache({ refreshOnUse: true });

/** Counts the switches of the source: what was asked before one is void. */
let source = 0;

/** No item's key is empty, so the sharper copy is never taken for an item's page. */
const keyOf = (pp: number, k: string) => `${pp}|${k}`;

/** The page with the hits of the item `k`; without an item, its sharper copy. */
export async function getPage(pp: number, k = ''): Promise<PageAnswer> {
  const asked = source;
  const ask = () => call('page', { pp, k, hi: k ? 0 : 1, aid: F.aid });
  const page = await cache.get(keyOf(pp, k), ask, { decode: k !== '' });
  if (page.ok && asked === source) F.aid ||= page.archiver_id ?? 0;
  return page;
}

export const sharpPage = (pp: number) => cache.peek(keyOf(pp, ''));

export const forgetPagesOf = (k: string): void => cache.drop((key) => key.slice(key.indexOf('|') + 1) === k);

export function forgetPages(): void {
  source++;
  cache.clear();
}

const PAGES_AHEAD = 3;

/** Fetches the pages of the next open items, one after the other. */
export async function ahead(): Promise<void> {
  const { rows, i } = F;
  const here = rows[i]?.pp?.[0];
  const pages = new Map<number, string>();
  for (let step = 1; step < rows.length && pages.size < PAGES_AHEAD; step++) {
    const { k, d, mech, pp: [main] = [] } = rows[(i + step) % rows.length];
    if (!d && !mech && main && main !== here && !pages.has(main)) pages.set(main, k);
  }
  const asked = source;
  for (const [pp, k] of pages) if (asked === source) await getPage(pp, k);
}
