// The labels that can be tapped on a page: those the server knows, and every printed number with its colour under it.
import type { LabelStack, WirePathEntry, WireRow } from '../../wires/record.ts';
import { isOwn, type PagePaths, wsfLabStacks as serverStacks, wsfSegD } from '../../wires/tap.ts';
import { upT } from '../../workshop/tags.ts';
import { labelsOf, type PageBox, type PageText, unionOf, unitOf, wordsOf } from './page-words.ts';

/** How far a label may stand from the server's box for it, in page units, and from its line, in letter heights. */
const BESIDE_BOX = 30;
const BESIDE_LINE = 3;

/** Of wires that are printed alike, the one whose label box or line is at this label; all of them when in doubt. */
function ownersOf(
  rows: WireRow[],
  entries: ReadonlyMap<string, WirePathEntry>,
  box: PageBox,
  height: number,
  page: PageText,
): WireRow[] {
  if (rows.length === 1) return rows;
  const [x, y] = [box.x + box.w / 2, box.y + box.h / 2];
  const unit = unitOf(page);
  const inBox = ({ lab }: WirePathEntry) =>
    !!lab &&
    Math.abs(x - lab[0] - lab[2] / 2) <= lab[2] / 2 + BESIDE_BOX &&
    Math.abs(y - lab[1] - lab[3] / 2) <= lab[3] / 2 + BESIDE_BOX;
  const onLine = ({ ok, pl = [] }: WirePathEntry) =>
    ok === 1 &&
    pl.some((line) => {
      const points = line.map((value, i) => value * (i % 2 ? unit.y : unit.x));
      for (let i = 0; i + 3 < points.length; i += 2) {
        const [ax, ay, bx, by] = points.slice(i, i + 4);
        if (wsfSegD(x * unit.x, y * unit.y, ax, ay, bx, by) <= BESIDE_LINE * height) return true;
      }
      return false;
    });
  for (const isAt of [inBox, onLine]) {
    const there = rows.filter(({ k }) => entries.has(k) && isAt(entries.get(k)!));
    if (there.length === 1) return there;
  }
  return rows;
}

function wordStacks(rows: readonly WireRow[], page: PageText, { paths }: PagePaths): LabelStack[] {
  const words = wordsOf(page);
  const entries = new Map(paths.filter(isOwn).map((entry) => [entry.k, entry]));
  const byNumber = new Map<string, WireRow[]>();
  for (const row of rows) byNumber.set(upT(row.n), [...(byNumber.get(upT(row.n)) ?? []), row]);

  return [...byNumber].flatMap(([number, alike]) => {
    const [colours, sections] = (['c', 's'] as const).map((field) =>
      [...new Set(alike.map((row) => upT(row[field])))].filter(Boolean),
    );
    const labels =
      colours.length > 0
        ? labelsOf(words, number, colours, sections)
        : words.named(number).map((word) => [word]);
    return labels.map((label): LabelStack => {
      const [word, colour] = label;
      const box = unionOf(label);
      const coloured = colour ? alike.filter(({ c }) => upT(c) === colour.text) : alike;
      const ks = ownersOf(coloured, entries, box, word.height, page).map(({ k }) => k);
      return { ks, b: [box.x, box.y, box.w, box.h], own: ks.length === 1 ? 1 : 0 };
    });
  });
}

/** `rows` are the panel's wires of this page. With `ends`, the end boxes of untraced wires count as labels too. */
export function wsfLabStacks(
  rows: readonly WireRow[],
  words: PageText | null,
  paths: PagePaths,
  ends: boolean,
): LabelStack[] {
  return [...serverStacks(rows, paths, ends), ...(words ? wordStacks(rows, words, paths) : [])];
}
