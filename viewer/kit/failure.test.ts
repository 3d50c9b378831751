/*
 * Checks both questions about a failed answer against lists sorted by the expected result. Each
 * test joins its lists, filters them and expects exactly one end back, so a wrong entry on either
 * side fails.
 */
import { expect, it } from 'vitest';
import { noVerdict, unanswered } from './failure.ts';

const PAGE = '<!doctype html><title>502 Bad Gateway</title><h1>502 Bad Gateway</h1>';

it('tells when nobody knows whether the server acted', () => {
  const failed = (fields: object) => ({ ok: false, ...fields });
  // `row: null` does not count as something the server told, whereas a filled `row` among the
  // verdicts does.
  const doubts = [
    undefined,
    {}, // nothing but the refusal
    { error: '' },
    { status: 0 },
    { status: '0', error: 'The connection broke.' },
    { status: 502 },
    { status: 504, error: 'The server did not answer.' },
    { error: PAGE },
    { code: '', error: PAGE },
    ...['network', 'unknown', 'timeout', 'unavailable', 'no_answer', 'bridge'].map((code) => ({
      code,
      error: 'Lost',
    })),
    { code: 'unknown', status: 500 },
    { status: 500, row: null },
  ];
  // A 4xx status decides even with a web page as its error, and a code outside the doubtful ones
  // outweighs status 500.
  const verdicts = [
    { status: 403 },
    { status: 404, error: PAGE },
    { error: 'The panel is locked.' },
    { message: 'The panel is locked.' },
    { status: 500, partial: true },
    { status: 500, sent: false },
    { row: { k: 'Q1' } },
    { code: 'orvel_failed', status: 500 },
    ...['offline', 'cancelled', 'no_app'].map((code) => ({ code, status: 0 })),
  ];
  // `fields &&` lets `undefined` through unchanged, so a missing answer is tested too.
  const answers = [...doubts, ...verdicts].map((fields) => fields && failed(fields));
  expect(answers.filter(noVerdict)).toEqual(answers.slice(0, doubts.length));
  expect(noVerdict({ ok: true })).toBe(false);
});

it('tells a question without an answer from one that was refused', () => {
  const refusals = [{ code: 'forbidden' }, { status: 404 }, { error: 'The register is locked.' }];
  // "offline" is a verdict above, since nothing was sent, but still leaves a question unanswered.
  const silences = [undefined, {}, { status: 502 }, { code: 'offline', status: 0 }, { code: 'no_app' }];
  const answers = [...refusals, ...silences].map((fields) => fields && { ok: false, ...fields });
  expect(answers.filter(unanswered)).toEqual(answers.slice(refusals.length));
  expect(unanswered({ ok: true, code: 'offline' })).toBe(false);
});
