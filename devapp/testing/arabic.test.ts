// The screens' Arabic dictionaries beside each other: the same English text is the same Arabic text on all of them.
import { expect, it } from 'vitest';

type Dictionary = Readonly<Record<string, string>>;

const dictionaries = Object.values(import.meta.glob<object>('/viewer/**/arabic.ts', { eager: true })).flatMap(
  (file) => Object.values(file).filter((one): one is Dictionary => typeof one === 'object'),
);

/** Short words that mean something else on another screen: a wire's type and a part's, a view's top and a plate's. */
const OF_TWO_MEANINGS = [
  'Back',
  'Bring to front',
  'Current',
  'Device',
  'Drawing',
  'Duplicate',
  'Edit',
  'Enclosure',
  'Frame',
  'Front',
  'Item',
  'Keep it',
  'Notes',
  'Open',
  'Saved',
  'Section',
  'Show hidden (%1)',
  'Size',
  'Top',
  'Type',
  'View only',
  'edited',
];

it('says the same in the same words on every screen', () => {
  const wordings = new Map<string, Set<string>>();
  for (const [english, arabic] of dictionaries.flatMap((one) => Object.entries(one))) {
    const known = wordings.get(english) ?? new Set();
    // The marks around a value may stand in the text or come with the value.
    wordings.set(english, known.add(String(arabic).replace(/[\u200e\u200f\u2066-\u2069]/g, '')));
  }
  const differing = [...wordings].filter(([, { size }]) => size > 1).map(([english]) => english);
  expect(differing.sort()).toEqual(OF_TWO_MEANINGS);
});
