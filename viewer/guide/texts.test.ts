/*
 * Checks the Arabic dictionary against the English texts in this folder's source, and the filling
 * of numbered placeholders by `t`.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { dictionaryFaults } from '../../devapp/testing/dictionary.ts';
import { arabic } from './arabic.ts';
import { t, texts } from './texts.ts';

test('every Arabic text has its English one in the source', () => {
  expect(dictionaryFaults(arabic)).toEqual([]);
  // The dictionary and the tests are left out, because they contain the English keys themselves
  // and would hide an unused one.
  const source = readdirSync(import.meta.dirname)
    .filter((name) => name.endsWith('.ts') && !/arabic|test/.test(name))
    .map((name) => readFileSync(`${import.meta.dirname}/${name}`, 'utf8'))
    .join();
  expect(Object.keys(arabic).filter((text) => !source.includes(text))).toEqual([]);
});

test('the count is filled in both languages', () => {
  expect(t('Step {0} of {1}', 2, 3)).toBe('Step 2 of 3');
  // The language is state shared through `texts`, so the English expectation has to run before
  // this switch.
  texts.speak('ar');
  expect(t('Step {0} of {1}', 2, 3)).toBe('الخطوة 2 من 3');
});
