/*
 * Checks the names that `fileName` makes for a Word document: an extension among its formats is
 * replaced, while ".xlsx" stays part of the name.
 */
import { expect, it } from 'vitest';
import { S } from '../state.ts';
import { fileName } from './file-fields.ts';

it.each([
  ['Offer rev 1.2', 'docx', 'Offer rev 1.2.docx'],
  ['Offer.DOC', 'pdf', 'Offer.pdf'],
  ['Offer.docx. ', 'docx', 'Offer.docx'],
  ['Prices.xlsx', 'docx', 'Prices.xlsx.docx'],
  ['a/b', 'odt', 'a b.odt'],
  ['..', 'docx', 'Untitled.docx'],
])('a Word document typed as %j in the type %s is saved as %j', (typed, format, name) => {
  S.kind = 'word';
  expect(fileName(typed, format)).toBe(name);
});
