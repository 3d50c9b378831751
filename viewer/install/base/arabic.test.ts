import { expect, it } from 'vitest';
import { dictionaryFaults, textsWithoutArabic } from '../../../devapp/testing/dictionary.ts';
import { AR } from './arabic.ts';

it('has Arabic words and the same placeholders in every entry', () => {
  expect(dictionaryFaults(AR, ['3D'])).toEqual([]);
});

it('has an entry for every text that the screen looks up by its wording', () => {
  expect(textsWithoutArabic('viewer/install', AR)).toEqual([]);
});
