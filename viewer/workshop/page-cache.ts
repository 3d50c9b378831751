// The page pictures that a screen has asked the app for. Everybody who wants the same page shares one request.
import type { BridgeResult } from '../bridge/contract.ts';
import { listOf, numberOf } from '../kit/json-values.ts';
import type { PagePicture, PageWord } from './record.ts';

export type PageAnswer = BridgeResult<PagePicture>;

export interface PageCache {
  /**
   * The answer kept under the key; else `ask` sends the request. With `decode` it settles only when the picture can be
   * shown without a blank frame. A failure is not kept, so the next call asks again.
   */
  get(key: string, ask: () => Promise<PageAnswer>, options: { decode: boolean }): Promise<PageAnswer>;
  /** The answer kept under the key, without asking and without counting as a use. */
  peek(key: string): Promise<PageAnswer> | undefined;
  /** Forgets the keys that pass the test. Who waits for one of them still gets the answer. */
  drop(test: (key: string) => boolean): void;
  clear(): void;
}

const MOST_KEPT = 14;

/** With `refreshOnUse` the page that was used longest ago goes first, else the one that was asked for first. */
export function createPageCache({ refreshOnUse }: { refreshOnUse: boolean }): PageCache {
  /** Oldest first. */
  const kept = new Map<string, Promise<PageAnswer>>();

  return {
    get(key, ask, { decode }) {
      const known = kept.get(key);
      if (known && !refreshOnUse) return known;
      const answer: Promise<PageAnswer> =
        known ??
        ask().then(async (given) => {
          const page = readPage(given);
          if (page.ok && decode) await decoded(page.url);
          if (!page.ok && kept.get(key) === answer) kept.delete(key);
          return page;
        });
      kept.delete(key);
      kept.set(key, answer);
      if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
      return answer;
    },
    peek: (key) => kept.get(key),
    drop(test) {
      for (const key of kept.keys()) if (test(key)) kept.delete(key);
    },
    clear: () => kept.clear(),
  };
}

/** A picture that cannot be decoded is shown all the same. */
async function decoded(url: string): Promise<void> {
  const picture = new Image();
  picture.src = url;
  await picture.decode().catch(() => {});
}

const listsOf = (value: unknown, least: number) =>
  listOf(value)
    .map(listOf)
    .filter(({ length }) => length >= least);

/** The answer with every field in its type. One without a picture or its size is a failure. */
export function readPage(answer: PageAnswer | null | undefined): PageAnswer {
  if (!answer?.ok) return answer ?? { ok: false };
  const [w, h] = [numberOf(answer.w), numberOf(answer.h)];
  if (typeof answer.url !== 'string' || !answer.url || w <= 0 || h <= 0) return { ok: false };
  return {
    ok: true,
    url: answer.url,
    w,
    h,
    archiver_id: numberOf(answer.archiver_id),
    pw: numberOf(answer.pw),
    ph: numberOf(answer.ph),
    ox: numberOf(answer.ox),
    oy: numberOf(answer.oy),
    rot: numberOf(answer.rot),
    pages: numberOf(answer.pages),
    tag: String(answer.tag ?? ''),
    styles: listOf(answer.styles).map(String),
    hits: listsOf(answer.hits, 4).map((hit) => hit.map(numberOf)),
    words: listsOf(answer.words, 5).map(
      ([text, ...numbers]) => [String(text ?? ''), ...numbers.slice(0, 5).map(numberOf)] as PageWord,
    ),
  };
}
