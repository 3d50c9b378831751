import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import { addArabic, mkT as pageT } from '../base/texts.ts';
import { WINDOW_AR } from '../window/arabic.ts';
import { AR, mkT } from './arabic.ts';

addArabic(WINDOW_AR);
addArabic(AR);

test('every row is Arabic and has the placeholders of its English text', () => {
  expect(dictionaryFaults(AR, ['1 : 1', '100 %'])).toEqual([]);
});

test('every text that the editor translates in place has its row', () => {
  const folder = new URL('.', import.meta.url);
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /(?<!test)\.ts$/.test(name),
  );
  const texts = files.flatMap((name) => [
    ...readFileSync(new URL(name, folder), 'utf8').matchAll(/\bT\('([^']+)'/g),
  ]);
  expect(texts.length).toBeGreaterThan(100);
  expect(texts.map(([, english]) => english).filter((english) => !AR[english])).toEqual([]);
});

test('the editor reads its own rows first, and the window gets those that it lacks', () => {
  const [inEditor, inWindow] = [mkT({ lang: 'ar' }), pageT({ lang: 'ar' })];
  expect([inEditor('Current'), inWindow('Current'), inWindow('Ticks')]).toEqual([
    'التيار',
    'الحالي',
    'شرطات',
  ]);
});

test.each([
  ['ar', '%1 selected', [0], '0 محدَّدة'],
  ['ar', 'Compartment size (Form 4 definition)', [], 'حجم الحجيرة (تعريف Form 4)'],
  ['ar', 'constructor', [], 'by the host'],
  [
    'fr',
    'Drawn %1 differs from its size %2 (%3).',
    ['$& %2', 'b'],
    'Drawn $& %2 differs from its size b (%3).',
  ],
])('in %s, "%s"', (lang, english, values, expected) => {
  expect(mkT({ lang, t: () => 'by the host' })(english, ...values)).toBe(expected);
});
