// The printed word under a tap of the Renumber tool, and the wire and the device that it belongs to. In picture px.

import type { Point } from '../../kit/geometry.ts';
import { type PageWord, rnNearTag, rnPickItem } from '../../marks/printed-words.ts';
import { colourCode, WS_COLOR } from '../../wires/colours.ts';
import type { WireRow } from '../../wires/record.ts';
import type { MarkedPage } from '../../workshop/marking/layer.ts';
import { inPixels } from '../../workshop/picture/viewer.ts';
import type { PagePicture } from '../../workshop/record.ts';
import { upT } from '../../workshop/tags.ts';
import { cur } from '../list/rows.ts';
import { F } from '../state.ts';

/** How far beside a word a tap may land, in PDF points and on the screen; and how far its device's tag may stand. */
const BESIDE = { points: 15, screen: 10 };
const TAG_WITHIN = 90;

const boxes = new WeakMap<PagePicture, PageWord[]>();

function mkWords(picture: PagePicture): PageWord[] {
  if (!boxes.has(picture)) {
    const words = (picture.words ?? []).map(([text, x, y, w, h]) => {
      const [x0, y0, x1, y1] = inPixels({ x, y, w, h }, picture.w, picture.h);
      return { s: text.trim(), x0, y0, x1, y1 };
    });
    boxes.set(
      picture,
      words.filter(({ s }) => s),
    );
  }
  return boxes.get(picture)!;
}

const pxPerPoint = ({ w, pw }: PagePicture) => w / (pw || w);
const middleOf = ({ x0, x1 }: PageWord) => (x0 + x1) / 2;

export function mkWordAt(picture: PagePicture, at: Point, scale: number): PageWord | null {
  const reach = Math.min(BESIDE.points * pxPerPoint(picture), BESIDE.screen / Math.max(0.05, scale));
  return rnPickItem(mkWords(picture), at, reach);
}

export const tagNear = (picture: PagePicture, word: PageWord): string =>
  rnNearTag(mkWords(picture), middleOf(word), (word.y0 + word.y1) / 2, TAG_WITHIN * pxPerPoint(picture));

/** 007 and 7 are the same wire number. */
const numberForm = (text = '') =>
  text
    .trim()
    .replace(/^0+(?=\d)/, '')
    .toUpperCase();

/** The words that may be the number over a label's colour or cross-section, nearest first. */
function wordsAbove(picture: PagePicture, word: PageWord): PageWord[] {
  if (!Object.hasOwn(WS_COLOR, colourCode(word.s)) && !/^\d+([.,]\d+)?$/.test(word.s)) return [];
  const h = Math.max(4, word.y1 - word.y0);
  const gap = (above: PageWord) => word.y0 - above.y1;
  return mkWords(picture)
    .filter((one) => one !== word && gap(one) >= -h / 2 && gap(one) < 3 * h)
    .filter((one) => Math.abs(middleOf(one) - middleOf(word)) < 2.5 * h)
    .sort((a, b) => gap(a) - gap(b));
}

/** The same for a label that is written upwards or downwards: its lines stand side by side. */
function wordsBeside(picture: PagePicture, word: PageWord): PageWord[] {
  const h = Math.max(4, word.x1 - word.x0);
  const gap = (one: PageWord) => Math.max(word.x0 - one.x1, one.x0 - word.x1);
  return mkWords(picture)
    .filter((one) => one !== word && one.y1 - one.y0 > one.x1 - one.x0 && gap(one) < 3 * h)
    .filter((one) => one.y0 < word.y1 && word.y0 < one.y1)
    .sort((a, b) => gap(a) - gap(b));
}

/** The wire whose label holds this word, with the word of its number. */
export function mkWireAt(
  { pp, picture }: MarkedPage,
  tapped: PageWord,
): { row: WireRow; word: PageWord } | null {
  const onPage = F.rows.filter((row) => row.pp === pp);
  const above = [tapped, ...wordsAbove(picture, tapped)];
  // Any number may stand beside another; it is the label's only when the wire has that colour or cross-section.
  const printedSo = onPage.filter(({ c, s }) => [upT(c), upT(s)].includes(upT(tapped.s)));
  for (const word of [...above, ...wordsBeside(picture, tapped)]) {
    const rows = (above.includes(word) ? onPage : printedSo).filter(
      ({ n }) => numberForm(n) === numberForm(word.s),
    );
    if (rows.length > 0) return { row: rows.find((row) => row === cur()) ?? rows[0], word };
  }
  return null;
}
