import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { Host } from '../base/host.ts';

const V3D_KEY = 'varo_orvel_pdraw_v3d';
const dataFile = (build: string) => ({ schema: 'varo-v3d2d/1', build });

const api = vi.fn();
const host = { api } as unknown as Host;
const stored = new Map<string, string>();
const asked = () => api.mock.calls.map(([path]) => path);

/** The loaders as a new page has them. */
async function newPage({ withEngine = false } = {}) {
  vi.resetModules();
  const { PD } = await import('../namespace.ts');
  const engine = { data: null as unknown, setData: (file: unknown) => void (engine.data = file) };
  if (withEngine) PD.v3d = engine as never;
  return import('./loaders.ts');
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  api.mockReset().mockResolvedValue({ ok: true, symbols: [{ key: 'NEW' }] });
  stored.clear();
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('the symbols', () => {
  test('are kept for ten minutes from their answer, unless forced', async () => {
    const { loadSymbols } = await newPage();
    const askedAfter = async (ms: number, force = false) => {
      vi.advanceTimersByTime(ms);
      await loadSymbols(host, force);
      return api.mock.calls.length;
    };
    expect([
      await askedAfter(0),
      await askedAfter(599_999),
      await askedAfter(1),
      await askedAfter(0, true),
    ]).toEqual([1, 1, 2, 3]);
  });

  test.each([
    { ok: false, error: 'Down' },
    { ok: true, symbols: [] },
  ])('are asked for again after %j', async (answer) => {
    const { loadSymbols } = await newPage();
    api.mockResolvedValueOnce(answer);
    expect(await loadSymbols(host)).toEqual(answer);
    expect(await loadSymbols(host)).toMatchObject({ ok: true, symbols: [{ key: 'NEW' }] });
  });

  test('that were asked for before a flush are not kept', async () => {
    const { loadSymbols, flushSymbols } = await newPage();
    api.mockResolvedValueOnce({ ok: true, symbols: [{ key: 'OLD' }] });
    const before = loadSymbols(host);
    flushSymbols();
    await before;
    expect(await loadSymbols(host)).toMatchObject({ symbols: [{ key: 'NEW' }] });
  });
});

describe('the V3D data', () => {
  const [old, current] = [dataFile('4 1'), dataFile('5')];
  test.each([
    ['is stored when it comes', null, { ok: true, data: current }, '', current],
    ['replaces an older copy', old, { ok: true, data: current }, '?have=4%201', current],
    ['stays the copy when that is current', old, { ok: true }, '?have=4%201', old],
    ['stays the copy when the server fails', old, { ok: false }, '?have=4%201', old],
    [
      'stays the copy when another schema comes',
      old,
      { ok: true, data: { schema: 'x' } },
      '?have=4%201',
      old,
    ],
    [
      'ignores a copy of another schema',
      { schema: 'x', build: '1' },
      { ok: true, data: current },
      '',
      current,
    ],
  ])('%s', async (_, copy, answer, query, inForce) => {
    stored.set(V3D_KEY, JSON.stringify(copy));
    api.mockResolvedValue(answer);
    const { loadV3d } = await newPage({ withEngine: true });
    expect(await Promise.all([loadV3d(host), loadV3d(host)])).toEqual([inForce, inForce]);
    await loadV3d(host);
    expect(asked()).toEqual([`/paneldraw/v3d-data${query}`]);
    expect(JSON.parse(stored.get(V3D_KEY)!)).toEqual(inForce);
  });

  test.each([{ noAnswer: true }, { code: 'offline' }])(
    'lost with %j fails the drawing, which would get other sizes; a refusal does not',
    async (failure) => {
      const { loadSymbols } = await newPage({ withEngine: true });
      const answers = [
        { ok: false, ...failure },
        { ok: false, code: 'not_found' },
      ];
      api.mockImplementation(async (path: string) =>
        path.includes('v3d-data') ? answers.shift() : { ok: true, symbols: [{}] },
      );
      expect([await loadSymbols(host), await loadSymbols(host)]).toMatchObject([failure, { ok: true }]);
    },
  );

  test('is asked for again after an exception, which fails no drawing', async () => {
    const { loadV3d } = await newPage({ withEngine: true });
    api.mockRejectedValueOnce(new Error('Broken')).mockResolvedValue({ ok: true, data: current });
    expect([await loadV3d(host), await loadV3d(host)]).toEqual([null, current]);
  });
});

test('a logo that is missing or no picture gives none, and is asked for again', async () => {
  const answers = [new Response('', { status: 404 }), new Response('<html>')];
  vi.stubGlobal('fetch', async () => answers.shift());
  const { logoData } = await newPage();
  const withLogo = { ...host, logo: 'logo.jpg' };
  expect([await logoData(withLogo), await logoData(withLogo), answers]).toEqual([null, null, []]);
});
