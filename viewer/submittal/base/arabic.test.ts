import { expect, it } from 'vitest';
import { dictionaryFaults, textsWithoutArabic } from '../../../devapp/testing/dictionary.ts';
import { AR } from './arabic.ts';

it('has the whole screen in Arabic', () => {
  expect(dictionaryFaults(AR)).toEqual([]);
  expect(textsWithoutArabic('viewer/submittal', AR)).toEqual([]);
});
