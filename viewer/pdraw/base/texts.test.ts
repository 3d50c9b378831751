/*
 * Checks that a text is looked up, filled and escaped as its host's language asks. The rows added
 * at load stay in the one shared table, so the cases below read them without adding their own.
 */
import { expect, test } from 'vitest';
import { addArabic, errText, mkT, tipA } from './texts.ts';

addArabic({ 'Qty %1': 'الكمية %1' });
// The first row for a text holds, so the Arabic case with 3 must not show this one.
addArabic({ 'Qty %1': 'a later row' });

test.each([
  [{ lang: 'en' }, 'Qty %1', [0], 'Qty 0'],
  [{ lang: 'en' }, 'Qty %1', [], 'Qty %1'],
  [{ lang: 'en' }, '%1, %2, %1', ['$& %2', 'b'], '$& %2, b, $& %2'],
  [{ lang: 'ar' }, 'Qty %1', [3], 'الكمية 3'],
  [{ lang: 'ar' }, 'constructor', [], 'constructor'],
  [{ lang: 'ar', t: () => 'the host’s %1' }, 'Unknown', [1], 'the host’s 1'],
])('%j translates %s with %j', (host, text, values, expected) => {
  expect(mkT(host)(text, ...values)).toBe(expected);
});

test.each([
  ['ar', { error: 'No', error_ar: 'لا' }, 'لا'],
  ['ar', { error: 'No' }, 'No'],
  ['en', { error_ar: 'لا' }, 'Fallback'],
  ['en', null, 'Fallback'],
])('in %s the failure %j reads %s', (lang, answer, expected) => {
  expect(errText({ lang }, answer, 'Fallback')).toBe(expected);
});

test('a tip is escaped, and has its reason on a second line', () => {
  expect(String(tipA(mkT(null), 'Save "it"', 'Wait <1 s'))).toBe(
    ' title="Save &quot;it&quot;\nWait &lt;1 s"',
  );
});
