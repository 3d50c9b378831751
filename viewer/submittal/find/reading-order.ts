// The pieces of a page in the order in which people read them. Where a line has Arabic, the PDF does not tell: some
// programs write it from the left, letter by letter, others from the right or as it was typed.
import { hasRtlLetters } from '../../marks/direction.ts';
import {
  gapBetween,
  joinedLine,
  partOf,
  printedLines,
  type Stretch,
  type TextRun,
} from '../../marks/printed-lines.ts';

/** Neighbours of one direction. */
function groupsOf(line: readonly Stretch[]): Stretch[][] {
  const groups: Stretch[][] = [];
  for (const part of line) {
    if (groups.at(-1)?.[0].dir === part.dir) groups.at(-1)!.push(part);
    else groups.push([part]);
  }
  return groups.map((group) => (group[0].dir === 'rtl' ? group.reverse() : group));
}

/** A number; a word with Latin letters, up to its last letter or digit; any other sign. */
const UNITS = /\p{N}+(?:[.,:/]\p{N}+)*(?![\p{L}\p{N}])|[\p{L}\p{N}](?:\S*[\p{L}\p{N}])?|./gsu;

/** Latin words as they were typed into an Arabic line, which has set each of them left of the one before. */
const asTyped = (group: readonly Stretch[]): Stretch[] =>
  group
    .flatMap((part) =>
      [...part.str.matchAll(UNITS)].map(({ 0: unit, index }) => partOf(part, index, index + unit.length)),
    )
    .reverse();

/** The narrowest blank between words, as a share of the letters' height. Some letters stand nearly as far apart. */
const BLANK = 0.2;

const spaced = (line: readonly Stretch[]): TextRun[] =>
  line.flatMap((part, i) => (i && gapBetween(line[i - 1], part) > BLANK ? [{ str: ' ' }, part] : [part]));

/** Stands between two readings of a line: no words are found across it. */
const ANEW = { str: '\u0000' };

const textOf = (line: readonly TextRun[]) => line.map(({ str }) => str).join('');

const widthOf = (line: readonly Stretch[], dir: Stretch['dir']) =>
  line.reduce((sum, part) => sum + (part.dir === dir ? part.width : 0), 0);

/**
 * All ways in which a line with Arabic can be meant: as an Arabic one with Latin words as they are printed, or as they
 * were typed, and as an English one with Arabic words. The likeliest stands at both ends, where other lines join on.
 */
function readings(parts: readonly Stretch[]): TextRun[] {
  const groups = groupsOf(parts);
  const fromRight = [...groups].reverse();
  const [arabic, english] = [fromRight.flat(), groups.flat()];
  const typed = fromRight.flatMap((group) => (group[0].dir === 'rtl' ? group : asTyped(group)));
  const likeliest = widthOf(parts, 'ltr') > widthOf(parts, 'rtl') ? english : arabic;
  const ways = groups.length > 1 ? [likeliest, arabic, english, typed, likeliest] : [arabic];
  return [...ways.flatMap((way, i) => (i ? [ANEW, ...spaced(way)] : spaced(way))), { str: '', hasEOL: true }];
}

/**
 * Many fonts give the joined letters لا the wrong way round, as ال. A font that does has اال somewhere, which no word
 * has; there each ال after another of these letters is لا. The others cannot be told, and are compared as equal.
 */
function withTurnedLetters(parts: readonly Stretch[]): (part: Stretch) => Stretch {
  const fonts = new Set(parts.filter(({ str }) => /ا[اأإآ]ل/.test(str)).map(({ fontName }) => fontName));
  const turn = (str: string) =>
    str.replace(/([لاأإآ])((?:[اأإآ]ل)+)/g, (_, before, pairs) => before + pairs.replace(/(.)(.)/g, '$2$1'));
  return (part) => (fonts.has(part.fontName) ? { ...part, str: turn(part.str) } : part);
}

/** The pieces of a page, those of lines with Arabic in the order of their places. Such a line may come several times. */
export function inReadingOrder(runs: readonly TextRun[]): TextRun[] {
  const lines = printedLines(runs).map((line) => ({
    line,
    parts: hasRtlLetters(textOf(line)) ? joinedLine(line) : [],
  }));
  const told = withTurnedLetters(lines.flatMap(({ parts }) => parts));
  return lines.flatMap(({ line, parts }) => (parts.length ? readings(parts.map(told)) : line));
}
