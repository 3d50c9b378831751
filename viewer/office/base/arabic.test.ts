import { expect, it } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import { AR_WORDS } from './arabic.ts';

it('has Arabic with the placeholders of its English for every entry', () => {
  expect(dictionaryFaults(AR_WORDS)).toEqual([]);
});
