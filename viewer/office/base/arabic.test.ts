import { expect, it } from 'vitest';
import { dictionaryFaults, textsWithoutArabic } from '../../../devapp/testing/dictionary.ts';
import { AR_WORDS } from './arabic.ts';

it('has Arabic with the placeholders of its English for every entry', () => {
  expect(dictionaryFaults(AR_WORDS)).toEqual([]);
});

it.each(['viewer/office', 'viewer/codoc'])('has all that %s looks up', (folder) => {
  expect(textsWithoutArabic(folder, AR_WORDS)).toEqual([]);
});
