import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import { AR } from './arabic.ts';

it('has Arabic words and the same placeholders in every entry', () => {
  expect(dictionaryFaults(AR, ['3D'])).toEqual([]);
});

it('has an entry for every text that the screen looks up by its wording', () => {
  const files = readdirSync('viewer/install', { recursive: true, encoding: 'utf8' });
  const source = files
    .filter((name) => name.endsWith('.ts') && !name.includes('.test.'))
    .map((name) => readFileSync(`viewer/install/${name}`, 'utf8'));
  const texts = [...source.join('\n').matchAll(/\b(?:t|tip)\(\s*(['"])(.+?)\1/g)].map((match) => match[2]);
  expect(texts.length).toBeGreaterThan(100);
  expect(texts.filter((text) => !Object.hasOwn(AR, text))).toEqual([]);
});
