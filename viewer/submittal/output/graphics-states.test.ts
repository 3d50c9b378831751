/*
 * Counts the states left open by short instruction strings, where surplus restores, names,
 * comments, texts and picture bytes must not mislead the count.
 */
import { expect, test } from 'vitest';
import { openStates } from './graphics-states.ts';

test.each([
  ['q 2 0 0 2 0 0 cm Q', 0],
  ['q\nq\r2 0 0 2 0 0 cm Q q', 2],
  ['Q q', 1],
  ['q/Im0 Do q[(a)]TJ', 2],
  ['/q gs % q q\n/ID BMC q', 1],
  ['( q (nested) q \\) q \\\\)Tj q', 1],
  ['q BI /W 4 /H 1 ID ( Q EIx q\nEI Q q', 1],
])('%j leaves %i open', (instructions, open) => {
  expect(openStates(instructions)).toBe(open);
});
