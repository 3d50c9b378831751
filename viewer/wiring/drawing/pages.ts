// What the screen fetches of a submittal page: its picture with its words, and where its wires run. Pages that will be
// needed next are fetched ahead.

import { numberOf } from '../../kit/json-values.ts';
import { createPageCache, type PageAnswer } from '../../workshop/page-cache.ts';
import { call } from '../base/app.ts';
import { emit } from '../events.ts';
import { readPaths } from '../list/answers.ts';
import { pgAt, pgStep } from '../list/order.ts';
import { refreshPanels } from '../list/refresh.ts';
import { F } from '../state.ts';
import type { PageText } from './page-words.ts';

const cache = createPageCache({ refreshOnUse: false });

/** The words of every page received, by its number. A new map stands for a new source. */
let texts = new Map<number, PageText>();

export const textOfPage = (pp: number): PageText | null => texts.get(pp) ?? null;

const keyOf = (pp: number, hi: boolean) => `${pp}${hi ? 'h' : ''}`;

/** `hi` asks for the picture that is twice as sharp. */
export function getPage(pp: number, hi = false): Promise<PageAnswer> {
  const asked = texts;
  let sent = false;
  const answer = cache.get(
    keyOf(pp, hi),
    () => {
      sent = true;
      return call('page', { pp, hi: hi ? 1 : 0, aid: F.aid });
    },
    { decode: !hi },
  );
  if (sent)
    void answer.then((page) => {
      if (!page.ok || asked !== texts) return;
      if (!hi || !texts.has(pp)) texts.set(pp, page);
      const aid = numberOf(page.archiver_id);
      F.aid ||= aid;
      // The panels tell whether the project has gone over to another submittal.
      if (aid && aid !== F.aid) void refreshPanels();
    });
  return answer;
}

/** The sharp picture of a page, if it has been asked for. */
export const sharpPage = (pp: number) => cache.peek(keyOf(pp, true));

export const forgetPage = (pp: number): void => cache.drop((key) => key === keyOf(pp, false));

export function forgetPages(): void {
  cache.clear();
  texts = new Map();
}

/** Asks where a page's wires run, unless that is known. With `again` it asks once more, after any request under way. */
export async function getPaths(pp: number, again = false): Promise<void> {
  const { paths } = F;
  const page = paths.get(pp) ?? { list: null, busy: false, again: false };
  if (page.busy) page.again ||= again;
  if (!pp || page.busy || (page.list && !again)) return;
  paths.set(pp, Object.assign(page, { busy: true, again: false }));
  const answer = await call('paths', { pp });
  if (paths !== F.paths) return;
  page.busy = false;
  if (answer.ok && Array.isArray(answer.paths)) {
    page.list = readPaths(answer.paths);
    emit('pathsRead', pp);
  }
  if (page.again) await getPaths(pp, true);
}

/** Fetches pages one after the other, so that the one the user asks for next does not wait behind all of them. */
async function fetchInTurn(pages: Iterable<number>): Promise<void> {
  const asked = texts;
  for (const pp of pages) {
    const page = await getPage(pp);
    if (asked !== texts) return;
    if (page.ok) void getPaths(pp);
  }
}

const PAGES_AHEAD = 3;

/** Fetches the pages of the next open wires. */
export function ahead(): void {
  const pages = new Set<number>();
  const from = F.pos[F.i] ?? 0;
  const here = pgAt();
  for (let step = 1; step < F.ord.length && pages.size < PAGES_AHEAD; step++) {
    const { d, pp } = F.rows[F.ord[(from + step) % F.ord.length]];
    if (!d && pp && pp !== here) pages.add(pp);
  }
  void fetchInTurn(pages);
}

/** Fetches the two pages that the page pill leads to. */
export function pgAhead(): void {
  void fetchInTurn([1, -1].flatMap((dir) => pgStep(dir)?.pp ?? []));
}
