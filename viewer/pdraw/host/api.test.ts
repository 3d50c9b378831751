/*
 * Exercises `api` from the request it hands to the bridge to the result its caller gets. One mock
 * function takes the place of the bridge's `call`, and `confirm` is mocked too, so a test answers
 * the busy question by running the callbacks that `confirm` was given. Fake timers make the time
 * limit and the retry pause pass at once, and every test starts in English with a bridge that
 * answers `{ ok: true }`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { api } from './api.ts';
import { confirm } from './question.ts';
import { texts } from './texts.ts';

vi.mock('./question.ts', () => ({ confirm: vi.fn() }));

const call = vi.fn();
const BUSY = { ok: false, code: 'orvel_busy', error: 'Busy with MDB-1', error_ar: 'مشغول' };

beforeEach(() => {
  vi.useFakeTimers();
  // The reset also takes away the answers set on `call`, so the default answer has to be set after
  // it.
  vi.resetAllMocks();
  vi.stubGlobal('window', { VaroBridge: { call } });
  texts.speak('en');
  call.mockResolvedValue({ ok: true });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Exactly the longest inline body. Each letter is one character but two UTF-8 bytes, so these
 * 400,000 bytes stay inline only because the limit counts characters.
 */
const longest = 'ع'.repeat(200_000);

test.each([
  ['no body with GET', { body: { a: 1 } }, { method: 'GET' }],
  ['an object as JSON', { method: 'post', body: { a: 1 } }, { method: 'POST', body: '{"a":1}' }],
  [
    '200,000 characters inline, as they are',
    { method: 'POST', body: longest },
    { method: 'POST', body: longest },
  ],
])('sends %s', async (_, options, sent) => {
  await api('/x', options);
  // `send` passes null for the bytes, and the bridge gets an empty object. The progress callback
  // that follows is cut off.
  expect(call.mock.calls[0].slice(0, 3)).toEqual(['api', { path: '/x', ...sent }, {}]);
});

test('a longer body travels as UTF-8 bytes', async () => {
  await api('/x', { method: 'POST', body: `${longest}!` });
  const [, sent, bytes] = call.mock.calls[0];
  expect(sent).toEqual({ path: '/x', method: 'POST', body_slot: 'body' });
  expect(new TextDecoder().decode(bytes.body)).toBe(`${longest}!`);
});

test.each([
  ['nonsense', { ok: false, error: 'No answer', noAnswer: true }],
  [
    { ok: false, code: 'bridge', error: 'Broken' },
    { error: 'Broken', noAnswer: true },
  ],
  [{ ok: false, code: 'no_app' }, { noAnswer: true }],
  [{ ok: false, code: 'network' }, { noAnswer: true }],
  [{ ok: false, status: 502 }, { noAnswer: true }],
  [{ ok: false }, { noAnswer: true }],
])('%j is no verdict', async (answer, expected) => {
  call.mockResolvedValue(answer);
  expect(await api('/x')).toMatchObject(expected);
});

test('a refusal is passed on as it came', async () => {
  call.mockResolvedValue({ ok: false, code: 'forbidden' });
  expect(await api('/x')).toEqual({ ok: false, code: 'forbidden' });
});

test('it settles when no answer ever comes, and when the body is no JSON', async () => {
  call.mockReturnValue(new Promise(() => {}));
  const silent = api('/x');
  await vi.runAllTimersAsync();
  expect(await silent).toMatchObject({ ok: false, noAnswer: true });
  // `JSON.stringify` throws on a BigInt. The caller still gets a result, not a rejection.
  expect(await api('/x', { method: 'POST', body: { big: 1n } })).toMatchObject({ ok: false });
});

/** Makes a call that Orvel is too busy for. */
async function busyCall() {
  // Only the first call is busy. A repeat gets the default answer.
  call.mockResolvedValueOnce(BUSY);
  const answer = api('/x', { method: 'POST', body: { a: 1 } });
  // Lets the pending promise steps run until the question is asked, without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
  const [message, tryAgain, options] = vi.mocked(confirm).mock.lastCall!;
  // `answer` is still pending here. It travels inside an object, because an async function that
  // returned the promise itself would wait for it.
  return { answer, message, tryAgain, options: options! };
}

test('Try again repeats a busy call after a pause, and the first call gets that answer', async () => {
  const { answer, message, tryAgain } = await busyCall();
  expect(message).toBe('Busy with MDB-1');
  tryAgain();
  await vi.advanceTimersByTimeAsync(599);
  expect(call).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1);
  expect(await answer).toEqual({ ok: true });
  // Compares what was sent and leaves out the progress callback.
  const [first, second] = call.mock.calls.map(([action, ask, bytes]) => [action, ask, bytes]);
  expect(second).toEqual(first);
});

test.each(['onNo', 'onReplaced'] as const)('%s settles a busy call with the busy answer', async (end) => {
  texts.speak('ar');
  const { answer, message, options } = await busyCall();
  expect([message, options.title]).toEqual(['مشغول', 'Orvel مشغول']);
  options[end]!();
  expect(await answer).toEqual(BUSY);
});
