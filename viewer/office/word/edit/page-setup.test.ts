/*
 * Checks the page form both ways: a page in twips to the texts shown, and edited texts back to a
 * page. The rows build on a fresh state's page, so they rely on its default size and margins.
 */
import { expect, test } from 'vitest';
import type { PageSetup } from '../../actions.ts';
import { freshState } from '../../state.ts';
import { changedPage, type PageForm, pageForm } from './page-setup.ts';

const A4 = freshState().page;
const NEAR_A4 = { ...A4, w: 11900, h: 16840 };
/**
 * 100 twips longer than A4's 16838, beyond the tolerance of 60, so no paper fits.
 */
const TALL = { ...A4, h: 16938 };

test.each<[PageSetup, Partial<PageForm>]>([
  [A4, { paper: 'A4', orientation: 'p', top: '25', right: '25' }],
  [NEAR_A4, { paper: 'A4' }],
  [TALL, { paper: 'Custom' }],
  [
    { ...A4, w: 15840, h: 12240, left: 1440 },
    { paper: 'Letter', orientation: 'l', left: '25.4' },
  ],
])('the form shows page %#', (page, shown) => {
  expect(pageForm(page)).toMatchObject(shown);
});

// 150 mm × 56.6929 rounds to 8504 twips; "1e999" parses to Infinity and is dropped.
test.each<[string, PageSetup, Partial<PageForm>, Partial<PageSetup>]>([
  ['untouched fields keep their twips', NEAR_A4, {}, {}],
  ['so does the same number written otherwise', A4, { top: '25.0' }, {}],
  ['a turned paper keeps its sides', NEAR_A4, { orientation: 'l' }, { w: 16840, h: 11900 }],
  ['a custom paper turns', TALL, { orientation: 'l' }, { w: 16938, h: 11906 }],
  ['another paper', TALL, { paper: 'A5' }, { w: 8391, h: 11906 }],
  ['margins from 0 on, without an upper limit', A4, { top: '150', left: '0' }, { top: 8504, left: 0 }],
  ['what is no margin is ignored', A4, { top: '-5', left: 'x', right: '', bottom: '1e999' }, {}],
])('%s', (_, page, typed, changes) => {
  // Comparing the whole page also catches fields that changed unasked.
  expect(changedPage(page, { ...pageForm(page), ...typed })).toEqual({ ...page, ...changes });
});
