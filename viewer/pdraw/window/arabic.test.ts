/*
 * Checks the window's Arabic dictionary as data: script, placeholders, product names, punctuation,
 * and agreement with the editor's dictionary. Failing rows are collected and compared with a list,
 * so a failure names the texts concerned.
 */
import { expect, test } from 'vitest';
import { dictionaryFaults } from '../../../devapp/testing/dictionary.ts';
import { AR as EDITOR_AR } from '../editor/arabic.ts';
import { WINDOW_AR } from './arabic.ts';

const rows = Object.entries(WINDOW_AR);

test('every row is Arabic and has the placeholders of its English text', () => {
  expect(dictionaryFaults(WINDOW_AR, ['PDF', 'JPG', '1 : 1'])).toEqual([]);
  // Proves the checker itself can fail: this row repeats %1 and loses %2.
  expect(dictionaryFaults({ 'Remove %1 of %2': 'إزالة %1 من %1' })).toHaveLength(1);
});

test('names of products, formats and keys stay in Latin letters', () => {
  const names = /Orvel|Varo 3D|Varo|Drovik|PDF|JPG|SVG|JSON|ABB|Form 4|EPLAN|AutoCAD|Ctrl|Shift|Enter|Esc/g;
  const lost = rows.filter(([english, arabic]) =>
    english.match(names)?.some((name) => !arabic.includes(name)),
  );
  expect(lost).toEqual([]);
});

test('a text that opens something ends in an ellipsis in Arabic too, and no arrow points backwards', () => {
  expect(rows.filter(([english, arabic]) => english.endsWith('…') && !/…»?$/.test(arabic))).toEqual([]);
  expect(rows.filter(([, arabic]) => arabic.includes('→'))).toEqual([]);
});

test('a text reads the same in the window and in the editor, but for the few that mean something else there', () => {
  // A text the editor lacks falls back to the window's own and so never counts as differing.
  const differing = rows.filter(([english, arabic]) => (EDITOR_AR[english] ?? arabic) !== arabic);
  // The list is exact, so a listed text that stops differing fails too.
  expect(differing.map(([english]) => english).sort()).toEqual([
    'Bring to front',
    'Current',
    'Device',
    'Duplicate',
    'Show hidden (%1)',
    'View only',
  ]);
});
