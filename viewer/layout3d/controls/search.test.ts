/*
 * Runs `findParts` over one small fixed set of parts and compares the order of tags, or of
 * descriptions where a tag is missing, so both ranking and filtering show in one list.
 */
import { expect, it } from 'vitest';
import type { ModelPart } from '../../scene/record.ts';
import { findParts } from './search.ts';

const part = (tag: string, more = {}) =>
  ({ tag, dt: '', desc: '', type: '', pns: [], meshes: [{}], ...more }) as unknown as ModelPart;
/**
 * `-Q12` has no meshes, so no search may return it although its tag would match `q1`.
 */
const parts = [
  part('', { desc: 'Holder of Q1', pns: ['HX-1'] }),
  part('-Q100'),
  part('Q10'),
  part('-A2', { desc: 'Feeds Q1' }),
  part('-Q12', { meshes: [] }),
  part('Q2', { dt: '+Q1-Q2' }),
  part('Q1'),
];
const found = (search: string, pns = false) =>
  findParts(parts, search, pns).map(({ tag, desc }) => tag || desc);

it('puts the tag itself first, then what begins with it, then what holds it, then parts without a tag', () => {
  expect(found(' q1 ')).toEqual(['Q1', 'Q10', '-Q100', '-A2', 'Q2', 'Holder of Q1']);
});

it('finds by part number only for those who see them', () => {
  expect([found('hx-'), found('hx-', true), found(' ')]).toEqual([[], ['Holder of Q1'], []]);
});

it('keeps parts without a tag last when only the sign of all tags was typed', () => {
  // The typed sign strips to an empty text that each tag begins with, so numeric order alone
  // decides.
  expect(found('-', true)).toEqual(['-A2', 'Q2', '-Q100', 'Holder of Q1']);
});
