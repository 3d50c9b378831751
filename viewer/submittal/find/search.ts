// The search goes through the pages one by one and shows what it finds while it runs.
import { paintPage } from '../marking/paint.ts';
import { pages, type ViewerPage } from '../state.ts';
import { paintFindUi } from './bar.ts';
import { findMatches, findRegex, type Match, tokensOf, wholeHit } from './match.ts';
import { matchRects } from './places.ts';
import { goHit } from './show.ts';
import { F } from './state.ts';
import { type PageText, textIndex } from './text-index.ts';

interface Term {
  tokens: string[];
  pattern: RegExp;
  /** Found: it is not looked for on later pages. */
  found: boolean;
}

function termOf(text: string): Term[] {
  const tokens = tokensOf(text);
  return tokens.length ? [{ tokens, pattern: findRegex(tokens), found: false }] : [];
}

/** Forgets all hits; a running search stops at its next page. The pages lose their highlights. */
export function dropHits(): void {
  F.seq++;
  const marked = [...F.byPage.keys()];
  Object.assign(F, { hits: [], byPage: new Map(), cur: -1, scanning: false, scanned: 0 });
  for (const n of marked) if (pages[n - 1]) paintPage(pages[n - 1]);
}

/**
 * Searches the document for a query and shows the first hit; a query without words only takes the old hits away. With
 * `stayAt` the hit of that index becomes the current one, and the view stays where it is.
 */
export async function runFind(query: string, stayAt?: number): Promise<void> {
  dropHits();
  const { seq } = F;
  const plain = termOf(query);
  F.q = plain.length && pages.length ? query : '';
  if (!F.q) return paintFindUi();

  const several = F.terms?.flatMap(termOf) ?? [];
  F.scanning = true;
  paintFindUi();
  const start = F.from > 0 && F.from < pages.length ? F.from : 0;
  for (let i = 0; i < pages.length; i++) {
    const page = pages[(start + i) % pages.length];
    // A page that cannot be read holds nothing to find.
    const text = await textIndex(page).catch(() => null);
    if (seq !== F.seq) return;
    if (text) keep(page, text, several.length ? eachOnce(text, several) : inText(text, plain[0], F.whole));
    F.scanned = i + 1;
    if (F.byPage.has(page.n)) paintPage(page);
    if (F.cur < 0 && F.hits.length) {
      if (stayAt === undefined) {
        F.cur = 0;
        goHit();
      } else if (F.hits.length > stayAt || F.scanned === pages.length) {
        F.cur = Math.min(stayAt, F.hits.length - 1);
        paintPage(pages[F.hits[F.cur].page - 1]);
      }
    }
    paintFindUi();
    await new Promise((wake) => setTimeout(wake));
    if (seq !== F.seq) return;
  }
  F.scanning = false;
  paintFindUi();
}

function inText({ ix }: PageText, { pattern, tokens }: Term, whole: boolean): Match[] {
  const matches = findMatches(ix, pattern, tokens);
  return whole ? matches.filter((match) => wholeHit(ix, match)) : matches;
}

/** Each term counts on the first page that holds it. */
function eachOnce(text: PageText, terms: readonly Term[]): Match[] {
  return terms.flatMap((term) => {
    const matches = term.found ? [] : inText(text, term, true);
    if (matches.length) term.found = true;
    return matches;
  });
}

function keep(page: ViewerPage, { items }: PageText, matches: readonly Match[]): void {
  for (const match of matches) {
    const rects = matchRects(items, page.vp!, match);
    if (!rects.length) continue;
    F.byPage.set(page.n, [...(F.byPage.get(page.n) ?? []), F.hits.length]);
    F.hits.push({ page: page.n, rects });
  }
}
