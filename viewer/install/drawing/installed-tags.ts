// Which installed devices are printed on a page. They are found by their tags among the page's words.
import { ltr } from '../../kit/texts.ts';
import type { PagePicture, PageWord } from '../../workshop/record.ts';
import { isTag, upT } from '../../workshop/tags.ts';
import { bnOf, fmtAt } from '../base/names.ts';
import { cur, saving } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { C, F } from '../state.ts';
import type { InstalledBox } from './viewer.ts';

const MOST_HITS = 24;

/** The tag under which an item is printed: =A1+F2-K12:13 gives -K12. */
export function tagRule({ dt = '', tag = '' }: Pick<InstallRow, 'dt' | 'tag'>): string {
  for (const name of [dt, tag]) {
    const ending = name
      .split(':')[0]
      .trim()
      .match(/-[^-+=:\s]+$/);
    if (ending) return ending[0];
  }
  const bare = tag.trim();
  return !bare || bare.startsWith('-') ? bare : `-${bare.replace(/^[=+]+/, '')}`;
}

/** The boxes of the words that print a tag, the biggest print first. */
export function tagHits(words: readonly PageWord[], styles: readonly string[], tag: string): number[][] {
  const sizeOf = (word: PageWord) =>
    Number.parseFloat(styles[word[5] ?? -1]?.match(/\|([^|]*)$/)?.[1] ?? '') || 0;
  return words
    .filter(([text]) => isTag(text, tag))
    .sort((a, b) => sizeOf(b) - sizeOf(a))
    .slice(0, MOST_HITS)
    .map(([, x, y, w, h]) => [x, y, w, h].map(Math.trunc));
}

/** The hits of the tags that were looked for on the page last asked about. */
let hitMemo = { page: '', hits: new Map<string, number[][]>() };

function hitsOn(pp: number, { archiver_id, words = [], styles = [] }: PagePicture, tag: string): number[][] {
  const page = `${archiver_id}|${pp}`;
  if (hitMemo.page !== page) hitMemo = { page, hits: new Map() };
  if (!hitMemo.hits.has(tag)) hitMemo.hits.set(tag, tagHits(words, styles, tag));
  return hitMemo.hits.get(tag)!;
}

/** Who installed the last of a device's items, and when. */
function labelOf(items: readonly InstallRow[]): string {
  const last = items.reduce((a, b) => ((b.at ?? '') > (a.at ?? '') ? b : a));
  const name = bnOf(last) || F.meBn || C.me;
  return last.at ? `✓ ${name} · ${ltr(fmtAt(last.at))}` : `✓ ${name}`;
}

/** The devices on this page of which every item is installed, but for the current item's. */
export function drawItems(pp: number, picture: PagePicture): InstalledBox[] {
  const own = upT(tagRule(cur() ?? {}));
  const devices = new Map<string, InstallRow[]>();
  for (const row of F.rows) {
    const tag = !row.mech && row.pp?.includes(pp) ? upT(tagRule(row)) : '';
    if (!tag || tag === own) continue;
    if (!devices.has(tag)) devices.set(tag, []);
    devices.get(tag)!.push(row);
  }
  return [...devices]
    .filter(([, items]) => items.every(({ d }) => d))
    .flatMap(([tag, items]) =>
      hitsOn(pp, picture, tag).map(([x, y, w, h], i) => ({
        x,
        y,
        w,
        h,
        p: items.some(saving),
        lab: i ? '' : labelOf(items),
      })),
    );
}
