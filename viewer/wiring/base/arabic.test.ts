/*
 * Checks the Arabic dictionary against its English keys and fails on any fault.
 */
import { expect, it } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import { AR } from './arabic.ts';

it('has Arabic with the placeholders of its English for every entry', () => {
  // An empty list is the pass, so a failing run prints the faults themselves.
  expect(dictionaryFaults(AR)).toEqual([]);
});
