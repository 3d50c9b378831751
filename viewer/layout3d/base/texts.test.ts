import { expect, it } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import { AR } from './arabic.ts';

it('has the whole page in Arabic', () => {
  expect(dictionaryFaults(AR)).toEqual([]);
  expect(Object.keys(AR)).toHaveLength(212);
});
