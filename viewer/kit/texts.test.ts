/*
 * Checks the path of a text from its English wording to what the screen shows: lookup in the
 * dictionary, filling of placeholders, and direction marks around values. The same small Arabic
 * dictionary then serves the checks on dictionary faults and on choosing a text for a failed
 * answer.
 */
import { describe, expect, it } from 'vitest';
import { dictionaryFaults } from '../../devapp/testing/dictionary.ts';
import { failureTexts } from './failure.ts';
import { createTexts, fill, isolated, ltr } from './texts.ts';

const ARABIC = {
  Close: 'إغلاق',
  'Page %p: %d of %t wires done': 'صفحة %p: أُنجز %d من %t',
  'Open this page from the Varo app.': 'افتح هذه الصفحة من تطبيق Varo.',
  'The 3D file could not be read.': 'تعذّرت قراءة ملف 3D.',
};

/**
 * Builds new texts for each call, because the language is state inside them and would carry over
 * from one case to the next.
 */
function speaking(language: 'en' | 'ar') {
  const texts = createTexts(ARABIC);
  texts.speak(language);
  return texts;
}

describe('texts', () => {
  it('are English until told otherwise, and where the dictionary has none', () => {
    expect(createTexts(ARABIC).t('Close')).toBe('Close');
    expect(speaking('ar').t('Close')).toBe('إغلاق');
    expect(speaking('ar').t('Wired')).toBe('Wired');
    // Every plain object inherits a `constructor`, so a lookup that did not ask for own entries
    // would answer a function here.
    expect(speaking('ar').t('constructor')).toBe('constructor');
  });

  it('are filled after the lookup', () => {
    // A filling of 0 must show: what counts is that the letter has a filling, not that its value
    // is truthy.
    expect(speaking('ar').t('Page %p: %d of %t wires done', { p: 3, d: 0, t: 12 })).toBe(
      'صفحة 3: أُنجز 0 من 12',
    );
  });

  // A filling goes in as typed. "$&" is no replacement pattern, and the "%t" it brings stays
  // although `t` has a filling, since the text is gone through once.
  it.each([
    ['%s and %s', { s: 'A' }, 'A and A'],
    ['Only %s', { s: "$& $' %t", t: 'no' }, "Only $& $' %t"],
    ['%n of %m', { n: 1 }, '1 of %m'],
    ['100 %', { n: 1 }, '100 %'],
  ])('fills %s', (text, fillings, expected) => expect(fill(text, fillings)).toBe(expected));

  it('keep a value together, whatever direction marks it brings', () => {
    expect(ltr('160 A')).toBe('\u2066160 A\u2069');
    // The U+2069 inside the value would close the isolate after "x" and leave "y" outside it.
    expect(isolated('x\u2069y')).toBe('\u2068xy\u2069');
  });
});

it('finds the faults of a dictionary', () => {
  expect(dictionaryFaults({ ...ARABIC, EPLAN: 'EPLAN' }, ['EPLAN'])).toEqual([]);
  expect(dictionaryFaults({ '%n marks': 'علامات', Save: 'Save' })).toEqual([
    'placeholders differ: %n marks',
    'not Arabic: Save',
  ]);
});

describe('failure text', () => {
  const layout3d = { noApp: 'Open this page from the Varo app.', lookUp: true };
  // An empty `error_ar` gives way to `error`, `message` counts only where the rules ask for it,
  // and markup gives way to the fallback, while a mere "<" before a number does not.
  it.each([
    ['en', {}, { error: 'Busy', error_ar: 'مشغول', message: 'm' }, 'Busy'],
    ['ar', {}, { error: 'Busy', error_ar: 'مشغول' }, 'مشغول'],
    ['ar', {}, { error: 'Busy', error_ar: '' }, 'Busy'],
    ['en', { message: true }, { error: { html: '<b>' }, message: 'Offline' }, 'Offline'],
    ['en', {}, { message: 'Offline' }, 'Close'],
    ['ar', {}, { error: 'The 3D file could not be read.' }, 'The 3D file could not be read.'],
    ['ar', layout3d, { error: 'The 3D file could not be read.' }, 'تعذّرت قراءة ملف 3D.'],
    ['en', {}, { error: 'No app', code: 'no_app' }, 'No app'],
    ['ar', layout3d, { error: 'No app', code: 'no_app' }, 'افتح هذه الصفحة من تطبيق Varo.'],
    ['ar', {}, null, 'إغلاق'],
    ['en', {}, { error: '<!doctype html><h1>502 Bad Gateway</h1>' }, 'Close'],
    ['en', {}, { error: 'The width is <600 mm.' }, 'The width is <600 mm.'],
  ] as const)('in %s with %j of %j', (language, rules, answer, expected) => {
    expect(failureTexts(speaking(language), rules)(answer, 'Close')).toBe(expected);
  });
});
