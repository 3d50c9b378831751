import { expect, it } from 'vitest';
import { dictionaryFaults, textsWithoutArabic } from '../../../devapp/testing/dictionary.ts';
import { AR } from './arabic.ts';

/** The wire route and the measuring tool are modules of their own, with their own texts. */
const FOLDERS = ['base', 'capture', 'controls', 'exports', 'loading', 'parts', 'stage'];

it('has the whole page in Arabic', () => {
  expect(dictionaryFaults(AR)).toEqual([]);
  expect(FOLDERS.flatMap((folder) => textsWithoutArabic(`viewer/layout3d/${folder}`, AR))).toEqual([]);
});
