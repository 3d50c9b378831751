// Adding, renaming, ordering, colouring, hiding and removing sheets.
import { randomText } from '../../../../kit/random-text.ts';
import { sameName } from '../../formulas/references.ts';
import { blankSheet } from '../blank.ts';
import { type BookEdit, type EditOf, tabOf } from '../edits.ts';
import { Refusal, type Target } from './target.ts';

type Tab = Pick<Target, 'book' | 'sheet'>;

/** An index that no other sheet has, also on somebody else's screen. */
const freshIndex = () => `n${randomText(10)}`;

/** An empty sheet at the end. The edit's `sheet` is its index. */
export function addSheet({ book }: Pick<Target, 'book'>, index = freshIndex()): [EditOf<'add'>] {
  const sheets = book.sheets();
  let number = sheets.length + 1;
  while (sheets.some(({ name }) => sameName(name, `Sheet${number}`))) number++;
  const last = Math.max(...sheets.map(({ order }) => order || 0));
  const record = blankSheet(`Sheet${number}`, index, last + 1);
  return [{ kind: 'add', sheet: index, record }];
}

export function renameSheet({ book, sheet }: Tab, typed: string): BookEdit[] {
  const name = typed.trim();
  if (name === sheet.name) return [];
  if (!name) throw new Refusal('A sheet needs a name.');
  if (name.length > 31) throw new Refusal('A sheet name has at most 31 characters.');
  if (/[\\/?*[\]:\p{Cc}]/u.test(name)) throw new Refusal('A sheet name cannot contain \\ / ? * [ ] or :');
  if (/^'|'$/.test(name)) throw new Refusal('A sheet name cannot begin or end with an apostrophe.');
  if (book.sheets().some((other) => other !== sheet && sameName(other.name, name)))
    throw new Refusal('Another sheet has this name.');
  return [{ ...tabOf(sheet), name }];
}

/** `place` counts all sheets from 0, hidden ones too. */
export function moveSheet({ book, sheet }: Tab, place: number): BookEdit[] {
  const sheets = book.sheets().filter((other) => other !== sheet);
  sheets.splice(Math.max(place, 0), 0, sheet);
  if (sheets.every((one, i) => one === book.sheets()[i])) return [];
  return sheets.flatMap((one, order) => (one.order === order ? [] : [{ ...tabOf(one), order }]));
}

export const colourSheet = ({ sheet }: Tab, color: string | undefined): BookEdit[] =>
  color === sheet.color ? [] : [{ ...tabOf(sheet), color }];

function needAnotherVisible({ book, sheet }: Tab): void {
  if (!book.sheets().some((other) => other !== sheet && other.hide !== 1))
    throw new Refusal('A workbook needs at least one visible sheet.');
}

export function hideSheet(tab: Tab): BookEdit[] {
  needAnotherVisible(tab);
  return tab.sheet.hide === 1 ? [] : [{ ...tabOf(tab.sheet), hide: 1 }];
}

export const showSheet = ({ sheet }: Tab): BookEdit[] =>
  sheet.hide === 1 ? [{ ...tabOf(sheet), hide: undefined }] : [];

/** References to it become #REF!. */
export function removeSheet(tab: Tab): BookEdit[] {
  needAnotherVisible(tab);
  return [{ kind: 'remove', sheet: tab.sheet.index }];
}
