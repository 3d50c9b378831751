/*
 * Runs isTag over words as a drawing prints them, with tags that they should match or should not.
 */
import { expect, it } from 'vitest';
import { isTag } from './tags.ts';

it.each([
  [' k12', '-K12', true],
  ['+-K12', '-K12', true],
  ['+X1', 'X1', true],
  ['-2F6,1', '-2F6.1', true],
  ['+F2-K12', '-K12', false],
  ['-K12', '-K1', false],
  ['', '-', false],
])('the word "%s" prints the tag %s: %s', (word, tag, prints) => expect(isTag(word, tag)).toBe(prints));
