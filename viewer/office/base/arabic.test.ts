import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { dictionaryFaults, textsWithoutArabic } from '../../../devapp/testing/dictionary.ts';
import { AR_WORDS } from './arabic.ts';

it('has Arabic with the placeholders of its English for every entry', () => {
  expect(dictionaryFaults(AR_WORDS)).toEqual([]);
});

it.each(['viewer/office', 'viewer/codoc'])('has all that %s looks up', (folder) => {
  expect(textsWithoutArabic(folder, AR_WORDS)).toEqual([]);
});

// The labels of the grid's menus stand in tables, and its commands throw their texts.
it.each([
  ['grid/bars', /'([A-Z][a-z]+\b[^'\n]*)'/g],
  ['model/commands', /'([A-Z][^'\n]*\.)'/g],
])('has the texts that stand in sheet/%s', (name, pattern) => {
  const folder = `viewer/office/sheet/${name}`;
  const files = readdirSync(folder).filter((file) => /^[^.]+\.ts$/.test(file));
  const source = files.map((file) => readFileSync(`${folder}/${file}`, 'utf8')).join('\n');
  const texts = [...source.matchAll(pattern)].map((match) => match[1]);
  const keys = /^(Tab|Enter|Escape|Home|End|Arrow\w+)$/;
  expect(texts.length).toBeGreaterThan(20);
  expect(texts.filter((text) => !Object.hasOwn(AR_WORDS, text) && !keys.test(text))).toEqual([]);
});
